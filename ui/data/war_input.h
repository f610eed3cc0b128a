#pragma once
#include <optional>
#include <string>
#include <vector>

#include "sim/orders/command.h"

// From the rows that the match offers for a selection to the buttons of the interface, and from a button to its
// command.
namespace WarInput {
// A row with the choice that its button stands for: "stance" gives four buttons, "bell" two.
struct Request {
    CommandEntry entry;
    std::string stance, attribute;
    std::optional<int64_t> count;
    std::optional<Vec2> position;
    std::string name;                   // of the button
    std::optional<int32_t> formation;   // sets the formation of group moves; no order
    int32_t resource = -1;              // of a bargain at the market
    bool buy = false;
    bool by_finger = false;             // which easily hits the wrong button
    bool operator==(const Request &) const = default;
};
std::vector<Request> requests(const CommandEntry &entry);
Command command(const Request &request);
// Whether the order can be given with a click on the map that is still to come: all that is refused is the place under
// the pointer, which may lie hidden below the very button. Buildings only call to a place, they don't go there.
bool awaits_place(const CommandEntry &entry, bool of_units);
bool is_for_soldiers(Action type);  // citizens and traders have no button for it
}  // namespace WarInput
