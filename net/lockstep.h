#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "sim/orders/command.h"

class World;

// Through which the peers of a match hear each other.
class Pipe {
public:
    virtual ~Pipe() = default;
    virtual std::vector<Value::Dict> take() = 0;
    virtual void send(const Value::Dict &message) = 0;
};

// Everybody plays the whole match; only people's orders travel. An order given now is carried out some turns later, on
// every machine in the same turn, and a turn begins only when everybody's orders for it are there. A turn is a step:
// turn 7 is the one that begins when seven are done.
//
// Nobody can tell one peer what another doesn't hear: what is said goes to all, in the same order, and of each seat only
// the next turn's first packet counts.
//
// Now and then the peers compare digests of their matches. If they differ, the host sends his, and the others take it
// over; the epoch counts these times, so that late digests of before are not compared. When that has been in vain too
// often, all are told, and whose orders weren't the same everywhere.
class Lockstep {
public:
    static constexpr int64_t HASH_EVERY = 50;     // turns between digests
    static constexpr int64_t MAX_RESYNCS = 8;
    static constexpr int64_t KEEP_TURNS = 600;
    static constexpr int64_t MAX_DELAY = 8;
    // A turn carries what a person can give in a tenth of a second; the rest goes with the next. So ten turns a second
    // stay below what the relay lets a guest say, whatever he does. An order to 400 people takes 18 KB.
    static constexpr size_t MOST_ORDERS = 16, MOST_BYTES = 24 << 10;

    struct Event {
        enum class Kind : uint8_t { LEFT, DESYNC, APART, RESYNC_WANTED, STATE, PAUSE };
        Kind kind = Kind::LEFT;
        int32_t seat = -1;                        // APART: whose orders differ, if any do
        int64_t turn = 0;                         // LEFT: the first one that the seat no longer plays
        std::map<int32_t, std::string> hashes{};  // DESYNC: by seat
        int64_t epoch = 0, size = 0;              // STATE
        std::string data{};
        bool on = false;                          // PAUSE
    };

    Lockstep(Pipe &transport, std::vector<int32_t> human_seats, int32_t local_seat, int32_t host_seat, int64_t delay = 2,
             int64_t start_turn = 0);

    bool is_host() const { return local_seat == host_seat; }
    std::vector<int32_t> playing_seats() const;
    bool alone() const { return playing_seats().size() <= 1; }

    void submit(const Command &command) { outbox.push_back(command.to_value()); }
    void broadcast(Value::Dict message);
    void poll();

    bool ready(int64_t turn);                     // sends what this machine owes first
    std::vector<int32_t> missing(int64_t turn) const;
    int32_t inject(World &world, int64_t turn);   // hands the turn's orders to the match; how many there were
    void completed(const World &world, int64_t turns_done);

    // The two ends of a repair.
    void send_state(int64_t turn, const std::string &data, int64_t size);
    void took_state(int64_t new_epoch);
    void ask_resync(int64_t turn);

    void receive(const Value::Dict &message);
    void seat_left(int32_t seat);
    int64_t takeover_turn(int32_t seat) const;    // -1 while it plays

    Value::Dict report() const;
    Value::List turns_from(int64_t first) const;  // for the report of a difference

    std::vector<Event> events;                    // for the match to handle and clear
    const int32_t local_seat, host_seat;
    const int64_t delay, start_turn;
    int64_t epoch = 0, desyncs = 0, resyncs = 0;
    bool told_apart = false;

private:
    // What a peer tells of its match when the turns so far are done.
    struct Digests {
        std::string match;
        std::map<int32_t, std::string> orders;    // of each seat, since the digests before
    };
    Value::List next_orders();
    bool has_left(int32_t seat) const { return last_turn.count(seat) > 0; }
    bool is_other(int32_t seat) const;            // another machine's, and still here
    int64_t heard_through(int32_t seat) const;
    std::map<int32_t, std::string> digests_of_orders(int64_t turns_done) const;
    int32_t who_differs(const std::map<int32_t, Digests> &told) const;
    void put_newest(Event event);
    void record(int64_t turn, int32_t seat, Digests digests);
    void compare(int64_t turn);

    Pipe &transport;
    std::vector<int32_t> seats;                   // of people, ascending
    std::map<int64_t, std::map<int32_t, std::string>> book;  // the orders of each turn and seat, as they travelled
    std::deque<Value> outbox;
    int64_t sent_through;
    int64_t answers_again = 0, takes_again = 0;   // the turns from which another repair is given and taken
    std::map<int64_t, std::map<int32_t, Digests>> pending;  // that wait for the others'
    std::map<int32_t, int64_t> heard;             // the last turn whose orders each seat has sent
    std::map<int32_t, int64_t> last_turn;         // of those who left
    std::map<int64_t, std::string> own_digests;
};
