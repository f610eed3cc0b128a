#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/value.h"

// Where the fog's time goes. Nothing in a match reads it.
class FogProfile {
public:
    enum Phase : uint8_t {
        SETUP_RESIDUAL, GATHERING, STAMPING, COMPARING_PUBLISHING, UNITS_SEEN, REMEMBERED_BUILDINGS, REMEMBERED_RESOURCES
    };
    static constexpr size_t PHASES = 7;
    using Clock = int64_t (*)();  // microseconds; none: only count
    explicit FogProfile(Clock clock = nullptr) : clock(clock) {}

    std::array<int64_t, PHASES> usec{}, boundaries{};
    std::vector<int64_t> durations;
    int64_t updates = 0, full_refreshes = 0, refreshed_players = 0, total_usec = 0;

    void reset();
    void begin(bool full_refresh);
    void phase(Phase next);
    void player_refreshed();
    void finish();
    Value export_data(int64_t measured_steps) const;

private:
    Clock clock;
    bool open = false;
    Phase now = SETUP_RESIDUAL;
    int64_t start = 0, cursor = 0;
};
