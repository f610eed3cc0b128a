#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "sim/types.h"
#include "sim/ways/route_search.h"

// Routes of single units: shortest ways over the grid, at most 24 searches a step, shortened to waypoints between
// which a unit walks straight. Walkers search the land as it is open to their seat, ships the water.
class SinglePaths {
public:
    static constexpr int32_t SEARCHES_A_STEP = 24;
    static constexpr int32_t RETRY_STEPS = 20;    // after a failed search
    static constexpr int32_t STALE_STEPS = 50;    // a way this old is searched again once blocking has changed
    static constexpr int32_t PURSUIT_STEPS = 10;  // between two searches after a moving target

    // Per unit slot; they grow when a slot is first used.
    std::vector<int32_t> generation;
    std::vector<int32_t> requested;        // the cell asked for, -1 none
    std::vector<int32_t> status;           // 0 pending, 1 found, -1 unreachable
    std::vector<uint8_t> queued;           // a search waits to run
    std::vector<int32_t> revision;         // the topology's at the last search, -1 none
    std::vector<int32_t> retry;            // step from which a failed search may be made again
    std::vector<int32_t> made;             // step of the last search
    std::vector<int32_t> progress;         // the current waypoint
    std::vector<int32_t> pulled_revision;  // the topology's when farther waypoints were last looked for
    std::vector<int32_t> pursuit_due;      // step from which a pursuit may ask again
    std::vector<uint8_t> pursuit_mode;     // serves the pursuit of a target
    std::vector<uint8_t> routed;           // asked for by an order
    std::vector<UnitOrder> route_mode;     // the order to give back when a way is found after all
    std::vector<std::vector<int32_t>> waypoints;

    void setup(World &w);
    void unit(World &w, int32_t slot);    // a unit is born
    void begin(World &w);
    bool advance(World &w);               // one search; true when none is left for this step
    void changed(std::span<const int32_t> cells);

    void route(World &w, int32_t slot, int32_t cell, UnitOrder mode);
    int32_t probe(World &w, int32_t slot, int32_t cell);  // 0 pending, 1 a way, -1 none
    void prioritize(int32_t slot);
    void cancel(World &w, int32_t slot);
    // The unit has arrived or given up: a search that is still to come would bring its goal back to life.
    void finish(World &w, int32_t slot);

    // Where to head now on the way to the cell, length 1; nothing while there is no way.
    Vec2 direction(World &w, int32_t slot, int32_t cell, bool pursuit = false);
    bool ready(const World &w, int32_t slot, int32_t cell) const;
    bool waiting(const World &w, int32_t slot) const;

    // All cells of a shortest way, both ends included; empty when there is none.
    const std::vector<int32_t> &find(const World &w, Domain domain, int32_t player, int32_t start, int32_t goal);

    bool reaches(const World &w, int32_t slot, int32_t cell) const;  // over the ground as it is now
    // Where a unit's ways begin, and on which land or water: for who asks about many cells. No regions: it flies.
    struct Start {
        const Regions *regions = nullptr;
        int32_t cell = -1;
        bool reaches(int32_t goal) const { return !regions || regions->joined(cell, goal); }
    };
    Start start_of(const World &w, int32_t slot) const;
    // Where a group that is sent to a point can go: there, or as near as the first of them comes.
    Vec2 nearest_reachable(const World &w, std::span<const Ref> units, Vec2 point) const;

    std::string fault(const World &w) const;

    int32_t cursor = 0, queries_step = 0;
    Memo<std::vector<int32_t>> priority;  // searched first in this step
    Memo<int32_t> priority_cursor;
    Unhashed<int32_t> first;              // whose turn it was first in this step
    Unhashed<int64_t> queries_total, unreachable_total, changed_cells;
    Memo<RouteSearch> search;
    mutable Memo<std::vector<Regions>> regions;  // of the water, of the land, and of the land for each seat with a gate

    MEMBERS(generation, requested, status, queued, revision, retry, made, progress, pulled_revision, pursuit_due,
            pursuit_mode, routed, route_mode, waypoints, cursor, queries_step, priority, priority_cursor, first,
            queries_total, unreachable_total, changed_cells, search, regions)

private:
    bool current(const World &w, int32_t slot) const;  // the record belongs to who lives in the slot now
    void validate(World &w, int32_t slot);
    void pull_remaining(World &w, int32_t slot);
    int32_t next_slot(const World &w);
    const Regions &regions_for(const World &w, const int32_t *mask, Domain domain, int32_t player) const;
    void shorten(World &w, int32_t slot, Domain domain, const std::vector<int32_t> &cells);
};
