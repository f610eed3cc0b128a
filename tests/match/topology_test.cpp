/*
 * Checks how the ground opens and closes when gates, buildings, woods, mines and domains change
 * it. Several tests enter a footprint straight into the topology under slot 50, with no building
 * behind it, and then ask `is_open` for one side or another. The revision counts changes that took
 * effect, so a refused or repeated call must leave it alone. The last two tests check answers
 * drawn from the same ground: whether a rectangle is clear, and which open cell is nearest.
 */
#include "small_match.h"

namespace {

// Cells are numbered row by row: on a map 64 wide, column 20 in row 20 is 20 * 64 + 20 = 1300.
int32_t cell(const World &w, int32_t column, int32_t row) { return row * w.width + column; }

}  // namespace

TEST(Topology, GateIsOpenToItsOwnerUntilItIsLocked) {
    SmallMatch match;
    World &w = match.w;
    const int32_t at = cell(w, 20, 20);
    // The last argument makes the footprint a gate of side 1.
    ASSERT_TRUE(w.topology.add(w, 50, std::span(&at, 1), 1));
    EXPECT_TRUE(w.topology.is_open(w, at, 1));
    EXPECT_FALSE(w.topology.is_open(w, at, 0));
    // -1 is no side, so only ground that is open to everybody counts as open.
    EXPECT_FALSE(w.topology.is_open(w, at, -1));
    // Handing the gate to -1 locks it for its owner too.
    EXPECT_TRUE(w.topology.gate(w, 50, -1));
    EXPECT_FALSE(w.topology.is_open(w, at, 1));
    EXPECT_EQ(w.topology.movement_mask(w)[at], Topology::CLOSED);
    w.topology.remove(w, 50);
    EXPECT_TRUE(w.topology.is_open(w, at, -1));
}

TEST(Topology, NothingIsBuiltOverUnitsOrBuildings) {
    SmallMatch match;
    World &w = match.w;
    const int32_t cells[] = {cell(w, 20, 20), cell(w, 21, 20)};
    match.unit(1, "axeman", w.centre(cells[1]));
    const int32_t before = w.topology.revision;
    // One occupied cell refuses the whole footprint. The free cell must not stay taken, or the
    // next call would fail.
    EXPECT_FALSE(w.topology.add(w, 50, cells));
    EXPECT_TRUE(w.topology.add(w, 50, std::span(cells, 1), 1));
    EXPECT_FALSE(w.topology.add(w, 51, std::span(cells, 1)));
    // Three calls, of which one took effect.
    EXPECT_EQ(w.topology.revision, before + 1);
    EXPECT_FALSE(w.blocked[size_t(cells[1])]);
}

TEST(Topology, GateStaysAsItIsWhileOthersStandInIt) {
    SmallMatch match;
    World &w = match.w;
    const int32_t at = cell(w, 20, 20);
    ASSERT_TRUE(w.topology.add(w, 50, std::span(&at, 1), 1));
    const int32_t guard = match.unit(1, "axeman", w.centre(at));
    EXPECT_FALSE(w.topology.gate(w, 50, -1)) << "somebody would be locked in";
    // A unit of the side that the gate opens to is no hindrance.
    EXPECT_TRUE(w.topology.gate(w, 50, 1));
    // The guard changes sides where he stands, so for side 1 he is now a stranger in the gate.
    w.owner[size_t(guard)] = 0;
    EXPECT_FALSE(w.topology.gate(w, 50, 1));
}

TEST(Topology, FelledWoodOpensTheGround) {
    // An entry in `cells` is the kind of ground, then first column, first row, last column and
    // last row, both ends included.
    SmallMatch match(Value::Dict{{"flat", 64}, {"cells", Value::List{Value::List{3, 10, 10, 12, 12}}}});
    World &w = match.w;
    const int32_t at = cell(w, 11, 11), before = w.topology.revision;
    EXPECT_FALSE(w.topology.is_open(w, at, 0));
    EXPECT_TRUE(w.topology.clear_forest(w, at));
    EXPECT_FALSE(w.topology.clear_forest(w, at));
    EXPECT_TRUE(w.topology.is_open(w, at, 0));
    EXPECT_EQ(w.generated_map->terrain[size_t(at)], MapData::GRASS);
    EXPECT_EQ(w.topology.revision, before + 1);
    match.steps(1);
    EXPECT_EQ(match.count(EventKind::FOREST_CELLS_CLEARED), 1) << "told with the next step";
}

