#include "net/session.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "data/content.h"
#include "engine/core/contains.h"
#include "engine/core/letters.h"
#include "engine/platform/clock.h"
#include "mapgen/map_pack.h"
#include "net/wire.h"
#include "player/device.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/match_parameters.h"

static std::shared_ptr<NetSession> now_playing;

const std::shared_ptr<NetSession> &NetSession::current() { return now_playing; }

NetSession &NetSession::host_game(const std::string &url) {
    leave_current();
    now_playing = std::make_shared<NetSession>(true, "");
    now_playing->transport.open(url);
    return *now_playing;
}

NetSession &NetSession::join_game(const std::string &room_code, const std::string &url) {
    leave_current();
    std::string code;
    for (const char c : room_code)
        if (!std::isspace(uint8_t(c))) code += upper(c);
    now_playing = std::make_shared<NetSession>(false, code);
    now_playing->transport.open(url);
    return *now_playing;
}

void NetSession::leave_current() {
    if (now_playing) now_playing->leave();
    now_playing = nullptr;
}

Value::Dict NetSession::identity() {
    return {{"build", Device::build_info().build}, {"content", Content::shipped()->identity()}, {"protocol", PROTOCOL}};
}

std::vector<int32_t> NetSession::guests() const {
    std::vector<int32_t> welcome;
    const int64_t long_ago = microseconds() - int64_t(ANSWER_SECONDS * 1e6);
    for (const auto &entry : members) {
        const Member &member = entry.second;
        if (member.welcomed && entry.first != you && (member.rtt_ms >= 0.0 || member.since < long_ago)) welcome.push_back(entry.first);
    }
    return welcome;
}

std::map<int32_t, int32_t> NetSession::seat_plan(int32_t sides, int32_t host_human) const {
    std::map<int32_t, int32_t> plan{{you, host_human}};
    int32_t seat = 0;
    for (const int32_t guest : guests()) {
        if (seat == host_human) ++seat;
        if (seat >= sides) break;
        plan[guest] = seat++;
    }
    return plan;
}

void NetSession::poll(double delta) {
    transport.poll();
    if (transport.is_open() && own.empty()) {
        own = identity();
        if (host) transport.send_control({{"op", "host"}, {"game", "vlk"}, {"build", own["build"]}});
        else transport.send_control({{"op", "join"}, {"code", code}});
    }
    for (const Value::Dict &message : transport.take()) receive(message);
    answer_pings();
    if (!transport.is_open() || !(delta > 0.0)) return;
    next_ping -= delta;
    if (next_ping > 0.0) return;
    next_ping = PING_SECONDS;
    ping({{"k", "ping"}});
}

void NetSession::ping(Value::Dict message) {
    constexpr size_t REMEMBERED = 8;  // the slowest friends answer last, and each newcomer is asked, too
    while (pings.size() >= REMEMBERED) pings.erase(pings.begin());
    const int64_t stamp = microseconds();
    pings[stamp] = false;
    message["t"] = stamp;
    transport.send(message);
}

void NetSession::answer_pings() {
    const double now = seconds_now();
    for (auto &[peer, asker] : askers) {
        const std::optional<int64_t> stamp = std::exchange(asker.stamp, std::nullopt);
        if (!stamp || now < asker.answered + PONG_SECONDS) continue;
        asker.answered = now;
        transport.send({{"k", "pong"}, {"t", *stamp}, {"to", int64_t(peer)}});
    }
}

void NetSession::fail(std::string reason) {
    error = std::move(reason);
    phase = Phase::FAILED;
    transport.close();
}

