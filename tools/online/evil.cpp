// Plays the evil peer, host and stranger: each trick in a match of three, or at a relay. Nobody honest may crash, stand
// still for long, need much memory or hold another match than the others. Prints a line for each trick.
//
//   evil                    every trick
//   evil orders             those with this word
#include "peers.h"

#include "engine/core/compression.h"
#include "net/net_state.h"
#include "player/launch.h"

namespace {

constexpr int64_t FIRST_STEP = 60, MOST_MEGABYTES = 150, MOST_MILLISECONDS = 5000;
constexpr double PATIENCE = 60.0;  // seconds for a match; a few are enough

struct Trick {
    const char *name;
    bool by_host;
    int64_t every;               // steps
    std::function<void(Match &, NetSession &)> deed;
    double minutes = 0.4;
};

void say(NetSession &session, Value::Dict message) {
    message["s"] = int64_t(session.local_seat);
    session.send(message);
}

// Everybody he has goes somewhere else.
Value::List orders(const Match &match, int salt) {
    const World &world = *match.world;
    const int64_t step = match.current->step;
    Value::List all;
    for (int32_t slot = 0; slot < world.slot_count(); ++slot) {
        if (!world.alive[size_t(slot)] || world.owner[size_t(slot)] != match.local_player) continue;
        Command move;
        move.type = Action::MOVE;
        move.units = std::vector<Ref>{world.ref(slot)};
        move.position = Vec2{40.0f + float((step * 7 + salt * 31 + slot * 3) % 100), 60.0f + float((step * 3 + salt * 17) % 90)};
        all.push_back(move.to_value());
    }
    return all;
}

void tell_turn(NetSession &session, int64_t turn, Value::List all) {
    say(session, {{"k", "turn"}, {"t", turn}, {"o", std::move(all)}});
}

void send_match(Match &match, NetSession &session, const std::function<void(World &)> &bend) {
    static int64_t epoch = 0;
    World world = *match.world;
    bend(world);
    const NetState::Pack pack = NetState::capture({}, world, match.rivals);
    say(session, {{"k", "state"}, {"t", world.step_index}, {"e", ++epoch}, {"d", Wire::bytes_of(pack.data)}, {"n", pack.size}});
}

const std::vector<Trick> TRICKS = {
    {"tells his orders anew", false, 5, [](Match &m, NetSession &s) { for (int i = 0; i < 4; ++i) tell_turn(s, m.current->step + i, orders(m, i)); }},
    {"tells one peer other orders", false, 5,
     [](Match &m, NetSession &s) { say(s, {{"k", "turn"}, {"t", m.current->step + s.delay}, {"o", orders(m, 1)}, {"to", 0}}); }},
    {"tells orders of the far future", false, 1, [](Match &m, NetSession &s) { tell_turn(s, m.current->step + 500, orders(m, 1)); }},
    {"lies about his match until no repair helps", false, 1,
     [](Match &m, NetSession &s) {
         const int64_t turn = (m.current->step / Lockstep::HASH_EVERY + 1) * Lockstep::HASH_EVERY;
         say(s, {{"k", "hash"}, {"t", turn}, {"h", "another"}, {"e", m.net->turns().epoch}});
     },
     1.2},
    {"gives 130,000 orders in a turn", false, 40,
     [](Match &m, NetSession &s) {
         const Value::List some = orders(m, 1);
         Value::List many;
         while (many.size() < 130000) many.insert(many.end(), some.begin(), some.end());
         tell_turn(s, m.current->step + s.delay + 1, std::move(many));
     }},
    {"gives the dearest orders there are", false, 1,
     [](Match &m, NetSession &) {
         Command wall;
         wall.type = Action::WALL;
         for (int32_t slot = 0; slot < m.world->slot_count(); ++slot)
             if (m.world->alive[size_t(slot)] && m.world->owner[size_t(slot)] == m.local_player) wall.units.value.push_back(m.world->ref(slot));
         wall.units.state = Given<std::vector<Ref>>::State::RIGHT;
         wall.id = std::string("wall");
         wall.from = int64_t(0), wall.to = int64_t(m.world->cell_count() - 1);
         for (size_t i = 0; i < Lockstep::MOST_ORDERS; ++i) m.net->turns().submit(wall);
     }},
    {"queues orders for all his people without end", false, 1,
     [](Match &m, NetSession &) {
         Command go;
         go.type = Action::MOVE;
         go.queue = true;
         for (int32_t slot = 0; slot < m.world->slot_count(); ++slot)
             if (m.world->alive[size_t(slot)] && m.world->owner[size_t(slot)] == m.local_player) go.units.value.insert(go.units.value.end(), 80, m.world->ref(slot));
         go.units.state = Given<std::vector<Ref>>::State::RIGHT;
         go.position = Vec2{60.0f + float(m.current->step % 50), 60.0f};
         m.net->turns().submit(go);
     }},
    {"sends few bytes that stand for very many", false, 20,
     [](Match &m, NetSession &s) { tell_turn(s, m.current->step + s.delay + 1, {Value::Bytes(size_t(60) << 20)}); }},
    {"fills the others' memory with digests", false, 1,
     [](Match &m, NetSession &s) {
         for (int i = 1; i < 5; ++i)
             say(s, {{"k", "hash"}, {"t", i * Lockstep::HASH_EVERY}, {"h", std::string(100000, 'x')}, {"e", m.net->turns().epoch}});
     }},
    {"pauses and resumes a thousand times a step", false, 1,
     [](Match &, NetSession &s) { for (int i = 0; i < 2000; ++i) say(s, {{"k", "pause"}, {"on", i % 2 == 0}}); }},
    {"asks 6000 times how far the others are", false, 1, [](Match &, NetSession &s) { for (int i = 0; i < 6000; ++i) s.send({{"k", "ping"}}); }},
    {"asks for the host's match in every step", false, 1, [](Match &m, NetSession &s) { say(s, {{"k", "resync"}, {"t", m.current->step}, {"e", 0}}); }},
    {"leaves for one and stays for the other", false, 100, [](Match &, NetSession &s) { say(s, {{"k", "left"}, {"to", 0}}); }},
    {"a host whose match breaks those who take it", true, 40, [](Match &m, NetSession &s) { send_match(m, s, [](World &w) { std::fill(w.type.begin(), w.type.end(), 30000); }); }},
    {"a host whose match is of the far future", true, 40, [](Match &m, NetSession &s) { send_match(m, s, [](World &w) { w.step_index = 1900000000; }); }},
    {"a host whose messages have thousands of keys", true, 20,
     [](Match &, NetSession &s) {
         Value::Dict keys;
         for (int i = 0; i < 9900; ++i) keys[std::to_string(10000 + i)] = Value();
         for (int i = 0; i < 10; ++i) s.send({{"k", "x"}, {"d", keys}});
     }},
    {"a host who sends his match in every step", true, 1, [](Match &m, NetSession &s) { send_match(m, s, [](World &) {}); }},
    {"a host whose match unpacks to gigabytes", true, 60,
     [](Match &m, NetSession &s) {
         const std::string zeros(size_t(255) << 20, '\0');
         say(s, {{"k", "state"}, {"t", m.current->step}, {"e", m.net->turns().epoch + 1}, {"d", Wire::bytes_of(compress(zeros))}, {"n", int64_t(zeros.size())}});
     }},
};

bool play_trick(const Trick &trick, double &longest_wait) {
    Peers::Plan plan;
    plan.people = 3;
    plan.minutes = trick.minutes;
    plan.settings = {{"map", "plains"}, {"seed", "5"}};
    plan.special = trick.by_host ? 0 : 2;
    plan.deed = [&trick, last = int64_t(0)](Match &match, NetSession &session) mutable {
        const int64_t step = match.current->step;
        if (step < FIRST_STEP || step < last + trick.every || match.active) return;
        last = step;
        trick.deed(match, session);
    };
    const Peers::Ending ending = Peers::play_all(plan, false, PATIENCE);
    int64_t wait = 0, megabytes = 0, repairs = 0;
    bool knows = true;
    for (const Value &line : ending.lines) {
        wait = std::max(wait, line["longest_wait_ms"].integer());
        megabytes = std::max(megabytes, line["peak_mb"].integer());
        repairs = std::max(repairs, line["resyncs"].integer());
        knows &= line["told_apart"].boolean() || line["desyncs"].integer() <= Lockstep::MAX_RESYNCS;
    }
    longest_wait = std::max(longest_wait, double(wait) / 1000);
    const bool well = !ending.failed && ending.alike && ending.lines.size() == 2 && knows && megabytes < MOST_MEGABYTES && wait < MOST_MILLISECONDS;
    std::printf("%s  %-48s waited %4lld ms, %3lld MB, %lld repairs\n", well ? "ok    " : "FAILED", trick.name, (long long)wait, (long long)megabytes, (long long)repairs);
    return well;
}

// A relay with a room, and a stranger who knows its code.
struct Lobby {
    Relay relay{0};
    NetSession host{true, ""};
    WebSocket stranger{relay.url()};
    double longest_frame = 0.0;

