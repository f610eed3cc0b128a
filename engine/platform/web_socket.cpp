#include "engine/platform/web_socket.h"

#ifdef __EMSCRIPTEN__

struct WebSocket::Line {};
WebSocket::WebSocket(const std::string &) : state(State::CLOSED) {}
WebSocket::~WebSocket() = default;
void WebSocket::poll() {}
void WebSocket::send(SocketMessage) {}
bool WebSocket::is_sending() const { return false; }
std::vector<SocketMessage> WebSocket::take() { return {}; }
void WebSocket::close(int, const std::string &) {}

struct WebSocketServer::Hall {};
WebSocketServer::WebSocketServer(int) {}
WebSocketServer::~WebSocketServer() = default;
void WebSocketServer::poll() {}
void WebSocketServer::wait(int) {}
std::vector<WebSocketServer::Event> WebSocketServer::take() { return {}; }
void WebSocketServer::send(int64_t, SocketMessage) {}
std::string WebSocketServer::house(int64_t) const { return ""; }
void WebSocketServer::close(int64_t) {}

#else

#include <arpa/inet.h>
#include <libwebsockets.h>
#include <netdb.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <map>
#include <thread>
#include <utility>

namespace {

constexpr size_t BUFFER_BYTES = 16 << 20;  // of one message; the largest lawful one is the state of a whole match
constexpr size_t CHUNK_BYTES = 1 << 18;    // go at once: with the library's 4 KB a match's state takes 500 frames
constexpr size_t MOST_WAITING = 4 * BUFFER_BYTES;  // for the other side; who reads even slower is let go
constexpr size_t MOST_HELD = 512 << 20;    // for all guests of a server together
constexpr int64_t MOST_LINES = 200;        // to a server from one house

// Who has said nothing for a while is asked for a sign, and given up without one: a machine that vanished from the
// network closes no line. Long enough for one that is busy loading a match.
constexpr uint16_t ASK_SECONDS = 20, GIVE_UP_SECONDS = 60;
constexpr lws_retry_bo_t SIGNS_OF_LIFE = {nullptr, 0, 0, ASK_SECONDS, GIVE_UP_SECONDS, 0};

// One end of one line.
struct End {
    lws *socket = nullptr;
    std::deque<SocketMessage> outgoing;
    size_t waiting = 0, leaving = 0;       // what these cost, and the message that is on its way out
    std::string arriving;
    bool closing = false;
    int close_code = 1000;
    std::string close_reason;

    size_t held() const { return waiting + leaving + arriving.size(); }
    void send(SocketMessage message) {
        if (!socket || closing) return;
        if (message.bytes.size() > BUFFER_BYTES) return;  // the other side would hang up
        if (held() + message.cost() > MOST_WAITING) return let_go();
        waiting += message.cost();
        outgoing.push_back(std::move(message));
        lws_callback_on_writable(socket);
    }
    // Without a farewell: nobody would read it.
    void let_go() {
        closing = true;
        outgoing.clear();
        arriving.clear();
        waiting = leaving = 0;
        lws_set_timeout(socket, PENDING_TIMEOUT_USER_REASON_BASE, LWS_TO_KILL_ASYNC);
    }
    // False when the line is to be closed.
    bool write() {
        while (!outgoing.empty() && !lws_send_pipe_choked(socket)) {
            SocketMessage message = std::move(outgoing.front());
            outgoing.pop_front();
            const size_t size = message.bytes.size();
            waiting -= leaving = message.cost();
            message.bytes.insert(0, size_t(LWS_PRE), '\0');  // the library writes its head there
            auto *start = reinterpret_cast<unsigned char *>(message.bytes.data()) + LWS_PRE;
            if (lws_write(socket, start, size, message.is_text ? LWS_WRITE_TEXT : LWS_WRITE_BINARY) < 0) return false;
        }
        if (!lws_send_pipe_choked(socket)) leaving = 0;
        if (waiting + leaving > 0) lws_callback_on_writable(socket);
        else if (closing) {
            lws_close_reason(socket, lws_close_status(close_code), reinterpret_cast<unsigned char *>(close_reason.data()), close_reason.size());
            return false;
        }
        return true;
    }
    // True once a message is whole; it then lies in `arriving`.
    bool receive(const void *bytes, size_t size) {
        if (closing) return false;
        if (arriving.size() + size > BUFFER_BYTES) closing = true;  // says too much: not listened to any longer
        else arriving.append(static_cast<const char *>(bytes), size);
        return lws_is_final_fragment(socket) && lws_remaining_packet_payload(socket) == 0;
    }
};

// Finds a server's addresses on a thread of its own: a silent name server is asked for ten seconds.
struct Lookup {
    std::atomic<bool> done = false;
    std::deque<std::string> addresses;     // to be tried in this order

