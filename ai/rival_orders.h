#pragma once
#include <utility>
#include <vector>

#include "sim/orders/command.h"

// The beginnings of every order that a rival gives; who needs more sets it:
//
//     Command move = units_order(Action::MOVE, {scout.ref});
//     move.position = goal;
inline Command units_order(Action type, std::vector<Ref> units) {
    Command order;
    order.type = type;
    order.units = std::move(units);
    return order;
}
inline Command building_order(Action type, Ref building) {
    Command order;
    order.type = type;
    order.building = building;
    return order;
}
