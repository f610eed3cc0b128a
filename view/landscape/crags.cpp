/*
 * Builds rock as a mesh of separate blocks. The constructor marks rocky cells, turns them into a
 * smoothed depth and gives each square of a grid at most one block, the largest kind first. add()
 * then goes over an area: room() cuts out the ground that falls to a block, within_rock() trims it
 * to the rock's outline, without_needles() tidies the corners, and rings of points make the sides.
 * cliffs() makes walls behind the blocks. Chance depends on indices alone and the methods after
 * the constructor change no member, so areas can be built in any order.
 */
#include "view/landscape/crags.h"

#include <algorithm>
#include <cmath>

#include "engine/core/noise.h"
#include "mapgen/geometry.h"
#include "view/height_field.h"
#include "view/landscape/shore_field.h"

// What is left to chance, so that it comes out alike each time.
enum Chance : uint32_t { EAST, SOUTH, SLOPE_EAST, SLOPE_SOUTH, LIFT, CHIPPED, SHADE, DOME, LEFT_OUT, SIZE = 12, CRACK = 16, LEDGE = 32, CORNER = 64 };

// A hash of place and purpose. The upper 24 of 64 bits become the fraction, so 1 itself is not
// reached. Purposes with several numbers count up from their first: LEFT_OUT and SIZE by pass,
// CRACK and LEDGE by crack, CORNER in steps of 16 for each corner.
static double chance(int32_t i, int32_t j, uint32_t of) {  // 0 to 1
    uint64_t h = uint64_t(uint32_t(i)) * 0x9E3779B97F4A7C15u ^ uint64_t(uint32_t(j)) * 0xC2B2AE3D27D4EB4Fu ^ uint64_t(of + 1) * 0x165667B19E3779F9u;
    h = (h ^ (h >> 31)) * 0xD6E8FEB86659FD93u, h ^= h >> 29;
    return double(h >> 40) / double(1 << 24);
}
static double either(int32_t i, int32_t j, uint32_t of) { return 2 * chance(i, j, of) - 1; }

// Layers of rock break into blocks that are longer along their edge than across: it runs from east to west, a little askew.
static Vec2 along_layers(double east, double south) {
    constexpr double SLANT = 0.22, ACROSS = 1.7;  // how much more a metre across counts
    // This is a symmetric matrix times the way, and its product with the way is east² / 1.7 + 1.7
    // * turned². One metre due south therefore measures 1.30, one due east 0.82. room() relies on
    // the symmetry for its dividing lines.
    const double turned = south - SLANT * east;
    return {float(east / ACROSS - SLANT * ACROSS * turned), float(ACROSS * turned)};
}
static double apart(double east, double south) {
    const Vec2 way = along_layers(east, south);
    return std::sqrt(east * double(way.x) + south * double(way.z));
}

// Rock, and meadows that end in a wall which nobody can climb.
static bool is_rocky(const MapData &map, int32_t cell) {
    const uint8_t kind = map.terrain[size_t(cell)];
    if (kind == MapData::ROCK || is_water(kind)) return kind == MapData::ROCK;
    return !map.all_neighbours(cell, [&](int32_t other) {
        return map.height[size_t(other)] >= map.height[size_t(cell)] || map.step_walk_ok(cell, other) || is_water(map, other);
    });
}

