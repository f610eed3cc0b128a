#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "ai/rival_view.h"
#include "sim/orders/command.h"

class World;

// What the match answers a rival. No step runs while it decides, so each answer is kept until the decision ends.
class Asked {
public:
    Asked() = default;
    Asked(const World &world, int32_t player) : world(&world), player(player) {}

    // The row of the menu that such an order would use; null when it isn't offered at all.
    const CommandEntry *command(const Command &order);
    // What the building trains, in the menu's order; those for which there is no money yet too.
    const std::vector<CommandEntry> &training(Ref building);
    // Why the building can't stand there, or "". Nor may it close the only way past it.
    std::string_view refusal_at(std::string_view id, int32_t cell);
    // Why it can stand nowhere, or "".
    std::string_view refusal_anywhere(std::string_view id) const;
    // How many fields a granary would have there.
    int32_t granary_plots(int32_t cell);

private:
    const World *world = nullptr;
    int32_t player = -1;
    std::map<std::string, std::vector<CommandEntry>> commands;  // none or one
    std::map<int32_t, std::vector<CommandEntry>> trained;       // by building
    OrderedMap<int64_t, std::string_view> places;
    OrderedMap<int32_t, int32_t> plots;
};
