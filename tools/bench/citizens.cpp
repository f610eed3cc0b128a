// What 800 citizens at work cost: eight sides of a hundred, at berries, gold, stone and wood, each with a town centre
// and two more places to bring it to.
//
//     citizens [steps]      milliseconds a step: the citizens' own part, their steering, everything
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "measure.h"
#include "sim/setup/scenario.h"

static constexpr int SIDES = 8, CITIZENS = 100;
static Vec2 home(int side) { return {float(100 + side % 4 * 100), float(120 + side / 4 * 200)}; }

static World towns() {
    Value::List sites, cells, starts;
    for (int side = 0; side < SIDES; ++side) {
        const Vec2 at = home(side);
        const auto point = [&](double dx, double dz) { return Value::List{at.x + dx, at.z + dz}; };
        starts.push_back(point(0, 0));
        for (int i = 0; i < 4; ++i) {
            sites.push_back(Value::List{"forage", at.x - 25 + i * 8, at.z - 22.0, 1000000.0});
            sites.push_back(Value::List{"gold", at.x - 25 + i * 8, at.z + 22.0, 1000000.0});
            sites.push_back(Value::List{"stone", at.x + 30.0, at.z - 22 + i * 8, 1000000.0});
        }
        const int64_t column = int64_t(at.x / 2) - 20, row = int64_t(at.z / 2) - 10;
        cells.push_back(Value::List{int64_t(MapData::FOREST), column, row, column + 5, row + 20});
    }
    WorldSettings settings;
    settings.players.resize(SIDES);
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    World w = World::create(flat_map(Value::Dict{{"flat", int64_t(256)}, {"starts", starts}, {"sites", sites}, {"cells", cells}}), settings);
    w.progression.conquest_enabled = false;
    for (int side = 0; side < SIDES; ++side) {
        const Vec2 at = home(side);
        const auto build = [&](const char *id, double dx, double dz) {
            w.add_content_building(side, id, w.cell_at(double(at.x) + dx, double(at.z) + dz));
        };
        build("town_centre", -4, -4);
        build("settlement", -20, 8);
        build("settlement", 12, 8);
        for (int i = 0; i < CITIZENS; ++i)
            w.spawn(side, "gatherer", at + Vec2{float(i % 20 * 2 - 20), float(i / 20 * 2 - 16)});
    }
    return w;
}

static void send_to_work(World &w) {
    int32_t site = 0, cell = 0;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        const int32_t side = w.owner[i], nth = i % CITIZENS;
        if (nth < 70) {
            site = side * 12 + nth % 12;
            w.economy.assign(w, i, SourceKind::SITE, site, -1);
        } else {
            cell = w.cell_at(double(home(side).x) - 30, double(home(side).z) - 20 + (nth - 70) % 20 * 2);
            w.economy.assign(w, i, SourceKind::FOREST, cell, -1);
        }
    }
}

int main(int arguments, char **argument) {
    const int steps = arguments > 1 ? std::max(1, std::atoi(argument[1])) : 1200;
    World w = towns();
    send_to_work(w);
    for (int i = 0; i < 300; ++i) w.step();

    StepProfile profile(wall_microseconds);
    w.set_profile(&profile);
    const int64_t before = allocations, start = wall_microseconds();
    std::vector<int64_t> own(size_t(steps), 0);
    for (int64_t &step : own) {
        const int64_t economy = profile.usec[size_t(Bucket::ECONOMY)];
        w.step();
        step = profile.usec[size_t(Bucket::ECONOMY)] - economy;
    }
    std::sort(own.begin(), own.end());  // the last ones are those in which the machine did something else
    const auto mean = [&](int64_t total) { return double(total) / steps / 1000.0; };
    int32_t busy = 0;
    for (int32_t i = 0; i < w.slot_count(); ++i) busy += w.economy.source_kind[i] != SourceKind::NONE;
    double stock = 0;
    for (const double amount : w.economy.stock) stock += amount;
    std::printf("%d of %d citizens at work, %.0f brought home in %d steps\n", busy, w.slot_count(), stock, steps);
    std::printf("citizens %.3f ms a step, in 95 of 100 below %.3f; steering %.3f; everything %.3f\n",
                mean(profile.usec[size_t(Bucket::ECONOMY)]), double(own[own.size() * 95 / 100]) / 1000.0,
                mean(profile.usec[size_t(Bucket::MOVEMENT_SEPARATION)]), mean(wall_microseconds() - start));
    std::printf("%.2f allocations a step\n", double(allocations - before) / steps);
}
