#include <gtest/gtest.h>

#include "ai/war/battle_estimate.h"
#include "engine/core/json.h"
#include "engine/core/files.h"

namespace {

// The shipped rules, with a unit of 100 hit points that deals 5 damage a second to its like.
std::shared_ptr<const Content> duel_rules() {
    Value::Dict documents;
    for (const char *name : Content::TABLES)
        documents[name] = *parse_json(*read_resource("data/source/" + std::string(name) + ".json"));
    Value::List &units = *documents["units"].as<Value::List>();
    for (Value &unit : units) {
        if (unit["id"].text() != "clubman") continue;
        Value::Dict &row = *unit.as<Value::Dict>();
        row["hit_points"] = 100;
        row["attack"] = 5;
        row["cooldown"] = 1.0;
    }
    return std::make_shared<const Content>(std::move(documents));
}

}  // namespace

TEST(RivalEstimate, counts_rounds_as_on_paper) {
    const std::shared_ptr<const Content> rules = duel_rules();
    const Estimate &estimate = Estimate::of(rules);
    EXPECT_EQ(&estimate, &Estimate::of(rules));
    const int32_t kind = rules->units().index_of("clubman");
    const Estimate::Unit one{kind, 1.0};
    struct Case {
        const char *name;
        int own, foes;
        int64_t foe_support;
        int32_t rounds;
        int64_t own_left, foe_left;
        bool win;
    };
    for (const Case &c :
         {Case{"only buildings, which fire for a while", 2, 0, 30, 10, 700, 0, true},
          Case{"nobody there", 1, 0, 0, 0, 1000, 0, true}, Case{"nobody to send", 0, 1, 0, 0, 0, 1000, false}}) {
        SCOPED_TRACE(c.name);
        const Estimate::Result result =
            estimate.fight(std::vector<Estimate::Unit>(size_t(c.own), one),
                           std::vector<Estimate::Unit>(size_t(c.foes), one), 0, c.foe_support);
        EXPECT_EQ(result.rounds, c.rounds);
        EXPECT_EQ(result.own_left, c.own_left);
        EXPECT_EQ(result.foe_left, c.foe_left);
        EXPECT_EQ(result.win, c.win);
    }
    const Estimate::Result two_to_one = estimate.fight({one, one}, {one});
    EXPECT_TRUE(two_to_one.win);
    EXPECT_GT(two_to_one.own_left, 600);
    EXPECT_EQ(two_to_one.foe_left, 0);
    EXPECT_EQ(estimate.fight({{kind, 0.3}}, {}).own_hp, 300);
}

TEST(RivalEstimate, knows_what_buildings_do) {
    const Estimate &estimate = Estimate::of(Content::shipped());
    const Content &rules = *Content::shipped();
    const int32_t bronze = rules.ages().index_of("bronze");
    EXPECT_EQ(estimate.support_of("tower", bronze), 55);
    EXPECT_EQ(estimate.support_of("tower", bronze + 1), 65);
    EXPECT_EQ(estimate.support_of("tower", 99), estimate.support_of("tower", rules.ages().count() - 1));
    EXPECT_EQ(estimate.support_of("anti_air_gun", 9), 0);
    EXPECT_EQ(estimate.reach_of("house"), 0);
    EXPECT_TRUE(estimate.is_keep(rules.buildings().index_of("barracks")));
    EXPECT_FALSE(estimate.is_keep(rules.buildings().index_of("dock")));
    EXPECT_EQ(estimate.raze_seconds(-1, 0, 0), Estimate::NEVER);
}
