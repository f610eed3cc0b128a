/*
 * Checks how a building preview follows the pointer, where it settles and which clicks turn it
 * into an order. Each test picks a building with `choose`, sends mouse events through the stage,
 * then reads `placement.preview()` for cells and verdict or `ordered()` for what went out. The
 * preview keeps its state from one event to the next, so the order of moves and clicks within a
 * test matters. The two shore fixtures change only the ground and share the same helpers.
 */
#include "play_test.h"

struct PlacementTest : PlayTest {
    // Both references can be bound here because the base constructor has already set `match` when
    // these members are initialised.
    const MapData &map = match->map;
    Placement &placement = *match->placement;

    explicit PlacementTest(const Value::List &ground = {}) : PlayTest(ground) {
        // Plenty of everything, so that the verdicts below turn on the ground rather than on the
        // price.
        for (float &stock : match->world->match_state.resources) stock = 5000;
        match->world->match_state.age[0] = 3;  // walls came with bronze
        match->parameters["mouse_probe"] = "1";
    }
    // The middle of a cell, a little off it.
    Point at(int32_t x, int32_t z, double dx = 0.0, double dz = 0.0) { return on_screen({2 * x + 1 + dx, 0, 2 * z + 1 + dz}); }
    void move(Point to, bool alt = false) {
        stage.handle({.kind = InputEvent::Kind::MOTION, .alt = alt, .position = to});
    }
    // Cells are numbered row by row, so remainder and quotient give column and row: on this map,
    // 64 cells wide, cell 1694 is column 30, row 26.
    GridPoint corner() const { return {placement.preview().cell % map.width, placement.preview().cell / map.width}; }
};

TEST_F(PlacementTest, a_building_stands_under_the_pointer_and_slides_to_its_neighbours) {
    // The town is 4 x 4 cells or so; find its edge.
    const auto cells = match->current->buildings.cells(town);
    int32_t left = 1000, top = 1000, right = 0;
    for (const int32_t cell : cells)
        left = std::min(left, cell % map.width), right = std::max(right, cell % map.width), top = std::min(top, cell / map.width);
    placement.choose("house");
    move(at(30, 26));
    const GridPoint far = corner();
    // The footprint is taken to be square, so the root of its cell count is its side.
    const int32_t wide = int32_t(std::sqrt(double(placement.preview().cells.size())));
    // Doubling avoids halves: the middle of cell 30 is 30.5, hence 61. A side of 3 with its corner
    // at 29 gives 61 exactly; a side of 2 can only give 60 or 62.
    EXPECT_LE(std::abs(far.x * 2 + wide - 61), 1);  // centred on the pointer, to half a cell
    ASSERT_TRUE(placement.preview().ok) << placement.preview().reason;

    // One free cell between house and town: it closes the gap, unless Alt is held.
    const double gap = 2.0 * (right + 2) + wide;  // metres of the middle
    const Point beside = on_screen({gap, 0, 2.0 * top + wide});
    move(beside);
    EXPECT_EQ(corner().x, right + 1);
    move(beside, true);
    EXPECT_EQ(corner().x, right + 2);

    move(at(0, 0));
    EXPECT_EQ(corner().x, 0);  // pushed inside
    EXPECT_EQ(int32_t(placement.preview().verdicts.size()), wide * wide);
}

TEST_F(PlacementTest, a_building_waits_for_its_place_while_a_builder_is_chosen) {
    const auto choose = [&](int32_t unit) {
        Selection next;
        next.units = {{unit, match->current->generation[size_t(unit)]}};
        match->orders->select(next);
    };
    choose(citizen);
    placement.choose("house");
    // Choosing the same citizen again must not drop the placement; only the axeman, who takes the
    // citizen's place, ends it.
    choose(citizen);
    EXPECT_TRUE(placement.active());
    choose(axeman);
    EXPECT_FALSE(placement.active());
}

