#pragma once
#include <cstdint>
#include <string_view>

#include "engine/core/value.h"

class World;

// What a side may know of the ground, and the rules that the interface shows with the simulation's own numbers.
namespace TerrainQuestions {

struct Answer {
    std::string_view verdict;  // "ready", "pending", "unreachable" or "unknown"
    std::string_view reason;
    bool known = false;
    int32_t cells_read = 0;
};

Value cell(const World &w, int32_t player, int32_t cell);
Answer step(const World &w, int32_t player, int32_t from, int32_t to);
// Whether a way over known ground joins two cells. Reads 4096 cells at most.
Answer route(const World &w, int32_t player, int32_t from, int32_t to);

Value height_contract(const World &w);
Value improvement_contract(const World &w);

}  // namespace TerrainQuestions