// Cell i has its centre at from + 2i + 1 metres, so with a margin of 10 cells the map begins at
// -20. Blocks, depth and areas are told in these metres.
Crags::Crags(const MapData &map, int32_t margin) : map(map), from(-2.0 * margin), rise(map.terrain.size()) {
    std::vector<uint8_t> rocky(map.terrain.size());
    for (int32_t i = 0; i < map.cell_count(); ++i) {
        rocky[size_t(i)] = is_rocky(map, i);
        // Minus one marks cells that are no rock, which place() skips. Zero marks meadows above a
        // wall, whose blocks level() doesn't raise above the ground; one lets the rock rise.
        rise[size_t(i)] = !rocky[size_t(i)] ? -1.0f : map.terrain[size_t(i)] == MapData::ROCK ? 1.0f : 0.0f;
    }
    depth = ShoreField::smoothed(ShoreField::signed_distance(rocky, map.width, 12), map.width);
    first = int32_t(std::floor(from / APART_M)) - 1;
    across = int32_t(std::ceil((from + 2 * map.width) / APART_M)) + 1 - first;
    blocks.resize(size_t(across) * size_t(across));
    const auto at_each_place = [&](auto &&stand) {
        for (int32_t row = first; row < first + across; ++row)
            for (int32_t column = first; column < first + across; ++column)
                stand(column, row, (column + 0.5 + 0.32 * either(column, row, EAST)) * APART_M,
                      (row + 0.5 + 0.32 * either(column, row, SOUTH)) * APART_M);
    };
    const auto index = [&](int32_t column, int32_t row) { return size_t(row - first) * size_t(across) + size_t(column - first); };
    // A few great ones take their places first and make the picture from afar. Rubble fills the clefts between them.
    struct Kind { double least, most, share, within, low, high; };  // metres wide, how many places try, cells inside of the rock, metres up
    constexpr Kind KINDS[] = {{4.0, 6.5, 0.5, 1.4, 0.3, 1.4}, {2.4, 3.4, 0.3, 0.8, -0.4, 0.4}, {1.3, 1.8, 1.0, 0.2, -1.9, -0.3}};
    for (const Kind &kind : KINDS)
        at_each_place([&](int32_t column, int32_t row, double x, double z) {
            const uint32_t pass = uint32_t(&kind - KINDS);
            if (inside(x, z) < kind.within || chance(column, row, LEFT_OUT + pass) > kind.share) return;
            const double size = kind.least + (kind.most - kind.least) * chance(column, row, SIZE + pass);
            const double up = kind.low + (kind.high - kind.low) * chance(column, row, CHIPPED);
            // has_room() looks at the place's own square too, where a standing block is no
            // distance away, so a smaller kind never overwrites a larger one.
            if (has_room(column, row, x, z, size)) blocks[index(column, row)] = made(column, row, x, z, size, up);
        });
    // Where rock juts out, it may have none: one from outside moves there.
    at_each_place([&](int32_t column, int32_t row, double x, double z) {
        const double own = inside(x, z);
        // The kinds above need a depth of at least 0.2, so a place that gets past this line holds
        // no block yet and can be written without looking.
        if (own >= 0.2 || own < -1) return;
        // A step along the slope to where the depth would be 0.4 if it went on evenly: from -0.1,
        // with half a cell gained per metre, that is 0.5 * 0.5 / 0.25, or one metre. The 0.05
        // keeps flat spots from dividing by almost nothing. The test after it turns away steps
        // that are too long or miss the rock.
        const Vec3 in = inward(x, z) * ((0.4 - own) / std::max(0.05, inward(x, z).dot(inward(x, z))));
        x += in.x, z += in.z;
        if (in.length() > APART_M || inside(x, z) < 0.25) return;
        if (const Block *other = nearest(x, z); !other || apart(other->x - x, other->z - z) > other->size + 0.4 * APART_M)
            blocks[index(column, row)] = made(column, row, x, z, APART_M / 2, 0);
    });
    for (const Block &b : blocks) standing += b.stands;
}

bool Crags::has_room(int32_t column, int32_t row, double x, double z, double size) const {
    for (int32_t j = row - FARTHEST; j <= row + FARTHEST; ++j)
        for (int32_t i = column - FARTHEST; i <= column + FARTHEST; ++i)
            if (const Block &b = block(i, j); b.stands && apart(b.x - x, b.z - z) < 0.85 * (b.size + size)) return false;
    return true;
}