    static std::shared_ptr<Lookup> begin(const std::string &name) {
        auto lookup = std::make_shared<Lookup>();
        std::thread([lookup, name] {
            addrinfo wanted = {}, *found = nullptr;
            wanted.ai_socktype = SOCK_STREAM;
            wanted.ai_flags = AI_ADDRCONFIG;
            char text[NI_MAXHOST];
            if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) == 0)
                for (const addrinfo *at = found; at; at = at->ai_next)
                    if (getnameinfo(at->ai_addr, at->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
                        lookup->addresses.push_back(text);
            if (found) freeaddrinfo(found);
            lookup->done = true;
        }).detach();
        return lookup;
    }
};

// Whose line it is, as far as an address tells: one of the old kind, or the 64 bits that a house gets of the new.
std::string house_of(lws *socket) {
    char text[64] = "", others[256];
    lws_get_peer_simple(socket, text, sizeof text);
    std::string address = text;
    // Behind a server that does the encryption every line comes from this machine. It appends whom it speaks for.
    const bool inside = address.ends_with("127.0.0.1") || address == "::1";
    if (inside && lws_hdr_copy(socket, others, sizeof others, WSI_TOKEN_X_FORWARDED_FOR) > 0) {
        address = others;
        address.erase(0, address.find_last_of(", ") + 1);
    }
    in6_addr whole;
    if (inet_pton(AF_INET6, address.c_str(), &whole) != 1 || IN6_IS_ADDR_V4MAPPED(&whole)) return address;
    return std::string(reinterpret_cast<const char *>(&whole), 8);
}

lws_context *context_for(lws_callback_function *callback, int port, void *user, bool encrypted = false) {
    lws_set_log_level(0, nullptr);
    static lws_protocols protocols[2][2] = {};
    lws_protocols *own = protocols[port == CONTEXT_PORT_NO_LISTEN ? 0 : 1];
    own[0].name = "default";
    own[0].callback = callback;
    own[0].rx_buffer_size = own[0].tx_packet_size = CHUNK_BYTES;
    lws_context_creation_info info = {};
    info.port = port;
    info.protocols = own;
    info.user = user;
    info.pt_serv_buf_size = CHUNK_BYTES;
    info.retry_and_idle_policy = &SIGNS_OF_LIFE;
    info.gid = gid_t(-1);
    info.uid = uid_t(-1);
    if (encrypted) info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;  // reads all the certificates that this machine trusts
    return lws_create_context(&info);
}

// One service takes one message from each line. A match with many peers has more of them in a frame. `work` counts the
// bytes that came, and what was written as one.
void work_off(lws_context *context, size_t &work) {
    constexpr size_t MOST = 2 << 20;  // nobody can hold up a frame for ever
    work = 0;
    for (size_t rounds = 0, before = 1; work != before && work < MOST && rounds < 1000; ++rounds) {
        before = work;
        lws_service(context, -1);
    }
}

}  // namespace

struct WebSocket::Line {
    WebSocket &owner;
    End end;
    std::vector<SocketMessage> inbox;
    lws_context *context = nullptr;
    size_t work = 0;
    std::string host, path, failure;
    int port = 0;
    bool encrypted = false;
    bool connecting = false;               // to one of the addresses
    std::shared_ptr<Lookup> lookup;        // until one of its addresses has answered

