/*
 * Tests what the interface is given to show and what it may send back. The parts come first, on
 * hand-made data: sample data, notices, the grid of buttons and the card of a selection.
 * ProviderTest then runs a real match: a selection goes to the orders, data->snapshot() tells what
 * the interface would show, data->dispatch() sends a button's request, and steps() lets the
 * simulation act on it. The last test compares a long-lived Shell with a fresh one after random
 * actions.
 */
#include <gtest/gtest.h>

#include <random>

#include "engine/ui/button.h"
#include "engine/ui/stage.h"
#include "play/match.h"
#include "play/sim_adapter.h"
#include "player/prefs.h"
#include "sim/setup/scenario.h"
#include "ui/data/grid_layout.h"
#include "ui/data/mock_provider.h"
#include "ui/data/notices.h"
#include "ui/data/selection_card.h"
#include "ui/hud/shell.h"

TEST(Data, sample_data_take_only_what_they_offer) {
    MockProvider demo;
    const auto press = [&](int32_t slot) {
        return demo.dispatch({.action = HudIntent::COMMAND, .request = demo.snapshot()->commands[size_t(slot)].request});
    };
    EXPECT_FALSE(press(3));  // disabled
    EXPECT_FALSE(press(5));  // too dear
    // Index 5 lies past the end of the queue. A refused request leaves no trace in the list of
    // actions.
    EXPECT_FALSE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = 5}));
    EXPECT_FALSE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = -1}));
    EXPECT_TRUE(demo.actions.empty());

    EXPECT_TRUE(press(0));
    EXPECT_TRUE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = 0}));
    EXPECT_EQ(demo.snapshot()->selection.queue.size(), 4u);
    // When the first entry is cancelled, the next one moves up and starts from nothing.
    EXPECT_EQ(demo.snapshot()->selection.queue[0].progress, 0.0);
    EXPECT_TRUE(demo.dispatch({.action = HudIntent::MINIMAP, .point = {1, 1}}));
    // A click into the far corner is held back at 0.7 and 0.78, so the view doesn't follow the
    // pointer to the map's end.
    EXPECT_FLOAT_EQ(demo.camera.position.x, 0.7f);
    EXPECT_FLOAT_EQ(demo.camera.position.y, 0.78f);
    EXPECT_EQ(demo.actions.size(), 3u);
}

// A side that only looks on while things happen to it.
struct NoticesTest : testing::Test {
    const Content &content = *Content::shipped();
    Notices notices;
    Snapshot now;

    NoticesTest() {
        now.match.idle_citizens = {0, 0, 0};
        now.match.players.resize(3);
        now.match.players[2].kind = "wild";
        now.alive = {1, 1}, now.generation = {0, 0};
        now.type = {content.units().index_of("axeman"), content.units().index_of("gatherer")};
        now.buildings.type = {content.buildings().index_of("town_centre")};
        now.buildings.alive = {1};
        now.buildings.owner = now.buildings.sheltering = {0};
        now.buildings.position = {{30, 30}};
    }
    StepEvent event(EventKind kind, int32_t player, Vec2 at = {}, TargetCode target = -1) {
        StepEvent made;
        made.kind = kind;
        made.player = player;
        made.position = at;
        made.raw.target = target;
        made.raw.id = "bronze";
        return made;
    }
    // Moves the clock on by that many steps and hands over the events of the last one. What comes
    // back is the reason of a refusal, or an empty text.
    std::string step(std::vector<StepEvent> events, int64_t steps = 1) {
        now.step += steps;
        now.events = std::move(events);
        return notices.consume(now, 0, {5, 5}, content);
    }
    std::vector<std::string> texts() const {
        std::vector<std::string> all;
        for (const HudNotice &notice : notices.notices()) all.push_back(notice.text);
        return all;
    }
};

TEST_F(NoticesTest, attacks_near_each_other_are_one_notice) {
    step({event(EventKind::ATTACKED, 0, {50, 50}, 0)});
    step({event(EventKind::ATTACKED, 0, {60, 50}, building_target(0))});
    // 20 m from the first attack, but 10 m from the second. The notice moves along with the fight,
    // so a chain of near attacks stays one notice.
    step({event(EventKind::ATTACKED, 0, {70, 50}, 0)});
    ASSERT_EQ(notices.notices().size(), 1u);
    EXPECT_EQ(notices.notices()[0].subject, "town_centre");  // stays the worst of them
    EXPECT_EQ(*notices.notices()[0].position, Vec2(70, 50));
    EXPECT_EQ(notices.pings().size(), 1u);

    // 20 m on: too far for the notice, near enough for the ping, which stands where it was.
    step({event(EventKind::ATTACKED, 0, {50, 70}, 1)});
    ASSERT_EQ(notices.notices().size(), 2u);
    EXPECT_EQ(notices.notices()[0].subject, "alert_citizens");
    EXPECT_EQ(notices.pings().size(), 1u);
    // Notices last 100 steps from their latest attack. The first was renewed in step 3 and is gone
    // in step 103; the second dates from step 4 and goes in 104.
    step({}, 99);
    EXPECT_EQ(notices.notices().size(), 1u);
    step({});
    EXPECT_EQ(notices.notices().size(), 0u);
    // Pings last 150 steps. The attack of step 4 renewed this one without moving it, so it is
    // there in 153 and gone in 154.
    step({}, 49);
    EXPECT_EQ(notices.pings().size(), 1u);
    step({});
    EXPECT_EQ(notices.pings().size(), 0u);
}

TEST_F(NoticesTest, fights_that_meet_are_one_notice) {
    // 20 m apart, these are two fights. The next attack lies 10 m from both and joins them, and
    // the weightier subject is the one that stays.
    step({event(EventKind::ATTACKED, 0, {50, 50}, building_target(0)), event(EventKind::ATTACKED, 0, {70, 50}, 1)});
    ASSERT_EQ(notices.notices().size(), 2u);
    step({event(EventKind::ATTACKED, 0, {60, 50}, 0)});
    ASSERT_EQ(notices.notices().size(), 1u);
    EXPECT_EQ(notices.notices()[0].subject, "town_centre");
}

