/*
 * Searches a generated map for room for walled towns, in a copy of its buildable cells made by the
 * constructor. ring picks a rectangle whose whole border is free, find looks for a place within
 * it, and reserve closes ground once it is used, so a later search depends on the reservations
 * before it. Places for units are kept in a second table, apart from the ground for buildings.
 */
#include "sim/setup/town_layout.h"

#include <limits>

#include "sim/world.h"

static constexpr int32_t NARROWEST = 24, WIDEST = 56, AROUND = 80;  // width + depth
static constexpr int32_t MIN_INSIDE = 550;

// Members are set in the header's order, so buildable has its size before unit_cells takes it
// over. Cells with a site are closed as well, whatever the map says of them.
TownLayout::TownLayout(const World &w) : width(w.width), buildable(size_t(w.cell_count())), unit_cells(buildable.size()) {
    for (int32_t c = 0; c < w.cell_count(); ++c) buildable[c] = w.generated_map->buildable(c);
    for (const Vec2 site : w.match_state.site_position) buildable[w.cell_at(site)] = 0;
}

bool TownLayout::free(GridPoint at, GridPoint size) const {
    if (at.x < 0 || at.z < 0 || at.x + size.x > width || at.z + size.z > width) return false;
    for (int32_t z = at.z; z < at.z + size.z; ++z)
        for (int32_t x = at.x; x < at.x + size.x; ++x)
            if (!buildable[z * width + x]) return false;
    return true;
}

// Checks nothing itself: the footprint has to lie on the map, which callers learn from free or
// find.
void TownLayout::reserve(int32_t cell, GridPoint size) {
    for (int32_t z = 0; z < size.z; ++z)
        for (int32_t x = 0; x < size.x; ++x) buildable[cell + z * width + x] = 0;
}

TownLayout::Ring TownLayout::ring(int32_t player, Vec2 home) {
    // Closed cells above and left of each corner: four of these counts tell those of any rectangle.
    std::vector<int32_t> counts(size_t(width + 1) * (width + 1));
    for (int32_t z = 0; z < width; ++z)
        for (int32_t x = 0; x < width; ++x) {
            int32_t *above = &counts[size_t(z) * (width + 1) + x];
            // A row of the table is width + 1 long, so above[width + 2] is the corner below and
            // right of this cell. The corner above[0] is in both neighbours' counts and is taken
            // off once.
            above[width + 2] = above[1] + above[width + 1] - above[0] + !buildable[z * width + x];
        }
    const auto closed = [&](GridPoint at, GridPoint size) {
        const int32_t *top = &counts[size_t(at.z) * (width + 1) + at.x], *bottom = top + size_t(size.z) * (width + 1);
        return bottom[size.x] - bottom[0] - top[size.x] + top[0];
    };

    const int32_t quarter = width / 2;
    // Homes are in metres and cells are two metres wide, so dividing by width gives 0 or 1. With
    // 192 cells, a home at x = 300 gives 1, and its quarter begins at cell 96.
    const GridPoint from{int32_t(home.x) / width * quarter, int32_t(home.z) / width * quarter};
    int64_t tested = 0, whole = 0;
    // Width and depth add up to 80, so any border has 2 * 80 - 4 = 156 cells, which is the most
    // that can be closed.
    int32_t least = 2 * AROUND - 4;
    Value::Dict least_obstructed;
    Ring best;
    float nearest = std::numeric_limits<float>::infinity();
    for (int32_t sx = NARROWEST; sx <= WIDEST; ++sx) {
        const GridPoint size{sx, AROUND - sx}, inner{size.x - 2, size.z - 2};
        for (int32_t z = from.z + 1; z <= from.z + quarter - size.z - 1; ++z) {
            for (int32_t x = from.x + 1; x <= from.x + quarter - size.x - 1; ++x) {
                ++tested;
                const int32_t inside = closed({x + 1, z + 1}, inner), border = closed({x, z}, size) - inside;
                if (border < least) {
                    least = border;
                    least_obstructed = {{"x", x}, {"z", z}, {"width", size.x}, {"height", size.z}, {"illegal_perimeter_cells", border}};
                }
                if (border > 0) continue;
                ++whole;
                if (inner.x * inner.z - inside < MIN_INSIDE) continue;
                const Vec2 middle{float(2 * x + size.x), float(2 * z + size.z)};
                // On a tie the earlier rectangle stays, which keeps the result the same from run
                // to run.
                if (middle.distance_squared_to(home) >= nearest) continue;
                nearest = middle.distance_squared_to(home);
                best = {{x, z}, size};
            }
        }
    }
    searches[std::to_string(player)] =
        Value::Dict{{"rectangles_tested", tested},
                    {"legal_perimeters", whole},
                    {"minimum_illegal_cells", least},
                    {"least_obstructed_rectangle", least_obstructed},
                    {"search", "width 24..56, height=80-width; own generated-start quadrant; >=550 legal interior cells"}};
    return best;
}

int32_t TownLayout::find(const Ring &ring, GridPoint size) const {
    const GridPoint end = ring.end();
    // Keeps one cell clear along the walls. With walls at x = 10 and x = 49, a building four cells
    // wide starts between 12 and 44 and leaves 11 and 48 open.
    for (int32_t z = ring.first.z + 2; z <= end.z - size.z - 2; ++z)
        for (int32_t x = ring.first.x + 2; x <= end.x - size.x - 2; ++x)
            if (free({x, z}, size)) return z * width + x;
    return -1;
}

int32_t TownLayout::take_unit_cell(const World &w, Vec2 wanted, int32_t player) {
    const int32_t *mask = w.topology.mask_of(w, LAND);
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    for (int32_t c = 0; c < w.cell_count(); ++c) {
        if (unit_cells[c] || !Topology::lets_in(mask[c], player)) continue;
        const float distance = w.centre(c).distance_squared_to(wanted);
        if (distance < nearest) nearest = distance, best = c;
    }
    if (best >= 0) unit_cells[best] = 1;
    return best;
}
