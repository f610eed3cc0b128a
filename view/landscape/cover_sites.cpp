/*
 * Scatters small plants and stones over a map, alike for the same map. The constructor picks the
 * middles of the drifts, lines the edges of bare earth, fills the drifts and last copies tufts and
 * pebbles to the contact shade. The first three steps share one stream of chance, so one more
 * draw() or another order moves everything that comes after. A map that isn't valid leaves the
 * lists empty.
 */
#include "view/landscape/cover_sites.h"

#include <algorithm>
#include <cmath>

#include "engine/core/contains.h"
#include "view/height_field.h"

static constexpr double TURN = 2 * 3.14159265358979323846;

// Each call of draw() is a statement of its own: C++ doesn't say in which order it would work out two in one expression.
double CoverSites::draw() {
    // The state stays between 1 and 2147483646, since 0 would give 0 for ever. The product needs
    // up to 47 bits, hence the 64-bit state.
    state = state * 48271 % 2147483647;
    return double(state) / 2147483647.0;
}

// Depends on the value alone and takes nothing from draw(), so a drift keeps its reach and its
// lobes through all passes.
static double unit_hash(int64_t value) { return double(((value & 2147483647) * 1103515245 + 12345) & 2147483647) / 2147483647.0; }

bool CoverSites::is_valid(const MapData &map) {
    const size_t cells = size_t(map.width) * size_t(map.width);
    return map.width >= 1 && map.width <= 512 && map.size_m == 2 * map.width && map.height.size() == cells && map.terrain.size() == cells &&
           std::all_of(map.height.begin(), map.height.end(), [](float h) { return std::isfinite(h); });
}

CoverSites::CoverSites(const MapData &given) : map(given), state((given.seed_value & 2147483647) % 2147483646 + 1) {
    if (!is_valid(map)) return;
    find_drifts();
    line_bare_earth();
    fill_drifts();
    for (const Landscape::CoverKind kind : {Landscape::TUFT, Landscape::PEBBLE})
        sites[Landscape::CONTACT].insert(sites[Landscape::CONTACT].end(), sites[kind].begin(), sites[kind].end());
}

bool CoverSites::touches(int32_t at, std::initializer_list<int> kinds) const {
    return !map.all_neighbours(at, [&](int32_t other) { return !contains(kinds, map.terrain[size_t(other)]); });
}

void CoverSites::add(Landscape::CoverKind kind, Vec2 at) {
    const uint8_t ground = map.terrain[size_t(cell(at))];
    // A full list or the wrong ground returns before the three draws and so uses up no chance.
    if (sites[kind].size() >= LIMITS[kind]) return;
    if (kind == Landscape::PEBBLE && ground != MapData::GRASS && ground != MapData::DIRT && ground != MapData::ROCK) return;
    const double scale = 0.75 + 0.5 * draw();
    const double turn = draw() * TURN;
    const double phase = draw();
    Transform transform = Transform::turned_y(turn) * Transform::scaled({scale, scale, scale});
    transform.origin = Height::on_ground(map, at);
    sites[kind].push_back({transform, float(phase)});
}

void CoverSites::find_drifts() {
    constexpr float APART = 28;
    const double size = map.size_m;
    // A map 256 metres wide asks for 35 drifts, one of 1024 metres for the most, 96. Where 28
    // metres between them leave no room, the attempts run out and there are fewer.
    const size_t wanted = size_t(std::clamp(std::ceil(size * size / 1900), 1.0, 96.0));
    for (size_t attempt = 0; attempt < wanted * 120 && drifts.size() < wanted; ++attempt) {
        const double x = draw();
        const double z = draw();
        const Vec2 at{float(2 + x * (size - 4)), float(2 + z * (size - 4))};
        if (std::all_of(drifts.begin(), drifts.end(), [&](Vec2 drift) { return drift.distance_squared_to(at) >= APART * APART; }))
            drifts.push_back(at);
    }
}

void CoverSites::line_bare_earth() {
    int clusters = 0;
    for (int32_t i = 0; i < map.cell_count() && clusters < 65; ++i) {
        if (map.terrain[size_t(i)] != MapData::DIRT || draw() > 0.1 || !touches(i, {MapData::GRASS})) continue;
        for (int tuft = 0; tuft < 3; ++tuft) {
            const double x = (draw() - 0.5) * 0.6;
            const double z = (draw() - 0.5) * 0.6;
            add(Landscape::TUFT, map.position(i) + Vec2{float(x), float(z)});
        }
        ++clusters;
    }
}

void CoverSites::fill_drifts() {
    // Passes outside, drifts inside: a kind that reaches its limit has then been shared out among
    // the drifts rather than used up by the first ones.
    for (int pass = 0; pass < 42; ++pass)
        for (size_t d = 0; d < drifts.size(); ++d) {
            const double reach = SMALLEST_DRIFT_M + (LARGEST_DRIFT_M - SMALLEST_DRIFT_M) * unit_hash(int64_t(d) + map.seed_value);
            const double angle = draw() * TURN;
            // Three lobes stand 120 degrees apart at 0.85 of the reach, and beside adds at most
            // the other 0.15. The root spreads sites evenly over that disc instead of crowding
            // them in its middle.
            const double lobe = pass % 3 * TURN / 3 + unit_hash(int64_t(d) * 71) * TURN, beside = std::sqrt(draw()) * 0.15 * reach;
            const Vec2 at = drifts[d] + Vec2{float(0.85 * reach * std::cos(lobe) + beside * std::cos(angle)),
                                             float(0.85 * reach * std::sin(lobe) + beside * std::sin(angle))};
            const float end = float(map.size_m) - 0.5f;
            if (at.x < 0.5f || at.z < 0.5f || at.x > end || at.z > end) continue;
            const int32_t here = cell(at);
            const uint8_t ground = map.terrain[size_t(here)];
            if (ground == MapData::GRASS) {
                // Passes 0, 9, 18, 27 and 36: at most five flowers a drift, all in its first lobe.
                add(pass % 9 == 0 && unit_hash(int64_t(d) * 13) > 0.48 ? Landscape::FLOWER : Landscape::TUFT, at);
                if (pass % 3 == 0 && touches(here, {MapData::DIRT, MapData::ROCK})) add(Landscape::PEBBLE, at + Vec2{0.18f, 0});
            } else if ((ground == MapData::DIRT || ground == MapData::ROCK) && pass % 3 == 0 && touches(here, {MapData::GRASS})) {
                add(Landscape::PEBBLE, at);
            }
        }
}