TEST_F(NoticesTest, a_fight_goes_on_under_a_new_name_when_the_building_fell) {
    StepEvent fall = event(EventKind::BUILDING_DESTROYED, 0, {50, 50});
    fall.subject = {0, 0};
    step({event(EventKind::ATTACKED, 0, {50, 50}, building_target(0))});
    // 5 m away and in the same step, so it is the same fight. The town centre would outrank the
    // citizens as in the tests above, but it no longer stands and can't give the notice its name.
    step({fall, event(EventKind::ATTACKED, 0, {55, 50}, 1)});
    ASSERT_EQ(notices.notices().size(), 1u);
    EXPECT_EQ(notices.notices()[0].subject, "alert_citizens");
}

TEST_F(NoticesTest, idle_citizens_are_told_as_long_as_there_are_any) {
    struct Case { int32_t idle; size_t place; };  // of the idle notice; 9: there is none
    // Another notice has to be there first, otherwise a place in the list would tell nothing.
    step({event(EventKind::RESEARCH_DONE, 0)});
    // The notice comes in on top when people become idle and again when their number grows, here
    // from 2 to 3. With an equal or smaller number it doesn't push itself forward, so the event
    // sent along in those two cases ends up above it. At 0 it goes at once.
    for (const Case &c : {Case{0, 9}, {2, 0}, {2, 1}, {3, 0}, {1, 1}, {0, 9}}) {
        now.match.idle_citizens[0] = c.idle;
        std::vector<StepEvent> events;
        if (c.place == 1) events = {event(EventKind::SITE_EMPTY, 0)};
        step(events);
        const std::vector<std::string> all = texts();
        const size_t place = size_t(std::find(all.begin(), all.end(), "notice_idle") - all.begin());
        EXPECT_EQ(place == all.size() ? 9 : place, c.place) << c.idle;
        EXPECT_EQ(std::count(all.begin(), all.end(), "notice_idle"), c.idle > 0);
    }
}

TEST_F(NoticesTest, who_hides_is_told_of_until_the_all_clear) {
    // The notice stays a single one while the number is the same or falls, and ends with the last
    // one to leave.
    for (const int32_t inside : {0, 15, 15, 4, 0}) {
        now.buildings.sheltering = {inside};
        step({});
        EXPECT_EQ(texts(), inside > 0 ? std::vector<std::string>{"notice_in_shelter"} : std::vector<std::string>()) << inside;
    }
    now.buildings.sheltering = {15}, now.buildings.owner = {1};
    step({});
    EXPECT_TRUE(texts().empty()) << "others' people";
}

TEST_F(NoticesTest, a_step_is_told_once_and_the_oldest_notice_goes) {
    StepEvent refusal = event(EventKind::REFUSED, 0);
    refusal.raw.reason = "not_enough_wood";
    // The refusal comes back as the result and isn't put into the list. The age of seat 2 isn't
    // told because that seat is wild.
    EXPECT_EQ(step({refusal, event(EventKind::AGE_REACHED, 2), event(EventKind::AGE_REACHED, 1), event(EventKind::SETTLEMENT_GREW, 0)}),
              "not_enough_wood");
    // The same step once more: neither the refusal nor the notices may come twice.
    EXPECT_EQ(notices.consume(now, 0, {5, 5}, content), "");
    EXPECT_EQ(texts(), (std::vector<std::string>{"notice_settlement_grew", "notice_rival_age"}));
    // Seats count from 0 and names from 1, so seat 1 is Rival 2.
    EXPECT_EQ(notices.notices()[1].values, (std::vector<std::string>{"Rival 2", "Bronze"}));
    step({event(EventKind::SITE_EMPTY, 0), event(EventKind::RESEARCH_DONE, 0), event(EventKind::TRADE_ROUTE_LOST, 0)});
    // The newest stands first and four are kept. The fifth pushes out the rival's age, the oldest.
    EXPECT_EQ(texts(), (std::vector<std::string>{"notice_trade_route_lost", "notice_research_done", "notice_site_empty", "notice_settlement_grew"}));
}

TEST_F(NoticesTest, a_rival_who_is_out_is_told) {
    StepEvent out = event(EventKind::PLAYER_OUT, 1);
    out.raw.reason = "resign";
    // Seat 0 is the player's own and isn't told here either, which leaves seat 1.
    step({out, event(EventKind::PLAYER_OUT, 0), event(EventKind::PLAYER_OUT, 2)});  // the last is the wild seat
    EXPECT_EQ(texts(), std::vector<std::string>{"side_result"});
    EXPECT_EQ(notices.notices()[0].values, (std::vector<std::string>{"Rival 2", "Resigned"}));
}

// A button as the provider would offer it. The id is set on the record and on the request behind
// it, since the layout may go by either.
static HudCommand offered(Action type, const char *id) {
    HudCommand record;
    record.blank = false;
    record.id = record.request.entry.id = id;
    record.request.entry.type = type;
    return record;
}
// The grid as one line of text, cell by cell, with a dash for a blank one.
static std::string ids(const GridLayout::Records &records) {
    std::string all;
    for (const HudCommand &record : records) all += (all.empty() ? "" : " ") + (record.blank ? "-" : record.id);
    return all;
}

TEST(GridLayout, each_unit_line_keeps_its_column) {
    const Content &content = *Content::shipped();
    const auto train = [](const char *id) { return offered(Action::TRAIN, id); };
    const auto rearm = [](const char *line) { return offered(Action::REARM, line); };
    // Rows have five cells. The button that rearms a line stands in the second row below its
    // units: firearm in cell 5 + 1 = 6, under the archer in cell 1.
    EXPECT_EQ(ids(GridLayout::train_columns({train("archer"), train("clubman"), rearm("firearm")}, content)), "clubman archer - - - - firearm - - -");
    // No clubman is offered, yet his column stays free and melee stands in it, in cell 5.
    // Otherwise the archer would slip to the left.
    EXPECT_EQ(ids(GridLayout::train_columns({train("archer"), rearm("melee")}, content)), "- archer - - - melee - - - -");
    // Five lines fill the first row. The sixth begins in cell 10, behind the second row, which is
    // left to the rearming buttons, and the grid is filled up to 20 cells.
    EXPECT_EQ(ids(GridLayout::train_columns(
                  {train("trade_cart"), train("horseman"), train("tracker"), train("archer"), train("spearman"), train("clubman")}, content)),
              "clubman spearman archer tracker horseman - - - - - trade_cart - - - - - - - - -");
}

