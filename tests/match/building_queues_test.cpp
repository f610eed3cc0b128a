/*
 * Checks how buildings train units and where these go when they are ready. An order answers at
 * once with a reason, or with an empty text if it is accepted; the tests then let the match run
 * before they look at queues, stock, population and places. The later tests set a rally point at
 * some work, train somebody, and see whether the newcomer works there, finds work nearby or waits
 * beside it. Some also count refusals, since a unit that finds nothing to do must not complain to
 * a player who gave it no order.
 */
#include "sim/buildings/building_questions.h"
#include "sim/work/citizen_reach.h"
#include "small_match.h"

namespace {

class Town : public SmallMatch {
public:
    Town() : SmallMatch({{"flat", 64}}, explored_settings()) {
        // As the first building it has slot 0, and several tests name it by that number.
        building(0, "town_centre", 20, 20);
        set_stock(0, 5000);
    }
    // The other buildings in also share the order with the one at the given slot.
    Value::Dict train(int32_t at, const char *id, int64_t count = 1, Value::List also = {}) const {
        return {{"type", "train"}, {"building", building_ref(at)}, {"id", id}, {"count", count}, {"also", std::move(also)}};
    }
    int32_t queued(int32_t at) const { return w.structures.queues.count(w, at); }
    double stock(Resource resource) const { return w.match_state.resources[resource]; }
};

}  // namespace

TEST(BuildingQueues, the_shortest_queue_takes_the_next_unit) {
    Town match;
    const int32_t a = match.building(0, "barracks", 4, 4), b = match.building(0, "barracks", 10, 4);
    const int32_t c = match.building(0, "barracks", 16, 4);
    match.steps(1);
    // The last two entries are no references. They must be passed over without spoiling the whole
    // order.
    const Value::List others{Town::building_ref(b), Town::building_ref(c), Value("nonsense"), Value::Dict{}};
    EXPECT_EQ(match.order(0, match.train(a, "clubman", 3)), "");
    EXPECT_EQ(match.order(0, match.train(b, "clubman")), "");
    EXPECT_EQ(match.order(0, match.train(c, "clubman")), "");
    match.steps(1);
    const double before = match.stock(FOOD);
    // The queues hold 3, 1 and 1. Always adding to the shortest, and to the earlier one if they
    // are equal, the six go to b, c, b, c, a and b, which makes 4, 4 and 3.
    EXPECT_EQ(match.order(0, match.train(a, "clubman", 6, others)), "");
    match.steps(1);
    EXPECT_EQ(match.queued(a), 4);
    EXPECT_EQ(match.queued(b), 4);
    EXPECT_EQ(match.queued(c), 3);

    // Cancelling takes from the longest and gives the price back to the last bit.
    const Value::Dict cancel{{"type", "cancel"}, {"building", Town::building_ref(a)}, {"also", others}, {"unit", "clubman"}, {"count", 6}};
    EXPECT_EQ(match.order(0, cancel), "");
    match.steps(1);
    // There were 11 in all, and 11 - 6 = 5 are left, the number from before the shared order. The
    // stock can therefore be compared with its value from that time.
    EXPECT_EQ(match.queued(a) + match.queued(b) + match.queued(c), 5);
    EXPECT_EQ(match.stock(FOOD), before);
}

