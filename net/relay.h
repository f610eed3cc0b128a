#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "engine/platform/web_socket.h"

// The relay: rooms of peers who hear each other. It understands nothing of the game, puts the sender's number before
// each message, and lets nobody speak who is in no room. One program for development and for whoever runs games for
// friends: tools/online/relay.cpp.
class Relay {
public:
    static constexpr size_t ROOM_SIZE = 8;
    static constexpr size_t MOST_ROOMS = 1000;
    static constexpr int ROOMS_OF_A_HOUSE = 20;       // opened from one address
    // Nobody finds a room by trying: after a few wrong codes whoever calls from that address has to wait.
    static constexpr int FREE_TRIES = 5;
    static constexpr double WRONG_CODE_SECONDS = 2.0;
    // Who says more than this at once, and more than so much a second, has to go before he drowns the others. Many small
    // messages do that, too: each counts as what it costs them. Only a host has long ones, of his match: they count as small.
    static constexpr double MOST_SAID = 1 << 20, SAID_A_SECOND = 256 << 10;
    static constexpr double NEWCOMERS_SHARE = 0.1;    // of the former: nobody gets another whole one by coming again

    explicit Relay(int port) : server(port) {}
    int port() const { return server.port(); }
    void poll();
    void serve(int milliseconds);   // polls, then sleeps if nothing has happened
    std::string url() const { return "ws://127.0.0.1:" + std::to_string(port()) + "/vlk-net"; }

    double delay_seconds = 0.0;     // of each message on its way, to try out distant friends
    double pace = 1.0;              // of the matches, to try them out faster than people play

private:
    struct Room {
        std::map<int32_t, int64_t> peers;  // number to guest; the host is 0
        int32_t newest = 0;                // number that was given
        bool locked = false;
        std::string house;                 // from which it was opened
    };
    struct House {
        int rooms = 0;
        double patience = 0.0;             // when the last of its wrong codes is forgotten
    };
    struct Place {
        std::string code;
        int32_t peer = 0;
        double said = 0.0, heard_at = 0.0; // of late, and when he last spoke
    };
    struct Late {
        double due = 0.0;
        int64_t guest = 0;
        SocketMessage message;
    };

    void handle(const WebSocketServer::Event &event);
    void control(int64_t guest, std::string_view text);
    void join(int64_t guest, const std::string &code);
    void let_in(double now);
    void pass_on(int64_t guest, const SocketMessage &message);
    void leave(int64_t guest);
    void send(int64_t guest, SocketMessage message);
    void say(int64_t guest, const Value::Dict &words);
    void refuse(int64_t guest, const char *reason) { say(guest, {{"op", "error"}, {"reason", reason}}); }
    std::string new_code() const;

    WebSocketServer server;
    std::map<std::string, Room> rooms;     // by code
    std::map<int64_t, Place> places;       // where each guest is
    std::map<std::string, House> houses;   // by address; see WebSocketServer::house()
    std::map<int64_t, std::string> asking; // guests with the codes that they have told
    std::vector<Late> late;                // in the order in which they are due
};
