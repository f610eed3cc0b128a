#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "sim/orders/command.h"
#include "sim/snapshot.h"

class Window;

// The pointer's pictures: they tell what a right-click would do.
namespace Cursors {
inline constexpr const char *DIR = "assets/tolvar/ui/cursors/";

std::string_view for_intent(const std::optional<Command> &intent, const Snapshot &now);
void apply(Window &window, std::string_view name);
const std::string &current();  // the one applied last
}  // namespace Cursors
