#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "net/lockstep.h"
#include "net/relay_transport.h"

// One peer's place in a room on the relay: from the code that friends type in to the match that all begin alike, and
// then the line on which their orders travel. There is one at a time; a failed one stays until it is left, so that the
// card can say why.
class NetSession : public Pipe {
public:
    static constexpr int64_t PROTOCOL = 1;
    static constexpr double PING_SECONDS = 2.0, ANSWER_SECONDS = 2.0;
    static constexpr double PONG_SECONDS = 0.5;    // between two answers to one peer: who asks more often isn't told more
    enum class Phase : uint8_t { CONNECTING, LOBBY, JOINED, WELCOMED, STARTING, PLAYING, FAILED, CLOSED };

    static const std::shared_ptr<NetSession> &current();
    static NetSession &host_game(const std::string &url = "");
    static NetSession &join_game(const std::string &room_code, const std::string &url = "");
    static void leave_current();
    static Value::Dict identity();  // what peers compare before they play together

    NetSession(bool host, std::string code) : code(std::move(code)), host(host) {}

    bool is_host() const { return host; }
    bool active() const { return phase != Phase::CLOSED && phase != Phase::FAILED; }
    // Welcomed, ascending. A guest counts once it is known how far away he is, or after two seconds without an answer.
    std::vector<int32_t> guests() const;
    std::map<int32_t, int32_t> seat_plan(int32_t sides, int32_t host_human) const; // peer to seat

    void poll(double delta = 0.0);                 // once a frame
    void publish_lobby(const Value::Dict &summary);
    int64_t choose_delay() const;                  // turns, for the slowest guest
    // Begins the match for everybody. What the host's own is made from; empty when it can't begin.
    Value::Dict start(const Value::Dict &match_settings);
    void leave();

    std::vector<Value::Dict> take() override;
    void send(const Value::Dict &message) override { transport.send(message); }

    RelayTransport transport;
    Phase phase = Phase::CONNECTING;
    std::string code, error;                       // the room's; and why the session ended
    Value::Dict lobby, settings;
    int32_t you = -1, local_seat = -1, host_seat = 0;
    int64_t delay = 2;
    double rtt_ms = -1.0;                          // smoothed; below 0 until known

private:
    struct Member {
        std::string build;
        bool greeted = false, welcomed = false;
        double rtt_ms = -1.0;
        int64_t since = 0;                         // microseconds
    };
    struct Asker {
        std::optional<int64_t> stamp;              // of the newest ping without an answer
        double answered = -1e9;
    };
    void receive(const Value::Dict &message);
    void from_relay(const Value::Dict &message);
    void hello(int32_t from, const Value::Dict &message);
    void ping(Value::Dict message);
    void answer_pings();
    void pong(int32_t from, int64_t stamp);
    void begin(const Value::Dict &message);
    void fail(std::string reason);

    const bool host;
    std::map<int32_t, Member> members;             // the host's list, by peer
    std::vector<Value::Dict> match_messages;
    bool match_heard = false;                      // until then a match is loaded, and answers to pings are late
    std::map<int64_t, bool> pings;                 // sent lately, by stamp; whether anybody has answered
    double next_ping = 0.0;
    std::map<int32_t, Asker> askers;               // by peer
    Value::Dict own;                               // identity, once the line is open
};
