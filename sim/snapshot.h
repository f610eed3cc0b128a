#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "sim/buildings/building_state.h"
#include "sim/craft/sea.h"
#include "sim/craft/sky.h"
#include "sim/event.h"
#include "sim/match_state.h"
#include "sim/orders/order_queue.h"
#include "sim/realm/market.h"
#include "sim/realm/trade.h"
#include "sim/sight/fog_state.h"
#include "sim/types.h"

// What the match looks like after a whole step, for everybody outside: picture, interface, sound, rivals, peers.
// Never changed once it is given out; "is this new?" is a comparison of pointers.
struct Snapshot {
    int64_t step = 0;
    // Per unit slot, free slots included.
    std::vector<uint8_t> alive;
    std::vector<int32_t> generation, owner, type;
    std::vector<float> x, z, facing;
    std::vector<Anim> animation;
    std::vector<int32_t> animation_start_step;
    std::vector<float> health_fraction;  // 0 for a dead unit
    std::vector<UnitOrder> unit_order;
    std::vector<TargetCode> target;
    std::vector<uint8_t> idle, idle_settling, charging;
    std::vector<float> motion_speed, motion_accel, motion_turn;

    MatchState match;
    Buildings buildings;
    std::vector<StepEvent> events;
    std::vector<int32_t> improvement_points;
    std::vector<uint8_t> rearmed;
    std::vector<double> dropped_cargo;

    std::vector<OrderQueue::Plan> order_plans;  // by rising slot
    std::vector<int32_t> exploring;
    std::vector<std::pair<int32_t, int32_t>> guarding;  // guard and ward
    Market::Prices market;
    std::vector<Trade::Link> trade_routes;
    Sea::View sea;   // empty until there are ships
    Sky::View sky;   // empty until there are planes
    std::shared_ptr<const FogState::Memory> fog_memory;  // none without fog

    int32_t unit_count() const { return int32_t(alive.size()); }
    Vec2 position(int32_t slot) const { return {x[slot], z[slot]}; }
    bool lives(Ref unit) const {
        return unit.slot >= 0 && unit.slot < unit_count() && alive[unit.slot] && generation[unit.slot] == unit.generation;
    }
};
using SnapshotPtr = std::shared_ptr<const Snapshot>;
