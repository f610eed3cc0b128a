#include "net/lockstep.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/contains.h"
#include "engine/core/state.h"
#include "net/relay_transport.h"
#include "net/wire.h"
#include "sim/world.h"

Lockstep::Lockstep(Pipe &transport, std::vector<int32_t> human_seats, int32_t local_seat, int32_t host_seat, int64_t delay, int64_t start_turn)
    : local_seat(local_seat), host_seat(host_seat), delay(std::clamp<int64_t>(delay, 1, MAX_DELAY)), start_turn(start_turn),
      transport(transport), seats(std::move(human_seats)), sent_through(start_turn + this->delay - 1) {
    std::sort(seats.begin(), seats.end());
}

std::vector<int32_t> Lockstep::playing_seats() const {
    std::vector<int32_t> playing;
    for (const int32_t seat : seats)
        if (!has_left(seat)) playing.push_back(seat);
    return playing;
}

bool Lockstep::is_other(int32_t seat) const {
    return seat != local_seat && !has_left(seat) && contains(seats, seat);
}

void Lockstep::broadcast(Value::Dict message) {
    message["s"] = int64_t(local_seat);
    transport.send(message);
}

void Lockstep::poll() {
    for (const Value::Dict &message : transport.take()) receive(message);
}

// A seat's orders for a turn as bytes, cut to what a turn may carry in the same way on every machine.
static std::string packet_of(Value::List orders) {
    if (orders.size() > Lockstep::MOST_ORDERS) orders.resize(Lockstep::MOST_ORDERS);
    std::string packet = encode_message({{"o", std::move(orders)}});
    return packet.size() <= 2 * Lockstep::MOST_BYTES ? packet : "";
}

Value::List Lockstep::next_orders() {
    Value::List orders;
    for (size_t bytes = 0; !outbox.empty() && orders.size() < MOST_ORDERS; outbox.pop_front()) {
        bytes += save_state(outbox.front()).size();
        if (bytes > MOST_BYTES && !orders.empty()) break;
        orders.push_back(std::move(outbox.front()));
    }
    return orders;
}

bool Lockstep::ready(int64_t turn) {
    while (sent_through < turn + delay) {
        ++sent_through;
        const Value::List orders = next_orders();
        if (!alone()) broadcast({{"k", "turn"}, {"t", sent_through}, {"o", orders}});
        book[sent_through][local_seat] = packet_of(orders);
    }
    return missing(turn).empty();
}

std::vector<int32_t> Lockstep::missing(int64_t turn) const {
    std::vector<int32_t> awaited;
    if (turn < start_turn + delay) return awaited;  // nobody could have sent anything for these
    for (const int32_t seat : seats)
        if (is_other(seat) && turn > heard_through(seat)) awaited.push_back(seat);
    return awaited;
}

int64_t Lockstep::heard_through(int32_t seat) const {
    const auto last = heard.find(seat);
    return last == heard.end() ? start_turn + delay - 1 : last->second;
}

static Value::List read_orders(const std::string &packet) {
    const std::optional<Value::Dict> message = decode_message(packet);
    return message ? Wire::list(*message, "o") : Value::List();
}

int32_t Lockstep::inject(World &world, int64_t turn) {
    int32_t count = 0;
    if (const auto packets = book.find(turn); packets != book.end())
        for (const auto &packet : packets->second)
            for (const Value &order : read_orders(packet.second)) {
                if (!order.is<Value::Dict>()) continue;
                world.order(packet.first, Command::parse(order));  // refused here, it is refused on every machine
                ++count;
            }
    const int64_t cut = turn - KEEP_TURNS;
    if (cut > start_turn && cut % 100 == 0) {
        book.erase(book.begin(), book.lower_bound(cut));
        own_digests.erase(own_digests.begin(), own_digests.lower_bound(cut));
    }
    return count;
}

static std::string short_digest(const std::string &whole) { return whole.substr(0, 24); }