TEST(BuildingQueues, an_order_to_train_is_refused_for_its_proper_reason) {
    Town match;
    const int32_t barracks = match.building(0, "barracks", 4, 4);
    const int32_t unfinished = match.building(0, "barracks", 10, 4);
    match.w.building_state.progress[unfinished] = 0.5f;
    match.steps(1);
    struct Case {
        const char *name;
        Value::Dict command;
        const char *reason;
    };
    Value::Dict real = match.train(barracks, "clubman");
    // A whole value is not enough: the count has to arrive as an integer.
    real["count"] = 2.0;
    for (const Case &c : {Case{"eleven", match.train(barracks, "clubman", 11), "invalid_command"},
                          Case{"a real number", real, "invalid_command"},
                          Case{"an unknown unit", match.train(barracks, "wizard"), "unknown_data_id"},
                          Case{"an unfinished building", match.train(unfinished, "clubman"), "need_buildings"},
                          Case{"another age", match.train(barracks, "axeman"), "need_age"},
                          Case{"another building's unit", match.train(barracks, "forager"), "not_implemented"},
                          Case{"a good order", match.train(barracks, "clubman"), ""}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(match.order(0, c.command), c.reason);
    }
    match.steps(1);
    // The food goes only after the cases, because the good order among them has to be paid.
    match.set_stock(0, FOOD, 0);
    EXPECT_EQ(match.order(0, match.train(barracks, "clubman")), "not_enough_food");
}

TEST(BuildingQueues, room_is_held_from_the_order_on_and_waited_for_at_the_end) {
    Town match;
    const int32_t barracks = match.building(0, "barracks", 4, 4), house = match.building(0, "house", 10, 10);
    // With the town centre and the house there are homes for 20, and these soldiers take 15 of
    // them.
    for (int i = 0; i < 15; ++i) match.unit(0, "clubman", {20.0f + 2.0f * float(i), 100});
    match.steps(1);
    EXPECT_EQ(match.w.match_state.population_limit[0], 20);
    // The order is accepted although only part of it fits. Those in the queue already hold their
    // homes, so one more is refused below before anybody is born.
    EXPECT_EQ(match.order(0, match.train(barracks, "clubman", 8)), "");
    match.steps(1);
    EXPECT_EQ(match.queued(barracks), 5) << "five rooms are left";
    EXPECT_EQ(match.order(0, match.train(barracks, "clubman")), "need_houses");

    match.w.hurt(building_target(house), 1e9);  // five homes less
    match.steps(400);
    EXPECT_EQ(match.queued(barracks), 5) << "the first is ready and has no home";
    match.building(0, "house", 14, 10);
    // Two steps are enough, as the training itself is done and only the home was missing. One
    // comes out, 15 + 1 = 16, and four are still queued.
    match.steps(2);
    EXPECT_EQ(match.queued(barracks), 4);
    EXPECT_EQ(match.w.alive_count(), 16);
}

TEST(BuildingQueues, who_is_trained_goes_to_the_rally_point) {
    Town match;
    const int32_t barracks = match.building(0, "barracks", 4, 4);
    match.steps(1);
    const auto rally = [&](Value::Dict command) {
        command["type"] = "rally";
        command["building"] = Town::building_ref(barracks);
        return match.order(0, command);
    };
    const float nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(rally({{"position", Vec2{nan, 10}}}), "invalid_command");
    EXPECT_EQ(rally({{"position", Vec2{-5, 10}}}), "invalid_command");
    // A bad position spoils the order even if another aim is given with it. The next one is
    // refused for having two aims, and the one after it because a town centre is no granary.
    EXPECT_EQ(rally({{"forest_cell", 5}, {"position", Vec2{nan, 10}}}), "invalid_command");
    EXPECT_EQ(rally({{"site", 0}, {"granary", Town::building_ref(0)}}), "invalid_command");
    EXPECT_EQ(rally({{"granary", Town::building_ref(0)}}), "need_buildings");
    EXPECT_EQ(rally({{"position", Vec2{60, 80}}}), "");
    EXPECT_EQ(match.order(0, match.train(barracks, "clubman", 5)), "");
    match.steps(1500);
    ASSERT_EQ(match.w.alive_count(), 5);
    for (int32_t i = 0; i < 5; ++i) {
        EXPECT_LT(match.w.position(i).distance_to({60, 80}), 4.0f) << i;
        // A goal of -1 means that the unit is no longer walking.
        EXPECT_EQ(match.w.goal[i], -1) << i;
    }
}

// Nobody can stand in a mine, in a wood or on a building site.
TEST(BuildingQueues, soldiers_who_are_called_to_work_for_citizens_wait_beside_it) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 34, 20, 36, 24}}}, {"sites", Value::List{Value::List{"iron", 61, 61, 900}}}});
    World &w = match.w;
    const int32_t barracks = match.building(0, "barracks", 20, 20), house = match.building(0, "house", 20, 40);
    // This cell is in the middle of the wood, with trees on all sides, so nobody can get to the
    // tree itself.
    const int32_t tree = 22 * w.width + 35;
    const int32_t granary = match.building(0, "granary", 28, 36);
    w.building_state.progress[house] = w.building_state.progress[granary] = 0.5f;
    w.topology.block_site(w, w.cell_at(Vec2{61, 61}), true);  // as on every map that is made for a match
    match.building(0, "town_centre", 4, 4);
    match.set_stock(0, 5000);
    match.steps(1);
    // The order of the cases matters. The granary is first an aim as an unfinished foundation, is
    // completed after that rally order was given, and only then can the last case name it as a
    // granary.
    for (const auto &[key, aim, at] : {std::tuple<const char *, Value, Vec2>{"site", 0, {61, 61}}, {"forest_cell", tree, w.centre(tree)},
                                       {"foundation", SmallMatch::building_ref(house), w.building_state.position[house]},
                                       {"foundation", SmallMatch::building_ref(granary), w.building_state.position[granary]},
                                       {"granary", SmallMatch::building_ref(granary), w.building_state.position[granary]}}) {
        EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(barracks)}, {key, aim}}), "") << key;
        match.steps(1);
        if (at == w.building_state.position[granary]) w.building_state.progress[granary] = 1.0f;  // before anybody is trained
        EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(barracks)}, {"id", "clubman"}, {"count", 2}}), "");
        const int32_t before = w.alive_count();
        match.steps(800);
        ASSERT_EQ(w.alive_count(), before + 2) << key;
        for (int32_t i = before; i < before + 2; ++i) EXPECT_LT(w.position(i).distance_to(at), 6.0f) << key;
        // All units here are soldiers who were called to work that is not theirs. Those of the
        // earlier cases still count, so the number grows by two each time.
        EXPECT_EQ(w.match_state.idle_soldiers[0], before + 2) << key;
    }
}