    explicit Line(WebSocket &owner) : owner(owner) {}
    ~Line() {
        if (context) lws_context_destroy(context);
    }
    void closed(int code, const std::string &reason) {
        if (owner.state == State::CLOSED) return;
        owner.state = State::CLOSED;
        if (owner.close_code == 0) owner.close_code = code;
        if (owner.close_reason.empty()) owner.close_reason = reason;
        end.socket = nullptr;
    }
    // The next address is tried once the one before has failed.
    void try_next() {
        if (!lookup || !lookup->done || connecting) return;
        if (lookup->addresses.empty()) return closed(0, failure);
        const std::string address = std::move(lookup->addresses.front());
        lookup->addresses.pop_front();
        lws_client_connect_info info = {};
        info.context = context;
        info.address = address.c_str();
        info.host = info.origin = host.c_str();
        info.port = port;
        info.path = path.c_str();
        info.ssl_connection = encrypted ? LCCSCF_USE_SSL : 0;
        info.retry_and_idle_policy = &SIGNS_OF_LIFE;
        connecting = true;
        if (!lws_client_connect_via_info(&info)) connecting = false;
    }
    static int happened(lws *socket, lws_callback_reasons reason, void *, void *in, size_t size) {
        auto *line = static_cast<Line *>(lws_context_user(lws_get_context(socket)));
        if (!line || (line->end.socket && line->end.socket != socket)) return 0;
        switch (reason) {
        case LWS_CALLBACK_CLIENT_ESTABLISHED:
            line->end.socket = socket;
            line->owner.state = State::OPEN;
            line->lookup.reset();
            break;
        case LWS_CALLBACK_CLIENT_RECEIVE:
            line->work += size;
            if (line->end.receive(in, size)) line->inbox.push_back({!lws_frame_is_binary(socket), std::exchange(line->end.arriving, {})});
            return line->end.closing ? -1 : 0;
        case LWS_CALLBACK_CLIENT_WRITEABLE: return ++line->work, line->end.write() ? 0 : -1;
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            if (size >= 2) {
                const auto *bytes = static_cast<const unsigned char *>(in);
                line->owner.close_code = bytes[0] << 8 | bytes[1];
                line->owner.close_reason.assign(reinterpret_cast<const char *>(bytes) + 2, size - 2);
            }
            break;
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
            line->connecting = false;
            line->failure.assign(static_cast<const char *>(in), in ? size : 0);
            break;
        case LWS_CALLBACK_CLIENT_CLOSED: line->closed(1006, ""); break;
        default: break;
        }
        return 0;
    }
};

WebSocket::WebSocket(const std::string &url) : line(std::make_unique<Line>(*this)) {
    std::string parts = url;  // is cut into pieces in place
    const char *protocol = nullptr, *host = nullptr, *path = nullptr;
    int port = 0;
    const bool known = !url.empty() && lws_parse_uri(parts.data(), &protocol, &host, &port, &path) == 0;
    const std::string scheme = known ? protocol : "";
    line->encrypted = scheme == "wss";
    if (scheme == "ws" || line->encrypted) line->context = context_for(Line::happened, CONTEXT_PORT_NO_LISTEN, line.get(), line->encrypted);
    if (!line->context) {
        state = State::CLOSED;
        return;
    }
    line->host = host;
    line->port = port;
    line->path = std::string("/") + path;
    line->lookup = Lookup::begin(line->host);
}
WebSocket::~WebSocket() = default;

void WebSocket::poll() {
    if (state == State::CONNECTING) line->try_next();
    if (state != State::CLOSED) work_off(line->context, line->work);
}
void WebSocket::send(SocketMessage message) { line->end.send(std::move(message)); }
bool WebSocket::is_sending() const { return state == State::OPEN && line->end.waiting + line->end.leaving > 0; }
std::vector<SocketMessage> WebSocket::take() { return std::exchange(line->inbox, {}); }