// Blocks belong to outcrops, whose tops lie in one plane: between outcrops the rock steps.
Crags::Block Crags::made(int32_t column, int32_t row, double x, double z, double size, double up) const {
    constexpr double OUTCROP_M = 16, LARGEST_STEP_M = 3.4;
    Block b;
    b.x = x, b.z = z, b.size = size, b.stands = true;
    const double own = inside(x, z);

    const int32_t u = int32_t(std::floor(b.x / OUTCROP_M)), v = int32_t(std::floor(b.z / OUTCROP_M));
    // The nearest of nine outcrops, each shifted by up to 0.4 of its square. Its indices decide
    // lift and slope, so blocks with the same middle share one plane.
    struct { double away = 1e9, x = 0, z = 0; int32_t i = 0, j = 0; } middle;
    for (int32_t j = v - 1; j <= v + 1; ++j)
        for (int32_t i = u - 1; i <= u + 1; ++i) {
            const double x = (i + 0.5 + 0.4 * either(i, j, EAST)) * OUTCROP_M, z = (j + 0.5 + 0.4 * either(i, j, SOUTH)) * OUTCROP_M;
            if (const double away = std::hypot(x - b.x, z - b.z); away < middle.away) middle = {away, x, z, i, j};
        }
    b.east = 0.17 * either(middle.i, middle.j, SLOPE_EAST), b.south = 0.17 * either(middle.i, middle.j, SLOPE_SOUTH);

    const Place here = place(b.x, b.z);
    const double own_level = level(b.x, b.z, own), deep = inside(middle.x, middle.z), chip = chance(column, row, CHIPPED);
    b.top = deep > 0.3 ? 0.4 * own_level + 0.6 * level(middle.x, middle.z, deep) : own_level;
    b.top += 1.9 * here.rise * either(middle.i, middle.j, LIFT) + b.east * (b.x - middle.x) + b.south * (b.z - middle.z);
    b.top += up;
    // The order matters. First the step from the block's own level is bounded, upward to 0.9
    // metres at a depth of one cell and to 3.4 far inside. Then comes the floor, since 3.4 metres
    // down could sink the block into the ground: where all cells around are rock it stays at least
    // one metre above them.
    b.top = std::clamp(b.top, own_level - LARGEST_STEP_M, own_level + std::min(0.3 + 0.6 * own, LARGEST_STEP_M));
    b.top = std::max(b.top, here.rock + here.rise * (1.0 + 0.5 * chip));
    b.east += 0.03 * either(column, row, SLOPE_EAST), b.south += 0.03 * either(column, row, SLOPE_SOUTH);
    return b;
}

// Massifs rise toward their middle.
double Crags::level(double x, double z, double inside) const {
    static const NoiseField RIDGES{.seed = 5, .frequency = 1 / 34.0, .octaves = 3, .ridged = true};
    const Place p = place(x, z);
    return p.rock + p.rise * (0.9 + inside * (0.45 + 0.8 * RIDGES.at(x, z)));
}

const Crags::Block &Crags::block(int32_t column, int32_t row) const {
    static const Block NONE;
    const int32_t i = column - first, j = row - first;
    return i < 0 || j < 0 || i >= across || j >= across ? NONE : blocks[size_t(j) * size_t(across) + size_t(i)];
}

const Crags::Block *Crags::nearest(double x, double z) const {
    const int32_t column = int32_t(std::floor(x / APART_M)), row = int32_t(std::floor(z / APART_M));
    const Block *found = nullptr;
    double closest = 1e9;
    for (int32_t j = row - FARTHEST; j <= row + FARTHEST; ++j)
        for (int32_t i = column - FARTHEST; i <= column + FARTHEST; ++i)
            if (const Block &b = block(i, j); b.stands)
                if (const double away = apart(b.x - x, b.z - z) - b.size; away < closest) closest = away, found = &b;
    return found;
}

// The four cells around a place, with their shares of it.
template <class F> static void blend(const MapData &map, double from, double x, double z, F &&add) {
    // Stopping at width - 1.001 keeps the next cell and the next row within the map, and past the
    // outermost centres their values go on. With from at 0, x = 4 gives cx = 1.5: half of cell 1
    // and half of cell 2.
    const double cx = std::clamp((x - from - 1) / 2, 0.0, map.width - 1.001), cz = std::clamp((z - from - 1) / 2, 0.0, map.width - 1.001);
    const int32_t i = int32_t(cx), j = int32_t(cz);
    const double u = cx - i, v = cz - j;
    const size_t a = size_t(map.cell({i, j})), d = a + size_t(map.width);
    add(a, (1 - u) * (1 - v)), add(a + 1, u * (1 - v)), add(d, (1 - u) * v), add(d + 1, u * v);
}

double Crags::inside(double x, double z) const {
    double cells = 0;
    blend(map, from, x, z, [&](size_t cell, double share) { cells += share * double(depth[cell]); });
    return cells;
}

Vec3 Crags::inward(double x, double z) const {
    // Differences over one metre, counted in cells: the vector points to deeper rock and is about
    // 0.5 long beside a straight edge, since a cell is two metres wide.
    return {inside(x + 0.5, z) - inside(x - 0.5, z), 0, inside(x, z + 0.5) - inside(x, z - 0.5)};
}

