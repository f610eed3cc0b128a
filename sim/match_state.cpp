#include "sim/match_state.h"

#include "sim/world.h"

void MatchState::setup(int32_t count, int32_t width, int32_t tech_count) {
    sight_width = (width + 1) / 2;
    technology_count = tech_count;
    const size_t sides = size_t(count);
    for (std::vector<int32_t> *column : {&population, &population_limit, &population_hardcap, &age, &idle_citizens,
                                         &idle_soldiers, &sight_revision})
        column->resize(sides);
    advance_progress.resize(sides);
    out.resize(sides);
    resources.resize(sides * RESOURCES);
    citizens_per_resource.resize(sides * RESOURCES);
    technologies.resize(sides * size_t(tech_count));
    sight.resize(sides);
    const size_t tiles = size_t(sight_width) * size_t(sight_width);
    for (Shared<uint8_t> &seat : sight)
        if (seat.size() != tiles) seat.edit().resize(tiles);
    forest_wood = std::vector<float>(size_t(width) * size_t(width));
    population_limit.assign(sides, 150);
    population_hardcap.assign(sides, 150);
    advance_progress.assign(sides, -1.0f);
}

void MatchState::unit(int32_t slot, int32_t player) {
    const size_t i = size_t(slot);
    if (i == task.size()) {
        task.emplace_back();
        task_target_kind.emplace_back();
        task_target.emplace_back();
        task_target_generation.emplace_back();
        carried_kind.emplace_back();
        carried_amount.emplace_back();
        visible_to.emplace_back();
        stance.emplace_back();
    }
    task[i] = Task::IDLE;
    task_target_kind[i] = TargetKind::NONE;
    task_target[i] = -1;
    task_target_generation[i] = 0;
    carried_kind[i] = -1;
    carried_amount[i] = 0.0f;
    visible_to[i] = 1 << player;
    stance[i] = Stance::AGGRESSIVE;
}
