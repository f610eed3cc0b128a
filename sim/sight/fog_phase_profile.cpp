#include "sim/sight/fog_phase_profile.h"

#include <algorithm>
#include <numeric>

#include "engine/core/check.h"

void FogProfile::reset() {
    ASSERT(!open, "a bracket is open");
    *this = FogProfile(clock);
}

void FogProfile::begin(bool full_refresh) {
    ASSERT(!open, "a bracket is open");
    open = true;
    ++(full_refresh ? full_refreshes : updates);
    now = SETUP_RESIDUAL;
    ++boundaries[now];
    if (clock) start = cursor = clock();
}

void FogProfile::phase(Phase next) {
    ASSERT(open, "no bracket is open");
    if (clock) {
        const int64_t time = clock();
        usec[now] += time - cursor;
        cursor = time;
    }
    now = next;
    ++boundaries[next];
}

void FogProfile::player_refreshed() {
    ASSERT(open, "no bracket is open");
    ++refreshed_players;
}

void FogProfile::finish() {
    ASSERT(open, "no bracket is open");
    if (clock) {
        const int64_t time = clock();
        usec[now] += time - cursor;
        total_usec += time - start;
        durations.push_back(time - start);
    }
    open = false;
}

Value FogProfile::export_data(int64_t measured_steps) const {
    ASSERT(!open && measured_steps > 0, "nothing was measured");
    static constexpr const char *NAMES[PHASES] = {"setup_residual",     "gathering_sources",    "stamping_including_unit_filtering",
                                                  "comparing_publishing", "marking_units_seen", "remembered_buildings",
                                                  "remembered_resources"};
    const double steps = double(measured_steps);
    const double calls = double(std::max<int64_t>(1, updates + full_refreshes));
    const double players = double(std::max<int64_t>(1, refreshed_players));
    const int64_t sum = std::accumulate(usec.begin(), usec.end(), int64_t(0));
    ASSERT(sum == total_usec, "Exclusive phases must account for the entire clock bracket");
    Value::Dict parts;
    for (size_t i = 0; i < PHASES; ++i)
        parts[NAMES[i]] = Value::Dict{{"usec", usec[i]},
                                      {"boundaries", boundaries[i]},
                                      {"usec_per_step", double(usec[i]) / steps},
                                      {"usec_per_call", double(usec[i]) / calls},
                                      {"usec_per_refreshed_player", double(usec[i]) / players}};
    return Value::Dict{{"timing_enabled", clock != nullptr},
                       {"measured_steps", measured_steps},
                       {"update_calls", updates},
                       {"full_refresh_calls", full_refreshes},
                       {"refreshed_players", refreshed_players},
                       {"total_usec", total_usec},
                       {"sum_parts_usec", sum},
                       {"usec_per_step", double(total_usec) / steps},
                       {"duration_usec", durations},
                       {"parts", std::move(parts)},
                       {"clock_scope", "begin first timestamp to finish timestamp; diagnostic hook overhead included; "
                                       "external caller envelope separately measured"}};
}