Crags::Place Crags::place(double x, double z) const {
    Place p{0, 0, 0};
    double rocky = 0;
    blend(map, from, x, z, [&](size_t cell, double share) {
        const double height = share * double(map.height[cell]);
        p.ground += height;
        // Only rocky cells count here, so at the top of a wall the low ground in front doesn't
        // drag the rock down. Equal shares of rock at 10 and meadow at 2 give ground 6, but rock
        // 10 and rise 1.
        if (rise[cell] >= 0) rocky += share, p.rock += height, p.rise += share * double(rise[cell]);
    });
    if (rocky > 0) p.rock /= rocky, p.rise /= rocky;
    else p.rock = p.ground;
    return p;
}

void Crags::add(Surface &to, const Area &area) const {
    const auto place = [](double metres) { return int32_t(std::floor(metres / APART_M)); };
    // One square more on each side, because a block that was moved into the rock may stand in the
    // square next to its own. The half-open bounds give a block to only one of two adjoining
    // areas.
    for (int32_t row = place(area.north) - 1; row <= place(area.south) + 1; ++row)
        for (int32_t column = place(area.west) - 1; column <= place(area.east) + 1; ++column)
            if (const Block &b = block(column, row); b.stands && b.x >= area.west && b.x < area.east && b.z >= area.north && b.z < area.south)
                add(to, column, row);
}

// All places that are nearer to the block than to another one, counted from where each ends.
Crags::Outline Crags::room(int32_t column, int32_t row) const {
    const Block &own = block(column, row);
    const double reach = 1.4 * own.size + 6;
    Outline room = {{own.x - reach, own.z + reach}, {own.x + reach, own.z + reach}, {own.x + reach, own.z - reach}, {own.x - reach, own.z - reach}};
    Outline cut;
    for (int32_t j = row - FARTHEST; j <= row + FARTHEST; ++j)
        for (int32_t i = column - FARTHEST; i <= column + FARTHEST; ++i) {
            const Block &other = block(i, j);
            if (!other.stands || &other == &own) continue;
            const Vec2 way = along_layers(other.x - own.x, other.z - own.z);
            const double east = double(way.x), south = double(way.z), larger = own.size * own.size - other.size * other.size;
            // On this line the squared distance, as apart() measures it, less the squared size is
            // equal for both blocks, so the larger one gets more. Sizes 5 and 3 at a distance of
            // 10 part at 5.8 from the larger: 33.64 - 25 equals 17.64 - 9.
            const double middle = (east * (own.x + other.x) + south * (own.z + other.z) + larger) / 2;
            cut.clear();
            for (size_t k = 0; k < room.size(); ++k) {
                const Corner &a = room[k], &b = room[(k + 1) % room.size()];
                const double past = a.x * east + a.z * south - middle, next = b.x * east + b.z * south - middle;
                if (past <= 0) cut.push_back(a);
                if ((past <= 0) == (next <= 0)) continue;
                const double t = past / (past - next);
                // A corner's beside names the block across the edge that begins there. On the way
                // out the new corner begins the edge along the other block; on the way back it
                // goes on with the edge of a.
                cut.push_back({a.x + (b.x - a.x) * t, a.z + (b.z - a.z) * t, past <= 0 ? &other : a.beside});
            }
            std::swap(room, cut);
        }
    return room;
}

