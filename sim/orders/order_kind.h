#pragma once
#include <cstdint>
#include <string_view>

#include "sim/types.h"

enum class Action : uint8_t {
    MOVE, ATTACK_MOVE, PATROL, ATTACK, STOP, STANCE, GATHER, BUILD, WALL, HELP, FARM, MOVE_IN, MOVE_OUT, BELL, TRAIN,
    RESEARCH, ADVANCE, REARM, IMPROVE, CANCEL, RALLY, DELETE, RESIGN, LOAD, UNLOAD, TRIBUTE, GATE, EXPLORE, GUARD,
    TRADE, TRADE_ROUTE, UNKNOWN
};

// What the player still has to show on the map after he has pressed an order's button.
enum class Aim : uint8_t { NOTHING, PLACE, FREE_GROUND, SOURCE, BUILDING, FRIEND, ENEMY };

// What an order is: one row for each. Whoever treats some orders differently asks for a property, and lists no names.
struct OrderKind {
    // Who checks it and carries it out: the match itself, the module of a few kinds of units, BuildingCore, AgeState, or
    // the trade in goods, which no selection is asked about.
    enum class Rules : uint8_t { ALL_UNITS, SOME_UNITS, BUILDINGS, REALM, GOODS };

    std::string_view name;  // "attack_move"
    Rules rules;
    Aim aim = Aim::NOTHING;
    // What its units are doing. IDLE when it is done at once, or goes on for ever by giving them other orders: a guard walks
    // and fights.
    Task task = Task::IDLE;
    UnitOrder unit_order = NO_ORDER;  // that stands in their column; a patrol gives them attack-moves

    bool may_queue() const { return task != Task::IDLE; }
    bool is_job() const { return aim == Aim::SOURCE || aim == Aim::BUILDING; }  // for citizens and fishing boats
};

const OrderKind &kind_of(Action action);  // UNKNOWN has a row, too
inline std::string_view name_of(Action action) { return kind_of(action).name; }
Action action_of(std::string_view name);  // UNKNOWN for any other text
