#include "test_rival.h"

TEST(RivalEconomy, decides_at_its_own_steps_and_spends_each_coin_once) {
    TestRival match;
    match.building(0, "town_centre", 20, 20);
    match.unit(0, "gatherer", {40, 70});
    match.set_stock(0, 0);
    match.set_stock(0, FOOD, 1000);
    match.decide();
    EXPECT_GT(match.ordered(Action::TRAIN), 0) << match.log();
    EXPECT_EQ(match.rival.next_step, match.w.step_index + 20);
    EXPECT_LT(match.rival.budget[FOOD], 1000);
}