void NetSession::receive(const Value::Dict &message) {
    const std::string kind = Wire::s(message, "k");
    const int32_t from = int32_t(Wire::i(message, "from", -1));
    constexpr std::string_view OF_MATCH[] = {"turn", "hash", "state", "resync", "pause", "chat", "left"};
    const bool of_match = contains(OF_MATCH, kind);
    // What belongs to the match is for everybody: who could tell one peer what another doesn't hear would part them.
    if (!of_match && message.contains("to") && Wire::i(message, "to", -1) != you) return;
    if (Wire::b(message, "relay")) return from_relay(message);
    if (of_match) {
        // Nobody speaks for another seat.
        const auto seat = transport.seat_of.find(from);
        const bool matching = phase == Phase::STARTING || phase == Phase::PLAYING;
        if (!matching || seat == transport.seat_of.end() || Wire::i(message, "s", -1) != seat->second) return;
        if (!std::exchange(match_heard, true)) pings.clear();
        match_messages.push_back(message);
        return;
    }
    if (kind == "ping") {
        askers[from].stamp = Wire::i(message, "t");
        return;
    }
    if (kind == "pong") return pong(from, Wire::i(message, "t"));
    if (kind == "hello" && host) return hello(from, message);
    if (host || from != 0 || phase >= Phase::STARTING) return;  // the rest is the host's to say, until the match begins
    if (kind == "welcome") phase = Phase::WELCOMED;
    else if (kind == "refuse") fail(Wire::s(message, "reason", "refused"));
    else if (kind == "lobby") lobby = Wire::dict(message, "summary");
    else if (kind == "start") begin(message);
}

// Each guest's own answer tells how far away that guest is; the first one tells how far the room is.
void NetSession::pong(int32_t from, int64_t stamp) {
    const auto ping = pings.find(stamp);
    if (ping == pings.end() || (phase >= Phase::STARTING && !match_heard)) return;
    const double sample = double(microseconds() - stamp) / 1000.0;
    if (const auto member = members.find(from); member != members.end()) member->second.rtt_ms = sample;
    if (std::exchange(ping->second, true)) return;
    rtt_ms = rtt_ms < 0.0 ? sample : rtt_ms + 0.3 * (sample - rtt_ms);
}

void NetSession::hello(int32_t from, const Value::Dict &message) {
    Member &member = members[from];
    if (std::exchange(member.greeted, true)) return;  // each says it once, and gets one answer
    const char *reason = phase != Phase::LOBBY                                   ? "started"
                         : Wire::i(message, "protocol") != PROTOCOL              ? "protocol"
                         : Wire::s(message, "content") != own["content"].text() ? "content"
                         : Wire::s(message, "build") != own["build"].text()     ? "build"
                                                                                : nullptr;
    if (reason) return transport.send({{"k", "refuse"}, {"to", int64_t(from)}, {"reason", reason}});
    member = {Wire::s(message, "build"), true, true, -1.0, microseconds()};
    transport.send({{"k", "welcome"}, {"to", int64_t(from)}});
    ping({{"k", "ping"}, {"to", int64_t(from)}});
    if (!lobby.empty()) transport.send({{"k", "lobby"}, {"to", int64_t(from)}, {"summary", lobby}});
}

void NetSession::begin(const Value::Dict &message) {
    const Value::Dict &seats = Wire::dict(message, "seats");
    const int64_t seat = Wire::i(seats, std::to_string(you), -1);
    if (seat < 0 || seat >= MatchSettings::MAX_SIDES) return fail("no_seat");
    std::map<int32_t, int32_t> plan;
    for (const Value::Entry &entry : seats) plan[std::atoi(entry.key.c_str())] = int32_t(Wire::as_int(entry.value, -1));
    transport.seat(std::move(plan));
    settings = Wire::dict(message, "settings");
    settings["human"] = settings["player"] = seat;
    delay = Wire::i(message, "delay", 2);
    host_seat = int32_t(Wire::i(message, "host_seat"));
    local_seat = int32_t(seat);
    phase = Phase::STARTING;
}

