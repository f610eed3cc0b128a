/*
 * Sets up the working state of one map attempt and gives the later steps their shared tools:
 * seeded noise, a searchable store of sites, and small measures over points, values and cells.
 * Sites go into parallel arrays in the map record and also into a coarse grid, so that a distance
 * query reads a few squares instead of the whole list. Noise takes its seeds from the draft's one
 * random stream, so the order in which steps ask for it shapes the result.
 */
#include "mapgen/v2/draft.h"

namespace v2 {

// The grid has one square more than the size needs: 480 m gives 480 / 16 + 1 = 31, so a point
// exactly on the far edge still has a square, index 30.
Draft::Draft(const V2Maps::Recipe &recipe, int32_t size_m, int32_t players, std::vector<int32_t> groups, int64_t seed)
    : recipe(recipe), random(RandomStream::V2_MAPS, seed), players(players), size(size_m),
      w(size_m / MapData::CELL_METRES), n(w * w), group_sizes(std::move(groups)), squares(int32_t(size / SQUARE) + 1) {
    map.size_m = size_m;
    map.width = w;
    map.map_type = recipe.type;
    map.recipe_version = V2Maps::VERSION;
    map.height.resize(n);
    map.terrain.resize(n);
    map.water_surface.resize(n);
    water.resize(n);
    ford.resize(n);
    islet_cell.resize(n);
    site_grid.resize(size_t(squares) * squares);
}

// Takes one draw from the stream, shared by field and warp. An added or moved call changes every
// later draw of the same seed.
Noise Draft::noise(double frequency, int32_t octaves, double warp) {
    const int32_t seed = int32_t(random.next());
    return {{.seed = seed, .frequency = frequency, .octaves = octaves, .gain = 0.45},
            {.seed = seed, .frequency = 0.6 * frequency, .amplitude = warp}};
}

int32_t Draft::nearest_start(Vec2 p) const {
    int32_t best = 0;
    for (int32_t s = 1; s < players; ++s)
        if (start(s).distance_squared_to(p) < start(best).distance_squared_to(p)) best = s;
    return best;
}

// The square is not clamped here, so the point must lie on the map.
void Draft::add_site(Vec2 p, uint8_t kind, int32_t amount) {
    const int32_t site = int32_t(map.resource_position.size());
    map.resource_position.push_back(p);
    map.resource_kind.push_back(kind);
    map.resource_amount.push_back(amount);
    site_grid[size_t(p.z / SQUARE) * squares + size_t(p.x / SQUARE)].push_back(site);
}

bool Draft::site_within(Vec2 p, double metres, bool only_fish) const {
    const auto square = [&](double at) { return int32_t(clamped(at / SQUARE, 0.0, squares - 1)); };
    // Clamped, so a circle may hang over the edge. With p.x = 100 and 20 m, columns 5 to 7 are
    // searched.
    const int32_t x0 = square(p.x - metres), x1 = square(p.x + metres), z1 = square(p.z + metres);
    for (int32_t z = square(p.z - metres); z <= z1; ++z)
        for (int32_t x = x0; x <= x1; ++x)
            for (const int32_t site : site_grid[size_t(z) * squares + x])
                if ((!only_fish || map.resource_kind[site] == MapData::FISH) &&
                    map.resource_position[site].distance_to(p) < metres)
                    return true;
    return false;
}

// Fewer than two points give ENDLESS.
double closest(const std::vector<Vec2> &points) {
    double least = ENDLESS;
    for (size_t a = 0; a < points.size(); ++a)
        for (size_t b = a + 1; b < points.size(); ++b) least = std::min(least, double(points[a].distance_to(points[b])));
    return least;
}

double quantile(std::vector<double> &values, double at) {
    if (values.empty()) return ENDLESS;
    // Ten values at 0.75 give index 7, the eighth smallest; 1.0 is held to the largest.
    const auto place = values.begin() + trunc_clamped(at * double(values.size()), 0, int64_t(values.size()) - 1);
    std::nth_element(values.begin(), place, values.end());
    return *place;
}

// Twice over the map is enough: down with the neighbours above and to the left, then back up with the others.
void sweep(std::vector<float> &d, int32_t width) {
    // Metres between the centres of 2 m cells, side by side and corner to corner.
    constexpr float STRAIGHT = 2.0f, ACROSS = 2.828f;
    for (int32_t z = 0; z < width; ++z) {
        for (int32_t x = 0; x < width; ++x) {
            float *at = &d[size_t(z) * width + x];
            float v = *at;
            if (x > 0) v = std::min(v, at[-1] + STRAIGHT);
            if (z > 0) {
                v = std::min(v, at[-width] + STRAIGHT);
                if (x > 0) v = std::min(v, at[-width - 1] + ACROSS);
                if (x < width - 1) v = std::min(v, at[-width + 1] + ACROSS);
            }
            *at = v;
        }
    }
    // Works in place on the first pass's results, so the order of the two loops matters.
    for (int32_t z = width - 1; z >= 0; --z) {
        for (int32_t x = width - 1; x >= 0; --x) {
            float *at = &d[size_t(z) * width + x];
            float v = *at;
            if (x < width - 1) v = std::min(v, at[1] + STRAIGHT);
            if (z < width - 1) {
                v = std::min(v, at[width] + STRAIGHT);
                if (x < width - 1) v = std::min(v, at[width + 1] + ACROSS);
                if (x > 0) v = std::min(v, at[width - 1] + ACROSS);
            }
            *at = v;
        }
    }
}

}  // namespace v2
