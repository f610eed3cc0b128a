#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/value.h"

// Kinds of work that measuring runs count. Ordinary play holds no profile and pays one test a place.
enum class Work : uint8_t {
    NEIGHBOUR_QUERIES, NEIGHBOUR_PAIRS, CROSSING_CHECKS, TARGET_SEARCHES, PATH_FIELD_CELLS, FOG_CELLS_WRITTEN,
    MOVEMENT_UNITS, MOVEMENT_QUERIES, SEPARATION_NEIGHBOURS, FIELD_DIRECTIONS, FOG_STAMP_WRITES, FOG_BUILDING_REBUILDS,
    FOG_PLAYERS_REFRESHED, PURSUIT_RAYS, BLOCKED_COOLDOWN_SKIPS, NEIGHBOUR_SLIDE_ATTEMPTS, TERRAIN_SLIDE_ATTEMPTS,
    MASK_CELLS, MASK_METHOD_CALLS, MASK_FALLBACKS, ECONOMY_UNIT_UPDATES, ECONOMY_COUNT_UNITS, ECONOMY_SOURCE_LOOKUPS,
    ECONOMY_ASSIGNS, ECONOMY_TRANSITS, POINT_CHOICES, POINT_PERIMETER_CELLS, PATH_FIELD_CREATED, PATH_FIELD_REBUILDS,
    PATH_ROUTES, PATH_PROBES, NEIGHBOUR_VISITS, PATH_DIRECTIONS, PATH_FIELD_DROPPED, WHOLE_MAP_SCANS, SCAN_CELLS,
    SCAN_UNIT_ROWS, SCAN_BUILDING_ROWS, GRID_REBUILDS
};
inline constexpr int32_t WORK_KINDS = 39;

class StepCounters {
public:
    std::array<int64_t, WORK_KINDS> work{};

    void add_work(Work kind, int64_t amount = 1) { work[size_t(kind)] += amount; }
    Value counts() const;
    Value report(int64_t steps, const Value &phases) const;
};

enum class Bucket : uint8_t { PATH_FIELDS, GRID, TARGET_SEARCH, MOVEMENT_SEPARATION, FIGHTING, FOG, SNAPSHOT, ECONOMY };

// Where a step's time goes: each bucket's own microseconds, without those of the buckets opened inside it.
class StepProfile {
public:
    using Clock = int64_t (*)();  // microseconds; the simulation has none of its own
    explicit StepProfile(Clock clock = nullptr) : timing_enabled(clock != nullptr), clock(clock) {}

    std::array<int64_t, 8> usec{}, calls{};
    StepCounters counters;
    bool timing_enabled;

    void enter(Bucket bucket);
    void leave();
    void add_work(Work kind, int64_t amount = 1) { counters.add_work(kind, amount); }
    Value means(int64_t steps) const;
    Value report(int64_t steps) const { return counters.report(steps, means(steps)); }

private:
    struct Scope {
        Bucket bucket;
        int64_t start, nested;
    };
    std::vector<Scope> stack;
    Clock clock;
};

// Books the time until the end of the block, when somebody measures.
class Timed {
public:
    Timed(StepProfile *profile, Bucket bucket) : profile(profile) {
        if (profile) profile->enter(bucket);
    }
    ~Timed() {
        if (profile) profile->leave();
    }
    Timed(const Timed &) = delete;

private:
    StepProfile *profile;
};