std::map<int32_t, std::string> Lockstep::digests_of_orders(int64_t turns_done) const {
    std::map<int32_t, std::string> packets;
    for (auto turn = book.lower_bound(turns_done - HASH_EVERY); turn != book.end() && turn->first < turns_done; ++turn)
        for (const auto &packet : turn->second) packets[packet.first] += packet.second;
    for (auto &seat : packets) seat.second = short_digest(state_digest(seat.second));
    return packets;
}

void Lockstep::completed(const World &world, int64_t turns_done) {
    if (alone() || turns_done % HASH_EVERY != 0) return;
    const Digests own{short_digest(world.state_hash()), digests_of_orders(turns_done)};
    own_digests[turns_done] = own.match;
    Value::Dict orders;
    for (const auto &seat : own.orders) orders[std::to_string(seat.first)] = seat.second;
    broadcast({{"k", "hash"}, {"t", turns_done}, {"h", own.match}, {"o", orders}, {"e", epoch}});
    record(turns_done, local_seat, own);
}

void Lockstep::record(int64_t turn, int32_t seat, Digests digests) {
    // No honest peer is farther ahead, and nobody may fill the memory with turns that never come.
    if (turn < 0 || turn % HASH_EVERY != 0 || turn > sent_through + KEEP_TURNS) return;
    pending[turn].try_emplace(seat, std::move(digests));
    compare(turn);
}

void Lockstep::compare(int64_t turn) {
    const std::map<int32_t, Digests> &waiting = pending[turn];
    for (const int32_t seat : playing_seats())
        if (!waiting.count(seat)) return;
    const std::map<int32_t, Digests> told = waiting;
    pending.erase(turn);
    Event event{Event::Kind::DESYNC, -1, turn};
    for (const auto &entry : told) event.hashes[entry.first] = entry.second.match;
    const std::string &first = event.hashes.begin()->second;
    if (std::all_of(event.hashes.begin(), event.hashes.end(), [&](const auto &entry) { return entry.second == first; })) return;
    ++desyncs;
    events.push_back(std::move(event));
    const bool repairable = resyncs < MAX_RESYNCS && !has_left(host_seat);
    if (repairable && is_host()) events.push_back({Event::Kind::RESYNC_WANTED, local_seat, turn});
    if (!repairable && !std::exchange(told_apart, true)) events.push_back({Event::Kind::APART, who_differs(told), turn});
}

// Whose orders this machine and another have heard differently; -1 when they are the same everywhere.
int32_t Lockstep::who_differs(const std::map<int32_t, Digests> &told) const {
    const std::map<int32_t, std::string> &here = told.at(local_seat).orders;
    const auto same = [&](int32_t peer, int32_t seat) {
        const auto own = here.find(seat), other = told.at(peer).orders.find(seat);
        return (own == here.end() ? "" : own->second) == (other == told.at(peer).orders.end() ? "" : other->second);
    };
    for (const auto &peer : told)
        for (const int32_t seat : seats) {
            if (same(peer.first, seat)) continue;
            // If the seat's own digest agrees with ours, the other peer is the one with false orders.
            return told.count(seat) && same(seat, seat) ? peer.first : seat;
        }
    return -1;
}

