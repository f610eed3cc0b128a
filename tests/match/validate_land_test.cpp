/*
 * Holds ValidateLand::validate to its word on one small map for two sides, first sound and then
 * with some harm done. LandMap builds the sound map in its constructor, and paint and amount_of
 * serve the cases for changing it. The test gives each case a new LandMap, so no harm carries
 * over, and compares the whole list of problems: wording, number and order count. An empty list
 * means that the change stays within the rules.
 */
#include <gtest/gtest.h>

#include "mapgen/validate_land.h"

namespace {

// Two equal halves of flat land below a river with two fords, and a plateau at the far edge.
struct LandMap : MapData {
    // A cell is 2 m wide (256 / 128) and its middle lies on odd metres, so x = 65 is the middle of
    // column 32. The sides are mirrored at x = 129: 129 - 64 = 65 and 129 + 64 = 193.
    LandMap() {
        size_m = 256, width = 128, players = 2, recipe_name = "Continental";
        height.assign(size_t(width) * width, 10.0f);
        terrain.assign(height.size(), GRASS);
        starts = {{65, 129}, {193, 129}};
        paint({0, 19}, {127, 23}, DEEP);
        paint({28, 19}, {35, 23}, SHALLOW);
        paint({93, 19}, {100, 23}, SHALLOW);
        crossings = {{64, 43}, {194, 43}};
        crossing_width = {14, 14};
        for (float x = 1; x < 256; x += 8) river_course.push_back({x, 43});
        // Cells run row by row, so counting from the first cell of row 110 to the end lifts whole
        // rows. The step of 5 m provides the relief of at least 4 m.
        for (int32_t c = cell({0, 110}); c < cell_count(); ++c) height[c] = 15.0f;
        for (const float side : {-1.0f, 1.0f}) {
            const auto add_home = [&](ResourceKind kind, float out, float z, int32_t amount) { add({129 + side * out, z}, kind, amount); };
            for (const float z : {129.0f, 133.0f, 137.0f}) add_home(FORAGE, 84, z, 800);
            add_home(HERD, 64, 159, 1000);
            // Two deposits of 1500 make 3000 of each kind for a side. 15 % of that is 450, which
            // is why 450 more passes below and 451 more doesn't.
            for (const ResourceKind mine : {STONE, GOLD, IRON})
                for (const float z : {99.0f, 93.0f}) add_home(mine, 44 + 10.0f * float(mine), z, 1500);
            const int32_t x = 64 + int32_t(side) * 43;
            paint({x - 1, 70}, {x + 1, 72}, FOREST);
        }
        add({129, 129}, FORAGE, 800);
        add({129, 139}, HERD, 1000);
        add({129, 43}, FISH, 900);
    }

    void paint(GridPoint from, GridPoint to, Terrain kind) {
        for (int32_t z = from.z; z <= to.z; ++z)
            for (int32_t x = from.x; x <= to.x; ++x) terrain[cell({x, z})] = kind;
    }
    void add(Vec2 p, ResourceKind kind, int32_t amount) {
        resource_position.push_back(p);
        resource_kind.push_back(kind);
        resource_amount.push_back(amount);
    }
    // Gives the first deposit of a kind, which is one of the side with the smaller x because that
    // side is added first. The kind must be on the map.
    int32_t &amount_of(ResourceKind kind) {
        return resource_amount[size_t(std::find(resource_kind.begin(), resource_kind.end(), kind) - resource_kind.begin())];
    }
};

}  // namespace

TEST(ValidateLand, tells_what_is_wrong) {
    using enum MapData::Terrain;
    struct Case {
        const char *name;
        void (*harm)(LandMap &);
        std::vector<std::string> problems;
    };
    // The fish is in row 21 and the banks are rows 18 and 24, 3 cells or 6 m away, just near
    // enough. With the cells straight across flooded, the nearest bank is one column over: the
    // root of 2 x 2 + 6 x 6 is 6.32 m.
    const Case cases[] = {
        {"nothing", [](LandMap &) {}, {}},
        {"a side without a start", [](LandMap &m) { m.players = 3; },
         {"exact start count", "each start has a legal ring exit", "all starts connected via legal routes",
          "global forage count", "global herd count", "global stone count", "global gold count", "global iron count",
          "food nonzero and <=15% imbalance", "wood nonzero and <=15% imbalance", "stone nonzero and <=15% imbalance",
          "gold nonzero and <=15% imbalance", "iron nonzero and <=15% imbalance"}},
        {"a column too short", [](LandMap &m) { m.resource_amount.pop_back(); }, {"parallel resource arrays"}},
        {"a tree in the town", [](LandMap &m) { m.terrain[m.cell_at(m.starts[1]) + 2] = FOREST; },
         {"5x5 town-centre pad buildable"}},
        {"15 % more stone", [](LandMap &m) { m.amount_of(MapData::STONE) += 450; }, {}},
        {"a little more than that", [](LandMap &m) { m.amount_of(MapData::STONE) += 451; },
         {"stone nonzero and <=15% imbalance"}},
        {"no wood for one side", [](LandMap &m) { m.paint({0, 60}, {40, 80}, GRASS); },
         {"wood nonzero and <=15% imbalance"}},
        {"one wood between both sides", [](LandMap &m) {
             // The new wood is centred on column 64, halfway between the starts in columns 32 and
             // 96, so neither side is favoured.
             m.paint({0, 60}, {127, 80}, GRASS);
             m.paint({60, 50}, {68, 52}, FOREST);
         }, {}},
        {"a smaller bush", [](LandMap &m) { m.amount_of(MapData::FORAGE) = 799; }, {"start forage 800"}},
        {"a fish 6.32 m from the bank",
         [](LandMap &m) { m.terrain[m.cell({64, 18})] = m.terrain[m.cell({64, 24})] = DEEP; },
         {"every resource reachable by at least one player", "fish has passable shore <=6 m"}},
        {"a hole in a ford", [](LandMap &m) { m.terrain[m.cell({32, 21})] = DEEP; },
         {"ford >=4 continuous legal crossings and >=8 m band"}},
        {"a narrow ford and no other", [](LandMap &m) {
             m.crossings.pop_back(), m.crossing_width = {7};
         }, {"at least two fords", "declared crossing width >=8 m"}},
        {"flat land", [](LandMap &m) { m.height.assign(m.height.size(), 10.0f); }, {"terrain relief >=4 m away from pads"}},
        {"the same in the highlands", [](LandMap &m) {
             // The name of the recipe decides here: the same flat heights are a problem under the
             // other name, and missing fords are accepted too.
             m.recipe_name = "Highlands";
             m.height.assign(m.height.size(), 10.0f);
             m.crossings.clear(), m.crossing_width.clear();
         }, {}},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        LandMap map;
        c.harm(map);
        EXPECT_EQ(ValidateLand::validate(map), c.problems);
    }
}
