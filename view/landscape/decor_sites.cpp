#include "view/landscape/decor_sites.h"

#include <algorithm>
#include <cmath>

#include "view/height_field.h"
#include "view/landscape/shore_field.h"
#include "view/landscape/water.h"

static constexpr double TURN = 2 * 3.14159265358979323846;
static constexpr double START_CLEAR_M = 12, TOWN_M = 55, SITE_CLEAR_M = 4, FORD_CLEAR_M = 6;
static constexpr double ROCK_FACE_CHANCE = 0.45, REED_CHANCE = 0.55, SCREE_CHANCE = 0.22, LOG_CHANCE = 0.07, STUMP_CHANCE = 0.08;
static constexpr double BOULDER_CHANCE = 0.008;
static constexpr double FULL_CELLS = 9e4;  // larger maps are grown more thinly, everywhere alike
static constexpr int64_t REED_WATER_RATIO = 10;

static constexpr uint32_t bit(int terrain) { return 1u << terrain; }
static Transform scaled(double x, double y, double z) { return Transform::scaled({x, y, z}); }

double DecorSites::hash(int64_t cell, int64_t salt) {
    int64_t h = (cell + 1) * 2654435761 + salt * 40503;
    h = int64_t(uint64_t(h ^ (h >> 13)) * 1274126177u);
    h ^= h >> 16;
    const int64_t rest = h % 1000003;
    return double(rest < 0 ? rest + 1000003 : rest) / 1000003.0;
}

double DecorSites::drift(Vec2 at) {
    const auto lattice = [](int64_t i, int64_t j) {
        const int64_t rest = (i * 73856093 ^ j * 19349663 ^ int64_t(1540483477)) % 1000003;
        return double(rest < 0 ? rest + 1000003 : rest) / 1000003.0;
    };
    const auto mixed = [](double a, double b, double by) { return a + (b - a) * by; };
    const double qx = at.x / 40.0, qz = at.z / 40.0;
    const int64_t i = int64_t(std::floor(qx)), j = int64_t(std::floor(qz));
    const auto eased = [](double f) { return f * f * (3 - 2 * f); };
    const double fx = eased(qx - double(i)), fz = eased(qz - double(j));
    return mixed(mixed(lattice(i, j), lattice(i + 1, j), fx), mixed(lattice(i, j + 1), lattice(i + 1, j + 1), fx), fz);
}

DecorSites::DecorSites(const MapData &given, bool flowers, bool wood) : map(given), with_flowers(flowers), with_wood(wood) {
    if (map.width <= 0 || map.terrain.size() != size_t(map.width) * size_t(map.width)) return;
    find_clear();
    find_reed_water();
    find_edges();
    for (int32_t i = 0; i < map.cell_count(); ++i)
        if (!clear[size_t(i)]) dress({i, {i % map.width, i / map.width}, map.position(i)});
}

void DecorSites::find_clear() {
    clear.assign(map.terrain.size(), 0);
    const auto spare = [&](Vec2 spot, double radius) {
        const int32_t reach = int32_t(std::ceil(radius / 2)), x = int32_t(spot.x / 2), z = int32_t(spot.z / 2);
        for (int32_t j = std::max(0, z - reach); j <= std::min(map.width - 1, z + reach); ++j)
            for (int32_t i = std::max(0, x - reach); i <= std::min(map.width - 1, x + reach); ++i)
                if (double(map.position(map.cell({i, j})).distance_to(spot)) <= radius) clear[size_t(map.cell({i, j}))] = 1;
    };
    for (const Vec2 start : map.starts) spare(start, START_CLEAR_M);
    for (const Vec2 site : map.resource_position) spare(site, SITE_CLEAR_M);
    for (size_t k = 0; k < map.crossings.size(); ++k)
        spare(map.crossings[k], FORD_CLEAR_M + (k < map.crossing_width.size() ? double(map.crossing_width[k]) : 0.0));
}

