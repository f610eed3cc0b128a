#include "view/marks/marks_geometry.h"

#include "play_test.h"
#include "view/fog_policy.h"

struct MarksTest : PlayTest {
    Selection selection;
    PlacementPreview preview;
    std::optional<RallyMark> rally;
    std::vector<OrderMark> orders;
    Snapshot snapshot = *match->current;
    double seconds = 10.0;

    std::vector<Mark> marks(Mark::Kind kind) {
        const MarksPolicy::Given given{match->map, snapshot, 0, selection, preview, rally, orders, seconds};
        std::vector<Mark> all = MarksPolicy::plan(given);
        MarksPolicy::add_defender_rings(all, given, centres, std::vector<uint8_t>(size_t(match->content->units().count())));
        std::erase_if(all, [&](const Mark &m) { return m.kind != kind; });
        return all;
    }
    std::vector<uint8_t> centres = [this] {
        std::vector<uint8_t> rows(size_t(match->content->buildings().count()));
        rows[size_t(match->content->buildings().index_of("town_centre"))] = 1;
        return rows;
    }();
    using Kind = Mark::Kind;
};

TEST_F(MarksTest, what_is_chosen_has_a_square_where_it_is_seen) {
    selection.building = {town, 1};
    ASSERT_EQ(marks(Kind::SELECTION).size(), 1u);
    const Mark square = marks(Kind::SELECTION)[0];
    EXPECT_GT(square.half.x, 3.0f);
    EXPECT_GT(MarksGeometry::marks(match->map, {square}).triangles(), 16u);

    selection.building = {barracks, 1};  // behind the fog, and never seen
    snapshot.match.sight[0].edit().assign(snapshot.match.sight[0].size(), 0);
    EXPECT_TRUE(marks(Kind::SELECTION).empty());
}

TEST_F(MarksTest, an_order_is_shown_for_two_seconds_while_its_target_is) {
    OrderMark mark;
    mark.type = Action::ATTACK;
    mark.position = {60, 54};
    mark.target = TargetRef{TargetRef::Kind::UNIT, {enemy, snapshot.generation[size_t(enemy)]}};
    struct Case {
        int64_t step;
        size_t shown;
    };
    for (const Case &c : {Case{100, 1}, Case{81, 1}, Case{80, 0}, Case{101, 0}}) {
        mark.step = c.step;
        orders = {mark};
        EXPECT_EQ(marks(Kind::ORDER).size(), c.shown) << c.step;
    }
    mark.step = 100;
    orders = {mark};
    EXPECT_EQ(MarksGeometry::pulses(match->map, marks(Kind::ORDER)).triangles(), 72u);
    for (const auto &[type, look] : {std::pair{Action::ATTACK, 1.0f}, {Action::GATHER, 2.0f}, {Action::MOVE, 0.0f}}) {
        orders[0].type = type;
        EXPECT_EQ(MarksGeometry::pulses(match->map, marks(Kind::ORDER)).uvs[1], look) << name_of(type);
    }
    snapshot.alive[size_t(enemy)] = 0;
    EXPECT_TRUE(marks(Kind::ORDER).empty());
}

TEST_F(MarksTest, a_town_is_ringed_when_an_enemy_is_near) {
    const Vec2 home = snapshot.buildings.position[size_t(town)];
    snapshot.match.sight[0].edit().assign(snapshot.match.sight[0].size(), uint8_t(Fog::IN_SIGHT));
    struct Case {
        const char *name;
        float metres;
        int32_t team;
        size_t rings;
    };
    for (const Case &c : {Case{"an enemy", 25.0f, 1, 1}, Case{"far away", 25.1f, 1, 0}, Case{"an ally", 25.0f, 0, 0}}) {
        snapshot.x[size_t(enemy)] = home.x;
        snapshot.z[size_t(enemy)] = home.z - c.metres;
        snapshot.match.players[1].team = c.team;
        EXPECT_EQ(marks(Kind::DEFENDER_RING).size(), c.rings) << c.name;
    }
}

TEST_F(MarksTest, legs_that_several_units_go_alike_are_drawn_once) {
    const auto plan = [](int32_t slot) { return OrderQueue::Plan{slot, {{40, 40}, {50, 50}}, {"move", "attack"}}; };
    snapshot.order_plans = {plan(axeman), plan(spearman)};
    for (const int32_t slot : {axeman, spearman}) selection.units.push_back({slot, snapshot.generation[size_t(slot)]});
    EXPECT_EQ(marks(Kind::PLAN_LINE).size(), 3u);  // two first legs, one second
    EXPECT_EQ(marks(Kind::PLAN_POINT).size(), 2u);
}

TEST_F(MarksTest, a_wall_to_come_has_a_ghost_on_each_cell) {
    preview.id = "wall";
    preview.from = 100, preview.cell = 102;
    preview.cells = {100, 101, 102};
    preview.verdicts = {{""}, {"cannot_build_here"}, {""}};
    EXPECT_EQ(marks(Kind::CELL).size(), 3u);
    ASSERT_EQ(marks(Kind::GHOST).size(), 3u);
    EXPECT_FALSE(marks(Kind::GHOST)[1].ok);
    EXPECT_EQ(marks(Kind::WALL_LINE).size(), 2u);
}
