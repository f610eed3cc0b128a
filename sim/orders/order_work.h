#pragma once
#include <cstdint>
#include <span>

class World;

// Orders are carried out once a step: those that wait, what the standing orders want, and then every unit's part.
//
//     Command --MatchApi::apply--> CommandJob --> the units' own columns
namespace OrderWork {
void carry_out(World &w);
// These cells have just been closed: whoever is on his way there is sent again, and so to the nearest place beside them.
void send_beside(World &w, std::span<const int32_t> closed);
}  // namespace OrderWork
