#include <gtest/gtest.h>

#include <deque>
#include <filesystem>
#include <functional>
#include <random>

#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "net/lockstep.h"
#include "net/net_state.h"
#include "net/relay.h"
#include "net/session.h"
#include "net/wire.h"
#include "play/sim_adapter.h"
#include "play_test.h"
#include "sim/setup/match_factory.h"
#include "ui/hud/shell.h"
#include "ui/texts/strings.h"

using Dict = Value::Dict;

// A pipe whose other end is the test.
struct Ends : Pipe {
    std::vector<Dict> sent;
    std::vector<Dict> take() override { return {}; }
    void send(const Dict &message) override { sent.push_back(message); }
    int count(const std::string &kind) const {
        return int(std::count_if(sent.begin(), sent.end(), [&](const Dict &m) { return Wire::s(m, "k") == kind; }));
    }
};

static Dict turn_of(int seat, int64_t turn, Value::List orders = {}) { return {{"k", "turn"}, {"s", int64_t(seat)}, {"t", turn}, {"o", orders}}; }
static Dict hash_of(int seat, int64_t turn, const char *digest, int64_t epoch = 0) {
    return {{"k", "hash"}, {"s", int64_t(seat)}, {"t", turn}, {"h", digest}, {"e", epoch}};
}

static NewMatch small_match() {
    return create_match(MatchSettings::normalised({{"map", "plains"}}), Content::shipped());
}

TEST(Lockstep, a_turn_waits_for_everybody_who_still_plays) {
    Ends pipe;
    Lockstep turns(pipe, {2, 0, 1}, 0, 0, 2);
    Command stop;
    stop.type = Action::STOP;
    turns.submit(stop);
    EXPECT_TRUE(turns.ready(0));  // sends turn 2, with the order
    EXPECT_TRUE(turns.ready(1));
    EXPECT_FALSE(turns.ready(2));
    ASSERT_EQ(pipe.count("turn"), 3);
    EXPECT_EQ(Wire::i(pipe.sent[0], "t"), 2);
    EXPECT_EQ(Wire::list(pipe.sent[0], "o").size(), 1u);
    EXPECT_TRUE(Wire::list(pipe.sent[1], "o").empty());

    turns.receive(turn_of(1, 2));
    EXPECT_EQ(turns.missing(2), std::vector<int32_t>{2});
    turns.receive(turn_of(2, 2));
    EXPECT_TRUE(turns.ready(2));

    for (const Dict &nonsense : {turn_of(7, 3), turn_of(0, 3), turn_of(1, -5), turn_of(1, int64_t(1) << 40), Dict{{"k", "turn"}, {"s", 1}}})
        turns.receive(nonsense);
    turns.receive(turn_of(2, 3));
    EXPECT_FALSE(turns.ready(3));

    turns.seat_left(1);  // its last orders were for turn 2
    EXPECT_EQ(turns.takeover_turn(1), 3);
    EXPECT_TRUE(turns.ready(3));
    turns.receive(turn_of(1, 3));  // too late
    turns.seat_left(2);
    EXPECT_TRUE(turns.alone());
    const int before = pipe.count("turn");
    EXPECT_TRUE(turns.ready(40));
    EXPECT_EQ(pipe.count("turn"), before);  // nobody is left to hear it
}

TEST(Lockstep, orders_run_alike_however_they_came) {
    NewMatch made = small_match(), other = small_match();
    Ends one_end, other_end;
    Lockstep one(one_end, {0, 1}, 0, 0), two(other_end, {0, 1}, 1, 0);
    Command move;
    move.type = Action::MOVE;
    std::vector<Ref> all;
    for (int32_t i = 0; i < int32_t(made.world->alive.size()); ++i)
        if (made.world->alive[size_t(i)] && made.world->owner[size_t(i)] == 0) all.push_back({i, made.world->generation[size_t(i)]});
    move.units = all;
    move.position = Vec2{100.1f, 90.7f};
    one.submit(move);
    for (int64_t turn = 0; turn < 60; ++turn) {
        one.ready(turn), two.ready(turn);
        for (const Dict &m : std::exchange(one_end.sent, {})) two.receive(*decode_message(encode_message(m)));
        for (const Dict &m : std::exchange(other_end.sent, {})) one.receive(*decode_message(encode_message(m)));
        ASSERT_TRUE(one.ready(turn) && two.ready(turn));
        EXPECT_EQ(one.inject(*made.world, turn), turn == 2 ? 1 : 0);
        two.inject(*other.world, turn);
        made.world->step(), other.world->step();
        ASSERT_EQ(made.world->state_hash(), other.world->state_hash()) << "after turn " << turn;
        one.completed(*made.world, turn + 1), two.completed(*other.world, turn + 1);
    }
    EXPECT_TRUE(one.events.empty() && two.events.empty());
}

