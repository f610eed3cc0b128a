#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/types.h"
#include "sim/ways/path_field.h"

// Groups of twelve and more share one flow field a goal. The fields themselves stand in the world's `fields`, by goal
// cell * seats + seat. Until the flood has come to them, the members follow the way of one among them, the anchor.
class GroupFields {
public:
    static constexpr int32_t GROUP = 12;          // units, at least
    static constexpr int32_t FIELDS = 24;         // live ones, at most
    static constexpr int32_t CELLS_A_STEP = 4096;
    static constexpr int32_t SPARE_COLUMNS = 16;  // eight armies' fields, and those that take their place

    // Per unit slot; they grow when a slot is first used.
    std::vector<int32_t> membership;       // key of the unit's field, -1 none
    std::vector<int32_t> generation;
    std::vector<int32_t> shared_progress;  // the anchor's waypoint that the unit has come to

    OrderedMap<int64_t, int32_t> anchors;     // -1: nobody could be found
    OrderedMap<int64_t, PathField> building;  // being flooded to take the place of a live one
    OrderedMap<int64_t, int32_t> revisions;   // the topology's when the newest field of the key was made
    int32_t cursor = 0;                       // of the world's `field_keys`
    int32_t budget = 0;                       // cells left to flood in this step

    void setup(const World &w);
    void unit(World &w, int32_t slot);
    void leave(World &w, int32_t slot) { unit(w, slot); }
    bool assign(World &w, std::span<const int32_t> units, int32_t goal, int32_t player, UnitOrder mode = MOVE);
    void begin(World &w);
    bool start_one(World &w);               // gives a new field its own column; false when all have theirs
    bool advance(World &w, int32_t quota);  // true when nothing is left to flood in this step

    const PathField *field(const World &w, int32_t goal, int32_t player) const;
    const Shared<int32_t> &unreached_cells(const World &w) const;  // what every new field begins with
    bool uses(const World &w, int32_t slot, int32_t goal) const;
    bool shared_ready(const World &w, int32_t slot) const;
    Vec2 shared_direction(World &w, int32_t slot);

    std::string fault(const World &w) const;

    Unhashed<int32_t> live_fields, cells_step;
    Unhashed<int64_t> created, dropped, rebuilds;
    Memo<std::vector<int64_t>> followed;
    mutable Memo<Shared<int32_t>> unreached;
    mutable Memo<bool> new_fields;             // some may not have been started yet
    Memo<std::vector<Shared<int32_t>>> spare;  // of fields that are gone: memory never touched before is slow

    MEMBERS(membership, generation, shared_progress, anchors, building, revisions, cursor, budget, live_fields,
            cells_step, created, dropped, rebuilds, followed, unreached, new_fields,
            spare)

private:
    int64_t key_of(const World &w, int32_t goal, int32_t player) const;
    bool member(const World &w, int32_t slot, int64_t key) const;
    bool walking(const World &w, int32_t slot) const;  // on a move or an attacking move
    bool cut_off(const World &w, int32_t slot, int64_t key) const;
    void go_alone(World &w, int32_t slot);
    PathField fresh(const World &w, int64_t key) const;
    void drop(World &w, int64_t key);
    void keep_column(PathField &field);
    void cancel_anchor(World &w, int64_t key);
    void ensure_route(World &w, int64_t key);
};
