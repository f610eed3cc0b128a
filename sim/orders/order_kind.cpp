/*
 * Holds one table row for each kind of order and looks it up both ways: by index from an Action,
 * by a linear search from a name. Nothing in a row says which Action it belongs to, so its
 * position alone decides.
 */
#include "sim/orders/order_kind.h"

#include <algorithm>
#include <iterator>

using enum OrderKind::Rules;
using enum Aim;

// In the order of `Action`.
static constexpr OrderKind KINDS[] = {
    {"move", ALL_UNITS, PLACE, Task::MOVE, MOVE},
    {"attack_move", ALL_UNITS, PLACE, Task::FIGHT, ATTACK_MOVE},
    {"patrol", ALL_UNITS, PLACE, Task::FIGHT},
    {"attack", ALL_UNITS, ENEMY, Task::FIGHT, ATTACK},
    {"stop", ALL_UNITS},
    {"stance", ALL_UNITS},
    {"gather", ALL_UNITS, SOURCE, Task::GATHER},
    {"build", BUILDINGS, FREE_GROUND, Task::BUILD},
    {"wall", BUILDINGS, FREE_GROUND, Task::BUILD},
    {"help", BUILDINGS, BUILDING, Task::BUILD},
    {"farm", BUILDINGS, BUILDING, Task::FARM},
    {"move_in", BUILDINGS, BUILDING, Task::ENTER},
    {"move_out", BUILDINGS},
    {"bell", BUILDINGS},
    {"train", BUILDINGS},
    {"research", REALM},
    {"advance", REALM},
    {"rearm", REALM},
    {"improve", SOME_UNITS},
    {"cancel", BUILDINGS},
    {"rally", BUILDINGS, PLACE},
    {"delete", BUILDINGS},
    {"resign", REALM},
    {"load", SOME_UNITS, NOTHING, Task::MOVE},
    {"unload", SOME_UNITS, PLACE},
    {"tribute", GOODS},
    {"gate", BUILDINGS},
    {"explore", SOME_UNITS},
    {"guard", SOME_UNITS, FRIEND},
    {"trade", GOODS},
    {"trade_route", SOME_UNITS},
    {"", GOODS},
};
// Fails to compile when a row or an Action is added alone.
static_assert(std::size(KINDS) == size_t(Action::UNKNOWN) + 1);

// A value beyond UNKNOWN gets the last row.
const OrderKind &kind_of(Action action) { return KINDS[size_t(std::min(action, Action::UNKNOWN))]; }

Action action_of(std::string_view name) {
    const auto is_called = [&](const OrderKind &kind) { return kind.name == name; };
    // The last row is left out of the search: an unmatched name ends at its index, which is
    // UNKNOWN.
    return Action(std::find_if(std::begin(KINDS), std::end(KINDS) - 1, is_called) - std::begin(KINDS));
}