TEST(GridLayout, each_chain_of_research_keeps_its_cell) {
    const Content &content = *Content::shipped();
    const auto research = [](const char *id) { return offered(Action::RESEARCH, id); };
    // The cells before it stay blank, so a button doesn't move when its neighbours have been
    // researched.
    EXPECT_EQ(ids(GridLayout::research_slots({research("stonecutting")}, "town_centre", content)), "- - stonecutting");
    EXPECT_EQ(ids(GridLayout::research_slots({research("pack_frames")}, "market", content)), "pack_frames");  // follows logistics
}

TEST(SelectionCard, ships_chosen_together_tell_how_many_they_carry) {
    const Content &content = *Content::shipped();
    const int32_t raft = content.units().index_of("transport_raft"), axeman = content.units().index_of("axeman");
    const int64_t berths = content.units().row(raft)["transport_capacity"].integer();
    Snapshot now;
    now.alive = {1, 1, 1}, now.generation = {0, 0, 0}, now.type = {raft, raft, axeman}, now.health_fraction = {1, 1, 1};
    now.sea.cargo = {{0, {axeman, axeman}}, {1, {axeman}}};
    const auto cargo = [&](std::vector<Ref> units) {
        Selection chosen;
        chosen.units = std::move(units);
        return CardWriter(now, content, 0, 9).card(chosen).cargo_text;
    };
    // Two rafts carry 2 + 1 people, and the room of both is added up. The axeman beside them
    // counts for neither number.
    EXPECT_EQ(cargo({{0, 0}, {1, 0}, {2, 0}}), "Cargo 3 / " + std::to_string(2 * berths));
    EXPECT_EQ(cargo({{2, 0}, {2, 0}}), "");
}

// A town with people, played through the interface's data alone.
struct ProviderTest : testing::Test {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    Match *match = nullptr;
    DataInterface *data = nullptr;
    std::vector<Ref> citizens, soldiers;
    int32_t town = -1, barracks = -1, market = -1;

    ProviderTest() {
        Prefs::use_document("");
        const MapData map = flat_map(Value::Dict{{"flat", 64}, {"sites", Value::List{Value::List{"gold", 70, 60, 800}, Value::List{"gold", 16, 30, 800}}}});
        WorldSettings settings;
        settings.players.resize(3);
        for (int32_t seat = 0; seat < 3; ++seat) settings.players[size_t(seat)].kind = "human", settings.players[size_t(seat)].team = seat;
        settings.bare = true;
        settings.start_age = 2;
        World world = World::create(map, settings);
        world.progression.conquest_enabled = false;  // the others have no town
        for (int32_t i = 0; i < 5; ++i) citizens.push_back(world.ref(world.spawn(0, "gatherer", {float(50 + 2 * i), 80})));
        for (int32_t i = 0; i < 2; ++i) soldiers.push_back(world.ref(world.spawn(0, "axeman", {float(50 + 2 * i), 84})));
        town = world.add_content_building(0, "town_centre", map.cell_at({84, 72}));
        barracks = world.add_content_building(0, "barracks", map.cell_at({46, 64}));
        market = world.add_content_building(0, "market", map.cell_at({46, 100}));
        // The stores of the seats lie one after another, so the first RESOURCES entries are those
        // of seat 0.
        for (int32_t r = 0; r < RESOURCES; ++r) world.match_state.resources[size_t(r)] = 5000;
        // What seat 0 sees has to be worked out after its people and buildings are placed and
        // before the match takes its first snapshot.
        world.fog.refresh(world);
        auto made = std::make_unique<Match>();
        // The world is moved into the match; from here on it has to be reached through
        // match->world.
        made->start(map, std::move(world));
        match = &stage.root().add(std::move(made));
        match->paused = true;
        stage.frame(0.0);
        data = match->provider.get();
        steps(1);  // counts the room that the town centre gives
    }
    void choose(std::vector<Ref> units) {
        Selection chosen;
        chosen.units = std::move(units);
        match->orders->select(chosen);
    }
    void choose(int32_t building) {
        Selection chosen;
        // Generation 1 is that of the first building in a slot, which holds for those in these
        // tests because no slot is used twice.
        chosen.building = {building, 1};
        match->orders->select(chosen);
    }
    std::string tabs() const {
        std::string all;
        // Kept in a variable because the loop goes on reading the snapshot after the call that
        // returned it is over.
        const HudSnapshotPtr shown = data->snapshot();
        for (const HudTab &tab : shown->tabs) all += (all.empty() ? "" : " ") + tab.id + (tab.enabled ? "" : "!");
        return all;
    }
    std::string orders() const {
        std::string all;
        const HudSnapshotPtr shown = data->snapshot();
        for (const HudCommand &row : shown->orders) all += (all.empty() ? "" : " ") + row.name;
        return all;
    }
    // Presses a button of the grid by its name, with the very request that the snapshot offers.
    // The result is false for a refusal; a missing button also fails the test, so that a wrong
    // name isn't taken for one.
    bool press(std::string_view id) {
        const HudSnapshotPtr shown = data->snapshot();
        for (const HudCommand &row : shown->commands)
            if (row.name == id) return data->dispatch({.action = HudIntent::COMMAND, .request = row.request});
        ADD_FAILURE() << "no button " << id;
        return false;
    }
    // Lets the match run until that many steps are done and stops it again. It counts steps, not
    // frames, so the result doesn't hang on how fast the machine is.
    void steps(int32_t count) {
        match->paused = false;
        const int64_t until = match->current->step + count;
        while (match->current->step < until) match->advance_frame(0.1);  // a busy machine needs several frames a step
        match->paused = true;
    }
};

