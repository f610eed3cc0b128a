// Draws how one comes to a place: the map, a flow field with its distances and directions, and the ways of single units
// with their waypoints.
//
//     waymap --map=highlands --size=384 --seed=2026 --goal=190,180 --from=30,40 --from=350,300 --png=ways.png
//     waymap ... --goal=190,180 --flood=20     the field as 20 steps of its flood leave it
//
// Points are metres. Without --from, ways lead from every start place.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include "engine/core/check.h"
#include "mapgen/generator.h"
#include "sim/world.h"

namespace {

// Channels count from 0 to 255; put clamps them, so callers may calculate freely.
struct Colour {
    double r, g, b;
};

// A square picture of the map in which a cell takes scale by scale pixels. Everything is drawn
// through put, which drops what lies outside, so lines and dots may run over the edge.
class Picture {
public:
    // The parameter hides the member of the same name, hence this->side for the scaled one. It is
    // set before pixels because it is declared before it; keep that order.
    Picture(int32_t side, int32_t scale) : side(side * scale), scale(scale), pixels(size_t(this->side) * size_t(this->side) * 3) {}

    void put(int32_t x, int32_t y, Colour c) {
        if (x < 0 || y < 0 || x >= side || y >= side) return;
        uint8_t *at = &pixels[(size_t(y) * size_t(side) + size_t(x)) * 3];
        at[0] = uint8_t(std::clamp(c.r, 0.0, 255.0));
        at[1] = uint8_t(std::clamp(c.g, 0.0, 255.0));
        at[2] = uint8_t(std::clamp(c.b, 0.0, 255.0));
    }
    void cell(int32_t column, int32_t row, Colour c) {
        for (int32_t y = 0; y < scale; ++y)
            for (int32_t x = 0; x < scale; ++x) put(column * scale + x, row * scale + y, c);
    }
    void line(Vec2 from, Vec2 to, Colour c, int32_t thick = 1) {
        // The length in pixels. Dots are set every half pixel, so the line has no gaps, and a line
        // of length 0 still gives one dot.
        const double length = double(from.distance_to(to)) / CELL_SIZE * scale;
        for (double at = 0.0; at <= length; at += 0.5) {
            const double share = length > 0.0 ? at / length : 0.0;
            dot(from + (to - from) * share, c, thick);
        }
    }
    void dot(Vec2 at, Colour c, int32_t size) {
        const int32_t x = int32_t(at.x / CELL_SIZE * scale), y = int32_t(at.z / CELL_SIZE * scale);
        // The square is centred on the point: size 3 covers -1 to 1, size 2 covers -1 to 0.
        for (int32_t dy = 0; dy < size; ++dy)
            for (int32_t dx = 0; dx < size; ++dx) put(x + dx - size / 2, y + dy - size / 2, c);
    }
    void write(const std::string &path) const {
        if (!stbi_write_png(path.c_str(), side, side, 3, pixels.data(), side * 3)) stop("Can't write " + path);
    }

private:
    int32_t side, scale;
    std::vector<uint8_t> pixels;
};

Vec2 point(const char *text) {
    char *end = nullptr;
    // For "190,180" strtof stops at the comma, and the second number is read from just behind it.
    const float x = std::strtof(text, &end);
    if (*end != ',') stop(std::string("A point is two numbers, x,z: ") + text);
    return {x, std::strtof(end + 1, nullptr)};
}

void draw_field(Picture &picture, const World &w, const PathField &field) {
    const int32_t *mask = w.topology.mask_of(w, LAND);
    // At least 1, so that the shares below can be calculated even when the flood hasn't left the
    // goal.
    const int32_t farthest = std::max(1, *std::max_element(field.distance.begin(), field.distance.end()));
    for (int32_t c = 0; c < w.cell_count(); ++c) {
        const int32_t moves = field.distance[size_t(c)];
        const double share = double(moves) / farthest;
        // A band every 16 moves shows how the flood went round things.
        const double shade = moves / 16 % 2 == 0 ? 1.0 : 0.92;
        // From pale yellow at the goal (235, 225, 180) to blue at the farthest cell (85, 135,
        // 220). The order of the next two lines matters: cells without a distance turn grey, and
        // closed ground turns dark whatever its distance.
        Colour colour = {235 - 150 * share, 225 - 90 * share, 180 + 40 * share};
        if (moves < 0) colour = {205, 205, 205};
        if (mask[c] == Topology::CLOSED) colour = {70, 74, 70};
        picture.cell(c % w.width, c / w.width, {colour.r * shade, colour.g * shade, colour.b * shade});
    }
    for (int32_t row = 3; row < w.width; row += 6)
        for (int32_t column = 3; column < w.width; column += 6) {
            const int32_t cell = row * w.width + column;
            const Vec2 way = field.direction(w, cell), at = w.centre(cell);
            // A zero direction means that the field leads nowhere from here, so the cell gets no
            // arrow. In the others the dot marks the tail and the line points the way to go.
            if (way == Vec2{}) continue;
            picture.line(at, at + way * 6.0, {40, 90, 150});
            picture.dot(at, {40, 90, 150}, 3);
        }
}

}  // namespace

