/*
 * Measures where a step's time and work go. Timed scopes call enter and leave, which keep a stack
 * of open buckets and book each one's own time; work counters are raised separately and need no
 * clock. means turns the booked time into milliseconds a step, and StepCounters::report joins that
 * with the counters in one nested value. Times are booked only when a scope closes, so scopes
 * still open are absent from a report.
 */
#include "sim/step_profile.h"

#include <algorithm>
#include <numeric>

#include "engine/core/check.h"

namespace {

struct Kind {
    const char *name, *reason;
};
// Indexed by the number of a Work value, so the rows must stand in the order of that enum. A row
// in the wrong place would put a count under another kind's name.
constexpr Kind KINDS[] = {
    {"neighbour_queries", "spatial-grid queries (movement, separation, combat search)"},
    {"neighbour_pairs", "pairs examined inside those queries"},
    {"crossing_checks", "line_open/can_cross pairwise terrain checks"},
    {"target_searches", "combat target searches per acquiring unit"},
    {"path_field_cells", "cells written by sliced group-field BFS"},
    {"fog_cells_written", "fog cells stamped per player refresh"},
    {"movement_units", "units entering the movement helper this step"},
    {"movement_queries", "one grid query per movement helper entrant"},
    {"separation_neighbours", "neighbours examined for separation inside movement"},
    {"field_directions", "group-field direction lookups (cached per cell and step)"},
    {"fog_stamp_writes", "fog stamp writes"},
    {"fog_building_rebuilds", "remembered-building passes in a fog refresh"},
    {"fog_players_refreshed", "per-player fog refreshes"},
    {"pursuit_rays", "pursuit ray walks"},
    {"blocked_cooldown_skips", "moves skipped by the blocked cooldown"},
    {"neighbour_slide_attempts", "slide attempts blocked by a unit neighbour"},
    {"terrain_slide_attempts", "slide attempts blocked by terrain"},
    {"mask_cells", "terrain mask cells touched"},
    {"mask_method_calls", "mask method calls"},
    {"mask_fallbacks", "mask fallbacks to per-cell checks"},
    {"economy_unit_updates", "citizens looked at by the economy pass"},
    {"economy_count_units", "citizens counted per player"},
    {"economy_source_lookups", "gatherable/technology lookups during the economy pass"},
    {"economy_assigns", "new assignments to work"},
    {"economy_transits", "citizens transiting toward a work point"},
    {"point_choices", "work-point choices"},
    {"point_perimeter_cells", "perimeter cells scanned while choosing a work point"},
    {"path_field_created", "group fields created"},
    {"path_field_rebuilds", "group fields rebuilt after a topology revision"},
    {"path_routes", "single-path route requests"},
    {"path_probes", "single-path verdict probes"},
    {"neighbour_visits", "unit slots visited while scanning grid cells"},
    {"path_directions", "single-path direction queries (2S1)"},
    {"path_field_dropped", "group fields dropped as unused (2S1)"},
    {"whole_map_scans", "loops that read a whole table or the whole map (2S1)"},
    {"scan_cells", "map cells read by those whole-map loops (2S1)"},
    {"scan_unit_rows", "unit-table rows read by those loops (2S1)"},
    {"scan_building_rows", "building-table rows read by those loops (2S1)"},
    {"grid_rebuilds", "spatial-grid rebuilds (2S1)"}};
// Catches a kind added on one side only, by comparing the table's length and the last enum value
// with WORK_KINDS. It does not notice two rows that have changed places.
static_assert(std::size(KINDS) == WORK_KINDS && size_t(Work::GRID_REBUILDS) + 1 == WORK_KINDS);

// In the order of Bucket, since means uses the same index for the name and for the booked time.
constexpr const char *BUCKETS[] = {"path_fields", "grid", "target_search", "movement_separation",
                                   "fighting",    "fog",  "snapshot",      "economy"};

}  // namespace

// Kinds that were never counted appear too, with 0, so the set of keys is the same in every run.
Value StepCounters::counts() const {
    Value::Dict result;
    for (size_t i = 0; i < WORK_KINDS; ++i) result[KINDS[i].name] = work[i];
    return result;
}

