#include "sim/sight/match_picking.h"

#include <limits>

#include "data/look_contract.h"
#include "small_match.h"

// On equal distances units go before buildings, buildings before sites, sites before trees, and the lower slot first.
TEST(Picking, takes_the_nearest_thing_in_sight) {
    SmallMatch match({{"flat", 64},
                      {"cells", Value::List{Value::List{3, 20, 20, 20, 20}}},
                      {"sites", Value::List{Value::List{"gold", 50, 41, 100}, Value::List{"gold", 54, 41, 0}}}});
    World &w = match.w;
    const int32_t second = match.unit(0, "clubman", {30, 40}), first = match.unit(0, "clubman", {34, 40});
    const int32_t house = match.building(0, "house", 20, 24), foreign = match.building(1, "house", 50, 50);
    const int32_t guest = match.unit(0, "clubman", {42, 45.5f});
    w.fog.refresh(w);
    using Kind = PickResult::Kind;
    struct Case {
        const char *name;
        Vec2 at;
        double radius;
        Kind kind;
        int32_t slot;
    };
    for (const Case &c : {Case{"two units as far", {32, 40}, 3, Kind::UNIT, std::min(first, second)},
                          Case{"the nearer one", {33, 40}, 3, Kind::UNIT, first},
                          Case{"nobody is so near", {32, 40}, 1.9, Kind::NONE, -1},
                          Case{"exactly there", {30, 40}, 0, Kind::UNIT, second},
                          Case{"a house", {42, 49.5f}, 1.5, Kind::BUILDING, house},
                          Case{"between a house and a man", {42, 47.75f}, 5, Kind::UNIT, guest},
                          Case{"gold", {50.5f, 41}, 1.5, Kind::SITE, 0},
                          Case{"a mine that is empty", {54, 41}, 1, Kind::NONE, -1},
                          Case{"a tree", {41.5f, 41}, 1.5, Kind::FOREST, -1},
                          Case{"an enemy's house out of sight", {102, 102}, 5, Kind::NONE, -1}}) {
        SCOPED_TRACE(c.name);
        const PickResult found = w.pick(0, c.at, c.radius);
        EXPECT_EQ(found.kind, c.kind);
        EXPECT_EQ(found.slot, c.slot);
        EXPECT_EQ(found.reason, "");
    }
    EXPECT_EQ(w.pick(1, {102, 102}, 5).slot, foreign);
    const double infinite = std::numeric_limits<double>::infinity();
    EXPECT_EQ(w.pick(0, {30, 40}, -1).reason, "invalid_command");
    EXPECT_EQ(w.pick(0, {30, 40}, infinite).reason, "invalid_command");
    EXPECT_EQ(w.pick(0, {std::nanf(""), 40}, 1).reason, "invalid_command");
    EXPECT_EQ(w.pick(7, {30, 40}, 1).reason, "invalid_command");
}

TEST(LookContract, names_the_model_or_says_why_there_is_none) {
    const Content &content = *Content::shipped();
    struct Case {
        const char *id, *age, *stem, *reason;
    };
    for (const Case &c : {Case{"gun-tower", "industrial", "gun-tower-industrial", ""},
                          Case{"stable", "worldwar", "stable-industrial", ""},
                          Case{"naval_yard", "iron", "naval_yard-iron", "missing_look"},
                          Case{"house", "tomorrow", "house-tomorrow", "unknown_age"},
                          Case{"palace", "iron", "palace-iron", "not_an_authored_building"}}) {
        const Value look = LookContract::resolve(content, c.id, c.age);
        EXPECT_EQ(look["stem"].text(), c.stem);
        EXPECT_EQ(look["reason"].text(), c.reason) << c.id;
        EXPECT_EQ(look["delivered"].boolean(), *c.reason == 0);
    }
    EXPECT_EQ(LookContract::resolve(content, "gun-tower", "industrial")["id"].text(), "tower");
    EXPECT_FALSE(LookContract::table(content)["delivered_stems"].list().empty());
}