    void frame() {
        relay.serve(0);
        const double began = seconds_now();
        host.poll();
        longest_frame = std::max(longest_frame, seconds_now() - began);
    }
    Lobby() {
        host.transport.open(relay.url());
        while (host.phase != NetSession::Phase::LOBBY) frame();
        while (stranger.state != WebSocket::State::OPEN) frame(), stranger.poll();
    }
    void ask(const std::string &code) { stranger.send({true, write_json(Value::Dict{{"op", "join"}, {"code", code}})}); }
};

bool report(const char *name, bool well, const Lobby &lobby, int64_t megabytes) {
    std::printf("%s  %-48s waited %4d ms, %3lld MB more\n", well ? "ok    " : "FAILED", name, int(lobby.longest_frame * 1000), (long long)megabytes);
    return well;
}

bool pack_bombs() {
    const std::string bomb = encode_message({{"k", "x"}, {"b", Value::Bytes(size_t(63) << 20)}});
    Lobby lobby;
    const int64_t before = Peers::peak_megabytes();
    lobby.ask(lobby.host.code);
    for (int i = 0; i < 200; ++i) lobby.stranger.send({false, bomb});
    for (const double end = seconds_now() + 1.0; seconds_now() < end;) lobby.frame(), lobby.stranger.poll();
    const int64_t more = Peers::peak_megabytes() - before;
    return report("a stranger whose small messages unpack to much", more < 20 && lobby.host.active(), lobby, more);
}

bool try_codes() {
    Lobby lobby;
    int answers = 0;
    for (const double end = seconds_now() + 2.0; seconds_now() < end;) {
        for (int i = 0; i < 50; ++i) lobby.ask("WRONG");
        lobby.frame(), lobby.stranger.poll();
        answers += int(lobby.stranger.take().size());
    }
    return report("a stranger who tries codes", answers <= Relay::FREE_TRIES + 3, lobby, 0);
}

// Joins and says as much as he can while the host is busy, and comes again.
bool flood() {
    Lobby lobby;
    const int64_t before = Peers::peak_megabytes();
    for (int time = 0; time < 30; ++time) {
        WebSocket stranger(lobby.relay.url());
        while (stranger.state != WebSocket::State::OPEN) lobby.relay.serve(0), stranger.poll();
        stranger.send({true, write_json(Value::Dict{{"op", "join"}, {"code", lobby.host.code}})});
        for (int i = 0; i < 10000; ++i) stranger.send({false, ""});
        for (const double end = seconds_now() + 1.0; stranger.state == WebSocket::State::OPEN && seconds_now() < end;)
            lobby.relay.serve(0), stranger.poll();
    }
    for (const double end = seconds_now() + 0.2; seconds_now() < end;) lobby.frame();
    return report("a stranger who floods the room", lobby.host.active(), lobby, Peers::peak_megabytes() - before);
}

// Joins, and never takes anything from his line again.
bool read_nothing() {
    Lobby lobby;
    lobby.ask(lobby.host.code);
    while (lobby.host.guests().empty() && lobby.stranger.take().empty()) lobby.frame(), lobby.stranger.poll();
    const int64_t before = Peers::peak_megabytes();
    const Value::Dict much{{"k", "x"}, {"b", std::string(size_t(4) << 20, 'x')}};
    for (int i = 0; i < 100; ++i) {
        lobby.host.send(much);
        for (const double end = seconds_now() + 0.05; seconds_now() < end;) lobby.frame();
    }
    const int64_t more = Peers::peak_megabytes() - before;
    return report("a stranger who reads nothing", more < 200 && lobby.host.active(), lobby, more);
}

}  // namespace

int main(int count, char **arguments) {
    Launch::set_arguments(count, arguments);
    const std::string word = count > 1 ? arguments[1] : "";
    bool well = true;
    double longest_wait = 0.0;
    for (const Trick &trick : TRICKS)
        if (std::string(trick.name).find(word) != std::string::npos) well &= play_trick(trick, longest_wait), std::fflush(stdout);
    if (word.empty() || word == "stranger")
        for (const auto &trick : {read_nothing, try_codes, pack_bombs, flood}) well &= trick();
    std::printf("%s The longest wait was %.2f s.\n", well ? "Nobody came to harm." : "Somebody came to harm.", longest_wait);
    return well ? 0 : 1;
}
