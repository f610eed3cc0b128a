#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "sim/buildings/building_state.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Points that a side buys for a unit kind.
class UnitImprovements {
public:
    enum Attribute : int32_t { ATTACK, HIT_POINTS, ARMOUR, SPEED, RANGE, ATTRIBUTES };
    static constexpr const char *NAMES[ATTRIBUTES] = {"attack", "hit_points", "armour", "speed", "range"};
    static constexpr double DURATION = 25.0;  // seconds a point

    std::vector<int32_t> points;   // (side * unit_count + kind) * ATTRIBUTES + attribute
    int32_t unit_count = 0;
    std::vector<uint8_t> rearmed;  // side * rearm_count + row: unit lines that the side has moved on
    int32_t rearm_count = 0;

    void setup(World &w);
    double value(int32_t player, int32_t kind, Attribute attribute) const {
        const size_t at = size_t((player * unit_count + kind) * ATTRIBUTES + attribute);
        return kind >= 0 && kind < unit_count && player >= 0 && at < effective->size() ? double((*effective)[at]) : 0.0;
    }
    double hp_for(int32_t player, int32_t kind) const { return value(player, kind, HIT_POINTS); }
    double speed_for(int32_t player, int32_t kind) const { return value(player, kind, SPEED); }
    double reach_for(int32_t player, int32_t kind) const { return value(player, kind, RANGE); }

    std::string_view reason(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    bool completed(World &w, int32_t building, int32_t type);  // kind * ATTRIBUTES + attribute
    static bool enabled(const World &w);
    // The next point of a kind: its price and time, or why there is none. `have` tells the points spent.
    CommandEntry plan(const World &w, int32_t player, std::string_view unit) const;

    bool rearm_used(int32_t player, int32_t row) const;
    void mark_rearmed(int32_t player, int32_t row);
    void transfer(World &w, int32_t player, int32_t from, int32_t to);  // the points of a kind that is replaced

    // For the interface.
    struct Stats {
        bool known = false;  // the unit's id
        std::array<double, ATTRIBUTES> base{}, effective{};
        std::array<double, ATTRIBUTES> next{};  // each with one more point
        std::array<int32_t, ATTRIBUTES> points{};
    };
    struct Queued {
        int32_t kind = -1, attribute = 0;
        Price paid{};
        double remaining = 0.0;  // seconds
    };
    Stats effective_stats(const World &w, int32_t player, std::string_view unit) const;
    std::vector<Queued> queued(const World &w, int32_t player) const;
    static int32_t max_points(const World &w);  // of a kind, all attributes together
    int32_t spent(int32_t player, int32_t kind) const;

    std::string fault(const World &w) const;

    MEMBERS(points, unit_count, rearmed, rearm_count, effective)

private:
    int32_t next_index(const World &w, int32_t player, int32_t kind) const;
    void recompute(const World &w, int32_t player, int32_t kind);

    Unhashed<std::vector<float>> effective;  // as `points`: what the attribute is with them
};