void Lockstep::receive(const Value::Dict &message) {
    const std::string kind = Wire::s(message, "k");
    const int32_t seat = int32_t(std::clamp<int64_t>(Wire::i(message, "s", -1), -1, 255));
    const int64_t turn = Wire::i(message, "t", -1);
    if (kind == "turn") {
        // Nobody honest is farther ahead: he would need this machine's orders.
        if (!is_other(seat) || turn != heard_through(seat) + 1 || turn > sent_through + 2 * MAX_DELAY) return;
        book[turn][seat] = packet_of(Wire::list(message, "o"));
        heard[seat] = turn;
    } else if (kind == "hash") {
        if (!is_other(seat) || Wire::i(message, "e", -1) != epoch) return;
        Digests digests{short_digest(Wire::s(message, "h")), {}};
        const Value::Dict &orders = Wire::dict(message, "o");
        for (const int32_t player : seats)
            if (const std::string key = std::to_string(player); orders.contains(key))
                digests.orders[player] = short_digest(Wire::s(orders, key));
        record(turn, seat, std::move(digests));
    } else if (kind == "left") {
        seat_left(seat);
    } else if (kind == "resync") {
        // One answer is for all, and each is a halt for all: they become rarer.
        if (!is_host() || sent_through < answers_again) return;
        answers_again = sent_through + (HASH_EVERY << std::min<int64_t>(resyncs, 10));
        events.push_back({Event::Kind::RESYNC_WANTED, seat, turn});
    } else if (kind == "state") {
        if (seat != host_seat || is_host() || Wire::i(message, "e", -1) <= epoch) return;
        Event event{Event::Kind::STATE, seat, turn};
        event.epoch = Wire::i(message, "e");
        // The host's match is near this one in time, since neither goes on without the other's orders.
        const bool near = std::abs(double(turn) - double(sent_through)) <= 4 * MAX_DELAY;
        if (near && sent_through >= takes_again) event.data = Wire::bytes(message, "d");
        event.size = Wire::i(message, "n");
        put_newest(std::move(event));
    } else if (kind == "pause") {
        Event event{Event::Kind::PAUSE, seat};
        event.on = Wire::b(message, "on");
        put_newest(std::move(event));
    }
}

// Of these only the last counts: thousands in a frame would hold it up.
void Lockstep::put_newest(Event event) {
    std::erase_if(events, [&](const Event &earlier) { return earlier.kind == event.kind; });
    events.push_back(std::move(event));
}

void Lockstep::seat_left(int32_t seat) {
    if (!is_other(seat)) return;
    const int64_t last = last_turn[seat] = heard_through(seat);
    events.push_back({Event::Kind::LEFT, seat, last + 1});
    // Digests that waited for this seat alone can be compared now.
    std::vector<int64_t> turns;
    for (const auto &entry : pending) turns.push_back(entry.first);
    if (!alone())
        for (const int64_t turn : turns) compare(turn);
}

int64_t Lockstep::takeover_turn(int32_t seat) const {
    const auto last = last_turn.find(seat);
    return last == last_turn.end() ? -1 : last->second + 1;
}

void Lockstep::send_state(int64_t turn, const std::string &data, int64_t size) {
    ++epoch, ++resyncs;
    pending.clear();
    broadcast({{"k", "state"}, {"t", turn}, {"e", epoch}, {"d", Wire::bytes_of(data)}, {"n", size}});
}

void Lockstep::took_state(int64_t new_epoch) {
    epoch = new_epoch;
    takes_again = sent_through + (HASH_EVERY / 2 << std::clamp<int64_t>(resyncs - MAX_RESYNCS, 0, 10));
    ++resyncs;
    pending.clear();
}

void Lockstep::ask_resync(int64_t turn) { broadcast({{"k", "resync"}, {"t", turn}, {"e", epoch}}); }

Value::Dict Lockstep::report() const {
    Value::List all;
    for (const int32_t seat : seats) all.push_back(int64_t(seat));
    Value::Dict left, hashes;
    for (const auto &entry : last_turn) left[std::to_string(entry.first)] = entry.second;
    for (const auto &entry : own_digests) hashes[std::to_string(entry.first)] = entry.second;
    return {{"local_seat", int64_t(local_seat)}, {"host_seat", int64_t(host_seat)}, {"seats", all}, {"delay", delay}, {"epoch", epoch},
            {"desyncs", desyncs}, {"resyncs", resyncs}, {"start_turn", start_turn}, {"sent_through", sent_through}, {"left", left}, {"hashes", hashes}};
}

Value::List Lockstep::turns_from(int64_t first) const {
    Value::List turns;
    for (auto turn = book.lower_bound(first); turn != book.end(); ++turn)
        for (const auto &packet : turn->second)
            turns.push_back(Value::Dict{{"turn", turn->first}, {"seat", int64_t(packet.first)}, {"orders", read_orders(packet.second)}});
    return turns;
}