// Where it reaches out of the rock it ends at the rock's outline, with more corners that follow that.
Crags::Outline Crags::within_rock(const Outline &room, const Corner &middle) const {
    constexpr double FINE_M = 1.6, NEAR_CELLS = 1.2;
    const auto last_in = [&](const Corner &in, const Corner &out, const Block *beside = nullptr) {
        double inner = 0, outer = 1;
        for (int halved = 0; halved < 6; ++halved) {
            const double t = (inner + outer) / 2;
            (inside(in.x + t * (out.x - in.x), in.z + t * (out.z - in.z)) > 0 ? inner : outer) = t;
        }
        return Corner{in.x + inner * (out.x - in.x), in.z + inner * (out.z - in.z), beside};
    };
    Outline result;
    for (size_t k = 0; k < room.size(); ++k) {
        const Corner &a = room[k], &b = room[(k + 1) % room.size()];
        const double east = b.x - a.x, south = b.z - a.z;
        // Depth changes by about half a cell a metre, so this is roughly the least it can be along
        // the edge. Ends 3 cells deep and 4 metres apart give 2, and the edge stays whole; ends 1
        // cell deep give 0, and it is looked at in two parts.
        const double length = std::hypot(east, south), nearest = (inside(a.x, a.z) + inside(b.x, b.z) - length / 2) / 2;
        const int parts = nearest < NEAR_CELLS ? std::max(1, int(length / FINE_M)) : 1;
        Corner from = a;
        bool was_in = inside(a.x, a.z) >= 0;
        for (int i = 1; i <= parts; ++i) {
            const Corner to{a.x + east * i / parts, a.z + south * i / parts, a.beside};
            const bool is_in = inside(to.x, to.z) >= 0;
            // Corners that lie outside are drawn in toward the block's middle and get no beside,
            // which marks an open rock face. Where the edge comes back in, its own neighbour is
            // taken up again.
            if (!was_in) result.push_back(last_in(middle, from));
            else if (i == 1) result.push_back(a);
            if (was_in && !is_in) result.push_back(last_in(from, to));
            if (!was_in && is_in) result.push_back(last_in(to, from, a.beside));
            from = to, was_in = is_in;
        }
    }
    return result;
}

// Two corners close together would be a needle: they become one, a little farther out, so that no gap opens.
Crags::Outline Crags::without_needles(const Outline &all, const Corner &middle) {
    constexpr double SAME_M = 0.1, NARROWEST_M = 0.75;
    const auto apart = [](const Corner &a, const Corner &b) { return std::hypot(a.x - b.x, a.z - b.z); };
    Outline result;
    for (size_t k = 0; k < all.size(); ++k) {
        const Corner &c = all[k], &last = all[(k + all.size() - 1) % all.size()];
        const double step = result.empty() ? NARROWEST_M : apart(c, result.back());
        // The edge that vanishes is the one between the two, so the corner that is kept takes over
        // what lies beside the next edge.
        if (step < SAME_M) result.back().beside = c.beside;
        else if (step >= NARROWEST_M || !last.beside != !c.beside) result.push_back(c);
        else if (c.beside && k > 1 && all[k - 2].beside) {
            // All three edges here run along other blocks. Corners 0.6 metres apart become their
            // midpoint, moved out by 0.3. Between two open edges a corner this close is dropped
            // instead.
            const Corner both{(c.x + last.x) / 2, (c.z + last.z) / 2};
            const double out = 1 + step / 2 / apart(both, middle);
            result.back() = {middle.x + out * (both.x - middle.x), middle.z + out * (both.z - middle.z), c.beside};
        } else if (c.beside) result.push_back(c);
    }
    while (result.size() > 3 && apart(result.back(), result.front()) < SAME_M) result.pop_back();
    return result;
}

