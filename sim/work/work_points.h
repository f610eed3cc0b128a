#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "sim/types.h"
#include "sim/work/work_spots.h"

// A place that a citizen may go to: a map cell, for which routes are asked, and the exact point in it.
struct WorkPoint {
    int32_t cell = -1;
    Vec2 position;
    int32_t building = -1;  // the drop-off that it serves, -1 none
};
struct WorkPointChoice {
    std::array<WorkPoint, 3> at;
    int32_t count = 0;

    void add(const WorkPoint &point) { at[size_t(count++)] = point; }
    bool full() const { return count == 3; }
    bool has_cell(int32_t cell) const {
        for (int32_t i = 0; i < count; ++i)
            if (at[size_t(i)].cell == cell) return true;
        return false;
    }
};

// Where round a building citizens can stand, and which of up to three such places each can reach. A route is searched in
// later steps; until the answer is there, a unit sets off towards its first choice.
class WorkPoints {
public:
    // Known for buildings that stand in somebody's way and for those that somebody works at.
    struct Footprint {
        CellRect box;
        std::vector<int32_t> perimeter;  // the cells along its sides, ascending
        std::vector<int32_t> ring;       // the spots round it; never empty for a known building
        MEMBERS(box, perimeter, ring)
    };

    void add_footprint(World &w, int32_t building, std::span<const int32_t> cells);
    void remove_footprint(int32_t building);
    bool knows(const World &w, int32_t building) const;
    const CellRect *box(const World &w, int32_t building) const;  // null when unknown
    std::span<const int32_t> ring(const World &w, int32_t building) const;
    std::span<const int32_t> beside(const World &w, int32_t building) const;  // all cells along its walls, open or not
    // Those that are open, the nearest to the unit first. Good until the next question.
    std::span<const int32_t> perimeter(const World &w, int32_t slot, int32_t building) const;

    static constexpr int32_t NONE_LEFT = -1, NOT_PROBING = -2;
    int32_t choose(World &w, int32_t slot, const WorkPointChoice &options);
    int32_t poll(World &w, int32_t slot, bool reroute = true);  // a cell, or one of the two above
    void pass_over(int32_t slot) { ++cursor[size_t(slot)]; }
    void cancel(int32_t slot);
    void arrived(int32_t slot) { probing[size_t(slot)] = 0; }
    bool is_probing(int32_t slot) const { return probing[size_t(slot)] != 0; }
    bool has_choice(int32_t slot) const { return cursor[size_t(slot)] < count[size_t(slot)]; }
    bool had_choices(int32_t slot) const { return count[size_t(slot)] > 0; }
    Vec2 selected_position(int32_t slot) const { return positions[selected(slot)]; }
    int32_t selected_target(int32_t slot) const { return destinations[selected(slot)]; }
    std::string fault(const World &w) const;

    MEMBERS(footprints, cells, positions, destinations, count, cursor, probing, nearest)

private:
    size_t selected(int32_t slot) const { return size_t(slot) * 3 + cursor[size_t(slot)]; }

    Unhashed<std::vector<Footprint>> footprints;  // by building
    // Three entries a unit.
    std::vector<int32_t> cells;
    std::vector<Vec2> positions;
    std::vector<int32_t> destinations;
    // One entry a unit.
    std::vector<uint8_t> count, cursor, probing;
    mutable Memo<std::vector<int32_t>> nearest;
};