TEST(Lockstep, digests_are_compared_once_all_are_there) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1, 2}, 0, 0);
    turns.receive(hash_of(1, 50, "a"));
    turns.receive(hash_of(2, 50, "b", 3));  // of another epoch
    EXPECT_TRUE(turns.events.empty());
    turns.receive(hash_of(2, 50, "b"));
    EXPECT_TRUE(turns.events.empty());      // this machine's own is missing
    NewMatch made = small_match();
    turns.completed(*made.world, 50);
    ASSERT_EQ(turns.events.size(), 2u);
    EXPECT_EQ(turns.events[0].kind, Lockstep::Event::Kind::DESYNC);
    EXPECT_EQ(turns.events[0].hashes.size(), 3u);
    EXPECT_EQ(turns.events[1].kind, Lockstep::Event::Kind::RESYNC_WANTED);

    turns.events.clear();
    turns.completed(*made.world, 100);
    turns.receive(hash_of(1, 100, "a"));
    turns.seat_left(2);                     // the one whose digest was missing
    ASSERT_EQ(turns.events.size(), 3u);
    EXPECT_EQ(turns.events[1].turn, 100);
}

TEST(Lockstep, only_the_host_hands_out_his_match) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1, 2}, 1, 0);
    const auto state = [](int seat, int64_t epoch) {
        return Dict{{"k", "state"}, {"s", int64_t(seat)}, {"t", 9}, {"e", epoch}, {"d", Value::Bytes{1}}, {"n", 1}};
    };
    turns.receive(state(2, 1));
    turns.receive(state(0, 0));
    EXPECT_TRUE(turns.events.empty());
    turns.receive(state(0, 1));
    ASSERT_EQ(turns.events.size(), 1u);
    turns.took_state(1);
    turns.receive(state(0, 1));
    EXPECT_EQ(turns.events.size(), 1u);
}

// Of each seat only the next turn's first packet counts: what is told anew would part those who have played it already.
// And a turn carries no more than a person can give; what a machine wants to say beyond that goes with the next.
TEST(Lockstep, orders_can_neither_be_changed_afterwards_nor_be_too_many) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1}, 0, 0, 2);
    Command stop;
    stop.type = Action::STOP;
    for (size_t i = 0; i < Lockstep::MOST_ORDERS + 3; ++i) turns.submit(stop);
    turns.ready(1);
    ASSERT_EQ(pipe.count("turn"), 2);
    EXPECT_EQ(Wire::list(pipe.sent[0], "o").size(), Lockstep::MOST_ORDERS);
    EXPECT_EQ(Wire::list(pipe.sent[1], "o").size(), 3u);

    turns.receive(turn_of(1, 2, Value::List(130000, stop.to_value())));
    turns.receive(turn_of(1, 2));
    turns.receive(turn_of(1, 4, {stop.to_value()}));  // leaves one out
    turns.receive(turn_of(1, 3));
    NewMatch made = small_match();
    ASSERT_TRUE(turns.ready(3));
    EXPECT_EQ(turns.inject(*made.world, 2), int32_t(2 * Lockstep::MOST_ORDERS));
    EXPECT_FALSE(turns.ready(4));
}

// When no repair helps any more, everybody hears it once, and whose orders weren't the same everywhere.
TEST(Lockstep, peers_that_stay_apart_are_told_whose_orders_did_it) {
    struct Case {
        const char *name;
        const char *second, *third;  // whose orders these two have heard otherwise than this machine
        int32_t blamed;
    };
    for (const Case &c : {Case{"nobody's orders differ", "", "", -1}, Case{"the third tells others what he doesn't play", "", "2", 2},
                          Case{"the third makes up what he has heard of the second", "", "1", 2},
                          Case{"the third makes up what he has heard from here", "", "0", 2}, Case{"the third told the second other orders", "2", "2", 2}}) {
        SCOPED_TRACE(c.name);
        Ends pipe;
        Lockstep turns(pipe, {0, 1, 2}, 0, 0);
        turns.resyncs = Lockstep::MAX_RESYNCS;
        NewMatch made = small_match();
        for (const int64_t turn : {50, 100}) {
            turns.ready(turn);
            turns.completed(*made.world, turn);
            const Dict heard = Wire::dict(pipe.sent.back(), "o");
            for (const int32_t seat : {1, 2}) {
                Dict hash = hash_of(seat, turn, seat == 1 ? "a" : "b");
                Dict orders = heard;
                if (const char *other = seat == 1 ? c.second : c.third; *other) orders[other] = "otherwise";
                hash["o"] = orders;
                turns.receive(hash);
            }
        }
        std::vector<int32_t> blamed;
        for (const Lockstep::Event &event : turns.events)
            if (event.kind == Lockstep::Event::Kind::APART) blamed.push_back(event.seat);
        EXPECT_EQ(blamed, std::vector<int32_t>{c.blamed});
        EXPECT_EQ(turns.desyncs, 2);
    }
}

TEST(Lockstep, a_guest_cant_ask_for_repairs_without_end) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1}, 0, 0);
    size_t answers = 0;
    for (int64_t turn = 0; turn < 6000; ++turn) {
        turns.receive(turn_of(1, turn + 2));
        turns.ready(turn);
        turns.receive({{"k", "resync"}, {"s", 1}, {"t", turn}, {"e", 0}});
        answers += turns.events.size();
        if (!std::exchange(turns.events, {}).empty()) turns.send_state(turn, "", 0);
    }
    EXPECT_GT(answers, 1u);
    EXPECT_LT(answers, 10u);
}