void NetSession::from_relay(const Value::Dict &message) {
    const std::string operation = Wire::s(message, "op");
    const int32_t peer = int32_t(Wire::i(message, "peer", -1));
    const bool matching = phase == Phase::STARTING || phase == Phase::PLAYING;
    if (operation == "room" && host) {
        code = Wire::s(message, "code");
        you = int32_t(Wire::i(message, "you"));
        members[you] = {own["build"].text(), true, false, 0.0};
        phase = Phase::LOBBY;
    } else if (operation == "joined" && !host) {
        you = int32_t(Wire::i(message, "you", -1));
        code = Wire::s(message, "code", code);
        phase = Phase::JOINED;
        Value::Dict hello = own;
        hello["k"] = "hello";
        transport.send(hello);
    } else if (operation == "peer_joined" && host) {
        members.try_emplace(peer);
    } else if (operation == "peer_left" && !matching) {  // in a match the lockstep hears of it
        members.erase(peer);
        if (!host && peer == 0) fail("host_left");
    } else if (operation == "error") {
        error = Wire::s(message, "reason", "relay_error");
        if (phase != Phase::PLAYING) phase = Phase::FAILED;
    } else if (operation == "closed") {
        if (phase != Phase::FAILED && error.empty()) error = phase == Phase::CONNECTING ? "connect_failed" : "connection_lost";
        phase = phase == Phase::PLAYING ? Phase::CLOSED : Phase::FAILED;
    }
}

void NetSession::publish_lobby(const Value::Dict &summary) {
    if (!host || summary == lobby) return;
    lobby = summary;
    transport.send({{"k", "lobby"}, {"summary", lobby}});
}

int64_t NetSession::choose_delay() const {
    double worst = 0.0;
    for (const int32_t guest : guests()) {
        const double rtt_ms = members.at(guest).rtt_ms;
        worst = std::max(worst, rtt_ms < 0.0 ? ANSWER_SECONDS * 1000.0 : rtt_ms);  // who hasn't answered yet is far away
    }
    return int64_t(std::clamp(std::ceil((worst * 0.5 + 60.0) / 100.0), 2.0, 6.0));
}

Value::Dict NetSession::start(const Value::Dict &match_settings) {
    if (phase != Phase::LOBBY || guests().empty()) return {};
    const int32_t ages = Content::shipped()->ages().count();
    const MatchSettings asked = MatchParameters::settings(match_settings, ages);  // texts or numbers
    const int32_t seat = asked.human;
    const std::map<int32_t, int32_t> plan = seat_plan(asked.sides, seat);
    std::vector<int32_t> people;
    Value::Dict seats;
    for (const auto &entry : plan) {
        people.push_back(entry.second);
        seats[std::to_string(entry.first)] = int64_t(entry.second);
    }
    std::sort(people.begin(), people.end());

    Value::Dict chosen = match_settings;
    chosen["humans"] = Value::List(people.begin(), people.end());
    chosen["online"] = "1";
    // Everybody plays on the host's map: nobody else has to make it.
    const std::optional<MapData> map = generate_map(MatchParameters::settings(chosen, ages, true));
    if (!map) return {};
    const MapPack pack = pack_map(*map);
    chosen["map_data"] = Wire::bytes_of(pack.data);
    chosen["map_data_size"] = pack.size;

    delay = choose_delay();
    transport.seat(plan);
    Value::Dict shared = chosen;
    shared.erase("human");
    shared.erase("player");
    transport.send({{"k", "start"}, {"settings", shared}, {"seats", seats}, {"delay", delay}, {"host_seat", int64_t(seat)}});
    transport.send_control({{"op", "lock"}});
    transport.finish_sending(1.0);  // so that all load the match at the same time
    local_seat = host_seat = seat;
    settings = chosen;
    phase = Phase::STARTING;
    return chosen;
}

std::vector<Value::Dict> NetSession::take() { return std::exchange(match_messages, {}); }

void NetSession::leave() {
    transport.close();
    phase = Phase::CLOSED;
}
