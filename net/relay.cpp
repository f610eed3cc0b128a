#include "net/relay.h"

#include <algorithm>
#include <random>
#include <utility>

#include "engine/core/json.h"
#include "engine/platform/clock.h"
#include "net/wire.h"

void Relay::poll() {
    server.poll();
    for (const WebSocketServer::Event &event : server.take()) handle(event);
    const double now = seconds_now();
    let_in(now);
    const auto due = std::find_if(late.begin(), late.end(), [now](const Late &l) { return l.due > now; });
    for (auto at = late.begin(); at != due; ++at) server.send(at->guest, std::move(at->message));
    late.erase(late.begin(), due);
}

void Relay::serve(int milliseconds) {
    server.wait(milliseconds);
    poll();
}

void Relay::handle(const WebSocketServer::Event &event) {
    using Kind = WebSocketServer::Event::Kind;
    if (event.kind == Kind::LEFT) leave(event.guest);
    else if (event.kind == Kind::MESSAGE && event.message.is_text) control(event.guest, event.message.bytes);
    else if (event.kind == Kind::MESSAGE) pass_on(event.guest, event.message);
}

void Relay::send(int64_t guest, SocketMessage message) {
    if (delay_seconds > 0.0) late.push_back({seconds_now() + delay_seconds, guest, std::move(message)});
    else server.send(guest, std::move(message));
}
void Relay::say(int64_t guest, const Value::Dict &words) { send(guest, {true, write_json(words)}); }

std::string Relay::new_code() const {
    static constexpr std::string_view LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";  // none that look alike
    std::random_device random;
    std::string code;
    do {
        code.clear();
        for (int i = 0; i < 5; ++i) code += LETTERS[random() % LETTERS.size()];
    } while (rooms.count(code));
    return code;
}

void Relay::control(int64_t guest, std::string_view text) {
    constexpr size_t LONGEST = 1000;
    const std::optional<Value> said = text.size() <= LONGEST ? parse_json(text) : std::nullopt;
    if (!said) return;
    const std::string operation = Wire::s(said->dict(), "op");
    const auto place = places.find(guest);
    if (operation == "lock") {
        if (place != places.end() && place->second.peer == 0) rooms[place->second.code].locked = true;
        return;
    }
    if (place != places.end() || asking.count(guest)) return;  // is in a room already, or at a door
    if (operation == "host") {
        if (Wire::s(said->dict(), "game") != "vlk") return refuse(guest, "unknown_game");
        if (rooms.size() >= MOST_ROOMS) return refuse(guest, "relay_full");
        const std::string house = server.house(guest);
        if (houses[house].rooms >= ROOMS_OF_A_HOUSE) return refuse(guest, "relay_full");
        ++houses[house].rooms;
        const std::string code = new_code();
        Room &room = rooms[code];
        room.house = house;
        room.peers[0] = guest;
        places[guest] = {code};
        say(guest, {{"op", "room"}, {"code", code}, {"you", 0}});
    } else if (operation == "join") {
        asking.try_emplace(guest, Wire::s(said->dict(), "code"));
    }
}

// Lets in who has told a code, as soon as nobody has to wait at that address.
void Relay::let_in(double now) {
    for (auto at = asking.begin(); at != asking.end();) {
        House &house = houses[server.house(at->first)];
        if (house.patience - now > FREE_TRIES * WRONG_CODE_SECONDS) {
            ++at;
            continue;
        }
        if (!rooms.count(at->second)) house.patience = std::max(house.patience, now) + WRONG_CODE_SECONDS;
        join(at->first, at->second);
        at = asking.erase(at);
    }
    std::erase_if(houses, [now](const auto &house) { return house.second.rooms == 0 && house.second.patience <= now; });
}

void Relay::join(int64_t guest, const std::string &code) {
    const auto found = rooms.find(code);
    if (found == rooms.end()) return refuse(guest, "no_room");
    Room &room = found->second;
    if (room.locked) return refuse(guest, "started");
    if (!room.peers.count(0)) return refuse(guest, "no_room");  // its host has gone, the others are going
    if (room.peers.size() >= ROOM_SIZE) return refuse(guest, "room_full");
    // A number is a byte. This one was free for longest: all that was said of its last owner has been heard.
    int32_t peer = room.newest;
    do peer = peer % 255 + 1;
    while (room.peers.count(peer));
    room.newest = peer;
    for (const auto &other : room.peers) say(other.second, {{"op", "peer_joined"}, {"peer", int64_t(peer)}});
    room.peers[peer] = guest;
    places[guest] = {code, peer, MOST_SAID * (1.0 - NEWCOMERS_SHARE), seconds_now()};
    say(guest, {{"op", "joined"}, {"you", int64_t(peer)}, {"code", code}});
}

void Relay::pass_on(int64_t guest, const SocketMessage &message) {
    const auto place = places.find(guest);
    if (place == places.end()) return;
    Place &speaker = place->second;
    const double now = seconds_now();
    speaker.said = std::max(0.0, speaker.said - (now - std::exchange(speaker.heard_at, now)) * SAID_A_SECOND * pace);
    speaker.said += double(speaker.peer == 0 ? SocketMessage::HEAD : message.cost());
    if (speaker.said > MOST_SAID) return server.close(guest);
    const std::string marked = char(speaker.peer) + message.bytes;
    for (const auto &other : rooms[place->second.code].peers)
        if (other.second != guest) send(other.second, {false, marked});
}

void Relay::leave(int64_t guest) {
    asking.erase(guest);
    const auto place = places.find(guest);
    if (place == places.end()) return;
    const Place left = place->second;
    places.erase(place);
    Room &room = rooms[left.code];
    room.peers.erase(left.peer);
    for (const auto &other : room.peers) say(other.second, {{"op", "peer_left"}, {"peer", int64_t(left.peer)}});
    if (!room.peers.empty()) return;
    --houses[room.house].rooms;
    rooms.erase(left.code);
}