int main(int count, char **words) {
    MapSettings map;
    std::vector<Vec2> from;
    // Stands for a goal that wasn't given: a point off the map is replaced by the first start
    // place once there is a world to ask.
    Vec2 goal{-1, -1};
    std::string png = "ways.png";
    // So many steps that in practice the loop below ends by the field being complete.
    int flood = 1 << 20;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i], name = word.substr(0, word.find('='));
        // In "--png=a.png" the value starts at 6, behind the name and the sign. A word without "="
        // is all name, and min then keeps the pointer at its terminator, which makes the value
        // empty.
        const char *value = words[i] + std::min(name.size() + 1, word.size());
        if (name == "--map") map.map = value;
        else if (name == "--size") map.size = std::atoi(value);
        else if (name == "--sides") map.sides = std::atoi(value);
        else if (name == "--seed") map.seed = std::atoll(value);
        else if (name == "--goal") goal = point(value);
        else if (name == "--from") from.push_back(point(value));
        else if (name == "--flood") flood = std::atoi(value);
        else if (name == "--png") png = value;
        else stop("Unknown option: " + word);
    }
    const std::optional<MapData> ground = Generator::generate(map);
    if (!ground) stop("No map: these settings don't go together");
    WorldSettings settings;
    settings.players.resize(size_t(map.sides));
    settings.bare = true;
    World w = World::create(*ground, settings);
    if (!w.on_map(goal)) goal = ground->starts[0];
    if (from.empty()) from = ground->starts;

    const int32_t goal_cell = w.cell_at(goal);
    PathField field(w, goal_cell, 0);
    // One step is 16 calls, so --flood=20 makes 320 of them. Completeness is only asked between
    // steps.
    for (int step = 0; step < flood && !field.complete; ++step)
        for (int call = 0; call < 16; ++call) field.advance(256);
    // A map 384 cells wide becomes 1152 pixels, one of 256 becomes 1024.
    Picture picture(w.width, w.width > 256 ? 3 : 4);
    draw_field(picture, w, field);
    for (const Vec2 start : from) {
        // A start on closed ground moves to the nearest open cell. The way, its length and the
        // distance by air all count from that cell, while the printed start is the point asked
        // for.
        const int32_t cell = w.topology.is_open(w, w.cell_at(start), 0) ? w.cell_at(start) : w.movement.nearest_open(w, start, 0);
        // Waypoints are kept by unit, so a real one has to stand there before a route can be asked
        // for.
        const int32_t unit = w.spawn(0, "axeman", w.centre(cell));
        w.single_paths.begin(w);
        w.single_paths.route(w, unit, goal_cell, MOVE);
        w.single_paths.advance(w);
        const std::vector<int32_t> &cells = w.single_paths.find(w, LAND, 0, cell, goal_cell);
        // The cells of the way go down first in orange, so that the straight legs between
        // waypoints lie over them and show where corners were cut.
        for (const int32_t c : cells) picture.dot(w.centre(c), {250, 170, 60}, 2);
        Vec2 at = w.centre(cell);
        double metres = 0.0;
        for (const int32_t c : w.single_paths.waypoints[size_t(unit)]) {
            const Vec2 next = w.centre(c);
            picture.line(at, next, {215, 30, 40}, 2);
            picture.dot(next, {120, 0, 20}, 6);
            metres += at.distance_to(next);
            at = next;
        }
        picture.dot(w.centre(cell), {20, 20, 20}, 9);
        std::printf("from %.0f,%.0f: %zu cells, %zu waypoints, %.0f m on foot, %.0f m by air\n", double(start.x),
                    double(start.z), cells.size(), w.single_paths.waypoints[size_t(unit)].size(), metres,
                    double(w.centre(cell).distance_to(w.centre(goal_cell))));
    }
    // Drawn after all the ways, so that no line covers the goal.
    picture.dot(w.centre(goal_cell), {0, 150, 60}, 11);
    picture.write(png);
}