TEST_F(ProviderTest, what_is_chosen_decides_tabs_and_orders) {
    choose(citizens);
    EXPECT_EQ(tabs(), "economy military defence");
    EXPECT_EQ(data->snapshot()->tab, "economy");
    EXPECT_EQ(orders(), "stop move_in help delete");
    choose(soldiers);
    EXPECT_EQ(tabs(), "stance");
    EXPECT_EQ(orders(), "attack_move stop patrol guard delete");
    const HudSnapshotPtr army = data->snapshot();
    // Stances fill the first row and formations the second, hence the blank in cell 4 and the
    // formations from cell 5 on.
    EXPECT_EQ(army->commands[3].name, "no_attack");
    EXPECT_TRUE(army->commands[3].ready());
    EXPECT_TRUE(army->commands[4].blank);
    EXPECT_EQ(army->commands[5].name, "form_free");
    EXPECT_TRUE(army->commands[5].chosen);
    EXPECT_TRUE(press("form_line"));
    // A formation shows as chosen right away. The stance further down belongs to the units and
    // needs a step before the data show it.
    EXPECT_TRUE(data->snapshot()->commands[6].chosen);
    // This is still the snapshot taken before the buttons were pressed, and it doesn't change
    // afterwards.
    EXPECT_TRUE(army->commands[0].chosen);
    EXPECT_TRUE(press("no_attack"));
    steps(1);
    EXPECT_TRUE(data->snapshot()->commands[3].chosen);
    EXPECT_FALSE(data->snapshot()->commands[0].chosen);

    choose(town);
    const HudSnapshotPtr centre = data->snapshot();
    EXPECT_FALSE(centre->advance.blank);
    EXPECT_EQ(centre->advance.key_text, "N");
    // The match starts in age 2, and iron is age 3.
    EXPECT_EQ(centre->advance.next_age, "iron");
    EXPECT_GT(centre->advance.buildings_need, 0);
    EXPECT_EQ(tabs(), "train research improve");
    for (const HudCommand &order : centre->orders) EXPECT_FALSE(order.description.empty()) << order.name << " doesn't tell what it does";
}

TEST_F(ProviderTest, the_bell_gives_the_all_clear_as_long_as_anybody_is_in_shelter) {
    choose(town);
    for (const auto &[inside, button] : {std::pair{0, "bell"}, {1, "all_clear"}, {2, "all_clear"}}) {
        // Written into the world directly, so nobody has to walk into the building. The step
        // carries it into the snapshot.
        match->world->building_state.sheltering[size_t(town)] = inside;
        steps(1);
        const HudSnapshotPtr shown = data->snapshot();
        const auto is_bell = [](const HudCommand &order) { return order.name == "bell" || order.name == "all_clear"; };
        // There must be one of the two buttons, never both and never neither.
        ASSERT_EQ(std::count_if(shown->orders.begin(), shown->orders.end(), is_bell), 1);
        EXPECT_EQ(std::find_if(shown->orders.begin(), shown->orders.end(), is_bell)->name, button) << inside;
    }
}

TEST_F(ProviderTest, a_locked_gate_is_told_from_an_open_one) {
    const int32_t gate = match->world->add_content_building(0, "gate", match->map.cell_at({70, 100}));
    // The gate was added to the world just now. Without this step the snapshot wouldn't have it
    // and it couldn't be chosen.
    steps(1);
    choose(gate);
    for (const auto &[button, text] : {std::pair{"lock_gate", "Locked"}, {"unlock_gate", ""}}) {
        const HudSnapshotPtr before = data->snapshot();
        const auto order = std::find_if(before->orders.begin(), before->orders.end(), [&](const HudCommand &row) { return row.name == button; });
        ASSERT_NE(order, before->orders.end()) << button;
        ASSERT_TRUE(data->dispatch({.action = HudIntent::COMMAND, .request = order->request}));
        steps(1);
        // The card has no field for the lock; the place of the rally point tells it.
        EXPECT_EQ(data->snapshot()->selection.rally_text, text) << button;
    }
}

TEST_F(ProviderTest, a_unit_is_told_with_what_its_side_has_bought_for_it) {
    choose({soldiers[0]});
    const std::array<double, 4> plain = data->snapshot()->selection.stats;  // attack, armour, range, speed
    const Value &row = match->content->units().row(match->current->type[size_t(soldiers[0].slot)]);
    EXPECT_FLOAT_EQ(float(plain[0]), float(row["attack"].number()));
    EXPECT_FLOAT_EQ(float(plain[2]), float(row["range"].number()));
    EXPECT_FLOAT_EQ(float(plain[3]), float(match->content->units().number("speed", match->current->type[size_t(soldiers[0].slot)])));
    EXPECT_EQ(data->snapshot()->selection.task, "Idle");

    // Points are stored kind by kind with ATTRIBUTES entries for each, so kind * ATTRIBUTES is the
    // first one, attack. setup() has to follow the change, and the card then shows the gain
    // without a step in between.
    match->world->unit_improvements.points[size_t(match->current->type[size_t(soldiers[0].slot)] * UnitImprovements::ATTRIBUTES)] = 1;
    match->world->unit_improvements.setup(*match->world);
    EXPECT_GT(data->snapshot()->selection.stats[0], plain[0]);
}