Value StepCounters::report(int64_t steps, const Value &phases) const {
    // Copies chosen counters into a group of its own under shorter keys; the same numbers still
    // appear under their full names in counts.
    const auto picked = [&](std::initializer_list<std::pair<const char *, Work>> kinds) {
        Value::Dict result;
        for (const auto &kind : kinds) result[kind.first] = work[size_t(kind.second)];
        return Value(std::move(result));
    };
    std::array<int32_t, WORK_KINDS> order;
    std::iota(order.begin(), order.end(), 0);
    // Only the first three places need sorting. Equal counts are ordered by name, which makes the
    // choice the same on every run even when many counters are 0.
    std::partial_sort(order.begin(), order.begin() + 3, order.end(), [&](int32_t a, int32_t b) {
        if (work[a] != work[b]) return work[a] > work[b];
        return std::string_view(KINDS[a].name) < KINDS[b].name;
    });
    Value::List largest;
    for (int32_t i = 0; i < 3; ++i) {
        const int32_t kind = order[i];
        // With 500 counts over 200 steps, per_step is 2.5. Zero steps divide by 1, so the figure
        // is then the plain count.
        largest.push_back(Value::Dict{{"name", KINDS[kind].name},
                                      {"count", work[kind]},
                                      {"per_step", double(work[kind]) / double(std::max<int64_t>(1, steps))},
                                      {"reason", KINDS[kind].reason}});
    }
    const int64_t visits = work[size_t(Work::NEIGHBOUR_VISITS)];
    // The average of visits per moving unit also divides by at least 1: if no unit moved, it
    // equals the visits themselves.
    return Value::Dict{
        {"phase_ms", phases},
        {"economy_lookups", picked({{"source_lookups", Work::ECONOMY_SOURCE_LOOKUPS},
                                    {"count_units", Work::ECONOMY_COUNT_UNITS},
                                    {"unit_updates", Work::ECONOMY_UNIT_UPDATES},
                                    {"assigns", Work::ECONOMY_ASSIGNS},
                                    {"transits", Work::ECONOMY_TRANSITS},
                                    {"point_choices", Work::POINT_CHOICES},
                                    {"point_perimeter_cells", Work::POINT_PERIMETER_CELLS}})},
        {"path_queries_by_cause", picked({{"routes", Work::PATH_ROUTES},
                                          {"probes", Work::PATH_PROBES},
                                          {"directions", Work::PATH_DIRECTIONS},
                                          {"field_directions", Work::FIELD_DIRECTIONS}})},
        {"field_invalidations", picked({{"created", Work::PATH_FIELD_CREATED},
                                        {"rebuilt", Work::PATH_FIELD_REBUILDS},
                                        {"dropped", Work::PATH_FIELD_DROPPED}})},
        {"neighbour_visits_per_moving_unit",
         double(visits) / double(std::max<int64_t>(1, work[size_t(Work::MOVEMENT_UNITS)]))},
        {"neighbour_visits", visits},
        {"whole_map_scans", picked({{"scans", Work::WHOLE_MAP_SCANS},
                                    {"cells", Work::SCAN_CELLS},
                                    {"unit_rows", Work::SCAN_UNIT_ROWS},
                                    {"building_rows", Work::SCAN_BUILDING_ROWS},
                                    {"grid_rebuilds", Work::GRID_REBUILDS}})},
        {"largest", std::move(largest)},
        {"counts", counts()}};
}

// The scope keeps its start time and begins with no nested time. timing_enabled must not change
// while a scope is open, because enter and leave each test it and would no longer pair up.
void StepProfile::enter(Bucket bucket) {
    if (timing_enabled) stack.push_back({bucket, clock(), 0});
}

// Closes the scope opened last, so scopes must end in the reverse order of their opening, as
// block-bound Timed objects do.
void StepProfile::leave() {
    if (!timing_enabled) return;
    ASSERT(!stack.empty(), "a scope closed that nobody opened");
    const Scope scope = stack.back();
    stack.pop_back();
    const int64_t elapsed = clock() - scope.start;
    // Own time is the whole span less that of the scopes directly inside. If an outer scope runs
    // from 0 to 100 and an inner one from 20 to 50, the inner books 30 and the outer 100 - 30 =
    // 70.
    usec[size_t(scope.bucket)] += elapsed - scope.nested;
    ++calls[size_t(scope.bucket)];
    // The parent receives the full span, deeper scopes included, so each level has to tell only
    // the one above it and no time is booked twice.
    if (!stack.empty()) stack.back().nested += elapsed;
}

// Microseconds over steps, then over 1000, give milliseconds a step: 50000 µs in 100 steps make
// 0.5. Zero steps count as one.
Value StepProfile::means(int64_t steps) const {
    Value::Dict result;
    for (size_t i = 0; i < std::size(BUCKETS); ++i) result[BUCKETS[i]] = double(usec[i]) / double(std::max<int64_t>(1, steps)) / 1000.0;
    return result;
}