// South of the barracks, where they would stand, lies a strip of land with water round it.
TEST(BuildingQueues, nobody_is_born_where_he_could_not_leave) {
    for (const bool closed : {false, true}) {
        SCOPED_TRACE(closed);
        // The barracks cover columns and rows 20 to 23, which leaves row 24 as the strip, with
        // water at both ends. If it is not closed, the water below ends at column 22, and people
        // can leave by column 23.
        const Value::List below{5, 18, 25, closed ? 25 : 22, 26}, left{5, 18, 24, 19, 24}, right{5, 24, 24, 25, 24};
        SmallMatch match({{"flat", 64}, {"cells", Value::List{below, left, right}}});
        const int32_t barracks = match.building(0, "barracks", 20, 20);
        match.steps(1);
        const Vec2 at = Reach::birth(match.w, barracks);
        // Row 24 is the strip. It is to be used when it has a way out, and avoided when it has
        // none.
        EXPECT_EQ(match.w.cell_at(at) / match.w.width == 24, !closed) << at.x << ", " << at.z;
    }
}

// Houses take the place of two fields, and there is wood for one.
TEST(BuildingQueues, who_finds_no_work_where_he_was_called_to_is_idle_and_refuses_nothing) {
    Town match;
    const int32_t granary = match.building(0, "granary", 40, 40), town = 0;
    match.building(0, "house", 37, 37), match.building(0, "house", 43, 43);
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", Town::building_ref(town)}, {"granary", Town::building_ref(granary)}}), "");
    EXPECT_EQ(match.order(0, match.train(town, "forager", 2)), "");
    match.steps(1);
    // The wood is cut after both orders were paid, so that the shortage is met by the newcomers
    // themselves when they want to lay out their fields.
    match.set_stock(0, WOOD, 50);
    int refused = 0;
    // The events are read after every single step and added up; looking once at the end could miss
    // an early refusal.
    for (int i = 0; i < 400; ++i) match.steps(1), refused += match.count(EventKind::REFUSED);
    EXPECT_EQ(refused, 0) << "nobody has clicked";
    EXPECT_EQ(match.w.match_state.idle_citizens[0], 1);
    const BuildingQuestions::Farmers farmers = BuildingQuestions::farmers(match.w, granary);
    EXPECT_EQ(farmers.now, 1);
    // The houses take two of the eight places round the granary, and 8 - 2 = 6. One forager farms,
    // and the other stays idle for lack of wood.
    EXPECT_EQ(farmers.room, 6);
}

TEST(BuildingQueues, who_is_born_for_work_is_never_counted_as_idle) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 34, 20, 36, 24}}}, {"sites", Value::List{Value::List{"forage", 60, 60, 900}}}});
    const int32_t town = match.building(0, "town_centre", 20, 20), granary = match.building(0, "granary", 20, 40);
    match.set_stock(0, 5000);
    match.steps(1);
    for (const auto &[key, aim] : {std::pair<const char *, Value>{"site", 0}, {"forest_cell", 20 * 64 + 34}, {"granary", SmallMatch::building_ref(granary)}}) {
        EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(town)}, {key, aim}}), "") << key;
        EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(town)}, {"id", "forager"}, {"count", 2}}), "");
        const int32_t before = match.w.alive_count();
        for (int i = 0; i < 400; ++i) {
            match.steps(1);
            // Asked in every step and not just at the end, since a newcomer who counts as idle for
            // one step between birth and work would be an error too.
            EXPECT_EQ(match.w.match_state.idle_citizens[0], 0) << key << " " << i;
        }
        EXPECT_EQ(match.w.alive_count(), before + 2);
    }
}