TEST_F(ProviderTest, the_ground_is_told_as_far_as_the_player_knows_it) {
    const SimAdapter &provider = static_cast<SimAdapter &>(*data);
    const auto at = [&](float x, float z) { return match->map.cell_at({x, z}); };
    // Cells are 2 m wide: beside is the next cell, below is four cells away, and hidden lies in a
    // corner that nobody has seen.
    const int32_t here = at(60, 80), beside = at(62, 80), below = at(60, 88), hidden = at(2, 2);
    struct Case { const char *name; TerrainQuestions::Answer answer; std::string_view verdict, reason; };
    // terrain_step() answers for neighbouring cells alone and terrain_question() for a whole way.
    // Where the way leads into unseen land the answer stays open, since a clear yes or no would
    // give away what is there.
    for (const Case &c : {Case{"a step", provider.terrain_step(here, beside), "ready", "ok"},
                          Case{"a jump", provider.terrain_step(here, below), "unknown", "not_neighbours"},
                          Case{"a way", provider.terrain_question(here, below), "ready", "ok"},
                          Case{"a way into the dark", provider.terrain_question(here, hidden), "pending", "unknown_terrain"}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.answer.verdict, c.verdict);
        EXPECT_EQ(c.answer.reason, c.reason);
    }
    EXPECT_EQ(provider.terrain_at(here)["terrain"].text(), "GRASS");
    EXPECT_EQ(provider.terrain_at(hidden)["reason"].text(), "unknown_terrain");
    EXPECT_EQ(provider.height_contract()["height_quantum"].number(), MapData::HEIGHT_QUANTUM);
}

TEST_F(ProviderTest, a_building_tells_who_is_inside_and_what_it_is_good_for) {
    Snapshot now = *match->current;
    Buildings &b = now.buildings;
    // The writer reads the snapshot anew for each card, which is why the changes made to it below
    // show up. The snapshot has to outlive the writer.
    const CardWriter writer(now, *match->content, 0, 9);
    Selection chosen, mine;
    chosen.building = {town, 1};
    mine.site = 0;
    struct Case { int32_t moved_in, sheltering; const char *title, *inside; };
    // With 5 inside the mines get 10 percent and with 15 they get 30, and the building is then
    // titled a capitol. The text names the next threshold as long as there is one. People in
    // shelter are told apart from those who moved in.
    for (const Case &c : {Case{0, 0, "", "Inside 0/15 · 5 in: mines +10%"}, Case{5, 0, "", "Inside 5/15 · mines +10% · Capitol at 15"},
                          Case{15, 2, "capitol", "Inside 15/15 · mines +30% · Sheltering 2"}}) {
        b.moved_in[size_t(town)] = c.moved_in;
        b.sheltering[size_t(town)] = c.sheltering;
        EXPECT_EQ(writer.card(chosen).title, c.title);
        EXPECT_EQ(writer.card(chosen).inside_text, c.inside);
    }
    // The same building plays a settlement for a moment. Its real type is kept, to be put back
    // before the mines are tested.
    const int32_t centre = std::exchange(b.type[size_t(town)], match->content->buildings().index_of("settlement"));
    for (const auto &[inside, text] : {std::pair{4, "Inside 4/5 · a town centre at 5"}, {5, "Growing into a town centre"}}) {
        b.moved_in[size_t(town)] = inside, b.sheltering[size_t(town)] = 0;
        EXPECT_EQ(writer.card(chosen).inside_text, text);
    }
    b.type[size_t(town)] = centre, b.moved_in[size_t(town)] = 15;
    for (const float beyond : {9.0f, 11.0f}) {  // the edge of the town centre: it helps mines within 10 m
        // The distance counts from the building's edge, so the radius is added: 9 m beyond it is
        // near enough, 11 m is not.
        b.position[size_t(town)] = now.match.site_position[0] + Vec2{b.radius[size_t(town)] + beyond, 0};
        EXPECT_EQ(writer.card(mine).bonus_text, beyond < 10 ? "Town centre +30% on what it brings in" : "");
    }
    // Entry 0 stays empty and entry 1 is filled. The card lists one thing but has to keep its
    // index 1, because cancelling goes by the place in the building's own queue.
    b.queue_kind[size_t(town) * QUEUE_LENGTH + 1] = QueueKind::IMPROVEMENT;
    // An improvement is numbered kind * ATTRIBUTES + attribute, so the bare attribute means kind
    // 0, the gatherer.
    b.queue_type[size_t(town) * QUEUE_LENGTH + 1] = UnitImprovements::SPEED;  // of the first kind
    const SelectionCard card = writer.card(chosen);
    ASSERT_EQ(card.queue.size(), 1u);
    EXPECT_EQ(card.queue[0].id, "advance");
    EXPECT_EQ(card.queue[0].index, 1);
    EXPECT_EQ(card.queue[0].name, "Improve speed · Gatherer");
}

TEST_F(ProviderTest, a_building_tells_where_its_people_are_called_to) {
    Snapshot now = *match->current;
    Buildings &b = now.buildings;
    const CardWriter writer(now, *match->content, 0, 9);
    Selection chosen;
    chosen.building = {barracks, 1};
    // Slot and generation have to match the target. The market stays in its slot and is given
    // another type, progress and state of life in each case.
    b.rally_target[size_t(barracks)] = market, b.rally_generation[size_t(barracks)] = 1;
    struct Case { RallyKind kind; const char *target; float progress; bool stands; const char *told; };
    // While the target is being built the rally point is the site itself; a finished granary sends
    // people on to the farms. A finished house has no such work to offer, and a target that no
    // longer stands is told in the same plain way.
    for (const Case &c : {Case{RallyKind::NONE, "house", 1, true, "No rally point"},
                          Case{RallyKind::FOUNDATION, "granary", 0.5f, true, "Rally point: building site"},
                          Case{RallyKind::FOUNDATION, "granary", 1, true, "Rally point: farms"},
                          Case{RallyKind::FOUNDATION, "house", 1, true, "Rally point: set"},
                          Case{RallyKind::FOUNDATION, "house", 0.5f, false, "Rally point: set"}}) {
        b.rally_kind[size_t(barracks)] = c.kind;
        b.type[size_t(market)] = match->content->buildings().index_of(c.target);
        b.progress[size_t(market)] = c.progress;
        b.alive[size_t(market)] = c.stands;
        EXPECT_EQ(writer.card(chosen).rally_text, c.told) << c.target << " " << c.progress;
    }
    b.rally_kind[size_t(barracks)] = RallyKind::NONE;
    b.type[size_t(barracks)] = match->content->buildings().index_of("house");
    EXPECT_EQ(writer.card(chosen).rally_text, "") << "nobody is trained there";
}