// A seat that leaves has played what it sent without a gap. A turn made up far ahead would be waited for for ever.
TEST(Lockstep, nobody_waits_for_turns_that_were_never_sent) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1}, 0, 0, 2);
    for (const int64_t turn : {0, 300, 2, 4, 3}) turns.receive(turn_of(1, turn, {Dict{{"type", "resign"}}}));
    turns.seat_left(1);
    EXPECT_EQ(turns.takeover_turn(1), 4);
    NewMatch made = small_match();
    int32_t orders = 0;
    for (int64_t turn = 0; turn <= 300; ++turn) {
        ASSERT_TRUE(turns.ready(turn)) << turn;
        orders += turns.inject(*made.world, turn);
    }
    EXPECT_EQ(orders, 2);
}

// Cut, bent and made up: whatever a stranger sends, the match waits for its own peers and nothing breaks.
TEST(Lockstep, bent_messages_do_no_harm) {
    Ends pipe;
    Lockstep turns(pipe, {0, 1}, 0, 1);
    Command build;
    build.type = Action::BUILD;
    build.units = std::vector<Ref>{{3, 1}};
    build.cell = int64_t(77);
    const std::string lawful[] = {encode_message(turn_of(1, 2, {build.to_value()})), encode_message(hash_of(1, 50, "abc")),
                                  encode_message({{"k", "state"}, {"s", 1}, {"t", 9}, {"e", 1}, {"d", Value::Bytes(40, 7)}, {"n", 1 << 30}})};
    std::minstd_rand draw(7);
    int understood = 0;
    for (int i = 0; i < 3000; ++i) {
        std::string bytes = lawful[size_t(i) % 3];
        if (i % 2) bytes.resize(draw() % bytes.size());
        else bytes[draw() % bytes.size()] = char(draw());
        if (const auto message = decode_message(bytes)) turns.receive(*message), ++understood;
    }
    EXPECT_LT(understood, 100);
    // The same with messages that are whole but nonsense.
    const Value values[] = {{}, true, -1, int64_t(1) << 62, 1e300, std::nan(""), "x", Value::List(3), Dict{{"slot", "z"}}, Value::Bytes(3)};
    for (int i = 0; i < 20000; ++i) {
        Dict message{{"k", std::array{"turn", "hash", "state", "resync", "pause", "chat"}[draw() % 6]}, {"s", 1}, {"t", 2}, {"e", 0}, {"o", Value::List{build.to_value()}}};
        const char *keys[] = {"s", "t", "e", "o", "h", "d", "n", "on"};
        message[keys[draw() % 8]] = values[draw() % std::size(values)];
        turns.receive(message);
    }
    turns.receive(turn_of(1, 2));
    EXPECT_TRUE(turns.ready(2));
    NewMatch made = small_match();
    for (int64_t turn = 0; turn < 5; ++turn) turns.inject(*made.world, turn), made.world->step();
}

TEST(NetState, a_damaged_match_changes_nothing) {
    NewMatch made = small_match();
    World &world = *made.world;
    RivalTurn rivals;
    const auto nobody = [](int32_t) { return std::unique_ptr<Rival>(); };
    for (int i = 0; i < 20; ++i) world.step();
    const NetState::Pack pack = NetState::capture({}, world, rivals);
    const std::string then = world.state_hash();
    for (int i = 0; i < 20; ++i) world.step();
    const std::string now = world.state_hash();

    std::string bent = pack.data;
    bent[bent.size() / 2] ^= 0x55;
    const std::pair<std::string, int64_t> cases[] = {{"", 10}, {pack.data, 0}, {pack.data, pack.size + 1}, {pack.data, pack.size - 1},
                                                     {pack.data, int64_t(1) << 50}, {pack.data.substr(0, pack.data.size() / 2), pack.size}, {bent, pack.size}};
    for (const auto &broken : cases) {
        EXPECT_NE(NetState::restore(world, rivals, broken.first, broken.second, 20, nobody), "");
        EXPECT_EQ(world.state_hash(), now);
    }
    EXPECT_EQ(NetState::restore(world, rivals, pack.data, pack.size, 21, nobody), "of another time");
    EXPECT_EQ(NetState::restore(world, rivals, pack.data, pack.size, 20, nobody), "");
    EXPECT_EQ(world.state_hash(), then);
}

// Sessions that meet over a real relay.
struct RoomTest : testing::Test {
    Relay relay{0};
    NetSession host{true, ""};
    std::deque<NetSession> others;
    double delta = 0.0;

