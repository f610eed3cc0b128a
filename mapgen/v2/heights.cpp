/*
 * Turns the finished water layout into ground: heights, water surfaces and basic terrain first,
 * then rock as terrain, then the lift of that rock. The first step reads the wet cells, fords and
 * distances to the starts, and leaves behind a copy of the plain heights. Raising rock builds on
 * that copy, so it has to come after both the shaping and the last change to rock.
 */
#include "mapgen/v2/steps.h"

namespace v2 {

void shape_ground(Draft &d) {
    MapData &map = d.map;
    const Noise hills = d.noise(1.0 / 170.0, 3, 40.0);
    const Noise detail = d.noise(0.043, 1);
    const double relief = d.recipe.relief, bank = 20.0 + relief;
    std::vector<double> flat;
    // Each town's level, at least 10.2 m so that it stays clear of the water.
    for (const Vec2 start : map.starts) flat.push_back(std::max(WATER_LEVEL + 1.2, 10.0 + hills.at(start) * relief));

    d.to_water = distances(d.w, 64.0f, [&](int32_t c) { return d.wet(c); });
    d.to_land = distances(d.w, 16.0f, [&](int32_t c) { return !d.wet(c); });
    std::vector<float> to_sea;
    if (d.recipe.sea != V2Maps::Sea::NONE) to_sea = distances(d.w, 8.0f, [&](int32_t c) { return d.water[c] == SEA; });
    const bool wet_map = std::any_of(d.water.begin(), d.water.end(), [](uint8_t kind) { return kind != DRY; });

    for (int32_t c = 0; c < d.n; ++c) {
        const Vec2 p = d.centre(c);
        if (d.wet(c)) {
            const double inner = d.to_land[c];
            // Deepens away from the shore: 0.9 m at a distance of 2 m, and the full 2.2 m from 7.2
            // m on.
            double depth = std::min(2.2, 0.4 + 0.25 * inner);
            map.terrain[c] = d.water[c] != RIVER && inner <= 2.0 ? MapData::SHALLOW : MapData::DEEP;
            if (d.water[c] == RIVER)  // the bed rises toward the fords
                for (const Vec2 ford : map.crossings)
                    depth = std::min(depth, 0.3 + 0.12 * std::max(0.0, double(p.distance_to(ford)) - 10.0));
            if (d.ford[c]) map.terrain[c] = MapData::SHALLOW, depth = 0.3;
            map.height[c] = float(WATER_LEVEL - depth);
            map.water_surface[c] = float(WATER_LEVEL);
            continue;
        }
        double h = 10.0 + hills.at(p) * relief;
        if (d.near_start[c] < KIT_RADIUS + 30.0) {
            const double town = flat[size_t(d.nearest_start(p))];
            // Exactly the town's level up to 22 m from the start, pure hills from 82 m, blended
            // between.
            h = town + (h - town) * smoothstep(PAD_FLAT, KIT_RADIUS + 30.0, d.near_start[c]);
        }
        // Land by the water stands a little above it and rises gently into the hills.
        const double away = d.to_water[c];
        // The least height allowed. With a relief of 10 the bank is 30 m wide: 9.3 m at the shore,
        // 10.5 m at its top, then sinking again so that far from water the hills decide.
        const double floor = WATER_LEVEL + 0.3 + std::min(away, bank) * 0.04 - std::max(0.0, away - bank) * 0.05;
        if (away < bank) h = floor + (std::max(h, floor) - floor) * smoothstep(0.0, bank, away);
        else if (wet_map) h = std::max(h, floor);
        map.terrain[c] = detail.at(p) > 0.22 ? MapData::DIRT : MapData::GRASS;
        if (!to_sea.empty() && to_sea[c] <= 4.0f) map.terrain[c] = MapData::SAND;
        map.height[c] = map.water_surface[c] = float(h);
    }
    // Taken before any rock is raised; clearing a cell later returns it to this height.
    d.base = map.height;
}

// Long ridged bands of rock over the land between the towns.
void grow_ridges(Draft &d) {
    Noise ridge = d.noise(1.0 / 190.0, 2, 70.0);
    ridge.field.ridged = true;
    const Noise ranges = d.noise(1.0 / 300.0, 1);
    // Cells that may not be rock keep -ENDLESS and so can never pass the cut.
    std::vector<double> score(size_t(d.n), -ENDLESS), eligible;
    for (int32_t c = 0; c < d.n; ++c) {
        if (d.wet(c) || d.near_start[c] < KIT_RADIUS + 14.0) continue;
        const Vec2 p = d.centre(c);
        score[c] = ridge.at(p) + 0.5 * ranges.at(p);
        eligible.push_back(score[c]);
    }
    // The recipe's rock is a share of the eligible cells: 0.1 cuts at the 0.9 quantile. With none
    // eligible the cut is ENDLESS and no rock appears.
    const double cut = quantile(eligible, 1.0 - d.recipe.rock);
    for (int32_t c = 0; c < d.n; ++c)
        if (score[c] > cut) d.map.terrain[c] = MapData::ROCK;
}

// The deeper inside the rock, the higher; its outermost cells stay level with the ground.
void raise_rock(Draft &d) {
    const std::vector<float> inside = distances(d.w, 16.0f, [&](int32_t c) { return d.map.terrain[c] != MapData::ROCK; });
    const double step = d.recipe.plan == V2Maps::Plan::ARENA ? 2.4 : 1.4;
    for (int32_t c = 0; c < d.n; ++c) {
        if (d.map.terrain[c] != MapData::ROCK) continue;
        // A rim cell is 2 m from open ground and rises 2 / 2 - 1 = 0 steps, the next one in, at 4
        // m, one step, and so on up to 8 m.
        const double rise = std::min(8.0, step * std::max(0.0, inside[c] / 2.0 - 1.0));
        d.map.height[c] = d.map.water_surface[c] = float(d.base[c] + rise);
    }
}

}  // namespace v2
