#pragma once
#include "engine/core/value.h"
#include "sim/event.h"
#include "sim/orders/command.h"
#include "sim/sight/match_picking.h"

// What the match answers, as dictionaries for reports and for scripts in the page.
namespace Records {
Value of(Ref ref);
Value of(const std::vector<Ref> &refs);
Value of(Verdict verdict);
Value of(const StepEvent &event);
Value of(const CommandEntry &entry);
Value of(const PlacementVerdict &verdict);
Value of(const PickResult &picked);
}  // namespace Records
