#include "engine/platform/web_socket.h"

#ifdef __EMSCRIPTEN__

struct WebSocket::Line {};
WebSocket::WebSocket(const std::string &) : state(State::CLOSED) {}
WebSocket::~WebSocket() = default;
void WebSocket::poll() {}
void WebSocket::send(SocketMessage) {}
std::vector<SocketMessage> WebSocket::take() { return {}; }
void WebSocket::close(int, const std::string &) {}

struct WebSocketServer::Hall {};
WebSocketServer::WebSocketServer(int) {}
WebSocketServer::~WebSocketServer() = default;
void WebSocketServer::poll() {}
void WebSocketServer::wait(int) {}
std::vector<WebSocketServer::Event> WebSocketServer::take() { return {}; }
void WebSocketServer::send(int64_t, SocketMessage) {}
void WebSocketServer::close(int64_t) {}

#else

#include <libwebsockets.h>

#include <chrono>
#include <deque>
#include <map>
#include <thread>
#include <utility>

namespace {

constexpr size_t BUFFER_BYTES = 16 << 20;  // of one message; the largest lawful one is the state of a whole match
constexpr size_t CHUNK_BYTES = 1 << 18;    // go at once: with the library's 4 KB a match's state takes 500 frames
constexpr size_t MOST_WAITING = 8192;      // messages that the other side hasn't taken

// Who has said nothing for a while is asked for a sign, and given up without one: a machine that vanished from the
// network closes no line. Long enough for one that is busy loading a match.
constexpr uint16_t ASK_SECONDS = 20, GIVE_UP_SECONDS = 60;
constexpr lws_retry_bo_t SIGNS_OF_LIFE = {nullptr, 0, 0, ASK_SECONDS, GIVE_UP_SECONDS, 0};

// One end of one line.
struct End {
    lws *socket = nullptr;
    std::deque<SocketMessage> outgoing;
    std::string arriving;
    bool closing = false;
    int close_code = 1000;
    std::string close_reason;

    void send(SocketMessage message) {
        if (!socket || closing || outgoing.size() >= MOST_WAITING) return;
        if (message.bytes.size() > BUFFER_BYTES) return;  // the other side would hang up
        outgoing.push_back(std::move(message));
        lws_callback_on_writable(socket);
    }
    // False when the line is to be closed.
    bool write() {
        while (!outgoing.empty() && !lws_send_pipe_choked(socket)) {
            SocketMessage message = std::move(outgoing.front());
            outgoing.pop_front();
            const size_t size = message.bytes.size();
            message.bytes.insert(0, size_t(LWS_PRE), '\0');  // the library writes its head there
            auto *start = reinterpret_cast<unsigned char *>(message.bytes.data()) + LWS_PRE;
            if (lws_write(socket, start, size, message.is_text ? LWS_WRITE_TEXT : LWS_WRITE_BINARY) < 0) return false;
        }
        if (!outgoing.empty()) lws_callback_on_writable(socket);
        else if (closing) {
            lws_close_reason(socket, lws_close_status(close_code), reinterpret_cast<unsigned char *>(close_reason.data()), close_reason.size());
            return false;
        }
        return true;
    }
    // True once a message is whole; it then lies in `arriving`.
    bool receive(const void *bytes, size_t size) {
        if (arriving.size() + size > BUFFER_BYTES) closing = true;  // says too much: not listened to any longer
        else arriving.append(static_cast<const char *>(bytes), size);
        return lws_is_final_fragment(socket) && lws_remaining_packet_payload(socket) == 0;
    }
};

lws_context *context_for(lws_callback_function *callback, int port, void *user) {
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
    if (port == CONTEXT_PORT_NO_LISTEN) info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
    return lws_create_context(&info);
}

// One service takes one message from each line. A match with many peers has more of them in a frame.
void work_off(lws_context *context, bool &worked) {
    constexpr int MOST = 1000;  // nobody can hold up a frame for ever
    int rounds = 0;
    do {
        worked = false;
        lws_service(context, -1);
    } while (worked && ++rounds < MOST);
}

}  // namespace

