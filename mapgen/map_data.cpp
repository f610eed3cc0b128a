/*
 * Decides where a map can be walked, built on and sailed, scores the water round a footprint, and
 * hashes and checks a whole map. The ground rules combine a cell's terrain with the height steps
 * to its neighbours; the shore methods rest on sails() and share one numbering of the sides. Only
 * sync_metadata changes the map, and it touches nothing but descriptive fields. The walking and
 * building rules index the columns unchecked, so their cell must lie on the map.
 */
#include "mapgen/map_data.h"

#include <cstring>

#include "engine/core/contains.h"
#include "engine/core/hash.h"

bool MapData::slope_walk_ok(int32_t i) const {
    return all_neighbours(i, [&](int32_t n) { return step_walk_ok(i, n); });
}

// Leans on the order of Terrain: grass, dirt and sand come first, so forest, water and rock all
// fall out.
static bool ground_to_build_on(uint8_t terrain) { return terrain <= MapData::SAND; }

// A step passes up to 44 quanta, because 0.35 * 2 m * 64 = 44.8 is cut to a whole number. That is
// about 0.69 m between neighbouring cells.
bool MapData::buildable(int32_t i) const {
    return ground_to_build_on(terrain[i]) && all_neighbours(i, [&](int32_t n) { return step_build_ok(i, n); });
}

bool MapData::shore_buildable(int32_t i) const {
    return ground_to_build_on(terrain[i]) && all_neighbours(i, [&](int32_t n) {
        return terrain[n] == SHALLOW || terrain[n] == DEEP || step_build_ok(i, n);
    });
}

bool MapData::sails(int32_t i) const {
    if (i < 0 || i >= cell_count()) return false;
    if (terrain[i] != SHALLOW) return terrain[i] == DEEP;
    for (size_t k = 0; k < crossings.size(); ++k) {
        // There may be fewer widths than fords, hence the 12 m. The width serves as a radius here:
        // a ford of 16 m closes the shallows within 18 m of its middle. Deep water has been
        // answered above and stays open even there.
        const double reach = (k < crossing_width.size() ? double(crossing_width[k]) : 12.0) + 2.0;
        if (position(i).distance_to(crossings[k]) <= reach) return false;
    }
    return true;
}

MapData::SideScores MapData::shore_water(GridPoint origin, GridPoint cells) const {
    SideScores scores;
    const GridPoint end{origin.x + cells.x, origin.z + cells.z};
    for (int32_t z = origin.z - 1; z <= end.z; ++z) {
        for (int32_t x = origin.x - 1; x <= end.x; ++x) {
            const bool beside_x = x >= origin.x && x < end.x, beside_z = z >= origin.z && z < end.z;
            if ((beside_x && beside_z) || !inside({x, z}) || !sails(cell({x, z}))) continue;
            // A corner cell counts 1 for both sides it touches. With water all along +z, a
            // footprint of 3 by 3 cells scores 3 * 2 + 1 + 1 = 8 for side 0, and 1 each for sides
            // 1 and 3.
            const int32_t weight = beside_x || beside_z ? 2 : 1;
            if (z == end.z) scores.side[0] += weight;
            if (x == end.x) scores.side[1] += weight;
            if (z == origin.z - 1) scores.side[2] += weight;
            if (x == origin.x - 1) scores.side[3] += weight;
        }
    }
    return scores;
}

int32_t MapData::shore_side(GridPoint origin, GridPoint cells) const {
    const SideScores scores = shore_water(origin, cells);
    int32_t best = -1, most = 0;
    // Only a higher score replaces the best, so a tie goes to whichever side comes first in this
    // order.
    for (const int32_t side : {0, 2, 1, 3})
        if (scores.side[side] > most) best = side, most = scores.side[side];
    return best;
}

std::vector<int32_t> MapData::shore_side_cells(GridPoint origin, GridPoint cells, int32_t side) const {
    std::vector<int32_t> found;
    if (side < 0 || side > 3) return found;
    const bool along_x = side == 0 || side == 2;
    const int32_t length = along_x ? cells.x : cells.z;
    const auto add = [&](int32_t step) {
        const GridPoint at = along_x ? GridPoint{origin.x + step, side == 0 ? origin.z + cells.z : origin.z - 1}
                                     : GridPoint{side == 1 ? origin.x + cells.x : origin.x - 1, origin.z + step};
        // Cells off the map are left out, so the result can be shorter than the side and its two
        // corners.
        if (inside(at)) found.push_back(cell(at));
    };
    for (int32_t step = 0; step < length; ++step) add(step);
    add(-1);
    add(length);
    return found;
}