TEST_F(PlacementTest, a_click_orders_and_shift_goes_on) {
    click(body(citizen));
    placement.choose("house");
    click(at(30, 26), true);
    EXPECT_EQ(ordered(), Texts{"build queued"});
    EXPECT_TRUE(placement.active());
    // The fixture starts paused, so time has to run for the queued order to take effect, and the
    // step must be ended before the preview is read again.
    match->paused = false;
    match->advance_frame(0.2);
    match->end_running_step();  // now the foundation stands
    const int32_t begun = placement.preview().cell;
    // Cell 30 spans 60 to 62 m and this points at 61.9, so the pointer moves without leaving its
    // cell. The preview stays valid there until the pointer has been elsewhere and returns.
    move(at(30, 26, 0.9));
    EXPECT_EQ(placement.preview().cell, begun);
    EXPECT_TRUE(placement.preview().ok) << "not red over what was just begun";
    move(at(30, 21));
    EXPECT_TRUE(placement.preview().ok);
    move(at(30, 26));
    EXPECT_FALSE(placement.preview().ok) << "whoever comes back is told";
    click(at(30, 21));
    EXPECT_EQ(ordered(), Texts{"build"});
    EXPECT_FALSE(placement.active());

    placement.choose("house");
    click(at(23, 32));  // where the enemy's barracks stand
    EXPECT_EQ(ordered(), Texts{"build refused"});
    // A refused click keeps the placement going, whereas the accepted one without Shift above
    // ended it.
    EXPECT_TRUE(placement.active());
    EXPECT_FALSE(placement.preview().reason.empty());
    key(Key::ESCAPE);
    EXPECT_FALSE(placement.active());
    EXPECT_EQ(match->menu, Match::Menu::NONE);  // one press, one step back

    placement.choose("house");
    // The right button only cancels here: the citizen is still selected, yet gets no order.
    order(at(30, 26));
    EXPECT_FALSE(placement.active());
    EXPECT_TRUE(ordered().empty());
}

TEST_F(PlacementTest, a_wall_is_drawn_from_press_to_release) {
    click(body(citizen));
    placement.choose("wall");
    move(at(33, 41));
    EXPECT_EQ(placement.preview().cells.size(), 1u);
    stage.handle(mouse(InputEvent::LEFT, at(33, 41), true));
    move(at(39, 41));
    // Both ends count: columns 33 to 39 make seven pieces.
    EXPECT_EQ(placement.preview().cells.size(), 7u);
    EXPECT_EQ(placement.preview().valid_count, 7) << placement.preview().reason;
    EXPECT_GT(placement.preview().cost[STONE] + placement.preview().cost[WOOD], 0);
    EXPECT_TRUE(ordered().empty());
    stage.handle(mouse(InputEvent::LEFT, at(39, 41), false));
    EXPECT_EQ(ordered(), Texts{"wall"});

    placement.choose("wall");
    stage.handle(mouse(InputEvent::LEFT, at(33, 43), true));
    stage.handle(mouse(InputEvent::LEFT, on_screen({-20, 0, 40}), false));  // off the map
    EXPECT_TRUE(ordered().empty());
}

TEST_F(PlacementTest, a_granary_shows_its_fields_and_none_across_the_border) {
    placement.choose("granary");
    move(at(30, 26));
    EXPECT_EQ(placement.preview().plot_cells.size(), 8u);
    // Eight plots of nine cells each.
    EXPECT_EQ(placement.preview().plot_ground.size(), 8u * 9);
    move(at(0, 26));
    EXPECT_EQ(placement.preview().plot_cells.size(), 8u);
    EXPECT_LT(placement.preview().plot_valid_count, 8);
    // A plot reaching past column 0 must not wrap round: in row-by-row numbering the cell before
    // the start of a row is column 63 of the row above, far beyond 12.
    for (const PlacementPreview::PlotCell &plot : placement.preview().plot_ground) EXPECT_LT(plot.cell % map.width, 12);
}

