#include "sim/setup/battle_scenario.h"

#include <algorithm>
#include <cmath>

#include "engine/core/check.h"

namespace {

constexpr int32_t SIDES = 4;
constexpr Vec2 BASES[SIDES] = {{32, 32}, {280, 32}, {32, 280}, {280, 280}};
constexpr Vec2 BLOCKS[SIDES] = {{72, 90}, {260, 90}, {72, 260}, {260, 260}};
constexpr Vec2 WOODS[] = {{116, 112}, {268, 112}, {116, 272}, {268, 272}};
constexpr double WOOD_RADIUS = 27.0;  // metres

uint8_t ground_at(Vec2 p) {
    if (p.x >= 184 && p.x < 200) {
        const bool ford = (p.z >= 140 && p.z < 164) || (p.z >= 220 && p.z < 244);
        return ford ? SHALLOW_GROUND : CLOSED_GROUND;
    }
    for (const Vec2 wood : WOODS)
        if (double((p - wood).length_squared()) < WOOD_RADIUS * WOOD_RADIUS) return FOREST_GROUND;
    return OPEN_GROUND;
}

const char *building_at(int32_t number) { return number == 0 ? "barracks" : number == 1 ? "archery_range" : number < 6 ? "tower" : "house"; }

void place_units(World &w, int32_t side, int32_t count) {
    std::vector<int32_t> block;
    for (int32_t j = 0; j < count; ++j) {
        Vec2 at = BLOCKS[side] + Vec2{float(j % 20), float(j / 20)} * 2.2;
        const int64_t right = w.random_int() % 100;
        const int64_t down = w.random_int() % 100;
        at += Vec2{float(right), float(down)} * 0.002;
        while (!w.passable(at)) {
            if (!w.on_map(at)) stop("No room for so many units on the battlefield");
            at.z += 2.0f;
        }
        const auto &kinds = CombatTables::PALETTE;
        block.push_back(w.spawn(side, kinds[size_t(j) % std::size(kinds)], at));
    }
    w.command(side, block, Action::ATTACK_MOVE, {176, 192});
}

double at_share(const std::vector<double> &sorted, double share) {
    return sorted[size_t(std::ceil(double(sorted.size()) * share)) - 1];
}

}  // namespace

World BattleScenario::create(int32_t unit_count, int64_t seed) {
    ASSERT(unit_count >= SIDES, "a soldier a side");
    World w(SIDES, seed);
    w.use_content();
    std::vector<uint8_t> &terrain = w.terrain.edit();
    for (int32_t cell = 0; cell < w.cell_count(); ++cell) terrain[size_t(cell)] = ground_at(w.centre(cell));
    w.topology.sync_terrain(w);
    for (int32_t side = 0; side < SIDES; ++side) {
        for (int32_t b = 0; b < 40; ++b)
            w.add_content_building(side, building_at(b), w.cell_at(BASES[side] + Vec2{float(b % 8 * 8), float(b / 8 * 8)}));
        place_units(w, side, unit_count / SIDES + (side < unit_count % SIDES));
    }
    return w;
}

Value::Dict BattleScenario::opening_record() {
    return {{"scene", "battle"},     {"bench", "sim"}, {"ready", true},  {"done", false}, {"units", UNITS}, {"initial_units", UNITS},
            {"steps", 0}, {"render_loop_enabled", false}, {"slice_usec", SLICE_WORK}};
}

Value::Dict BattleScenario::run(const std::function<int64_t()> &microseconds) {
    const int64_t before = microseconds();
    World w = create();
    const int64_t setup = microseconds() - before;

    std::vector<double> steps, slices;  // milliseconds
    double sum = 0.0, longest_begin = 0.0;
    OrderedMap<std::string, double> phases;
    for (int32_t i = 0; i < STEPS; ++i) {
        int64_t began = microseconds();
        w.begin_step();
        double step = double(microseconds() - began) / 1000.0;
        longest_begin = std::max(longest_begin, step);
        for (bool complete = false; !complete;) {
            const int32_t phase = w.phase;
            began = microseconds();
            complete = w.run_slice(SLICE_WORK);
            const double slice = double(microseconds() - began) / 1000.0;
            step += slice;
            slices.push_back(slice);
            double &phase_longest = phases[std::to_string(phase) + "->" + std::to_string(w.phase)];
            phase_longest = std::max(phase_longest, slice);
        }
        sum += step;
        steps.push_back(step);
    }
    ASSERT(w.step_index == STEPS, "every step was completed");
    std::sort(steps.begin(), steps.end());
    std::sort(slices.begin(), slices.end());

    Value::List survivors;
    for (int32_t side = 0; side < SIDES; ++side) {
        int64_t alive = 0;
        for (int32_t i = 0; i < w.slot_count(); ++i) alive += w.alive[size_t(i)] && w.owner[size_t(i)] == side;
        survivors.push_back(alive);
    }
    Value::Dict longest;
    for (const auto &phase : phases) longest[phase.key] = phase.value;
    const int64_t slow = std::count_if(slices.begin(), slices.end(), [](double slice) { return slice > 12.0; });

    Value::Dict record = opening_record();
    record["done"] = true;
    record["steps"] = w.step_index;
    record["units_alive"] = int64_t(w.alive_count());
    record["survivors_by_player"] = std::move(survivors);
    record["state_hash"] = w.state_hash();
    record["step_cpu_sum_ms"] = sum;
    record["step_mean_ms"] = sum / STEPS;
    record["step_p95_ms"] = at_share(steps, 0.95);
    record["step_max_ms"] = steps.back();
    record["max_slice_ms"] = slices.back();
    record["slice_p99_ms"] = at_share(slices, 0.99);
    record["slices_over_12_ms"] = slow;
    record["begin_step_max_ms"] = longest_begin;
    record["phase_slice_max_ms"] = std::move(longest);
    record["slice_count"] = int64_t(slices.size());
    record["setup_ms"] = double(setup) / 1000.0;
    record["measurement"] = "Complete-step CPU = begin_step + actual run_slice calls; setup/hash/publishing excluded.";
    record["phase_measurement"] =
        "Slice maxima by entry->exit phase (0 path fields, 1 grid, 2 impacts, 3 units); crossing calls are not isolated phase timings.";
    return record;
}