// Ponds, streams and narrow rivers; not lakes and seas, whose inside outweighs their shore.
void DecorSites::find_reed_water() {
    reed_water.assign(map.terrain.size(), 0);
    std::vector<uint8_t> seen(map.terrain.size());
    std::vector<int32_t> body;
    for (int32_t first = 0; first < map.cell_count(); ++first) {
        if (seen[size_t(first)] || !is_water(map, first)) continue;
        body.assign(1, first);
        seen[size_t(first)] = 1;
        int64_t shore = 0;
        for (size_t at = 0; at < body.size(); ++at) {
            bool touches_land = false;
            map.all_neighbours(body[at], [&](int32_t other) {
                if (!is_water(map, other)) touches_land = true;
                else if (!seen[size_t(other)]) seen[size_t(other)] = 1, body.push_back(other);
                return true;
            });
            shore += touches_land;
        }
        if (int64_t(body.size()) < REED_WATER_RATIO * std::max<int64_t>(shore, 1))
            for (const int32_t cell : body) reed_water[size_t(cell)] = 1;
    }
}

void DecorSites::find_edges() {
    constexpr double FARTHEST = 12;
    const auto distances = [&](auto &&belongs) {
        std::vector<uint8_t> others(map.terrain.size());
        for (size_t i = 0; i < others.size(); ++i) others[i] = !belongs(map.terrain[i]);
        return ShoreField::signed_distance(others, map.width, FARTHEST);
    };
    from_wood = distances([](uint8_t kind) { return kind == MapData::FOREST; });
    from_water = distances([](uint8_t kind) { return is_water(kind); });
}

bool DecorSites::near_kind(GridPoint at, uint32_t kinds, int32_t reach) const {
    for (int32_t z = std::max(0, at.z - reach); z <= std::min(map.width - 1, at.z + reach); ++z)
        for (int32_t x = std::max(0, at.x - reach); x <= std::min(map.width - 1, at.x + reach); ++x)
            if (!(GridPoint{x, z} == at) && bit(map.terrain[size_t(map.cell({x, z}))]) & kinds) return true;
    return false;
}

bool DecorSites::near_reed_water(const Cell &c) const {
    return !map.all_neighbours(c.index, [&](int32_t other) { return !reed_water[size_t(other)]; });
}

// Where the ground beside a rock lies lowest, as a step; none when it is level.
GridPoint DecorSites::lower_side(const Cell &c) const {
    GridPoint lowest{0, 0};
    double height = double(map.height[size_t(c.index)]) - 0.8;
    map.all_neighbours(c.index, [&](int32_t other) {
        const uint8_t kind = map.terrain[size_t(other)];
        if (kind != MapData::ROCK && !is_water(map, other) && double(map.height[size_t(other)]) < height) {
            height = map.height[size_t(other)];
            lowest = {other % map.width - c.at.x, other / map.width - c.at.z};
        }
        return true;
    });
    return lowest;
}

void DecorSites::dress(const Cell &c) {
    constexpr uint32_t LAND = bit(MapData::GRASS) | bit(MapData::DIRT) | bit(MapData::SAND);
    const uint8_t kind = map.terrain[size_t(c.index)];
    const double h = c.h(1);
    if (kind == MapData::FOREST || kind == MapData::DEEP) return;
    if (kind == MapData::ROCK) {
        if (const GridPoint side = lower_side(c); h < ROCK_FACE_CHANCE && !(side == GridPoint{0, 0})) add_rock_face(c, side);
        return;
    }
    if (kind == MapData::SHALLOW) {
        if (h < REED_CHANCE / 2 && reed_water[size_t(c.index)] && near_kind(c.at, LAND, 1)) add_reeds(c, true);
        return;
    }
    if (h < REED_CHANCE && near_reed_water(c)) return add_reeds(c, false);
    if (kind == MapData::SAND) return;
    if (h < SCREE_CHANCE && near_kind(c.at, bit(MapData::ROCK), 2)) return add_scree(c);
    if (h < LOG_CHANCE + STUMP_CHANCE && near_kind(c.at, bit(MapData::FOREST), 1)) return h < LOG_CHANCE ? add_log(c) : add_stump(c);
    if (c.h(7) < BOULDER_CHANCE) add_boulders(c);
    else grow(c, kind == MapData::DIRT);
}

