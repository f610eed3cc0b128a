/*
 * Appends one building to the columns and returns its slot. Each column must grow here by its own
 * share, one value, five, ten or fifty, because the others find their rows by multiplying the
 * slot.
 */
#include "sim/buildings/building_state.h"

#include "sim/world.h"

int32_t Buildings::add(int32_t player, int32_t kind, int32_t anchor, Vec2 at, double size, double hit_points,
                       std::span<const int32_t> footprint) {
    // Must be read before the first push, since count is the length of alive.
    const int32_t slot = count();
    alive.push_back(1);
    generation.push_back(1);
    owner.push_back(player);
    type.push_back(kind);
    cell.push_back(anchor);
    health.push_back(float(hit_points));
    max_health.push_back(float(hit_points));
    progress.push_back(1.0f);
    look.push_back(0);
    sheltering.push_back(0);
    moved_in.push_back(0);
    rally_kind.push_back(RallyKind::NONE);
    rally_target.push_back(-1);
    rally_generation.push_back(0);
    rally_position.push_back({});
    position.push_back(at);
    radius.push_back(float(size));
    // Taken before the cells are appended, so it points at the first of them.
    footprint_start.push_back(int32_t(footprint_cells.size()));
    footprint_count.push_back(int32_t(footprint.size()));
    footprint_cells.insert(footprint_cells.end(), footprint.begin(), footprint.end());
    solid.push_back(1);
    growth_elapsed.push_back(0.0);
    growth_started.push_back(0);
    plot_granary.push_back(-1);
    plot_granary_generation.push_back(0);
    foundation_paid.resize(foundation_paid.size() + RESOURCES);
    // New elements are zero, which is EMPTY for the kind. The type column needs -1 spelled out, as
    // 0 would be a real index.
    queue_kind.resize(queue_kind.size() + QUEUE_LENGTH);
    queue_type.resize(queue_type.size() + QUEUE_LENGTH, -1);
    queue_progress.resize(queue_progress.size() + QUEUE_LENGTH);
    queue_elapsed.resize(queue_elapsed.size() + QUEUE_LENGTH);
    queue_duration.resize(queue_duration.size() + QUEUE_LENGTH);
    queue_population.resize(queue_population.size() + QUEUE_LENGTH);
    queue_paid.resize(queue_paid.size() + QUEUE_LENGTH * RESOURCES);
    return slot;
}
