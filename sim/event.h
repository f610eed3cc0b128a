#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "sim/types.h"

// What happened in a step, as the module wrote it down where it happened. Only the fields of its kind are set.
enum class EventKind : uint8_t {
    SPAWNED, DIED, BOARDED, LOST_AT_SEA, SHOT_FIRED, ATTACKED, CHARGE, MISS, SPLASH, SWING, KNOCKED_DOWN, REFUSED,
    BUILDING_PLACED, BUILDING_FINISHED, BUILDING_DESTROYED, SETTLEMENT_GREW, RESEARCH_DONE, AGE_REACHED, REARMED,
    PLAYER_OUT, MATCH_OVER, SITE_EMPTY, FOREST_CELLS_CLEARED, BELL_RUNG, ALL_CLEAR, TRADE, TRADE_INCOME,
    TRADE_ROUTE_LOST, TRIBUTE, IMPROVED,
    // Names that only the public list uses.
    UNIT_TRAINED, UNIT_LANDED, UNIT_DIED, UNIT_BOARDED, SHOT, HIT
};
std::string_view name_of(EventKind kind);  // "unit_trained"

struct Event {
    EventKind kind = EventKind::SPAWNED;
    int32_t slot = -1;                  // the unit that acted; -1 for a building or a projectile
    int32_t generation = ABSENT;
    TargetCode target = -1;
    int32_t player = ABSENT;
    int32_t building = -1;
    int32_t building_generation = 0;
    Vec2 position{};                    // "x" and "z", or where a building stands
    Vec2 to{};                          // where a shot is aimed
    std::string id{};                   // a content id: weapon, building, technology, age or unit
    std::string reason{};
    std::string attribute{};            // of an improvement
    std::vector<int32_t> cells{};
    double amount = 0.0;
    double gold = 0.0;
    double price = 0.0;
    int32_t resource = -1;
    int32_t site = -1;
    int32_t other = -1;                 // the receiver of a tribute
    int32_t due_step = -1;              // when a shot or a swing lands
    int32_t victims = 0, kills = 0;
    double source_height = 0.0, target_height = 0.0;
    bool from_building = false;
    bool landed = false;                // a unit put ashore, not trained
    bool buy = false;

    MEMBERS(kind, slot, generation, target, player, building, building_generation, position, to, id, reason, attribute,
            cells, amount, gold, price, resource, site, other, due_step, victims, kills, source_height, target_height,
            from_building, landed, buy)
};

// The same for everybody outside the simulation: who, where and to whom, in one shape.
struct StepEvent {
    EventKind kind = EventKind::SPAWNED;
    int64_t step = 0;
    int32_t player = -1;
    Vec2 position;
    Ref subject{-1, 0};
    Ref target{-1, 0};
    double amount = 0.0;
    Event raw;  // for the fields of its kind
};

// The step's events in their public shape: one each, in the same order.
std::vector<StepEvent> step_events(const World &w);
