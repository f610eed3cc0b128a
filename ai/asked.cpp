#include "ai/asked.h"

#include "sim/world.h"

const CommandEntry *Asked::command(const Command &order) {
    // Of all orders only those to buildings are asked for twice: each plan weighs them.
    std::string key;
    if (order.building.right() && !order.units.given())
        key = std::to_string(int(order.type)) + ' ' + std::to_string(order.building->slot) + ' ' +
              order.id.or_else("") + ' ' + order.attribute.or_else("");
    auto [found, fresh] = commands.try_emplace(key);
    if (fresh || key.empty()) {
        std::optional<CommandEntry> entry = order.id.right() ? world->command_entry(player, order, order.type, *order.id)
                                                             : world->command_entry(player, order, order.type);
        found->second.clear();
        if (entry) found->second.push_back(std::move(*entry));
    }
    return found->second.empty() ? nullptr : &found->second.front();
}

const std::vector<CommandEntry> &Asked::training(Ref building) {
    const auto [found, fresh] = trained.try_emplace(building.slot);
    if (!fresh) return found->second;
    Command selection;
    selection.building = building;
    const int32_t type = world->building_state.type[building.slot];
    for (const Value &id : world->content().buildings().row(type)["trains"].list())
        if (std::optional<CommandEntry> entry = world->command_entry(player, selection, Action::TRAIN, id.text()))
            found->second.push_back(std::move(*entry));
    return found->second;
}

std::string_view Asked::place(std::string_view id, int32_t cell) {
    const int64_t key = int64_t(world->content().buildings().index_of(id)) << 32 | uint32_t(cell);
    if (const std::string_view *known = places.find(key)) return *known;
    return places[key] = world->can_place(player, id, cell).reason;
}

std::string_view Asked::place_anywhere(std::string_view id) const { return world->place_refusal(player, id); }

int32_t Asked::granary_plots(int32_t cell) {
    if (const int32_t *known = plots.find(cell)) return *known;
    const PlacementVerdict answer = world->granary_plots(player, cell);
    int32_t room = 0;
    for (const Verdict &plot : answer.verdicts) room += plot.ok();
    return plots[cell] = answer.ok() ? room : 0;
}
