#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "sim/types.h"

inline constexpr int32_t QUEUE_LENGTH = 10;
enum class QueueKind : uint8_t { EMPTY, TRAINING, RESEARCH, ADVANCE, REARMING, IMPROVEMENT };
enum class RallyKind : uint8_t { NONE, POSITION, SITE, GRANARY, FOREST, FOUNDATION };

// The buildings as columns. A slot is never used again, so a reference goes stale only when its building dies.
class Buildings {
public:
    std::vector<uint8_t> alive;
    std::vector<int32_t> generation;           // always 1
    std::vector<int32_t> owner, type, cell;    // type -1: no kind of the content
    std::vector<float> health, max_health, progress;  // progress 1 and above: finished
    std::vector<int32_t> look;                 // the age that it shows
    std::vector<int32_t> sheltering, moved_in;
    std::vector<RallyKind> rally_kind;
    std::vector<int32_t> rally_target, rally_generation;
    std::vector<Vec2> rally_position;
    std::vector<Vec2> position;                // of its centre
    std::vector<float> radius;
    std::vector<int32_t> footprint_start, footprint_count, footprint_cells;
    std::vector<uint8_t> solid;
    std::vector<double> growth_elapsed;
    std::vector<uint8_t> growth_started;
    std::vector<int32_t> plot_granary, plot_granary_generation;
    std::vector<float> foundation_paid;        // five a building
    // Ten entries a building, the head first.
    std::vector<QueueKind> queue_kind;
    std::vector<int32_t> queue_type;
    std::vector<float> queue_progress;
    std::vector<double> queue_elapsed, queue_duration;
    std::vector<int32_t> queue_population;
    std::vector<float> queue_paid;             // five an entry

    int32_t count() const { return int32_t(alive.size()); }
    bool finished(int32_t slot) const { return progress[size_t(slot)] >= 1.0f; }
    bool working(int32_t slot) const { return alive[size_t(slot)] && finished(slot); }

    // Finished and solid until its creator says otherwise.
    int32_t add(int32_t player, int32_t kind, int32_t anchor, Vec2 position, double radius, double hit_points,
                std::span<const int32_t> cells);
    std::span<const int32_t> cells(int32_t slot) const {
        return {footprint_cells.data() + footprint_start[size_t(slot)], size_t(footprint_count[size_t(slot)])};
    }

    std::string fault(const World &w) const;

    MEMBERS(alive, generation, owner, type, cell, health, max_health, progress, look, sheltering, moved_in, rally_kind,
            rally_target, rally_generation, rally_position, position, radius, footprint_start, footprint_count,
            footprint_cells, solid, growth_elapsed, growth_started, plot_granary, plot_granary_generation,
            foundation_paid, queue_kind, queue_type, queue_progress, queue_elapsed, queue_duration, queue_population,
            queue_paid)
};
