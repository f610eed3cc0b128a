#include <gtest/gtest.h>

#include "view/fog_policy.h"

// Four tiles of 4 m in a row, for seat 0: never seen, explored, in sight, in sight. Seat 1 sees nothing.
struct FogPolicyTest : testing::Test {
    Snapshot s;
    std::shared_ptr<FogState::Memory> memory = std::make_shared<FogState::Memory>();

    FogPolicyTest() {
        s.match.sight_width = 4;
        std::vector<uint8_t> tiles(16);
        tiles[1] = 1, tiles[2] = 2, tiles[3] = 3;
        s.match.sight = {tiles, std::vector<uint8_t>(16)};
        s.match.forest_wood = std::vector<float>(64);  // 8 cells a side
        s.fog_memory = memory;
    }
    int32_t building(int32_t owner, Vec2 at, int32_t cell) {
        const int32_t cells[] = {cell};
        return s.buildings.add(owner, 0, cell, at, 1.0, 100.0, cells);
    }
    void remember(int32_t slot, Vec2 at) {
        RememberedBuilding b;
        b.known = true, b.player = 0, b.slot = slot, b.generation = 1, b.owner = 1, b.position = at;
        memory->buildings.push_back(b);
    }
};

TEST_F(FogPolicyTest, sight_is_asked_tile_by_tile) {
    struct Case { const char *name; int32_t player; Vec2 at; Fog::Sight sight; };
    for (const Case &c : {Case{"never seen", 0, {3.9f, 0}, Fog::UNEXPLORED}, Case{"explored", 0, {4, 0}, Fog::EXPLORED},
                          Case{"in sight", 0, {8, 3}, Fog::IN_SIGHT}, Case{"more than in sight", 0, {15.9f, 0}, Fog::IN_SIGHT},
                          Case{"off the map", 0, {16, 0}, Fog::UNEXPLORED}, Case{"before the map", 0, {-0.1f, 0}, Fog::UNEXPLORED},
                          Case{"nowhere", 0, {NAN, 0}, Fog::UNEXPLORED}, Case{"nobody", -1, {8, 0}, Fog::UNEXPLORED},
                          Case{"no such seat", 2, {8, 0}, Fog::UNEXPLORED}})
        EXPECT_EQ(Fog::sight_at(s, c.player, c.at), c.sight) << c.name;
    EXPECT_TRUE(Fog::live_visible(s, -1, {8, 0}, -1));
}

TEST_F(FogPolicyTest, unseen_buildings_stand_as_remembered) {
    const int32_t own = building(0, {5, 1}, 2), seen = building(1, {9, 1}, 4), gone = building(1, {5, 1}, 2);
    const int32_t edge = building(1, {7, 1}, 4);  // its place is out of sight, part of its ground isn't
    s.buildings.alive[size_t(gone)] = 0;          // unknown to the player
    for (const int32_t slot : {own, seen, gone, edge}) remember(slot, s.buildings.position[size_t(slot)]);
    const auto shown = Fog::buildings(s, 0);
    EXPECT_EQ(shown->hidden, (std::vector<uint8_t>{0, 0, 1, 0}));
    ASSERT_EQ(shown->remembered.size(), 1u);
    EXPECT_EQ(shown->remembered[0].slot, gone);
    EXPECT_EQ(Fog::buildings(s, 0), shown);  // worked out once a step
    s.step = 1;
    EXPECT_NE(Fog::buildings(s, 0), shown);
}

TEST_F(FogPolicyTest, sites_show_what_is_known_of_them) {
    s.match.site_position = {{1, 1}, {5, 1}, {6, 1}, {9, 1}};
    s.match.site_kind = {4, 4, 4, 4};
    s.match.site_amount = {10, 20, 30, 40};
    s.match.site_full_amount = {100, 100, 100, 100};
    memory->sites.resize(1);
    memory->sites[0].resize(4);
    memory->sites[0][1] = {true, 4, {5, 1}, 77, 100};
    const std::vector<Fog::ShownSite> shown = *Fog::sites(s, 0);
    EXPECT_EQ(shown[0].full_amount, 0.0);
    EXPECT_EQ(shown[1].amount, 77.0);
    EXPECT_EQ(shown[2].full_amount, 0.0);
    EXPECT_EQ(shown[3].amount, 40.0);
    s.fog_memory = nullptr;  // no fog
    EXPECT_EQ(Fog::sites(s, 0)->at(0).full_amount, 100.0);
}
