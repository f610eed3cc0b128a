#pragma once
#include <cstdint>
#include <string_view>

#include "sim/orders/command.h"
#include "sim/types.h"

// Gifts of one side to another.
namespace Tribute {
std::string_view reason(const World &w, int32_t player, const Command &command);
void apply(World &w, int32_t player, const Command &command);
}