    bool until(const std::function<bool()> &done) {
        for (const double end = seconds_now() + 60.0; seconds_now() < end;) {
            relay.serve(1);
            host.poll(delta);
            for (NetSession &other : others) other.poll(delta);
            if (done()) return true;
        }
        return false;
    }
    bool open() {
        host.transport.open(relay.url());
        return until([&] { return host.phase == NetSession::Phase::LOBBY; });
    }
    NetSession &join(const std::string &code) {
        NetSession &guest = others.emplace_back(false, code);
        guest.transport.open(relay.url());
        return guest;
    }
    // Joins, says hello with these changes, and answers why the host won't have that.
    std::string refusal(const Dict &changes, const std::function<void()> &before_hello = [] {}) {
        RelayTransport stranger;
        stranger.open(relay.url());
        bool asked = false;
        std::string reason;
        until([&] {
            stranger.poll();
            if (stranger.is_open() && !std::exchange(asked, true)) stranger.send_control({{"op", "join"}, {"code", host.code}});
            for (const Dict &m : stranger.take()) {
                if (Wire::s(m, "k") == "refuse") reason = Wire::s(m, "reason");
                if (Wire::s(m, "op") != "joined") continue;
                before_hello();
                Dict hello = NetSession::identity();
                hello["k"] = "hello";
                hello["relay"] = true;  // no guest speaks as the relay
                for (const Value::Entry &change : changes) hello[change.key] = change.value;
                stranger.send(hello);
            }
            return !reason.empty();
        });
        return reason;
    }
};

TEST_F(RoomTest, friends_meet_by_code_and_begin_the_same_match) {
    ASSERT_TRUE(open());
    EXPECT_TRUE(host.start({{"sides", 3}}).empty());  // nobody is there
    NetSession &lost = join("NOONE");
    ASSERT_TRUE(until([&] { return !lost.active(); }));
    EXPECT_EQ(lost.error, "no_room");

    NetSession &first = join(host.code), &second = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 2; }));
    host.publish_lobby({{"map", "plains"}});
    delta = 0.1;  // a ping every twenty rounds
    ASSERT_TRUE(until([&] { return host.rtt_ms >= 0 && !first.lobby.empty() && !second.lobby.empty(); }));
    EXPECT_EQ(host.choose_delay(), 2);

    const Dict settings = host.start({{"sides", "3"}, {"human", 1}, {"map", "plains"}, {"seed", 5}});
    ASSERT_FALSE(settings.empty());
    // The host is busy with his own match now.
    for (const double end = seconds_now() + 60.0; seconds_now() < end && first.phase != NetSession::Phase::STARTING;) relay.serve(1), first.poll();
    ASSERT_EQ(first.phase, NetSession::Phase::STARTING);
    ASSERT_TRUE(until([&] { return second.phase == NetSession::Phase::STARTING; }));
    EXPECT_EQ(first.local_seat + second.local_seat, 2);
    EXPECT_EQ(Wire::i(first.settings, "player"), first.local_seat);
    EXPECT_EQ(Wire::list(first.settings, "humans").size(), 3u);
    EXPECT_EQ(*first.settings.find("map_data"), *settings.find("map_data"));

    NetSession &late = join(host.code);
    ASSERT_TRUE(until([&] { return !late.active(); }));
    EXPECT_EQ(late.error, "started");

    // In the match, nobody speaks for another.
    host.take();
    Dict order = turn_of(first.local_seat, 2);
    second.send(order);
    first.send(order);
    ASSERT_TRUE(until([&] {
        const std::vector<Dict> heard = host.take();
        if (heard.empty()) return false;
        EXPECT_EQ(heard.size(), 1u);
        EXPECT_EQ(host.transport.seat_of[int32_t(Wire::i(heard[0], "from"))], first.local_seat);
        return true;
    }));
    first.leave();
    ASSERT_TRUE(until([&] {
        const std::vector<Dict> heard = host.take();
        return !heard.empty() && Wire::s(heard[0], "k") == "left";
    }));
}

// Nobody waits for orders of a friend who left before all had heard of the start.
TEST_F(RoomTest, whoever_leaves_around_the_start_leaves_the_match) {
    for (const bool host_leaves : {false, true}) {
        SCOPED_TRACE(host_leaves ? "the host, as soon as he has said it" : "a guest, before the host hears of it");
        NetSession own(true, ""), stays(false, ""), goes(false, "");
        const auto all_do = [&](const std::function<bool()> &done) { return until([&] { return own.poll(), stays.poll(), goes.poll(), done(); }); };
        const auto relay_alone = [&] { for (const double end = seconds_now() + 0.1; seconds_now() < end;) relay.serve(1); };
        own.transport.open(relay.url());
        ASSERT_TRUE(all_do([&] { return own.phase == NetSession::Phase::LOBBY; }));
        for (NetSession *guest : {&stays, &goes}) {
            guest->code = own.code;
            guest->transport.open(relay.url());
        }
        ASSERT_TRUE(all_do([&] { return own.guests().size() == 2; }));
        if (!host_leaves) goes.leave();
        relay_alone();
        if (!host_leaves) stays.poll();
        ASSERT_FALSE(own.start({{"sides", 3}, {"map", "plains"}}).empty());
        if (host_leaves) own.leave();
        relay_alone();
        std::vector<Dict> heard;
        for (NetSession *peer : {&own, &stays}) {
            if (!peer->active()) continue;
            ASSERT_TRUE(all_do([&] { return !(heard = peer->take()).empty(); }));
            EXPECT_EQ(Wire::s(heard[0], "k"), "left");
            EXPECT_EQ(Wire::i(heard[0], "s"), own.transport.seat_of[(host_leaves ? own : goes).you]);
        }
    }
}

