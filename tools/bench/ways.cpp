// What finding ways costs, on the largest map of a kind:
//
//     ways                 continental, 768 m
//     ways islands 384     another kind, another size
//
// One line a measurement, in microseconds of the best and the middle one of many runs.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>

#include "engine/core/check.h"
#include "mapgen/generator.h"
#include "sim/world.h"

namespace {

void measure(const char *what, const std::function<void()> &prepare, const std::function<void()> &run) {
    std::vector<double> times;
    for (int i = 0; i < 31; ++i) {
        prepare();
        const auto since = std::chrono::steady_clock::now();
        run();
        times.push_back(std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - since).count());
    }
    std::sort(times.begin(), times.end());
    std::printf("%-58s %8.1f best %8.1f middle\n", what, times.front(), times[times.size() / 2]);
}

}  // namespace

int main(int count, char **words) {
    const char *kind = count > 1 ? words[1] : "continental";
    const std::optional<MapData> ground = Generator::generate({.seed = 2026, .map = kind, .size = count > 2 ? std::atoi(words[2]) : 768});
    if (!ground) stop("No such map");
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    World w = World::create(*ground, settings);

    // Pairs of places far apart, and closed places in between that nobody can come to.
    std::vector<int32_t> open, lost;
    Regions regions;
    regions.label(w.topology.mask_of(w, LAND), w.width, 0);
    const int32_t home = w.movement.nearest_open(w, ground->starts[0], 0);
    for (int32_t c = 0; c < w.cell_count(); ++c) (regions.joined(home, c) ? open : lost).push_back(c);
    uint32_t noise = 1;
    const auto any = [&](const std::vector<int32_t> &cells) {
        return cells[((noise = noise * 1664525u + 1013904223u) >> 8) % cells.size()];
    };
    const auto far_pair = [&] {
        std::pair<int32_t, int32_t> farthest;
        double most = -1.0;
        for (int i = 0; i < 16; ++i) {
            const int32_t a = any(open), b = any(open);
            const double apart = w.centre(a).distance_to(w.centre(b));
            if (apart > most) most = apart, farthest = {a, b};
        }
        return farthest;
    };
    std::vector<int32_t> units;
    for (int32_t i = 0; i < 2000; ++i) units.push_back(w.spawn(i % 2, "axeman", w.centre(any(open))));
    const auto send = [&](int32_t number, bool reachable) {
        const auto pair = far_pair();
        const int32_t unit = units[size_t(number)];
        w.x[unit] = w.centre(pair.first).x;
        w.z[unit] = w.centre(pair.first).z;
        w.single_paths.cancel(w, unit);
        w.single_paths.route(w, unit, reachable ? pair.second : any(lost), MOVE);
    };
    const int32_t tree = any(open);
    const auto change_ground = [&] { w.topology.block_site(w, tree, !w.blocked[tree]); };

    measure("24 searches across the map, half in vain, changed ground",
            [&] {
                w.single_paths.begin(w);
                for (int32_t i = 0; i < 24; ++i) send(i, i % 2 == 0);
                change_ground();
            },
            [&] { while (!w.single_paths.advance(w)) {} });
    measure("24 searches in vain, unchanged ground",
            [&] {
                w.single_paths.begin(w);
                for (int32_t i = 0; i < 24; ++i) send(i, false);
            },
            [&] { while (!w.single_paths.advance(w)) {} });
    measure("telling the regions apart", [] {}, [&] { regions.label(w.topology.mask_of(w, LAND), w.width, 0); });
    PathField field;
    measure("a new flow field", [] {}, [&] { field = PathField(w, home, 0); });
    measure("4096 cells of it", [&] { if (field.complete) field = PathField(w, home, 0); },
            [&] { for (int i = 0; i < 16; ++i) field.advance(256); });
    while (!field.advance(1 << 20)) {}
    float sum = 0.0f;
    measure("2000 directions from it, asked before", [] {}, [&] {
        for (const int32_t unit : units) sum += field.direction(w, w.cell_at(w.position(unit))).x;
    });
    measure("filing 2000 units in the grid", [] {}, [&] { w.grid.rebuild(w.alive, w.x, w.z); });
    std::vector<int32_t> found;
    measure("2000 times the neighbours within 3 m", [] {}, [&] {
        for (const int32_t unit : units) sum += float(w.grid.query(w.x[unit], w.z[unit], 3.0, found).size());
    });
    measure("2000 times the nearest enemy within 12 m", [] {}, [&] {
        for (const int32_t unit : units)
            sum += float(w.grid.nearest_enemy(w.x[unit], w.z[unit], 12.0, w.owner[unit], w.alive, w.owner, w.type, {}, -1));
    });
    measure("2000 straight lines of 60 m", [] {}, [&] {
        for (const int32_t unit : units)
            sum += w.movement.line_open(w, w.position(unit), w.position(unit) + Vec2{50, 33}, w.owner[unit]);
    });

    // People from all over the land go aboard a ship off its coast, and one asks for it who comes to no shore.
    int32_t sea = -1;
    const auto from_home = [&](int32_t cell) { return w.centre(cell).distance_squared_to(w.centre(home)); };
    for (int32_t c = 0; c < w.cell_count(); ++c)
        if (w.topology.sails(w, c) && (sea < 0 || from_home(c) < from_home(sea))) sea = c;
    if (sea >= 0) {
        const int32_t ship = w.spawn(0, "transport_galley", w.centre(sea)), castaway = w.spawn(0, "axeman", w.centre(any(lost)));
        const auto ref = [&](int32_t unit) { return Value::Dict{{"slot", int64_t(unit)}, {"generation", int64_t(w.generation[unit])}}; };
        const auto load = [&](const Value::List &people) {
            return Command::parse(Value::Dict{{"type", "load"}, {"units", people}, {"ship", ref(ship)}});
        };
        Value::List people;
        for (size_t i = 0; i < 120; i += 2) people.push_back(ref(units[i]));
        const Command together = load(people), in_vain = load({ref(castaway)});
        measure("60 people ask for a ship", [] {}, [&] { sum += float(w.sea.reason(w, 0, together).size()); });
        measure("60 people set out for it", [] {}, [&] { w.sea.apply(w, 0, together); });
        measure("one asks for it who comes to no shore", [] {}, [&] { sum += float(w.sea.reason(w, 0, in_vain).size()); });
    }
    std::printf("(%g)\n", double(sum));
}
