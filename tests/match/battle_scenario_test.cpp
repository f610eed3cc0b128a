/*
 * Creates a battle of 601 units and checks how they are shared out, that they stand on passable
 * ground and where the river can be crossed.
 */
#include "sim/setup/battle_scenario.h"

#include <gtest/gtest.h>

TEST(BattleScenario, sets_four_blocks_before_a_river_with_two_fords) {
    const World w = BattleScenario::create(601);
    int32_t soldiers[4] = {}, archers = 0;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        ++soldiers[w.owner[size_t(i)]];
        archers += w.content().units().ids[size_t(w.type[size_t(i)])] == "archer";
        EXPECT_TRUE(w.passable(w.position(i))) << "unit " << i;
    }
    EXPECT_EQ(std::vector<int32_t>(soldiers, soldiers + 4), (std::vector<int32_t>{151, 150, 150, 150}));
    EXPECT_EQ(archers, 120);
    std::string crossings;  // every tenth row of the river
    // Sample 7 is row 75 and sample 11 is row 115: the two fords.
    for (int32_t row = 5; row < w.width; row += 10) crossings += w.passable(w.centre(row * w.width + 95)) ? 'o' : '.';
    EXPECT_EQ(crossings, ".......o...o.......");
}
