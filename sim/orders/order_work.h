#pragma once

class World;

// Orders are carried out once a step: those that wait, what the standing orders want, and then every unit's part.
//
//     Command --MatchApi::apply--> CommandJob --> the units' own columns
namespace OrderWork {
void carry_out(World &w);
}