TEST_F(RoomTest, whoever_comes_while_a_match_begins_is_told) {
    ASSERT_TRUE(open());
    const NetSession &seated = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    NetSession &late = join(host.code);
    while (late.phase != NetSession::Phase::JOINED) relay.serve(1), late.poll();
    const auto start = [&] { EXPECT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty()); };
    EXPECT_EQ(refusal({}, start), "started");  // he has missed the start, and would wait for it
    EXPECT_TRUE(until([&] { return seated.phase == NetSession::Phase::STARTING && !late.active(); }));
    EXPECT_TRUE(Strings::has("online_error_" + late.error)) << late.error;
}

// The numbers of a room are few: who has left gives his back, and whoever gets it hasn't left.
TEST_F(RoomTest, nobody_uses_a_room_up_by_coming_and_going) {
    ASSERT_TRUE(open());
    for (int i = 0; i < 300; ++i) {
        WebSocket stranger(relay.url());
        ASSERT_TRUE(until([&] { return stranger.poll(), stranger.state == WebSocket::State::OPEN; }));
        stranger.send({true, R"({"op": "join", "code": ")" + host.code + "\"}"});
        ASSERT_TRUE(until([&] { return stranger.poll(), !stranger.take().empty(); }));
        stranger.close(1000, "");
    }
    const NetSession &guest = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; })) << guest.error;
    ASSERT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty());
    ASSERT_TRUE(until([&] { return guest.phase == NetSession::Phase::STARTING; }));
    EXPECT_TRUE(host.take().empty());
}

// A match that begins at once with a far friend gives his orders the time that they take.
TEST_F(RoomTest, who_has_just_come_is_asked_how_far_away_he_is) {
    relay.delay_seconds = 0.15;
    ASSERT_TRUE(open());
    NetSession &guest = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    ASSERT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty());
    ASSERT_TRUE(until([&] { return guest.phase == NetSession::Phase::STARTING; }));
    EXPECT_GE(host.delay, 3);
    EXPECT_EQ(guest.delay, host.delay);
}

TEST_F(RoomTest, a_match_gives_its_slowest_guest_time_whoever_came_last) {
    relay.delay_seconds = 0.15;
    ASSERT_TRUE(open());
    join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    relay.delay_seconds = 0.0;
    join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 2; }));
    EXPECT_GE(host.choose_delay(), 3);
}

TEST_F(RoomTest, nobody_finds_a_room_by_trying_or_opens_them_all) {
    ASSERT_TRUE(open());
    for (int i = 0; i < 2 * Relay::FREE_TRIES; ++i) join("NONE" + std::to_string(i));
    const auto refused = [&] { return std::count_if(others.begin(), others.end(), [](const NetSession &s) { return s.error == "no_room"; }); };
    ASSERT_TRUE(until([&] { return refused() >= Relay::FREE_TRIES; }));
    for (int i = 0; i < 50; ++i) relay.serve(1), until([] { return true; });
    EXPECT_LT(refused(), 2 * Relay::FREE_TRIES);

    std::deque<NetSession> hosts;
    for (int i = 0; i < Relay::ROOMS_OF_A_HOUSE; ++i) hosts.emplace_back(true, "").transport.open(relay.url());
    ASSERT_TRUE(until([&] {
        for (NetSession &other : hosts) other.poll();
        return std::all_of(hosts.begin(), hosts.end(), [](const NetSession &s) { return s.phase != NetSession::Phase::CONNECTING; });
    }));
    EXPECT_EQ(std::count_if(hosts.begin(), hosts.end(), [](const NetSession &s) { return s.error == "relay_full"; }), 1);  // with the first
}

// The room is no further away because a friend's machine is busy making the match.
TEST_F(RoomTest, answers_during_the_loading_tell_nothing) {
    ASSERT_TRUE(open());
    NetSession &guest = join(host.code);
    delta = 0.1;
    ASSERT_TRUE(until([&] { return host.rtt_ms >= 0 && host.guests().size() == 1; }));
    ASSERT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty());
    const double before = host.rtt_ms;
    host.poll(NetSession::PING_SECONDS);
    for (const double end = seconds_now() + 0.2; seconds_now() < end;) relay.serve(1);
    delta = 0.0;
    int rounds = 0;
    ASSERT_TRUE(until([&] { return ++rounds > 50 && guest.phase == NetSession::Phase::STARTING; }));
    guest.send(turn_of(guest.local_seat, 2));
    ASSERT_TRUE(until([&] { return !host.take().empty(); }));
    EXPECT_EQ(host.rtt_ms, before);
    delta = 0.1;
    EXPECT_TRUE(until([&] { return host.rtt_ms != before; }));
}

