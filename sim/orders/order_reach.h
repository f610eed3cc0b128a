#pragma once
#include "sim/orders/command.h"

class World;

// What lies out of an order's reach. Whoever orders with a pointer is helped here: his units go as near as they can, and he
// hears at once when that would change nothing. Rivals know their ground and do without.
namespace OrderReach {
// The same order; a walk to where its units can't stand or get ends as near as they can.
Command within_reach(const World &w, Command asked);
// They stand there already, between walls or at a shore.
bool is_shut_in(const World &w, const Command &asked, const Command &sent);
// Ships alone are sent, by an order that is valid, against a target that they can't hit from the water.
bool is_far_inland(const World &w, const Command &attack);
}  // namespace OrderReach
