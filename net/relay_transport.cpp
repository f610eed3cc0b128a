#include "net/relay_transport.h"

#include <cstdlib>
#include <utility>

#include "engine/core/json.h"
#include "engine/core/state.h"
#include "engine/platform/clock.h"
#include "net/wire.h"
#include "player/launch.h"

std::string encode_message(const Value::Dict &message) { return save_state(Value(message)); }

std::optional<Value::Dict> decode_message(std::string_view bytes) {
    // Orders, the largest honest messages that aren't packed anyway, take up to nine times their bytes.
    const size_t room = 4096 + 16 * bytes.size();
    Value value;
    if (!load_state(value, bytes, room).empty() || !value.is<Value::Dict>()) return std::nullopt;
    return std::move(*value.as<Value::Dict>());
}

std::string RelayTransport::relay_url() {
    if (const char *set = std::getenv("VLK_RELAY"); set && *set) return set;
    constexpr std::string_view FLAG = "--relay=";
    for (const std::string &argument : Launch::arguments())
        if (argument.starts_with(FLAG)) return argument.substr(FLAG.size());
    return DEFAULT_URL;
}

bool RelayTransport::open(const std::string &address) {
    url = address.empty() ? relay_url() : address;
    socket = std::make_unique<WebSocket>(url);
    state = State::CONNECTING;
    if (socket->state != WebSocket::State::CLOSED) return true;
    close_reason = "connect_failed";
    tell_closed();
    return false;
}

void RelayTransport::tell_closed() {
    state = State::CLOSED;
    inbox.push_back({{"relay", true}, {"op", "closed"}, {"code", int64_t(close_code)}, {"reason", close_reason}});
}

void RelayTransport::poll() {
    if (state == State::IDLE || state == State::CLOSED) return;
    socket->poll();
    if (socket->state == WebSocket::State::OPEN) state = State::OPEN;
    for (const SocketMessage &frame : socket->take()) receive(frame);
    if (socket->state != WebSocket::State::CLOSED) return;
    close_code = socket->close_code;
    if (close_reason.empty()) close_reason = socket->close_reason;
    tell_closed();
}

void RelayTransport::receive(const SocketMessage &frame) {
    if (frame.is_text) {
        std::optional<Value> said = parse_json(frame.bytes);
        if (!said || !said->is<Value::Dict>()) return;
        Value::Dict message = std::move(*said->as<Value::Dict>());
        message["relay"] = true;
        const int32_t peer = int32_t(Wire::i(message, "peer", -1));
        const std::string operation = Wire::s(message, "op");
        inbox.push_back(std::move(message));
        if (operation == "peer_joined") gone.erase(peer);  // somebody else with the same number
        if (operation == "peer_left" && gone.insert(peer).second) tell_left(peer);
        return;
    }
    if (frame.bytes.size() < 2) return;
    const int32_t from = uint8_t(frame.bytes[0]);
    const bool is_long = frame.bytes.size() > SHORT_BYTES;
    if (is_long && from != 0) return;
    std::optional<Value::Dict> message = decode_message(std::string_view(frame.bytes).substr(1));
    if (!message) return;
    const std::string kind = Wire::s(*message, "k");
    if (is_long && kind != "start" && kind != "state") return;
    message->erase("relay");  // only the relay itself speaks as the relay
    (*message)["from"] = int64_t(from);
    inbox.push_back(std::move(*message));
}

void RelayTransport::tell_left(int32_t peer) {
    if (const auto seat = seat_of.find(peer); seat != seat_of.end())
        inbox.push_back({{"k", "left"}, {"s", int64_t(seat->second)}, {"from", int64_t(peer)}});
}

void RelayTransport::seat(std::map<int32_t, int32_t> seats) {
    seat_of = std::move(seats);
    for (const int32_t peer : gone) tell_left(peer);
}

void RelayTransport::send(const Value::Dict &message) {
    if (!is_open()) return;
    std::string bytes = encode_message(message);
    ++sent_messages;
    sent_bytes += int64_t(bytes.size());
    socket->send({false, std::move(bytes)});
}

void RelayTransport::send_control(const Value::Dict &message) {
    if (is_open()) socket->send({true, write_json(message)});
}

void RelayTransport::finish_sending(double most_seconds) {
    for (const double end = seconds_now() + most_seconds; is_open() && socket->is_sending() && seconds_now() < end;) poll();
}

std::vector<Value::Dict> RelayTransport::take() { return std::exchange(inbox, {}); }

void RelayTransport::close() {
    if (state == State::CONNECTING || state == State::OPEN) socket->close(1000, "bye");
    state = State::CLOSED;
}