TEST_F(RoomTest, neither_made_up_nor_repeated_nor_enormous_messages_stop_a_match) {
    ASSERT_TRUE(open());
    NetSession &guest = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    NetSession &stranger = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 2; }));
    std::minstd_rand draw(7);
    const Value values[] = {{}, -1, int64_t(1) << 62, std::nan(""), "x", Value::List(3), Dict{{"0", "z"}}, Value::Bytes(3)};
    for (int i = 0; i < 2000; ++i) {
        Dict message{{"k", std::array{"hello", "welcome", "refuse", "lobby", "start", "ping", "pong", "left"}[draw() % 8]}, {"s", 1}};
        const char *keys[] = {"t", "s", "from", "relay", "protocol", "content", "summary", "seats", "settings", "delay"};
        message[keys[draw() % 10]] = values[draw() % std::size(values)];
        stranger.send(message);
    }
    stranger.leave();
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    EXPECT_EQ(guest.phase, NetSession::Phase::WELCOMED);
    ASSERT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty());
    ASSERT_TRUE(until([&] { return guest.phase == NetSession::Phase::STARTING; }));
    host.send({{"k", "welcome"}, {"to", int64_t(guest.you)}});
    host.send({{"k", "refuse"}, {"to", int64_t(guest.you)}});
    Dict enormous{{"k", "turn"}, {"s", 0}, {"o", Value::Bytes()}};  // too long by the byte that the relay adds
    enormous["o"] = Value::Bytes((16 << 20) - encode_message(enormous).size());
    host.send(enormous);
    host.send(turn_of(0, 2));
    std::vector<Dict> heard;
    ASSERT_TRUE(until([&] { return !(heard = guest.take()).empty(); }));
    EXPECT_EQ(guest.phase, NetSession::Phase::STARTING);
    EXPECT_EQ(Wire::i(heard.back(), "t"), 2);
}

// Who knows a room's code can say very much at once, while the others load their match and read nothing. He comes again, too.
TEST_F(RoomTest, whoever_floods_a_room_has_to_leave_it_alone) {
    ASSERT_TRUE(open());
    NetSession &guest = join(host.code);
    ASSERT_TRUE(until([&] { return host.guests().size() == 1; }));
    for (const std::string &bytes : {encode_message({{"k", "ping"}}), std::string()}) {
        SCOPED_TRACE(bytes.size());
        for (int time = 0; time < 3; ++time) {
            WebSocket stranger(relay.url());
            ASSERT_TRUE(until([&] { return stranger.poll(), stranger.state == WebSocket::State::OPEN; }));
            stranger.send({true, R"({"op": "join", "code": ")" + host.code + "\"}"});
            ASSERT_TRUE(until([&] { return stranger.poll(), !stranger.take().empty(); }));
            for (int i = 0; i < 20000; ++i) stranger.send({false, bytes});
            for (const double end = seconds_now() + 10.0; stranger.state == WebSocket::State::OPEN && seconds_now() < end;) relay.serve(0), stranger.poll();
            EXPECT_EQ(stranger.state, WebSocket::State::CLOSED);
        }
    }
    const int64_t before = host.transport.sent_messages;
    for (int round = 0; round < 100; ++round) until([] { return true; });
    EXPECT_LT(host.transport.sent_messages - before, 20);  // answers
    EXPECT_TRUE(host.active());
    EXPECT_EQ(guest.phase, NetSession::Phase::WELCOMED);
    EXPECT_EQ(host.guests().size(), 1u);
}

// Ten turns a second, each as full as it can be, and all that is asked and answered beside them.
static_assert(10 * (Lockstep::MOST_BYTES + SocketMessage::HEAD) + 20 * (SocketMessage::HEAD + 100) < Relay::SAID_A_SECOND);

TEST_F(RoomTest, a_game_of_another_kind_is_refused) {
    struct Case {
        const char *key;
        Value value;
        const char *reason;
    };
    ASSERT_TRUE(open());
    for (const Case &c : {Case{"protocol", 2, "protocol"}, Case{"content", "0", "content"}, Case{"build", "other", "build"}}) {
        EXPECT_EQ(refusal({{c.key, c.value}}), c.reason);
        EXPECT_TRUE(host.guests().empty());
    }
}

static Shell &new_game_card(Stage &stage) {
    Prefs::use_document("");
    auto made = std::make_unique<Match>();
    made->parameters = {{"menu", "start"}, {"map", "plains"}, {"sides", "2"}, {"size", "256"}, {"view", "flat"}};
    Match &match = stage.root().add(std::move(made));
    match.hud = &match.make<Layer>(10).make<Shell>(match.provider.get());
    match.hud->refresh();
    return *match.hud;
}

