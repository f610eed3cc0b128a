#include "sim/realm/tribute.h"

#include "sim/buildings/building_population.h"
#include "sim/realm/market.h"
#include "sim/world.h"

static double fee(const World &w) { return w.content().source["economy"]["tribute_fee"].number(); }

std::string_view Tribute::reason(const World &w, int32_t player, const Command &command) {
    if (!command.to.right() || !command.resource.right() || !command.amount.right()) return "invalid_command";
    const double amount = *command.amount;
    if (*command.resource < 0 || *command.resource >= RESOURCES) return "invalid_command";
    // Written so that a NaN fails it, too: in a stock it would make everything free.
    if (!(amount > 0.0 && amount <= 100000.0)) return "invalid_command";
    const int64_t to = *command.to;
    if (to == player || to < 0 || to >= w.player_count || to == w.wild_player) return "invalid_command";
    if (w.match_state.out[size_t(to)]) return "already_out";
    const int32_t resource = int32_t(*command.resource);
    const double stock = w.match_state.resources[player * RESOURCES + resource];
    return stock + 0.0005 < amount * (1.0 + fee(w)) ? not_enough(resource) : "";
}

void Tribute::apply(World &w, int32_t player, const Command &command) {
    const size_t resource = size_t(*command.resource);
    const int32_t to = int32_t(*command.to);
    Price paid{}, given{};
    paid[resource] = float(*command.amount * (1.0 + fee(w)));
    given[resource] = float(*command.amount);
    BuildingPopulation::transfer(w, player, paid, -1);
    BuildingPopulation::transfer(w, to, given, +1);
    w.emit({.kind = EventKind::TRIBUTE, .player = player, .amount = *command.amount, .resource = int32_t(resource), .other = to});
}