// Rings of corners, from the bevelled rim down to where nobody sees them. Tall blocks are cracked across, and stand on wider ones.
void Crags::add(Surface &to, int32_t column, int32_t row) const {
    constexpr double HIDDEN_M = 1.5, LAYER_M = 2.7, WIDEST_M = 0.36;  // people walk beside it
    const Block &own = block(column, row);
    const Outline outline = without_needles(within_rock(room(column, row), {own.x, own.z}), {own.x, own.z});
    const size_t n = outline.size();
    if (n < 3) return;

    struct Edge { double x, z, east, south, rim, bevel, shoulder, groove; };  // outward
    std::vector<Edge> edges;
    double low = own.top, high = own.top;  // so far down it is seen
    for (size_t i = 0; i < n; ++i) {
        const Corner &c = outline[i], &last = outline[(i + n - 1) % n], &next = outline[(i + 1) % n];
        const double away = std::max(0.1, std::hypot(c.x - own.x, c.z - own.z)), east = (c.x - own.x) / away, south = (c.z - own.z) / away;
        double rim = own.top_at(c.x, c.z), highest = -1e9;
        bool is_level = true;
        for (const Block *beside : {c.beside, last.beside}) {
            const double other = beside ? beside->top_at(c.x, c.z) : -1e9;
            highest = std::max(highest, other), is_level &= std::abs(other - rim) < 0.45;
            // The lowest need of all corners becomes the foot of every side: half a metre below
            // open ground, or HIDDEN_M below a neighbour's top.
            const double before = std::min(place(c.x, c.z).ground, place(c.x + 1.2 * east, c.z + 1.2 * south).ground) - 0.5;
            low = std::min(low, beside ? other - HIDDEN_M : before);
        }
        // Sharp corners have broken off: as high as the others they would be needles.
        const double ax = last.x - c.x, az = last.z - c.z, bx = next.x - c.x, bz = next.z - c.z;
        // The cosine of the corner's angle decides: up to 0.3, about 73 degrees, nothing breaks
        // off, and from 0.75, about 41 degrees, the full amount does. At 60 degrees the share is
        // 0.44, so a rim that could lose the whole 1.5 metres loses 0.67.
        const double sharp = std::clamp(((ax * bx + az * bz) / (std::hypot(ax, az) * std::hypot(bx, bz)) - 0.3) / 0.45, 0.0, 1.0);
        rim -= sharp * std::clamp(rim - std::max(highest, place(c.x, c.z).ground + 1), 0.0, 1.5);
        const uint32_t corner = CORNER + uint32_t(i) * 16;
        const double joint = is_level ? 0.12 : 1.0;  // between blocks of one height is only a crack
        // Bevel and groove together take at most 0.6 of the way to the middle, so the rim of a
        // tiny block can't cross it.
        const double bevel = std::min(0.45 * away, 0.25 + 0.3 * chance(column, row, corner)), drop = 0.15 + 0.6 * chance(column, row, corner + 1);
        // Where two meet at the outline both stand back: that tells one from the other.
        const double groove = !c.beside == !last.beside ? 0.0 : std::min(0.15 * away, 0.1 + 0.3 * chance(column, row, corner + 2));
        edges.push_back({c.x, c.z, east, south, rim, joint * bevel + groove, rim - joint * drop, groove});
        high = std::max(high, rim);
    }
    const double height = high - low;

    struct Ring { double down, out, cleft; };  // down as a share of the height
    std::vector<Ring> rings = {{0, -0.05, 0.5}};
    const int cracks = std::clamp(int(height / LAYER_M), 0, 5);
    for (int k = 0; k < cracks; ++k) {
        // Cracks keep their order and stay above the foot: with two of them the first lies at 0.29
        // to 0.48 of the height, the second at 0.67 to 0.87.
        const double at = (k + 0.75 + 0.5 * chance(column, row, CRACK + uint32_t(k))) / (cracks + 0.6), thin = 0.16 / height;
        rings.push_back({at - thin, rings.back().out + 0.04, 0.8});
        rings.push_back({at + thin, std::min(rings.back().out + 0.08 + 0.22 * chance(column, row, LEDGE + uint32_t(k)), WIDEST_M), 0.5});
    }
    rings.push_back({1, rings.back().out + 0.12, 0.95});

    // Point 0 is the middle of the top, then come n points of the rim and n for each ring, so
    // corner i of ring r is point 1 + (r + 1) * n + i. The triangles below count on this layout.
    std::vector<Vec3> points = {{own.x, own.top + 0.1 + 0.5 * chance(column, row, DOME), own.z}};
    for (const Edge &e : edges) points.push_back({e.x - e.east * e.bevel, e.rim - 0.05, e.z - e.south * e.bevel});
    std::vector<double> clefts(points.size(), 0.5);
    for (uint32_t r = 0; r < rings.size(); ++r)
        for (uint32_t i = 0; i < n; ++i) {
            const Edge &e = edges[i];
            // (r + 1) / 2 is the same for both rings of a crack, as for 1 and 2 or 3 and 4, so its
            // two lips shift together.
            const double out = rings[r].out - e.groove + (r > 0 ? 0.13 * either(column, row, CORNER + i * 16 + 3 + (r + 1) / 2) : 0.0);
            points.push_back({e.x + e.east * out, e.shoulder - rings[r].down * (e.shoulder - low), e.z + e.south * out});
            clefts.push_back(rings[r].cleft);
        }

    // Taken before the points go in, since the indices have to start after the vertices that are
    // already there.
    const uint32_t begin = uint32_t(to.vertices()), side = uint32_t(n);
    std::vector<Vec3> normals(points.size());
    const auto triangle = [&](uint32_t a, uint32_t b, uint32_t c) {
        // The product keeps its length, so large triangles weigh more in the normal of a point
        // they share.
        const Vec3 normal = (points[b] - points[a]).cross(points[c] - points[a]);
        normals[a] += normal, normals[b] += normal, normals[c] += normal;
        to.indices.insert(to.indices.end(), {begin + a, begin + b, begin + c});
    };
    for (uint32_t i = 0; i < side; ++i) {
        const uint32_t next = (i + 1) % side;
        triangle(0, 1 + i, 1 + next);
        for (uint32_t upper = 1; upper + side < points.size(); upper += side) {
            triangle(upper + i, upper + side + i, upper + side + next);
            triangle(upper + i, upper + side + next, upper + next);
        }
    }
    const float shade = float(either(column, row, SHADE));
    for (size_t i = 0; i < points.size(); ++i) {
        const Vec3 p = points[i], normal = normals[i].normalised();
        to.points.insert(to.points.end(), {float(p.x), float(p.y), float(p.z)});
        to.normals.insert(to.normals.end(), {float(normal.x), float(normal.y), float(normal.z)});
        to.uvs.insert(to.uvs.end(), {shade, float(clefts[i])});
    }
}