TEST_F(RoomTest, a_guests_card_says_what_the_host_has_chosen) {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    const Shell &shell = new_game_card(stage);
    ASSERT_TRUE(open());
    NetSession::join_game(host.code, relay.url());
    host.publish_lobby({{"map", "islands"}, {"size", 512}, {"sides", 3}});
    const std::string expected = "Joined room " + host.code + " · waiting for the host to start\nThe host decides: Islands · 512 m · 3 sides";
    EXPECT_TRUE(until([&] {
        stage.frame(0.01);
        const auto *reason = dynamic_cast<const Label *>(shell.input_target("setup_reason"));
        return reason && reason->text() == expected;
    }));
}

TEST_F(RoomTest, the_hosts_card_has_a_seat_for_everybody_who_comes) {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    Shell &shell = new_game_card(stage);
    const NetSession &room = NetSession::host_game(relay.url());
    const auto shown = [&](const std::function<bool()> &done) { return until([&] { return stage.frame(0.01), done(); }); };
    ASSERT_TRUE(shown([&] { return room.phase == NetSession::Phase::LOBBY; }));
    NetSession &ally = join(room.code);
    ASSERT_TRUE(shown([&] { return room.guests().size() == 1; }));
    const NetSession &second = join(room.code);
    ASSERT_TRUE(shown([&] { return room.guests().size() == 2; }));
    EXPECT_EQ(shell.draft->match.sides, 3);

    shell.draft->team_choices = {1, 1, 0};
    shell.draft->set_colour(1, 6);
    ally.leave();
    ASSERT_TRUE(shown([&] { return room.guests().size() == 1; }));
    const NetSession &first = join(room.code);  // the ally again
    ASSERT_TRUE(shown([&] { return room.guests().size() == 2; }));
    EXPECT_EQ(room.seat_plan(3, 0).at(first.you), 2);
    EXPECT_EQ(shell.draft->team_choices, (std::vector<int32_t>{1, 0, 1}));
    EXPECT_EQ(shell.draft->match.colours, (std::vector<int32_t>{0, 2, 6}));

    shell.draft->set_sides(2);  // as a map's code may say
    shell.refresh();
    shell.press_start();
    ASSERT_TRUE(shown([&] { return first.phase >= NetSession::Phase::STARTING && second.phase >= NetSession::Phase::STARTING; }));
    EXPECT_EQ(first.error + second.error, "");
    EXPECT_EQ(first.local_seat + second.local_seat, 3);
}

// A guest's whole program. The test is the host, on seat 0.
struct OnlineTest : RoomTest {
    std::unique_ptr<Window> window;
    std::unique_ptr<Stage> stage;
    Match *match = nullptr;
    int64_t sent = 1;           // turns, by the host
    std::vector<Dict> heard;    // by the host

    void SetUp() override {
        Prefs::use_document("");
        ASSERT_TRUE(open());
        NetSession::join_game(host.code, relay.url());
        const auto guest = NetSession::current();
        ASSERT_TRUE(until([&] { return guest->poll(), host.guests().size() == 1; }));
        ASSERT_FALSE(host.start({{"sides", 2}, {"map", "plains"}}).empty());
        ASSERT_TRUE(until([&] { return guest->poll(), guest->phase == NetSession::Phase::STARTING; }));
        window = std::make_unique<Window>(Window::Options{"", 640, 360, true});
        stage = std::make_unique<Stage>(*window);
        auto made = std::make_unique<Match>();
        made->parameters = guest->settings;
        match = &stage->root().add(std::move(made));
        ASSERT_TRUE(match->net);
    }
    bool plays(const std::function<bool()> &done, int64_t packets = 1000000) {
        return until([&] {
            while (sent < std::min(match->current->step + 3, packets)) host.send(turn_of(0, ++sent));
            match->advance_frame(0.05);
            for (const Dict &message : host.take()) heard.push_back(message);
            return done();
        });
    }
    bool says(const std::string &words) {
        const std::function<bool(const Node &)> in = [&](const Node &node) {
            const auto *label = dynamic_cast<const Label *>(&node);
            return (label && label->text() == words) ||
                   std::any_of(node.children().begin(), node.children().end(), [&](const auto &child) { return in(*child); });
        };
        return in(*match->net);
    }
    std::vector<Dict> of_kind(const char *kind) {
        std::vector<Dict> found;
        for (const Dict &message : std::exchange(heard, {}))
            if (Wire::s(message, "k") == kind) found.push_back(message);
        return found;
    }
};

TEST_F(OnlineTest, orders_and_pauses_reach_everybody) {
    const auto someone = std::find(match->world->owner.begin(), match->world->owner.end(), 1) - match->world->owner.begin();
    Command stop;
    stop.type = Action::STOP;
    stop.units = std::vector<Ref>{{int32_t(someone), match->world->generation[size_t(someone)]}};
    EXPECT_EQ(match->net->order(0, stop).reason, "not_yours");
    EXPECT_TRUE(match->net->order(1, stop).ok());
    EXPECT_TRUE(plays([&] { return says("Waiting for player 1…"); }, 5));
    EXPECT_EQ(match->current->step, 6);
    size_t orders = 0;
    for (const Dict &turn : of_kind("turn")) orders += Wire::list(turn, "o").size();
    EXPECT_EQ(orders, 1u);

    host.send({{"k", "pause"}, {"s", 0}, {"on", true}});
    EXPECT_TRUE(plays([&] { return match->paused && says("Paused by player 1"); }));
    match->close_menu();  // "Resume"
    EXPECT_TRUE(plays([&] { return !says("Paused by player 1"); }));
    std::vector<Dict> pauses;
    EXPECT_TRUE(plays([&] { return !(pauses = of_kind("pause")).empty(); }));
    EXPECT_FALSE(Wire::b(pauses[0], "on", true));
}

