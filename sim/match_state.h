#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/shared.h"
#include "sim/types.h"

struct SeatEntry {
    std::string kind;      // "human", "computer" or "wild"
    int32_t colour = 0;    // index into the palette: each player's own palette is applied only when drawing
    int32_t team = -1;     // -1: a team of its own
    std::string level;
    int32_t start_age = 0;
    int32_t end_age = 0;
    MEMBERS(kind, colour, team, level, start_age, end_age)
};

// What isn't motion or building: each unit's task, each side's stock, age and sight, the resource sites.
class MatchState {
public:
    // Per unit.
    std::vector<Task> task;
    std::vector<TargetKind> task_target_kind;
    std::vector<int32_t> task_target, task_target_generation;
    std::vector<int32_t> carried_kind;
    std::vector<float> carried_amount;
    std::vector<int32_t> visible_to;  // bit p: seat p sees the unit
    std::vector<Stance> stance;
    // Per resource site.
    std::vector<uint8_t> site_kind;
    std::vector<Vec2> site_position;
    std::vector<float> site_amount, site_full_amount;
    // Per cell.
    SharedBlocks<float> forest_wood;
    // Per side; five a side where resources are counted, `technology_count` a side for technologies.
    std::vector<float> resources;
    std::vector<int32_t> population, population_limit, population_hardcap, age;
    std::vector<float> advance_progress;  // -1 while the side doesn't advance
    std::vector<int32_t> citizens_per_resource, idle_citizens, idle_soldiers;
    std::vector<uint8_t> technologies, out;
    std::vector<Shared<uint8_t>> sight;  // a side's tiles: 0 never seen, 1 explored, 2 in sight; the fog's own buffer
    std::vector<int32_t> sight_revision;

    int32_t sight_width = 0;
    int32_t technology_count = 0;
    std::vector<SeatEntry> players;
    int32_t winner = -1;

    void setup(int32_t count, int32_t width, int32_t tech_count);
    void unit(int32_t slot, int32_t player);  // a unit is born
    bool knows(int32_t player, int32_t technology) const {
        return technologies[size_t(player * technology_count + technology)] != 0;
    }
    std::string fault(const World &w) const;

    MEMBERS(task, task_target_kind, task_target, task_target_generation, carried_kind, carried_amount, visible_to,
            stance, site_kind, site_position, site_amount, site_full_amount, forest_wood, resources, population,
            population_limit, population_hardcap, age, advance_progress, citizens_per_resource, idle_citizens,
            idle_soldiers, technologies, out, sight, sight_revision, sight_width, technology_count, players, winner)
};
