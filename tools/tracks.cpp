// Draws how the units of a scenario move: their ways, and their bodies as they stand at some steps, side by side.
//
//     tracks tests/scenarios/corridor.json out.png                      the last step
//     tracks tests/scenarios/corridor.json out.png 50,100,200           three steps
//     tracks tests/scenarios/corridor.json out.png 50,100 90,90,130,130   only this part of the map, in metres
//
// Closed ground is dark. A body shows its true size and which way it faces; a pale one has nowhere to go.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "sim/setup/scenario.h"

namespace {

using Colour = std::array<float, 3>;
// Indexed by a unit's owner. Channels run from 0 to 255 but are floats, so that strokes can blend
// in fractions before main narrows them to bytes.
constexpr Colour SIDES[] = {{60, 110, 230}, {215, 60, 50},   {40, 160, 80},   {230, 160, 30}, {150, 70, 200},
                            {30, 170, 180}, {230, 110, 170}, {120, 120, 120}, {90, 70, 50}};

// strtod leaves end on the character after the number, and the loop skips that one character
// whatever it is. "50,100" gives 50, moves on past the comma, gives 100 and stops at the
// terminator. An empty text gives an empty list, on which main's defaults for steps and map part
// rely.
std::vector<double> numbers(const char *text) {
    std::vector<double> found;
    for (char *end = nullptr; *text; text = *end ? end + 1 : end) {
        found.push_back(std::strtod(text, &end));
        if (end == text) break;
    }
    return found;
}

// A square part of the map. Points are metres; what lies outside isn't drawn.
class Panel {
public:
    static constexpr int SIDE = 640;
    std::vector<Colour> pixels = std::vector<Colour>(SIDE * SIDE, Colour{236, 232, 220});

    // The scale is in pixels per metre: a panel of 40 metres gets 640 / 40 = 16.
    Panel(Vec2 low, double metres) : low(low), scale(SIDE / metres) {}

    void ground(const World &w) {
        const int32_t *mask = w.topology.mask_of(w, LAND);
        for (int z = 0; z < SIDE; ++z)
            for (int x = 0; x < SIDE; ++x) {
                const Vec2 at = low + Vec2{float(x), float(z)} / scale;
                // on_map has to be asked first, so that cell_at only sees points of the map.
                // Ground beyond the map's edge gets the colour of closed ground.
                if (!w.on_map(at) || mask[w.cell_at(at)] == Topology::CLOSED) pixels[size_t(z * SIDE + x)] = {110, 104, 96};
            }
    }
    // All pixels within `radius` of the line from a to b, softened at the edge.
    void stroke(Vec2 a, Vec2 b, double radius, Colour colour, float strength) {
        // From here on everything is in pixels of this panel. The radius never falls below 0.7
        // pixels, so a way drawn with radius 0 still shows as a thin line.
        const double ax = (a.x - low.x) * scale, az = (a.z - low.z) * scale, r = std::max(0.7, radius * scale);
        // The floor keeps the division below defined when a and b are the same point, as for a
        // unit that stood still; the stroke is then a round spot.
        const double dx = (b.x - a.x) * scale, dz = (b.z - a.z) * scale, squared = std::max(1e-9, dx * dx + dz * dz);
        const int left = int(std::max(0.0, std::min(ax, ax + dx) - r - 1)), top = int(std::max(0.0, std::min(az, az + dz) - r - 1));
        // The box is cut to the panel, with one pixel more than the radius for the soft edge. For
        // a stroke far outside, the first bound passes the last and nothing is drawn.
        const int right = int(std::min(SIDE - 1.0, std::max(ax, ax + dx) + r + 1)), bottom = int(std::min(SIDE - 1.0, std::max(az, az + dz) + r + 1));
        for (int z = top; z <= bottom; ++z)
            for (int x = left; x <= right; ++x) {
                // The nearest point of the line, as a share of its length. Clamping it to the two
                // ends is what rounds them.
                const double t = std::clamp(((x - ax) * dx + (z - az) * dz) / squared, 0.0, 1.0);
                const double off = std::hypot(x - ax - t * dx, z - az - t * dz);
                // With r = 0.7 a pixel is fully covered up to 0.2 from the line and not at all
                // from 1.2 on.
                const float cover = strength * float(std::clamp(r + 0.5 - off, 0.0, 1.0));
                Colour &pixel = pixels[size_t(z * SIDE + x)];
                for (size_t c = 0; c < 3; ++c) pixel[c] += (colour[c] - pixel[c]) * cover;
            }
    }

private:
    Vec2 low;
    double scale;
};

}  // namespace