TEST_F(OnlineTest, a_match_that_drifted_apart_is_reported_and_repaired) {
    const std::filesystem::path folder = user_path(Online::DESYNC_DIR);
    for (const char *old : {"1", "2", "3", "4", "5"}) write_file((folder / old).string(), old);
    ASSERT_TRUE(plays([&] { return match->current->step >= 50; }));
    host.send(hash_of(0, 50, "another"));
    ASSERT_TRUE(plays([&] { return match->net->turns().desyncs == 1; }));
    EXPECT_FALSE(std::filesystem::exists(folder / "1"));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 5);

    const auto state = [&](int64_t epoch, const NetState::Pack &pack) {
        return Dict{{"k", "state"}, {"s", 0}, {"t", match->world->step_index}, {"e", epoch}, {"d", Wire::bytes_of(pack.data)}, {"n", pack.size}};
    };
    host.send(state(1, {"nonsense", 8}));
    std::vector<Dict> hashes;
    ASSERT_TRUE(plays([&] { return !(hashes = of_kind("hash")).empty() && Wire::i(hashes.back(), "t") == 100; }));
    EXPECT_EQ(Wire::i(hashes.back(), "e"), 1) << "the host would not hear that the two still differ";

    const NetState::Pack pack = NetState::capture({}, *match->world, match->rivals);
    const auto someone = std::find(match->world->alive.begin(), match->world->alive.end(), 1) - match->world->alive.begin();
    const auto health = match->world->health[size_t(someone)];
    match->world->health[size_t(someone)] /= 2;
    host.send(state(2, pack));
    EXPECT_TRUE(plays([&] { return says("The games drifted apart; the host's game was copied over."); }));
    EXPECT_EQ(match->world->health[size_t(someone)], health);

    match->net->turns().resyncs = Lockstep::MAX_RESYNCS;  // nothing helps any more
    const int64_t next = (match->current->step / Lockstep::HASH_EVERY + 1) * Lockstep::HASH_EVERY;
    host.send(hash_of(0, next, "another", 2));
    EXPECT_TRUE(plays([&] { return says("The players' games differ for good: player 1's orders weren't the same everywhere."); }));
}

TEST_F(OnlineTest, a_rival_takes_over_from_whoever_leaves) {
    ASSERT_TRUE(plays([&] { return match->current->step >= 10; }));
    EXPECT_FALSE(match->rivals.of(0));
    match->open_menu();
    EXPECT_FALSE(match->paused);
    match->close_menu();
    host.leave();
    EXPECT_TRUE(plays([&] { return says("Player 1 left. The computer plays their side."); }));
    EXPECT_TRUE(plays([&] { return match->current->step >= 30; }));
    EXPECT_TRUE(match->rivals.of(0));
    EXPECT_TRUE(says("Online · playing on alone"));
    match->open_menu();
    EXPECT_TRUE(match->paused);  // nobody waits for this machine any more
}

TEST_F(OnlineTest, nobody_takes_over_from_the_beaten) {
    Command resign;
    resign.type = Action::RESIGN;
    match->world->order(0, resign);
    ASSERT_TRUE(plays([&] { return match->current->match.out[0] != 0; }));
    host.leave();
    EXPECT_TRUE(plays([&] { return says("Player 1 left."); }));
}

TEST_F(OnlineTest, whoever_loses_his_own_line_is_told_so) {
    ASSERT_TRUE(plays([&] { return match->current->step >= 10; }));
    for (int i = 0; i < 5000; ++i) NetSession::current()->send({{"k", "x"}});  // more than the relay listens to
    EXPECT_TRUE(plays([&] { return says("The connection to the server was lost.\nPlayer 1 left. The computer plays their side."); }));
    EXPECT_TRUE(plays([&] { return match->current->step >= 30; }));
    EXPECT_TRUE(match->rivals.of(0));
}

TEST(Wire, whatever_comes_has_an_answer) {
    const Dict message{{"real", 2.9}, {"below", -2.9}, {"truth", true}, {"text", "5"}, {"far", 1e300}, {"nan", std::nan("")}, {"zero", 0.0}};
    struct Case {
        const char *key;
        int64_t whole;
    };
    for (const Case &c : {Case{"real", 2}, {"below", -2}, {"truth", 1}, {"text", 7}, {"far", 7}, {"nan", 7}, {"missing", 7}})
        EXPECT_EQ(Wire::i(message, c.key, 7), c.whole) << c.key;
    EXPECT_FALSE(Wire::b(message, "zero", true));
    EXPECT_EQ(Wire::s(message, "real"), "");
}