// Whoever plays online reads all that the interface is given, not only what a card shows.
TEST_F(ProviderTest, others_tell_no_more_than_one_sees_of_them) {
    World &w = *match->world;
    const int32_t theirs = w.add_content_building(1, "town_centre", match->map.cell_at({16, 16})), scout = w.spawn(0, "runner", {30, 24});
    // Moves the runner, works out the sight again and lets a step pass, so that the snapshot is
    // made with what he sees from there.
    const auto scout_at = [&](float x) {
        w.x[size_t(scout)] = x;
        w.fog.refresh(w);
        steps(1);
    };
    // The parts are copied into the tuple, so an earlier answer can be compared with a later one
    // although the snapshot has been replaced since.
    const auto told = [&] {
        const HudSnapshotPtr s = data->snapshot();
        return std::tuple(s->selection, s->improvements, s->commands, s->orders, s->advance, s->tabs);
    };
    w.building_state.look[size_t(theirs)] = 3;
    scout_at(30);
    choose(theirs);
    const auto seen = told();
    EXPECT_EQ(std::get<0>(seen).name, "town_centre");
    // The look has to be that of the building seen, which was set to 3 above, and not the one that
    // the player's own age would give.
    EXPECT_EQ(std::get<0>(seen).look, match->content->ages().ids[3]) << "drawn as one of ours";
    EXPECT_EQ(std::get<0>(seen).hp, double(w.building_state.health[size_t(theirs)]));
    EXPECT_TRUE(std::get<1>(seen).types.empty()) << "our own improvements pass for theirs";
    // Training, people who moved in and a rally point: things that nobody can see from outside.
    // The data must come out the same as before, field by field, as the comparison covers the
    // buttons and tabs too.
    for (int32_t entry = 0; entry < 3; ++entry) {
        w.building_state.queue_kind[size_t(theirs * QUEUE_LENGTH + entry)] = QueueKind::TRAINING;
        w.building_state.queue_type[size_t(theirs * QUEUE_LENGTH + entry)] = 0;
        w.building_state.queue_duration[size_t(theirs * QUEUE_LENGTH + entry)] = 100;
    }
    w.building_state.moved_in[size_t(theirs)] = 15;
    w.building_state.rally_kind[size_t(theirs)] = RallyKind::SITE;
    steps(1);
    EXPECT_EQ(told(), seen) << "it tells what happens inside";

    Selection mine;
    mine.site = 1;
    match->orders->select(mine);
    EXPECT_EQ(data->snapshot()->selection.amount, 800);
    choose(theirs);
    // At x = 110 the runner is about 90 m away, so the building drops out of sight and the card
    // empties.
    scout_at(110);
    EXPECT_EQ(data->snapshot()->selection.kind, SelectionCard::Kind::NOTHING);
    choose(theirs);
    // A selection can also come from a stale click, so choosing what is out of sight has to be
    // refused and not just left undrawn.
    EXPECT_FALSE(match->orders->selection().has_building()) << "chosen unseen";

    match->orders->select(mine);
    // A rival's digger works at the mine and it has shrunk to 300, both unseen. The card holds on
    // to the 800 it had when the runner was near and counts no workers.
    const int32_t digger = w.spawn(1, "gatherer", {16, 34});
    w.match_state.task_target_kind[size_t(digger)] = TargetKind::SITE;
    w.match_state.task_target[size_t(digger)] = mine.site;
    w.match_state.site_amount[1] = 300;
    steps(1);
    EXPECT_EQ(data->snapshot()->selection.amount, 800) << "as it was last seen";
    EXPECT_EQ(data->snapshot()->selection.workers, 0);
}

TEST_F(ProviderTest, an_order_for_a_place_doesnt_ask_what_lies_below_its_button) {
    InputEvent pointer{.kind = InputEvent::Kind::MOTION};
    for (const Vec2 below : {Vec2{84, 72}, Vec2{60, 60}, Vec2{-20, 60}}) {  // a building, a meadow, beyond the map
        // The pointer is moved by way of the camera, so it really lies above that spot of ground
        // when the buttons are worked out.
        pointer.position = match->camera->screen_of(on_ground(below));
        stage.handle(pointer);
        choose(barracks);
        EXPECT_EQ(orders(), "rally delete");
        EXPECT_TRUE(data->snapshot()->orders[0].ready());
        EXPECT_TRUE(data->dispatch({.action = HudIntent::RALLY}));
        // The press gives no order yet. It arms one that waits for the click on a place, which is
        // why the ground under the button has no say.
        EXPECT_EQ(match->orders->armed()->type, Action::RALLY);
        choose(soldiers);
        EXPECT_TRUE(data->snapshot()->orders[0].ready());
    }
}

TEST_F(ProviderTest, a_cancelled_foundation_gives_its_price_back) {
    // Taken before the house is placed, so that price and refund cancel out. Nobody is at work,
    // and nothing else changes the stores.
    const float before = match->world->match_state.resources[1];
    const int32_t house = match->world->structures.placement.place(*match->world, 0, "house", match->map.cell_at({70, 88}));
    // A slot below 0 means that the place was refused.
    ASSERT_GE(house, 0);
    steps(1);
    choose(house);
    ASSERT_EQ(orders(), "rally cancel_build delete");
    // The rally button is shown but locked, and it names the unfinished building as the cause.
    // Next to it stands cancel_build, which is orders[1] in the request that follows.
    EXPECT_EQ(data->snapshot()->orders[0].requirement, "unfinished") << "as if another building were missing";
    EXPECT_TRUE(data->dispatch({.action = HudIntent::COMMAND, .request = data->snapshot()->orders[1].request})) << data->snapshot()->reason;
    steps(1);
    EXPECT_FALSE(match->current->buildings.alive[size_t(house)]);
    EXPECT_EQ(match->world->match_state.resources[1], before);
}

