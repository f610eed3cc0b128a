#include "net/lockstep.h"

#include <algorithm>
#include <utility>

#include "engine/core/contains.h"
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

Lockstep::Packet Lockstep::packet_of(const Value::List &written) {
    Packet packet{written, {}};
    for (const Value &command : written)
        if (command.is<Value::Dict>()) packet.commands.push_back(Command::parse(command));
    return packet;
}

bool Lockstep::ready(int64_t turn) {
    while (sent_through < turn + delay) {
        ++sent_through;
        const Value::List orders = std::exchange(outbox, {});
        if (!alone()) broadcast({{"k", "turn"}, {"t", sent_through}, {"o", orders}});
        book[sent_through][local_seat] = packet_of(orders);
    }
    return missing(turn).empty();
}

std::vector<int32_t> Lockstep::missing(int64_t turn) const {
    std::vector<int32_t> awaited;
    if (turn < start_turn + delay) return awaited;  // nobody could have sent anything for these
    for (const int32_t seat : seats) {
        if (seat == local_seat) continue;
        const auto last = last_turn.find(seat);
        if (last != last_turn.end() && turn > last->second) continue;
        if (!has_packet(turn, seat)) awaited.push_back(seat);
    }
    return awaited;
}

bool Lockstep::has_packet(int64_t turn, int32_t seat) const {
    const auto packets = book.find(turn);
    return packets != book.end() && packets->second.count(seat);
}

int32_t Lockstep::inject(World &world, int64_t turn) {
    int32_t count = 0;
    if (const auto packets = book.find(turn); packets != book.end())
        for (const auto &packet : packets->second)
            for (const Command &command : packet.second.commands) {
                world.order(packet.first, command);  // refused here, it is refused on every machine
                ++count;
            }
    const int64_t cut = turn - KEEP_TURNS;
    if (cut > start_turn && cut % 100 == 0) {
        book.erase(book.begin(), book.lower_bound(cut));
        own_digests.erase(own_digests.begin(), own_digests.lower_bound(cut));
    }
    return count;
}

void Lockstep::completed(const World &world, int64_t turns_done) {
    if (alone() || turns_done % HASH_EVERY != 0) return;
    const std::string digest = world.state_hash().substr(0, 24);
    own_digests[turns_done] = digest;
    broadcast({{"k", "hash"}, {"t", turns_done}, {"h", digest}, {"e", epoch}});
    record(turns_done, local_seat, digest);
}

void Lockstep::record(int64_t turn, int32_t seat, const std::string &digest) {
    // No honest peer is farther ahead, and nobody may fill the memory with turns that never come.
    if (turn < 0 || turn > sent_through + KEEP_TURNS) return;
    pending[turn][seat] = digest;
    compare(turn);
}

void Lockstep::compare(int64_t turn) {
    const std::map<int32_t, std::string> &digests = pending[turn];
    for (const int32_t seat : playing_seats())
        if (!digests.count(seat)) return;
    Event event{Event::Kind::DESYNC, -1, turn, digests};
    pending.erase(turn);
    const std::string &first = event.hashes.begin()->second;
    if (std::all_of(event.hashes.begin(), event.hashes.end(), [&](const auto &entry) { return entry.second == first; })) return;
    ++desyncs;
    events.push_back(std::move(event));
    if (is_host() && resyncs < MAX_RESYNCS) events.push_back({Event::Kind::RESYNC_WANTED, local_seat, turn});
}

void Lockstep::receive(const Value::Dict &message) {
    const std::string kind = Wire::s(message, "k");
    const int32_t seat = int32_t(std::clamp<int64_t>(Wire::i(message, "s", -1), -1, 255));
    const int64_t turn = Wire::i(message, "t", -1);
    if (kind == "turn") {
        if (!is_other(seat) || turn < start_turn + delay || turn > sent_through + KEEP_TURNS) return;
        book[turn][seat] = packet_of(Wire::list(message, "o"));
        int64_t &through = heard.try_emplace(seat, start_turn + delay - 1).first->second;
        while (has_packet(through + 1, seat)) ++through;
    } else if (kind == "hash") {
        if (is_other(seat) && Wire::i(message, "e", -1) == epoch) record(turn, seat, Wire::s(message, "h"));
    } else if (kind == "left") {
        seat_left(seat);
    } else if (kind == "resync") {
        if (is_host()) events.push_back({Event::Kind::RESYNC_WANTED, seat, turn});
    } else if (kind == "state") {
        if (seat != host_seat || is_host() || Wire::i(message, "e", -1) <= epoch) return;
        Event event{Event::Kind::STATE, seat, turn};
        event.epoch = Wire::i(message, "e");
        event.data = Wire::bytes(message, "d");
        event.size = Wire::i(message, "n");
        events.push_back(std::move(event));
    } else if (kind == "pause") {
        Event event{Event::Kind::PAUSE, seat};
        event.on = Wire::b(message, "on");
        events.push_back(std::move(event));
    }
}

void Lockstep::seat_left(int32_t seat) {
    if (!is_other(seat)) return;
    // It plays the turns that it has sent without a gap. What lies behind one was made up: nobody could fill the gap now.
    const int64_t last = heard.try_emplace(seat, start_turn + delay - 1).first->second;
    last_turn[seat] = last;
    for (auto turn = book.upper_bound(last); turn != book.end(); ++turn) turn->second.erase(seat);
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
            turns.push_back(Value::Dict{{"turn", turn->first}, {"seat", int64_t(packet.first)}, {"orders", packet.second.written}});
    return turns;
}