int main(int count, char **words) {
    const std::optional<std::string> text = count >= 3 ? read_file(words[1]) : std::nullopt;
    const std::optional<Value> document = text ? parse_json(*text) : std::nullopt;
    if (!document) {
        std::fprintf(stderr, "tracks SCENARIO.json OUT.png [STEP,STEP,...] [X0,Z0,X1,Z1]\n");
        return 1;
    }
    std::vector<double> steps = count > 3 ? numbers(words[3]) : std::vector<double>();
    if (steps.empty()) steps.push_back((*document)["steps"].number());

    struct Moment {
        // A panel draws each way only up to this count, so an early step doesn't show what came
        // later.
        std::vector<size_t> lengths;  // of the ways so far
        std::optional<World> world;
    };
    std::vector<std::vector<Vec2>> ways;
    std::vector<Moment> moments;
    Scenario scenario(*document, [](const Value &) {});
    // The hook has to be in place before run(). Slots may be added as the scenario goes on, so the
    // list grows with them; a dead unit's way stays as it was.
    scenario.stepped = [&](const World &w) {
        ways.resize(size_t(w.slot_count()));
        for (int32_t i = 0; i < w.slot_count(); ++i)
            if (w.alive[i]) ways[size_t(i)].push_back(w.position(i));
        if (!contains(steps, double(w.step_index))) return;
        // The world is copied, because the run goes on changing its own.
        moments.push_back({{}, w});
        for (const std::vector<Vec2> &way : ways) moments.back().lengths.push_back(way.size());
    };
    if (const std::string fault = scenario.run(); !fault.empty()) {
        std::fprintf(stderr, "%s: %s\n", words[1], fault.c_str());
        return 1;
    }

    // Starting from reversed extremes lets the first point set both corners.
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    if (const std::vector<double> part = numbers(count > 4 ? words[4] : ""); part.size() == 4) {
        low = {float(part[0]), float(part[1])};
        high = {float(part[2]), float(part[3])};
    } else {
        // The whole ways count here, also past the last step shown, so all panels share one frame
        // and can be compared.
        for (const std::vector<Vec2> &way : ways)
            for (const Vec2 at : way) {
                low = {std::min(low.x, at.x - 4), std::min(low.z, at.z - 4)};
                high = {std::max(high.x, at.x + 4), std::max(high.z, at.z + 4)};
            }
    }
    // Panels are square, so the longer side decides. Ways from x = 10 to 50 make 48 metres with
    // their margins of 4.
    const double metres = std::max(high.x - low.x, high.z - low.z);

    const int width = Panel::SIDE * int(moments.size());
    std::vector<uint8_t> picture(size_t(width) * Panel::SIDE * 3);
    for (size_t m = 0; m < moments.size(); ++m) {
        const World &w = *moments[m].world;
        Panel panel(low, metres);
        panel.ground(w);
        for (size_t i = 0; i < moments[m].lengths.size(); ++i)
            for (size_t k = 1; k < moments[m].lengths[i]; ++k)
                panel.stroke(ways[i][k - 1], ways[i][k], 0.0, SIDES[w.owner[i]], 0.35f);
        for (int32_t i = 0; i < w.slot_count(); ++i) {
            if (!w.alive[i]) continue;
            const Vec2 at = w.position(i), ahead = DetMath::sin_cos(w.facing[i]);
            const double side = w.combat_tables.side[w.type[i]], half = w.combat_tables.half[w.type[i]];
            // The rounded ends add `side` to `half` at front and back, so the body is 2 * (half +
            // side) long. Bodies come after the ways and therefore lie over them.
            panel.stroke(at - ahead * half, at + ahead * half, side, SIDES[w.owner[i]], w.goal[i] >= 0 || w.target[i] != -1 ? 1.0f : 0.55f);
            panel.stroke(at, at + ahead * (half + side), 0.06, {20, 20, 20}, 1.0f);
        }
        for (int z = 0; z < Panel::SIDE; ++z)
            for (int x = 0; x < Panel::SIDE; ++x)
                for (size_t c = 0; c < 3; ++c)
                    picture[(size_t(z) * size_t(width) + m * Panel::SIDE + size_t(x)) * 3 + c] =
                        uint8_t(panel.pixels[size_t(z * Panel::SIDE + x)][c]);
    }
    // No moment is left when the run never came to a step that was asked for; testing that first
    // avoids writing a picture of width 0.
    if (moments.empty() || !stbi_write_png(words[2], width, Panel::SIDE, 3, picture.data(), width * 3)) {
        std::fprintf(stderr, "%s: nothing drawn\n", words[2]);
        return 1;
    }
}
