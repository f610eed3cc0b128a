#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Whole messages over a line that stays open. Nothing happens but in poll(), which never waits. A page has none of
// this: its lines never open.
struct SocketMessage {
    static constexpr size_t HEAD = 256;          // what the smallest takes, too, in memory and on the network

    bool is_text = false;
    std::string bytes;
    size_t cost() const { return bytes.size() + HEAD; }
};

class WebSocket {
public:
    enum class State : uint8_t { CONNECTING, OPEN, CLOSED };

    explicit WebSocket(const std::string &url);  // "ws://localhost:7070/room"; CLOSED at once when that can't be tried
    ~WebSocket();

    void poll();
    void send(SocketMessage message);
    bool is_sending() const;                     // something still waits for the network
    std::vector<SocketMessage> take();           // what has arrived
    void close(int code, const std::string &reason);

    State state = State::CONNECTING;
    int close_code = 0;
    std::string close_reason;

private:
    struct Line;
    std::unique_ptr<Line> line;
};

// The other end, for the relay and for tests.
class WebSocketServer {
public:
    struct Event {
        enum class Kind : uint8_t { JOINED, MESSAGE, LEFT };
        Kind kind = Kind::MESSAGE;
        int64_t guest = 0;                       // never used again
        SocketMessage message;
    };

    explicit WebSocketServer(int port);          // 0 takes any that is free
    ~WebSocketServer();

    int port() const { return port_; }           // 0 when none could be had
    void poll();
    void wait(int milliseconds);                 // polls, then sleeps if nothing has happened
    std::vector<Event> take();
    void send(int64_t guest, SocketMessage message);  // who reads far too slowly is let go
    std::string house(int64_t guest) const;      // the same for all whose lines come from one address
    void close(int64_t guest);                   // at once, whether he listens or not

private:
    struct Hall;
    std::unique_ptr<Hall> hall;
    int port_ = 0;
};