TEST_F(ProviderTest, shift_trains_five_and_a_refusal_shows_its_reason) {
    choose(town);
    // The key is pressed and not let go, so the button below is pressed with shift held.
    stage.handle({.kind = InputEvent::Kind::KEY, .pressed = true, .shift = true, .key = Key::SHIFT});
    const std::string citizen = data->snapshot()->commands[0].id;
    EXPECT_TRUE(press(citizen)) << data->snapshot()->reason;
    steps(2);
    HudSnapshotPtr shown = data->snapshot();
    ASSERT_EQ(shown->selection.queue.size(), 5u);
    // Five entries of a kind are summed up as one count for the card, while the queue still lists
    // them one by one.
    EXPECT_EQ(shown->selection.queued, (std::vector<HudCount>{{citizen, 5}}));
    EXPECT_EQ(shown->in_training, 5) << "nobody sees for whom the room is kept";
    EXPECT_GT(shown->selection.queue[0].seconds, 0);
    EXPECT_TRUE(data->dispatch({.action = HudIntent::UNQUEUE, .id = citizen, .count = 2}));
    steps(1);
    EXPECT_EQ(data->snapshot()->selection.queue.size(), 3u);

    choose(barracks);
    EXPECT_EQ(data->snapshot()->tab, "train");
    EXPECT_TRUE(data->dispatch({.action = HudIntent::TAB, .id = "improve"}));
    EXPECT_TRUE(data->snapshot()->commands[0].ready());
    EXPECT_EQ(data->snapshot()->commands[0].gain_text, "Attack 11.1>11.5");
    EXPECT_FALSE(data->snapshot()->commands[4].ready()) << "nobody here shoots";
    EXPECT_EQ(data->snapshot()->commands[4].gain_text, "");
    EXPECT_TRUE(data->dispatch({.action = HudIntent::TAB, .id = "train"}));
    // Food goes to 0 after the improvements were checked, which needed the full stores. The step
    // brings the change into the snapshot.
    match->world->match_state.resources[FOOD] = 0;
    steps(1);
    shown = data->snapshot();
    // Blank cells have no price, so the first real button is looked for.
    const auto dear = std::find_if(shown->commands.begin(), shown->commands.end(), [](const HudCommand &row) { return !row.blank; });
    ASSERT_NE(dear, shown->commands.end());
    EXPECT_EQ(dear->availability, HudCommand::Availability::UNAFFORDABLE);
    EXPECT_FALSE(data->dispatch({.action = HudIntent::COMMAND, .request = dear->request}));
    EXPECT_EQ(data->snapshot()->reason, "not_enough_food");
    // A reason lasts as long as a notice and then goes by itself.
    steps(Notices::NOTICE_STEPS);
    EXPECT_EQ(data->snapshot()->reason, "") << "it is told for ever";
}

TEST_F(ProviderTest, a_range_that_trains_nobody_yet_tells_what_it_waits_for) {
    World &w = *match->world;
    const int32_t range = w.add_content_building(0, "archery_range", match->map.cell_at({100, 100}));
    w.match_state.players[0].start_age = 0;  // since then no line has been upgraded
    steps(1);
    // The range comes last on purpose: it is still chosen when its button is pressed after the
    // loop.
    for (const int32_t building : {barracks, town, range}) {
        choose(building);
        EXPECT_EQ(data->snapshot()->selection.hint, building == range ? "production_hint_upgrade" : "") << building;
    }
    EXPECT_TRUE(press("firearm"));
    steps(2);
    EXPECT_EQ(data->snapshot()->selection.hint, "production_hint_upgrade") << "it isn't done yet";
    // More than the upgrade takes. Once the line is upgraded the range can train somebody and the
    // hint has no more to say.
    steps(400);
    EXPECT_EQ(data->snapshot()->selection.hint, "");
}

TEST_F(ProviderTest, a_market_opens_its_tab_once) {
    choose(market);
    HudSnapshotPtr shown = data->snapshot();
    EXPECT_EQ(shown->tab, "trade");
    // Buying fills the first row of five and selling the second, so sell_food in cell 5 stands
    // right below buy_food.
    EXPECT_EQ(shown->commands[0].name, "buy_food");
    EXPECT_TRUE(shown->commands[4].blank);
    EXPECT_EQ(shown->commands[5].name, "sell_food");
    EXPECT_EQ(shown->commands[5].cost[FOOD], 100);
    EXPECT_TRUE(data->dispatch({.action = HudIntent::TAB, .id = "train"}));
    // The market opens on trade by itself, but a tab picked by the player has to hold and not be
    // pulled back at the next snapshot.
    EXPECT_EQ(data->snapshot()->tab, "train");
    EXPECT_FALSE(data->dispatch({.action = HudIntent::TAB, .id = "improve_nothing"}));
    EXPECT_TRUE(data->dispatch({.action = HudIntent::TAB, .id = "trade"}));
    EXPECT_TRUE(press("buy_food"));
    steps(1);
    // A deal is worth 100 of the goods, added to the 5000 at the start.
    EXPECT_EQ(data->snapshot()->resources[FOOD].amount, 5100);
}