struct WebSocket::Line {
    WebSocket &owner;
    End end;
    std::vector<SocketMessage> inbox;
    lws_context *context = nullptr;
    bool worked = false;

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
    static int happened(lws *socket, lws_callback_reasons reason, void *, void *in, size_t size) {
        auto *line = static_cast<Line *>(lws_context_user(lws_get_context(socket)));
        if (!line || (line->end.socket && line->end.socket != socket)) return 0;
        switch (reason) {
        case LWS_CALLBACK_CLIENT_ESTABLISHED:
            line->end.socket = socket;
            line->owner.state = State::OPEN;
            break;
        case LWS_CALLBACK_CLIENT_RECEIVE:
            line->worked = true;
            if (line->end.receive(in, size)) line->inbox.push_back({!lws_frame_is_binary(socket), std::exchange(line->end.arriving, {})});
            return line->end.closing ? -1 : 0;
        case LWS_CALLBACK_CLIENT_WRITEABLE: return line->worked = true, line->end.write() ? 0 : -1;
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            if (size >= 2) {
                const auto *bytes = static_cast<const unsigned char *>(in);
                line->owner.close_code = bytes[0] << 8 | bytes[1];
                line->owner.close_reason.assign(reinterpret_cast<const char *>(bytes) + 2, size - 2);
            }
            break;
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR: line->closed(0, in ? std::string(static_cast<const char *>(in), size) : ""); break;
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
    if (scheme == "ws" || scheme == "wss") line->context = context_for(Line::happened, CONTEXT_PORT_NO_LISTEN, line.get());
    if (!line->context) {
        state = State::CLOSED;
        return;
    }
    const std::string whole_path = std::string("/") + path;
    lws_client_connect_info info = {};
    info.context = line->context;
    info.address = info.host = info.origin = host;
    info.port = port;
    info.path = whole_path.c_str();
    info.ssl_connection = scheme == "wss" ? LCCSCF_USE_SSL : 0;
    info.retry_and_idle_policy = &SIGNS_OF_LIFE;
    if (!lws_client_connect_via_info(&info)) state = State::CLOSED;
}
WebSocket::~WebSocket() = default;

void WebSocket::poll() {
    if (state != State::CLOSED) work_off(line->context, line->worked);
}
void WebSocket::send(SocketMessage message) { line->end.send(std::move(message)); }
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
    std::map<int64_t, End> guests;
    std::vector<Event> events;
    lws_context *context = nullptr;
    int64_t newest = 0;
    bool worked = false;

    ~Hall() {
        if (context) lws_context_destroy(context);
    }
    static int happened(lws *socket, lws_callback_reasons reason, void *, void *in, size_t size) {
        auto *hall = static_cast<Hall *>(lws_context_user(lws_get_context(socket)));
        if (!hall) return 0;
        const int64_t guest = int64_t(reinterpret_cast<intptr_t>(lws_get_opaque_user_data(socket)));
        const auto found = hall->guests.find(guest);
        End *end = found == hall->guests.end() ? nullptr : &found->second;
        switch (reason) {
        case LWS_CALLBACK_ESTABLISHED:
            lws_set_opaque_user_data(socket, reinterpret_cast<void *>(intptr_t(++hall->newest)));
            hall->guests[hall->newest].socket = socket;
            hall->events.push_back({Event::Kind::JOINED, hall->newest, {}});
            break;
        case LWS_CALLBACK_RECEIVE:
            hall->worked = true;
            if (end && end->receive(in, size))
                hall->events.push_back({Event::Kind::MESSAGE, guest, {!lws_frame_is_binary(socket), std::exchange(end->arriving, {})}});
            return end && end->closing ? -1 : 0;
        case LWS_CALLBACK_SERVER_WRITEABLE: return hall->worked = true, end && end->write() ? 0 : -1;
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
    if (hall->context) work_off(hall->context, hall->worked);
}
void WebSocketServer::wait(int milliseconds) {
    poll();
    if (hall->events.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
std::vector<WebSocketServer::Event> WebSocketServer::take() { return std::exchange(hall->events, {}); }
void WebSocketServer::send(int64_t guest, SocketMessage message) {
    if (const auto found = hall->guests.find(guest); found != hall->guests.end()) found->second.send(std::move(message));
}
void WebSocketServer::close(int64_t guest) {
    const auto found = hall->guests.find(guest);
    if (found == hall->guests.end()) return;
    found->second.closing = true;
    lws_callback_on_writable(found->second.socket);
}
#endif
