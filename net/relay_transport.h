#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "engine/platform/web_socket.h"

// One peer's line to the relay, which keeps the rooms. Text frames are words with the relay itself; binary frames go on
// to everybody else in the room, with the sender's number in front.
class RelayTransport {
public:
    static constexpr const char *DEFAULT_URL = "wss://velkorin.example/vlk-net";
    static constexpr size_t SHORT_BYTES = 256 << 10;  // of a message; only the host's map and match are longer
    enum class State : uint8_t { IDLE, CONNECTING, OPEN, CLOSED };

    // The environment's VLK_RELAY, or the argument "--relay=", or the game's own.
    static std::string relay_url();

    bool open(const std::string &address = "");  // false when it can't even be tried
    void poll();                                 // once a frame
    bool is_open() const { return state == State::OPEN; }
    void send(const Value::Dict &message);
    void send_control(const Value::Dict &message);
    void finish_sending(double most_seconds);    // before this machine is busy with something else
    // What has arrived, in order: the relay's own words with "relay" true, game messages with their sender as "from",
    // and for whoever left from a seat of the match a message "left" as if he had sent it.
    std::vector<Value::Dict> take();
    // Who sits where in the match, by peer. Some may have left while it was being agreed on: they leave it now.
    void seat(std::map<int32_t, int32_t> seats);
    void close();

    std::string url;
    State state = State::IDLE;
    int close_code = 0;
    std::string close_reason;
    std::map<int32_t, int32_t> seat_of;          // once the match has started
    int64_t sent_messages = 0, sent_bytes = 0;

private:
    void receive(const SocketMessage &frame);
    void tell_closed();
    void tell_left(int32_t peer);

    std::unique_ptr<WebSocket> socket;
    std::vector<Value::Dict> inbox;
    std::set<int32_t> gone;                      // peers who left the room
};

// How a message looks on the way.
std::string encode_message(const Value::Dict &message);
std::optional<Value::Dict> decode_message(std::string_view bytes);