void MapData::sync_metadata(int32_t player_count, std::string_view name) {
    // Without a count the starts decide; with neither, the old value stays. The recipe's name
    // likewise stays if no name is given and the map type isn't a known recipe.
    if (player_count > 0) players = player_count;
    else if (!starts.empty()) players = int32_t(starts.size());
    if (!name.empty()) recipe_name = name;
    else if (contains(RECIPES, map_type)) recipe_name = map_type;
    schema_version = SCHEMA_VERSION;
}

std::string MapData::state_hash() const {
    Sha256 sha;
    sha.add(std::to_string(size_m) + "/" + std::to_string(width) + "/" + std::to_string(seed_value) + "/" + map_type);
    // The length goes in ahead of the bytes, so that a value moved from the end of one column to
    // the start of the next changes the hash. The order of the columns below is part of the hash
    // too.
    const auto block = [&](const void *bytes, size_t size) {
        const int32_t length = int32_t(size);
        char head[4];
        std::memcpy(head, &length, 4);
        sha.add({head, 4});
        if (size > 0) sha.add({static_cast<const char *>(bytes), size});  // an empty column has no address
    };
    const auto column = [&](const auto &values) { block(values.data(), values.size() * sizeof(values[0])); };
    column(height);
    column(terrain);
    column(starts);
    column(resource_position);
    column(resource_kind);
    column(resource_amount);
    column(crossings);
    column(crossing_width);
    column(river_course);
    column(coastline);
    column(lake_centres);
    block(&coast_side, sizeof coast_side);
    if (water_surface_known()) column(water_surface);
    const std::array<uint8_t, 32> digest = sha.finish();
    return hex(digest.data(), digest.size());
}

std::string MapData::fault() const {
    // Computed before the width has been checked, so a negative one is taken as 0 instead of
    // wrapping round to a huge size.
    const size_t cells = size_t(std::max(width, 0)) * size_t(std::max(width, 0));
    const auto metres_ok = [](float metres) { return within(metres, -1e5, 1e5); };
    const auto points_ok = [&](const std::vector<Vec2> &points) {
        return std::all_of(points.begin(), points.end(), [&](Vec2 p) { return metres_ok(p.x) && metres_ok(p.z); });
    };
    if (width < 0 || width > 4096 || width != size_m / CELL_METRES) return "a width that doesn't fit the size";
    if (height.size() != cells || terrain.size() != cells) return "heights or terrain don't fill the map";
    if (!water_surface.empty() && water_surface.size() != cells) return "water doesn't fill the map";
    if (!std::all_of(height.begin(), height.end(), metres_ok) ||
        !std::all_of(water_surface.begin(), water_surface.end(), metres_ok))
        return "a height that is none";
    if (std::any_of(terrain.begin(), terrain.end(), [](uint8_t t) { return t > ROCK; })) return "unknown terrain";
    if (resource_kind.size() != resource_position.size() || resource_amount.size() != resource_position.size())
        return "resource columns of different lengths";
    if (std::any_of(resource_kind.begin(), resource_kind.end(), [](uint8_t k) { return k > IRON; }))
        return "an unknown resource";
    // Summed in 64 bits, as a few large amounts would overflow 32 before the limit is compared.
    int64_t resources = 0;
    for (const int32_t amount : resource_amount) {
        if (amount < 0) return "less than nothing to gather";
        resources += amount;
    }
    if (resource_kind.size() > MOST_SITES || resources > MOST_RESOURCES) return "more to gather than any map holds";
    if (crossings.size() > MOST_FORDS) return "more fords than any map has";
    if (crossing_width.size() > crossings.size()) return "more ford widths than fords";
    if (!std::all_of(crossing_width.begin(), crossing_width.end(), metres_ok)) return "a ford width that is none";
    for (const std::vector<Vec2> *points : {&starts, &resource_position, &crossings, &river_course, &coastline, &lake_centres})
        if (points->size() > MOST_POINTS || !points_ok(*points)) return "a point that is none, or too many";
    return "";
}