// What was sent before still goes out, as far as the network takes it now.
void WebSocket::close(int code, const std::string &reason) {
    if (state == State::OPEN) {
        line->end.closing = true;
        line->end.close_code = code;
        line->end.close_reason = reason;
        lws_callback_on_writable(line->end.socket);
        for (int i = 0; i < 100 && state == State::OPEN; ++i) poll();
    }
    state = State::CLOSED;
}

struct WebSocketServer::Hall {
    struct Guest : End {
        std::string house;
    };
    std::map<int64_t, Guest> guests;
    std::vector<Event> events;
    lws_context *context = nullptr;
    int64_t newest = 0;
    size_t work = 0;

    ~Hall() {
        if (context) lws_context_destroy(context);
    }
    // When all together fill the memory, who holds the most of it goes.
    void limit_memory() {
        size_t held = 0;
        End *greediest = nullptr;
        for (auto &entry : guests) {
            End &guest = entry.second;
            held += guest.held();
            if (!greediest || guest.held() > greediest->held()) greediest = &guest;
        }
        if (held > MOST_HELD) greediest->let_go();
    }
    static int happened(lws *socket, lws_callback_reasons reason, void *, void *in, size_t size) {
        auto *hall = static_cast<Hall *>(lws_context_user(lws_get_context(socket)));
        if (!hall) return 0;
        const int64_t guest = int64_t(reinterpret_cast<intptr_t>(lws_get_opaque_user_data(socket)));
        const auto found = hall->guests.find(guest);
        Guest *end = found == hall->guests.end() ? nullptr : &found->second;
        switch (reason) {
        case LWS_CALLBACK_ESTABLISHED: {
            std::string house = house_of(socket);
            const auto lives_there = [&](const auto &other) { return other.second.house == house; };
            if (std::count_if(hall->guests.begin(), hall->guests.end(), lives_there) >= MOST_LINES) return -1;
            lws_set_opaque_user_data(socket, reinterpret_cast<void *>(intptr_t(++hall->newest)));
            hall->guests[hall->newest].socket = socket;
            hall->guests[hall->newest].house = std::move(house);
            hall->events.push_back({Event::Kind::JOINED, hall->newest, {}});
            break;
        }
        case LWS_CALLBACK_RECEIVE:
            hall->work += size;
            if (end && end->receive(in, size))
                hall->events.push_back({Event::Kind::MESSAGE, guest, {!lws_frame_is_binary(socket), std::exchange(end->arriving, {})}});
            return end && end->closing ? -1 : 0;
        case LWS_CALLBACK_SERVER_WRITEABLE: return ++hall->work, end && end->write() ? 0 : -1;
        case LWS_CALLBACK_CLOSED:
            if (!end) break;
            hall->guests.erase(found);
            hall->events.push_back({Event::Kind::LEFT, guest, {}});
            break;
        default: break;
        }
        return 0;
    }
};

WebSocketServer::WebSocketServer(int port) : hall(std::make_unique<Hall>()) {
    hall->context = context_for(Hall::happened, port, hall.get());
    if (hall->context) port_ = port ? port : lws_get_vhost_listen_port(lws_get_vhost_by_name(hall->context, "default"));
}
WebSocketServer::~WebSocketServer() = default;

void WebSocketServer::poll() {
    if (!hall->context) return;
    hall->limit_memory();
    work_off(hall->context, hall->work);
}
void WebSocketServer::wait(int milliseconds) {
    poll();
    if (hall->events.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
std::vector<WebSocketServer::Event> WebSocketServer::take() { return std::exchange(hall->events, {}); }
void WebSocketServer::send(int64_t guest, SocketMessage message) {
    if (const auto found = hall->guests.find(guest); found != hall->guests.end()) found->second.send(std::move(message));
}
std::string WebSocketServer::house(int64_t guest) const {
    const auto found = hall->guests.find(guest);
    return found == hall->guests.end() ? "" : found->second.house;
}
void WebSocketServer::close(int64_t guest) {
    if (const auto found = hall->guests.find(guest); found != hall->guests.end()) found->second.let_go();
}
#endif