TEST(BuildingQueues, who_is_sent_to_an_empty_site_works_at_the_next_one) {
    SmallMatch match({{"flat", 64}, {"sites", Value::List{Value::List{"forage", 60, 60, 100}, Value::List{"forage", 72, 60, 100}}}});
    World &w = match.w;
    const int32_t town = match.building(0, "town_centre", 20, 20);
    match.set_stock(0, 5000);
    match.steps(1);
    EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(town)}, {"site", 0}}), "");
    match.steps(1);
    // The amount is kept in two places, and both have to be emptied to make the site look used up.
    w.economy.site_remaining[0] = 0;
    w.match_state.site_amount[0] = 0;
    EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(town)}, {"id", "forager"}, {"count", 1}}), "");
    match.steps(600);
    ASSERT_EQ(w.alive_count(), 1);
    // Sources are numbered like the sites, so 1 is the second one, 12 m further on.
    EXPECT_EQ(w.economy.source[0], 1);
}

TEST(BuildingQueues, who_is_called_to_a_full_mine_works_at_the_next_one_or_waits_beside_it) {
    // The other mine is 19 m away in the first case and 39 m in the second, which is too far to go
    // there unasked.
    for (const double next : {80, 100}) {
        SCOPED_TRACE(next);
        SmallMatch match({{"flat", 64}, {"sites", Value::List{Value::List{"iron", 61, 61, 900}, Value::List{"iron", next, 61, 900}}}});
        World &w = match.w;
        // Mines are closed ground here, so those who work or wait have to stand beside them.
        for (const Vec2 mine : w.match_state.site_position) w.topology.block_site(w, w.cell_at(mine), true);
        const int32_t town = match.building(0, "town_centre", 10, 10);
        match.set_stock(0, 5000);
        for (int i = 0; i < 8; ++i) match.unit(0, "forager", {56.0f + float(i), 66});
        match.steps(1);
        // These eight fill the mine before anybody is trained. They have the slots 0 to 7, so the
        // newcomer is number 8.
        EXPECT_EQ(match.order(0, {{"type", "gather"}, {"units", match.refs({0, 1, 2, 3, 4, 5, 6, 7})}, {"site", 0}}), "");
        EXPECT_EQ(match.order(0, {{"type", "rally"}, {"building", SmallMatch::building_ref(town)}, {"site", 0}}), "");
        EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(town)}, {"id", "forager"}, {"count", 1}}), "");
        int refused = 0;
        for (int i = 0; i < 800; ++i) match.steps(1), refused += match.count(EventKind::REFUSED);
        EXPECT_EQ(refused, 0) << "nobody has clicked";
        ASSERT_EQ(w.alive_count(), 9);
        // A source of -1 means that he has none and waits.
        EXPECT_EQ(w.economy.source[8], next == 80 ? 1 : -1);
        if (next == 100) {
            EXPECT_LT(w.position(8).distance_to({61, 61}), 6.0f);
        }
    }
}

// Who was called by a click on the crown of a tree was called to a place under the next one.
TEST(BuildingQueues, who_is_sent_to_a_felled_tree_fells_the_next_one) {
    SmallMatch match({{"flat", 64}, {"cells", Value::List{Value::List{3, 34, 20, 36, 24}}}});
    World &w = match.w;
    const int32_t town = match.building(0, "town_centre", 20, 20), tree = 22 * w.width + 34;
    match.set_stock(0, 5000);
    match.steps(1);
    // The position lies under the tree one cell further east, while the cell names the tree that
    // is meant. Both go into one order, and the cell must decide what he does.
    const Value::Dict rally{{"type", "rally"}, {"building", SmallMatch::building_ref(town)}, {"forest_cell", tree}, {"position", w.centre(tree + 1)}};
    EXPECT_EQ(match.order(0, rally), "");
    match.steps(1);
    // Taking the wood away and opening the ground are two separate steps, and a felled tree needs
    // both.
    w.match_state.forest_wood.set(size_t(tree), 0.0f);
    w.topology.clear_forest(w, tree);
    EXPECT_EQ(match.order(0, {{"type", "train"}, {"building", SmallMatch::building_ref(town)}, {"id", "forager"}, {"count", 1}}), "");
    match.steps(600);
    ASSERT_EQ(w.alive_count(), 1);
    // It is not enough that he arrives: he has to be gathering, as he was called to a tree and not
    // to a place.
    EXPECT_EQ(w.match_state.task[0], Task::GATHER);
}