TEST_F(ProviderTest, nothing_chosen_tells_of_the_town_and_leads_through_it) {
    HudSnapshotPtr shown = data->snapshot();
    EXPECT_EQ(shown->selection.citizens, 5);
    EXPECT_EQ(shown->selection.soldiers, 2);
    Snapshot sails = *match->current;
    // The slot of a soldier serves as the ship. His two passengers are soldiers as well, so 2 + 2
    // = 4.
    const int32_t ship = soldiers[0].slot, aboard = sails.type[size_t(ship)];
    sails.sea.cargo = {{ship, {aboard, aboard}}};
    EXPECT_EQ(CardWriter(sails, *match->content, 0, 9).card({}).soldiers, 4) << "who is aboard belongs to the army";
    EXPECT_EQ(shown->selection.idle_buildings.size(), 3u);
    EXPECT_FALSE(shown->score_clock);
    ASSERT_TRUE(shown->tribute);
    EXPECT_EQ(shown->tribute->seats.size(), 2u);

    // The button goes on from the building shown last, and after the third it begins again with
    // the first.
    for (const int32_t building : {town, barracks, market, town}) {
        EXPECT_TRUE(data->dispatch({.action = HudIntent::IDLE_BUILDING}));
        EXPECT_EQ(match->orders->selection().building.slot, building);
    }
    Selection mine;
    mine.site = 0;
    match->orders->select(mine);
    shown = data->snapshot();
    EXPECT_EQ(shown->selection.title, "site_name_gold");
    EXPECT_TRUE(shown->tabs.empty() && shown->orders.empty());
    choose(town);
    EXPECT_FALSE(data->dispatch({.action = HudIntent::FIND_BUILDING, .id = "stable"}));
    // A search that finds nothing leaves the selection as it was.
    EXPECT_EQ(match->orders->selection().building.slot, town);
    EXPECT_TRUE(data->dispatch({.action = HudIntent::FIND_BUILDING, .id = "barracks"}));
    EXPECT_EQ(match->orders->selection().building.slot, barracks);

    // The stores of a seat begin at seat * RESOURCES.
    const auto gold = [&](int32_t seat) { return match->current->match.resources[size_t(seat * RESOURCES + GOLD)]; };
    const float had = gold(1), other = gold(2);
    EXPECT_TRUE(data->dispatch({.action = HudIntent::TRIBUTE, .seat = 1, .resource = GOLD, .amount = 100}));
    steps(1);
    EXPECT_EQ(gold(1), had + 100);
    EXPECT_EQ(gold(2), other);
    // After the first gift 4900 are left, so 9000 is refused and the reason is kept for the
    // player.
    EXPECT_FALSE(data->dispatch({.action = HudIntent::TRIBUTE, .seat = 1, .resource = GOLD, .amount = 9000}));
    EXPECT_EQ(data->snapshot()->reason, "not_enough_gold");
    match->open_menu();
    EXPECT_EQ(data->snapshot()->reason, "") << "it stands under \"Resign\"";
    // With the menu open the match takes no such request, and the barracks stay chosen.
    EXPECT_FALSE(data->dispatch({.action = HudIntent::IDLE_BUILDING}));
    EXPECT_EQ(match->orders->selection().building.slot, barracks);
    EXPECT_EQ(data->snapshot()->menu, MenuMode::PAUSE);
}

TEST_F(ProviderTest, a_score_match_shows_its_clock) {
    match->settings.victory = "score_30";
    const HudSnapshotPtr shown = data->snapshot();
    ASSERT_TRUE(shown->score_clock);
    // The 30 in the name are minutes, 1800 seconds in all.
    EXPECT_EQ(shown->score_clock->left, 1799);  // a step has passed
    EXPECT_GT(shown->score_clock->own, shown->score_clock->best_other);
}

// Writes what a reader of the panel would see as plain text, from the outside in, with disabled
// buttons and tooltips marked. A hidden control is left out with everything inside it, so
// leftovers that aren't shown do no harm to the comparison.
static void read(const Node &panel, std::string &all) {
    for (const auto &child : panel.children()) {
        const Control *control = dynamic_cast<const Control *>(child.get());
        if (!control || !control->visible) continue;
        if (const Label *label = dynamic_cast<const Label *>(control)) all += label->text() + "\n";
        if (const Button *button = dynamic_cast<const Button *>(control)) all += button->text() + (button->disabled ? " off\n" : "\n");
        if (!control->tooltip.empty()) all += "? " + control->tooltip + "\n";
        read(*control, all);
    }
}

// The interface builds anew only what has changed. Whatever is done, it must look like one that has just been made.
TEST_F(ProviderTest, no_panel_tells_of_what_is_over) {
    World &world = *match->world;
    // The empty group at the end stands for choosing nothing.
    const std::vector<std::vector<Ref>> groups{citizens, soldiers, {citizens[0]}, {world.ref(world.spawn(0, "trade_cart", {110, 50}))}, {}};
    const std::vector<int32_t> houses{town, barracks, market, world.add_content_building(0, "house", match->map.cell_at({100, 100})),
                 world.add_content_building(0, "archery_range", match->map.cell_at({100, 80}))};
    steps(1);
    // This one lives through the whole test and has to keep up by itself, unlike the one built in
    // each round.
    Shell &shell = stage.root().make<Layer>(10).make<Shell>(data);
    // The seed comes from the test program, so a failing run can be repeated with the same seed.
    std::minstd_rand draw(uint32_t(testing::UnitTest::GetInstance()->random_seed()) + 1);
    // The list must not be empty, as its size divides the draw. Tabs and orders can be, and are
    // asked first.
    const auto one_of = [&](const auto &list) -> const auto & { return list[draw() % list.size()]; };
    for (int i = 0; i < 3000 && !HasFailure(); ++i) {
        const HudSnapshotPtr now = data->snapshot();
        const auto press = [&](const HudCommand &button) {
            // Delete is left out because the groups and buildings listed above have to last to the
            // end.
            if (!button.blank && button.name != "delete") data->dispatch({.action = HudIntent::COMMAND, .request = button.request});
        };
        switch (draw() % 10) {
        case 0: choose(one_of(groups)); break;
        case 1: choose(one_of(houses)); break;
        case 2:
        case 3: if (!now->tabs.empty()) data->dispatch({.action = HudIntent::TAB, .id = one_of(now->tabs).id}); break;
        case 4: if (!now->orders.empty()) press(one_of(now->orders)); break;
        case 5: match->placement->cancel(); break;
        case 6: steps(int32_t(draw() % 20)); break;
        default: press(one_of(now->commands));
        }
        // Both shells have to be at the same state of the data: the old one is refreshed here, the
        // new one is made right after it, and no step passes in between.
        shell.refresh_step();
        Layer &layer = stage.root().make<Layer>(11);
        const Shell &made_now = layer.make<Shell>(data);
        for (int section = 0; section < ShellKit::SECTIONS; ++section) {
            std::string shown, right;
            read(shell.panel_of(ShellKit::Section(section)), shown);
            read(made_now.panel_of(ShellKit::Section(section)), right);
            EXPECT_EQ(shown, right);
        }
        // The fresh shell goes before the next round, or thousands of them would pile up on the
        // stage. The frame of length 0 lets the stage tidy up without moving time on.
        layer.free();
        stage.frame(0.0);
    }
}