std::shared_ptr<Mesh> Crags::cliffs() const {
    Surface to;
    // Corners of cells, carried to the outline.
    const auto corner = [&](int32_t x, int32_t z) {
        // height_at() is asked in metres of the map itself, without from. Afterwards the corner
        // moves along the slope to a depth of about -0.06, just outside the outline; the clamp
        // limits the move where the depth hardly changes.
        const Vec3 at{from + 2 * x, Height::height_at(map, {float(2 * x), float(2 * z)}), from + 2 * z}, in = inward(at.x, at.z);
        return at - in * std::clamp((inside(at.x, at.z) + 0.06) / std::max(0.05, in.dot(in)), -2.5, 2.5);
    };
    const auto add_wall = [&](GridPoint cell, GridPoint out, double high, double low) {
        // Seen from the lower side, from left to right.
        const GridPoint middle{2 * cell.x + 1 + out.x, 2 * cell.z + 1 + out.z};
        const Vec3 a = corner((middle.x - out.z) / 2, (middle.z + out.x) / 2), b = corner((middle.x + out.z) / 2, (middle.z - out.x) / 2);
        const Vec3 normal = Vec3{b.x - a.x, 0, b.z - a.z}.cross({0, 1, 0}).normalised();
        const double top = std::max({high, a.y, b.y}), bottom = std::min({low, a.y, b.y});
        const uint32_t first = uint32_t(to.vertices());
        for (const Vec3 &end : {a, b}) {
            // About one metre into the rock beside a straight edge. The block found there holds
            // the wall 0.7 metres below its top, but at least half a metre of wall remains;
            // without a block it keeps its full height.
            const Vec3 behind = end + 2 * inward(end.x, end.z);
            const Block *cover = nearest(behind.x, behind.z);  // it must not look out over it
            const double upper = cover ? std::clamp(cover->top_at(behind.x, behind.z) - 0.7, bottom + 0.5, top) : top;
            for (const auto &[y, cleft] : {std::pair(upper, 0.6f), std::pair(bottom, 0.8f)}) {
                to.points.insert(to.points.end(), {float(end.x), float(y), float(end.z)});
                to.normals.insert(to.normals.end(), {float(normal.x), float(normal.y), float(normal.z)});
                to.uvs.insert(to.uvs.end(), {0.0f, cleft});
            }
        }
        to.indices.insert(to.indices.end(), {first, first + 1, first + 3, first, first + 3, first + 2});
    };
    for (int32_t i = 0; i < map.cell_count(); ++i) {
        if (map.terrain[size_t(i)] != MapData::ROCK) continue;
        const GridPoint cell{i % map.width, i / map.width};
        map.all_neighbours(i, [&](int32_t other) {
            const double high = double(map.height[size_t(i)]), low = double(map.height[size_t(other)]);
            if (map.terrain[size_t(other)] != MapData::ROCK && high - low >= CLIFF_DROP_M)
                add_wall(cell, {other % map.width - cell.x, other / map.width - cell.z}, high, low);
            return true;
        });
    }
    return to.indices.empty() ? nullptr : std::make_shared<Mesh>(std::move(to));
}
