#include "play/hand/input_world.h"

#include "play/match.h"
#include "sim/orders/order_reach.h"

// The match has one answer for a building that is missing and for the one in question, when that isn't finished.
static void name_unfinished(const World &world, const Command &asked, CommandEntry &entry) {
    const bool one = entry.reason == "need_buildings" && asked.building.right() && MatchApi::valid_ref(world, *asked.building, true);
    if (one && !world.building_state.finished(asked.building->slot)) entry.reason = "unfinished";
}

std::vector<CommandEntry> InputWorld::commands_for(int32_t player, const Command &selection) const {
    std::vector<CommandEntry> entries = match.world->commands_for(player, selection);
    for (CommandEntry &entry : entries) name_unfinished(*match.world, selection, entry);
    return entries;
}
std::optional<CommandEntry> InputWorld::command_entry(int32_t player, const Command &command) const {
    const World &world = *match.world;
    std::optional<CommandEntry> entry = world.command_entry(player, OrderReach::within_reach(world, command));
    if (entry) name_unfinished(world, command, *entry);
    if (command.type == Action::ATTACK && entry && entry->available() && OrderReach::is_far_inland(world, command))
        entry->reason = "too_far_inland";
    return entry;
}
bool InputWorld::lost_without(int32_t player, const std::vector<Ref> &buildings) const {
    return match.world->progression.lost_without(*match.world, player, buildings);
}
PickResult InputWorld::pick(int32_t player, Vec2 position, double radius) const { return match.world->pick(player, position, radius); }
PlacementVerdict InputWorld::can_place(int32_t player, std::string_view id, int32_t cell) const {
    return match.world->can_place(player, id, cell);
}
PlacementVerdict InputWorld::wall_cells(int32_t player, int32_t first, int32_t last) const {
    return match.world->wall_cells(player, first, last);
}
PlacementVerdict InputWorld::granary_plots(int32_t player, int32_t cell) const { return match.world->granary_plots(player, cell); }
BuildingQuestions::Farmers InputWorld::farmers(int32_t granary) const { return BuildingQuestions::farmers(*match.world, granary); }

Verdict InputWorld::order(int32_t player, const Command &command) {
    World &world = *match.world;
    const Command sent = OrderReach::within_reach(world, command);
    const Verdict verdict = OrderReach::is_shut_in(world, command, sent) ? Verdict{"unreachable"}
                            : match.net                                  ? match.net->order(player, sent)
                                                                         : world.order(player, sent);
    // Whatever shows the order has the place that was clicked: another one would tell of ground that the player hasn't seen.
    match.presentation.record_order(player, command, verdict);
    return verdict;
}
