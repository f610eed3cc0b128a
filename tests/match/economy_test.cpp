#include "small_match.h"

TEST(Economy, people_inside_a_town_raise_what_a_mine_brings) {
    const Economy::Bonus points[] = {{5, 0.1}, {10, 0.2}, {15, 0.3}};
    struct Case {
        int inside;
        double share;
    };
    for (const Case &c : {Case{0, 0}, Case{4, 0}, Case{5, 0.1}, Case{7, 0.14}, Case{10, 0.2}, Case{15, 0.3}, Case{40, 0.3}})
        EXPECT_NEAR(Economy::mine_bonus(points, c.inside), c.share, 1e-12) << c.inside;
    EXPECT_EQ(Economy::mine_bonus({}, 10), 0.0);
}

TEST(Economy, a_stock_keeps_what_a_float_cannot_show) {
    SmallMatch match;
    World &w = match.w;
    match.set_stock(0, 16000000.0);
    for (int i = 0; i < 10; ++i) w.economy.write_stock(w, 0, WOOD, 0.25);
    EXPECT_EQ(w.match_state.resources[WOOD], 16000002.0f);
    EXPECT_EQ(w.economy.stock[WOOD], 16000002.5);
    match.set_stock(0, WOOD, 50);  // written past the economy: that counts
    w.economy.write_stock(w, 0, WOOD, -49.9997, true);
    EXPECT_EQ(w.match_state.resources[WOOD], 0.0f) << "too little to be shown";
}

TEST(Economy, room_and_drop_offs_come_from_finished_buildings) {
    SmallMatch match;
    World &w = match.w;
    const int32_t town = match.building(0, "town_centre", 10, 10);
    const int32_t houses[] = {match.building(0, "house", 20, 10), match.building(0, "house", 24, 10)};
    w.building_state.progress[houses[1]] = 0.5f;
    match.steps(1);
    EXPECT_EQ(w.match_state.population_limit[0], 20);
    EXPECT_EQ(w.economy.dropoffs, std::vector<int32_t>{town});
    w.match_state.population_hardcap[0] = 18;
    match.steps(1);
    EXPECT_EQ(w.match_state.population_limit[0], 18);
}