void DecorSites::add(Kind kind, Vec2 foot, const Transform &basis, double sink, double reach, std::array<float, 4> custom) {
    const float end = float(map.size_m) - 0.5f;
    if ((kind == WOOD && !with_wood) || sites[kind].size() >= KIND_LIMIT || foot.x < 0.5f || foot.z < 0.5f || foot.x > end || foot.z > end) return;
    // At a wall the ground's own skin climbs before the drawn rock does: nothing may hang there.
    const double ground = std::min(Height::height_at(map, foot), double(map.height[size_t(map.cell_at(foot))]) + 0.3);
    Transform transform = basis;
    transform.origin = on_ground(foot, ground - sink);
    sites[kind].push_back({foot, reach, transform, custom});
}

// It leans against the foot of a cliff: the ground's own skin already climbs there.
void DecorSites::add_rock_face(const Cell &c, GridPoint side) {
    const double r = c.h(3), size = 1.3 + 1.1 * r;
    const Vec2 down{float(side.x), float(side.z)}, across{down.z, -down.x};
    const Vec2 foot = c.centre + down * (0.6 + 0.3 * r) + across * ((c.h(4) - 0.5) * 1.2);
    const double climbed = Height::height_at(map, foot) - double(map.height[size_t(map.cell({c.at.x + side.x, c.at.z + side.z}))]);
    const Transform turn = Transform::turned_y(std::atan2(down.x, down.z) + (c.h(5) - 0.5) * 0.6) * Transform::turned_x(-(0.25 + 0.2 * r));
    add(SLAB, foot, turn * scaled(1.2 * size, size * (0.8 + 0.5 * c.h(6)), 0.8 * size), 0.35 * size + std::max(climbed, 0.0), 0.6 * size,
        {float(r), 0.25f, 0, 0});
}

static Vec2 beside(double across, double x, double z) { return {float(across * (x - 0.5)), float(across * (z - 0.5))}; }

void DecorSites::add_scree(const Cell &c) {
    const int count = 1 + int(2.99 * c.h(3));
    for (int i = 0; i < count; ++i) {
        const double r = c.h(10 + i), size = 0.3 + 0.5 * r;
        add(i % 2 == 0 ? ROCK : SLAB, c.centre + beside(1.7, c.h(20 + i), c.h(30 + i)),
            Transform::turned_y(r * TURN) * scaled(size, size * (0.6 + 0.4 * c.h(40 + i)), size * (0.8 + 0.4 * r)), 0.25 * size, size,
            {float(r), 0.1f, 0, 0});
    }
}

void DecorSites::add_boulders(const Cell &c) {
    const int count = 2 + int(2.99 * c.h(3));
    for (int i = 0; i < count; ++i) {
        const double r = c.h(10 + i), size = i == 0 ? 0.85 + 0.45 * r : 0.4 + 0.35 * r;
        add(ROCK, c.centre + beside(3.2, c.h(20 + i), c.h(30 + i)),
            Transform::turned_y(r * TURN) * scaled(size, std::min(size * (0.5 + 0.25 * c.h(40 + i)), 0.6), size * (0.85 + 0.3 * r)), 0.3 * size, size,
            {float(r), 0.5f, 0, 0});
    }
}

// A stump on its side, stretched.
void DecorSites::add_log(const Cell &c) {
    const double length = 1.8 + 1.4 * c.h(6), thick = 0.75 + 0.35 * c.h(7);
    add(WOOD, c.centre + beside(1.2, c.h(4), c.h(5)),
        Transform::turned_y(c.h(3) * TURN) * Transform::turned_x(TURN / 4) * scaled(0.55 * thick, length / 0.64, 0.55 * thick), -0.16 * thick,
        0.5 * length, {1, 1, 1, 1});
}

void DecorSites::add_stump(const Cell &c) {
    const double size = 0.8 + 0.4 * c.h(3);
    add(WOOD, c.centre + beside(1.2, c.h(4), c.h(5)), Transform::turned_y(c.h(3) * TURN) * scaled(size, size, size), 0.02, 0.5, {1, 1, 1, 1});
}

static double water_over(const MapData &map, Vec2 at) {
    const int32_t cell = map.cell_at(at);
    const double ground = Height::height_at(map, at);
    return std::max(0.0, (is_water(map, cell) ? Water::level(map, cell) : Water::shore_level(map, cell).value_or(ground)) - ground);
}