TEST(Topology, DeepMinesCloseTheirCellOnce) {
    SmallMatch match;
    World &w = match.w;
    const int32_t at = cell(w, 30, 30), before = w.topology.revision;
    w.topology.block_site(w, at, true);
    w.topology.block_site(w, at, true);
    w.topology.block_site(w, -1, true);
    // Three calls, one change: the cell was already closed the second time, and -1 is no cell.
    EXPECT_EQ(w.topology.revision, before + 1);
    EXPECT_FALSE(w.topology.is_open(w, at, 0));
    w.topology.block_site(w, at, false);
    EXPECT_TRUE(w.topology.is_open(w, at, 0));
}

TEST(Topology, EachDomainHasItsOwnGround) {
    // Deep water on the left, the shallows beside it.
    SmallMatch match(Value::Dict{
        {"flat", 64}, {"cells", Value::List{Value::List{5, 0, 0, 20, 63}, Value::List{4, 21, 0, 24, 63}}}});
    World &w = match.w;
    const int32_t deep = cell(w, 5, 30), meadow = cell(w, 40, 30);
    EXPECT_FALSE(w.topology.is_open(w, deep, 0));
    EXPECT_TRUE(w.topology.is_open(w, meadow, 0));
    {
        // Holds the domain until the end of the block and then puts the former one back, which the
        // last line of the test confirms.
        const DomainSwitch at_sea(w.topology, WATER);
        EXPECT_TRUE(w.topology.is_open(w, deep, -1));
        EXPECT_FALSE(w.topology.is_open(w, meadow, 0));
    }
    {
        const DomainSwitch in_the_air(w.topology, AIR);
        EXPECT_TRUE(w.topology.is_open(w, deep, 0) && w.topology.is_open(w, meadow, 0));
        // The number of cells is one past the last index: even the air ends at the edge of the
        // map.
        EXPECT_FALSE(w.topology.is_open(w, w.cell_count(), 0));
    }
    EXPECT_EQ(w.topology.domain, LAND);
}

// The quick answer follows every change of the ground.
TEST(Topology, ClearRectanglesAgreeWithTheMask) {
    SmallMatch match(Value::Dict{{"flat", 40}, {"cells", Value::List{Value::List{3, 10, 10, 12, 12}}}});
    World &w = match.w;
    const auto agree = [&] {
        const int32_t *mask = w.topology.movement_mask(w);
        // 37 and 41 share no factor with the width of 40, so the samples wander over all columns
        // instead of staying in a few.
        for (int32_t a = 0; a < w.cell_count(); a += 37)
            for (int32_t b = 0; b < w.cell_count(); b += 41) {
                // The slow answer to compare with: each cell of the rectangle between a and b,
                // whichever corner comes first, must be open in the mask.
                bool clear = true;
                for (int32_t z = std::min(a / 40, b / 40); z <= std::max(a / 40, b / 40); ++z)
                    for (int32_t x = std::min(a % 40, b % 40); x <= std::max(a % 40, b % 40); ++x)
                        clear = clear && mask[z * 40 + x] == Topology::OPEN;
                if (w.topology.clear_between(w, w.topology.domain, a, b) != clear) return false;
            }
        return true;
    };
    EXPECT_TRUE(agree());
    // The ground changes between two rounds of questions, so an answer remembered from before
    // would show up as a difference.
    w.topology.clear_forest(w, cell(w, 11, 12));
    EXPECT_TRUE(agree());
    const int32_t gate = cell(w, 30, 5);
    w.topology.add(w, 50, std::span(&gate, 1), 0);
    EXPECT_TRUE(agree());
}

TEST(NearestOpen, LooksRoundThePointRingByRing) {
    SmallMatch match(Value::Dict{{"flat", 40}, {"cells", Value::List{Value::List{6, 18, 18, 22, 22}}}});
    World &w = match.w;
    const auto from = [&](int32_t column, int32_t row, int32_t player = -1) {
        return w.movement.nearest_open(w, w.centre(cell(w, column, row)), player);
    };
    EXPECT_EQ(from(5, 5), cell(w, 5, 4)) << "never the point's own cell; of four equally near the lowest";
    // The rock covers rows 18 to 22, so the nearest cells outside are three away, and row 17 has
    // the lowest number among them.
    EXPECT_EQ(from(20, 20), cell(w, 20, 17)) << "out of the rock";
    EXPECT_EQ(from(0, 0), cell(w, 1, 0));
    const int32_t gate = cell(w, 20, 16);
    ASSERT_TRUE(w.topology.add(w, 50, std::span(&gate, 1), 1));
    // The gate is one of the cells next to the point and has the lowest number, but it is open to
    // side 1 only. For side 0 the next lowest is the one to the left.
    EXPECT_EQ(from(20, 17, 1), gate);
    EXPECT_EQ(from(20, 17, 0), cell(w, 19, 17));
}