TEST_F(PlacementTest, a_gate_is_set_into_a_wall_and_not_beside_it) {
    for (int32_t i = 0; i < 7; ++i) {
        match->world->add_content_building(0, "wall", map.cell({26, 22 + i}));
        match->world->add_content_building(0, "wall", map.cell({28 + i, 41}));
    }
    // The walls were put straight into the world, so the match has to take over the changed state
    // before the preview can reckon with them.
    match->took_network_state();
    placement.choose("gate");
    // `first` is the gate's lowest cell and `step` the distance to its next one: 64 runs down a
    // column, 1 runs along a row.
    struct Case { const char *name; GridPoint pointed; bool alt; GridPoint first; int32_t step; };
    // The walls fill column 26, rows 22 to 28, and row 41, columns 28 to 34. Centred on the last
    // piece at row 28 the gate would need row 29, so it shifts back to 26 to 28. Past the end it
    // moves up against the wall and takes 35 to 37.
    for (const Case &c : {Case{"in the middle of a wall", {26, 25}, false, {26, 24}, 64}, Case{"on its last piece", {26, 28}, false, {26, 26}, 64},
                          Case{"across", {31, 41}, false, {30, 41}, 1}, Case{"on the ground behind it", {31, 40}, false, {30, 41}, 1},
                          Case{"centred there", {31, 39}, true, {30, 39}, 1}, Case{"beyond the end", {37, 41}, false, {35, 41}, 1}}) {
        SCOPED_TRACE(c.name);
        move(at(c.pointed.x, c.pointed.z), c.alt);
        const int32_t first = map.cell(c.first);
        EXPECT_EQ(placement.preview().cells, (std::vector<int32_t>{first, first + c.step, first + 2 * c.step}));
        EXPECT_TRUE(placement.preview().ok) << placement.preview().reason;
    }
}

// The sea lies east of a line that goes two cells aside for every three down, and back again.
struct SlantingShore : PlacementTest {
    // Whole-number division makes the steps: row 16 gives 46, row 18 gives 47, row 19 gives 48 and
    // row 4 gives 54.
    static int32_t shore(int32_t row) { return 46 + std::abs(row - 16) * 2 / 3; }
    // Static, as it runs to build the argument for the base class, before any member exists. An
    // entry holds the kind of ground, then left, top, right and bottom, with both corners
    // included.
    static Value::List sea() {
        Value::List rows;
        for (int32_t row = 0; row < 36; ++row) rows.push_back(Value::List{5, shore(row), row, 63, row});
        return rows;
    }
    SlantingShore() : PlacementTest(sea()) {}
};

TEST_F(SlantingShore, a_dock_finds_its_place_along_a_slanting_shore) {
    match->world->fog.reveal_all = true;
    match->world->fog.refresh(*match->world);
    // Column 50, row 16: the pointer positions are worked out through the camera, so it has to
    // look at the shore first.
    match->camera->focus_position({100, 0, 32});
    placement.choose("dock");
    for (int32_t row = 4; row < 30; ++row)
        for (const int32_t off : {-4, -2, 0, 2}) {
            move(at(shore(row) + off, row));
            EXPECT_TRUE(placement.preview().ok) << "row " << row << ", " << off << " cells from the sea: " << placement.preview().reason;
            // Columns and rows of the shift are added up, so the dock may settle at most ten cells
            // from the pointer in all.
            EXPECT_LE(std::abs(corner().x + 2 - shore(row) - off) + std::abs(corner().z + 1 - row), 10);
        }
    const Point inland = at(30, 10);
    move(inland);
    EXPECT_EQ(placement.preview().reason, "need_shore");
}

// The sea lies east of column 50, and a wood of 18 rows stands along it.
struct WoodedShore : PlacementTest {
    WoodedShore() : PlacementTest({Value::List{5, 50, 0, 63, 35}, Value::List{3, 44, 8, 49, 25}}) {}
};

TEST_F(WoodedShore, a_dock_slides_past_a_wood_along_the_water) {
    match->world->fog.reveal_all = true;
    match->world->fog.refresh(*match->world);
    match->camera->focus_position({100, 0, 32});
    placement.choose("dock");
    for (int32_t row = 8; row <= 25; ++row) {
        move(at(49, row));
        EXPECT_TRUE(placement.preview().ok) << "row " << row << ": " << placement.preview().reason;
        // The wood fills rows 8 to 25, and the dock goes to the nearer end. Taking corner row plus
        // one as its middle, row 16 is 10 from row 6 and 11 from row 27; at row 17 it is the other
        // way round.
        EXPECT_EQ(corner(), (GridPoint{46, row < 17 ? 5 : 26})) << "row " << row;
    }
}