void DecorSites::add_reeds(const Cell &c, bool in_water) {
    const int count = 1 + int(1.99 * c.h(3));
    for (int i = 0; i < count; ++i) {
        const double r = c.h(10 + i), height = (1.5 + 0.8 * r) * (in_water ? 1.0 : 0.85);
        const Vec2 foot = c.centre + beside(1.6, c.h(20 + i), c.h(30 + i));
        // The share under water isn't drawn: through the clear edge of the water it would look like a row of stubs.
        add(CARD, foot, Transform::turned_y(r * TURN) * scaled(0.7 * height, height, 0.55 * height), 0, 0.5,
            {float(REEDS + int(3.99 * c.h(40 + i))), float(r), float(water_over(map, foot) / height), 0});
    }
}

// Thickets where a wood ends, lush growth by the water, tall grass and flowers in drifts between them, and little on bare
// earth. What grows is low: soldiers stand above it.
void DecorSites::grow(const Cell &c, bool is_bare) {
    if (from_water[size_t(c.index)] < 1.5f) return;  // its picture may reach here
    const auto slope = [](double from, double to, double x) { return std::clamp((x - from) / (to - from), 0.0, 1.0); };
    const double wood = std::exp(-(double(from_wood[size_t(c.index)]) - 1) / 2.2), water = slope(7, 2, from_water[size_t(c.index)]);
    const double here = drift(c.centre), bloom = drift(c.centre * 1.7f + Vec2{900, 300});
    double left = c.h(8) / ((is_bare ? 0.25 : 1) * std::min(1.0, FULL_CELLS / map.cell_count()));
    const auto falls_on = [&](double chance) { return (left -= chance) < 0; };
    double open = 1;  // where towns will stand there is room
    for (const Vec2 start : map.starts) open = std::min(open, slope(0.5 * TOWN_M, TOWN_M, start.distance_to(c.centre)));
    const double thicket =
        0.30 * slope(0.70, 0.84, drift(c.centre * 2.3f + Vec2{1700, 700})) * (0.2 + 0.8 * slope(12, 4, from_wood[size_t(c.index)]));
    if (falls_on(open * (0.004 + thicket + 0.12 * water * here) + (0.4 + 0.6 * open) * 0.45 * wood * (0.25 + here)))
        return add_plant(c, c.h(9) < 0.25 ? BLOSSOM : SHRUB, 2.0, 1.9);
    if (with_flowers && falls_on(0.26 * wood)) return add_plant(c, FERN, 1.5, 1.3);
    if (is_bare) {
        if (falls_on(0.30)) add_plant(c, STRAW, 1.3, 1.15);
        return;
    }
    if (with_flowers && falls_on(0.75 * slope(0.60, 0.72, bloom))) {  // a drift has one colour, and few strangers
        const double colour = c.h(9) < 0.12 ? c.h(11) : drift(c.centre * 0.4f + Vec2{300, 900});
        return add_plant(c, colour < 0.50 ? DAISIES : colour < 0.66 ? HEATHER : POPPIES, 1.6, 1.4);
    }
    const double tall = with_flowers ? 1 : 0.4;  // the rest lies under snow
    if (falls_on(tall * (0.05 + 0.60 * slope(0.52, 0.72, here) + 0.30 * wood + 0.35 * water)))
        add_plant(c, bloom < 0.4 || !with_flowers ? STRAW : GRASS, 1.7, 1.5);
}

void DecorSites::add_plant(const Cell &c, Picture picture, double wide, double high) {
    const double r = c.h(10), size = 0.6 + 0.65 * r, mirrored = c.h(12) < 0.5 ? -1 : 1;
    const bool woody = picture == SHRUB || picture == BLOSSOM, dark_foot = woody || picture == FERN;
    const Transform basis = Transform::turned_y((c.h(13) - 0.5) * 0.5) * scaled(mirrored * wide * size, high * size, wide * size);
    add(woody ? BUSH : CARD, c.centre + beside(1.6, c.h(20), c.h(30)), basis, 0.04, 0.5 * wide,
        {float(picture), float(r), 0, dark_foot ? 0.0f : 1.0f});
}
