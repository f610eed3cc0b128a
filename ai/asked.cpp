#include "ai/asked.h"

#include <algorithm>

#include "sim/buildings/footprint.h"
#include "sim/world.h"

// Whether a building there would part the land round it: nobody could pass any more, neither its owner's army nor those
// who come for it. A way round has to lie within so many cells.
static bool closes_way(const World &w, int32_t player, GridPoint extent, int32_t cell) {
    constexpr int32_t ROUND = 12;
    constexpr size_t NOOK_CELLS = 2;
    const int32_t x0 = cell % w.width, z0 = cell / w.width, x1 = x0 + extent.x, z1 = z0 + extent.z;
    const int32_t west = std::max(0, x0 - ROUND), north = std::max(0, z0 - ROUND);
    const int32_t east = std::min(w.width, x1 + ROUND), south = std::min(w.width, z1 + ROUND), columns = east - west;
    const int32_t *mask = w.topology.mask_of(w, LAND);
    std::vector<uint8_t> seen(size_t(columns) * size_t(south - north));
    std::vector<GridPoint> found;
    const auto visit = [&](int32_t x, int32_t z) {
        if (x < west || x >= east || z < north || z >= south || (x >= x0 && x < x1 && z >= z0 && z < z1)) return;
        uint8_t &known = seen[size_t((z - north) * columns + x - west)];
        if (known || !Topology::lets_in(mask[z * w.width + x], player)) return;
        known = 1;
        found.push_back({x, z});
    };
    // The land round it in pieces. A nook between houses is none, but in a clearing its builders would be closed in.
    int32_t pieces = 0;
    const auto explore = [&](int32_t x, int32_t z) {
        found.clear();
        visit(x, z);
        bool leads_on = false;
        for (size_t i = 0; i < found.size(); ++i) {
            const GridPoint at = found[i];
            leads_on = leads_on || at.x == x0 - ROUND || at.x == x1 + ROUND - 1 || at.z == z0 - ROUND || at.z == z1 + ROUND - 1;
            visit(at.x - 1, at.z), visit(at.x + 1, at.z), visit(at.x, at.z - 1), visit(at.x, at.z + 1);
        }
        pieces += leads_on || found.size() >= NOOK_CELLS;
    };
    for (int32_t x = x0; x < x1; ++x) explore(x, z0 - 1), explore(x, z1);
    for (int32_t z = z0; z < z1; ++z) explore(x0 - 1, z), explore(x1, z);
    return pieces > 1;
}

const CommandEntry *Asked::command(const Command &order) {
    // Of all orders only those to buildings are asked for twice: each plan weighs them.
    std::string key;
    if (order.building.right() && !order.units.given())
        key = std::to_string(int(order.type)) + ' ' + std::to_string(order.building->slot) + ' ' +
              order.id.or_else("") + ' ' + order.attribute.or_else("");
    auto [found, fresh] = commands.try_emplace(key);
    if (fresh || key.empty()) {
        std::optional<CommandEntry> entry = world->command_entry(player, order);
        found->second.clear();
        if (entry) found->second.push_back(std::move(*entry));
    }
    return found->second.empty() ? nullptr : &found->second.front();
}

const std::vector<CommandEntry> &Asked::training(Ref building) {
    const auto [found, fresh] = trained.try_emplace(building.slot);
    if (!fresh) return found->second;
    Command train;
    train.type = Action::TRAIN;
    train.building = building;
    const int32_t type = world->building_state.type[building.slot];
    for (const Value &id : world->content().buildings().row(type)["trains"].list()) {
        train.id = id.text();
        if (std::optional<CommandEntry> entry = world->command_entry(player, train)) found->second.push_back(std::move(*entry));
    }
    return found->second;
}

std::string_view Asked::refusal_at(std::string_view id, int32_t cell) {
    const Content::Table &kinds = world->content().buildings();
    const int64_t key = int64_t(kinds.index_of(id)) << 32 | uint32_t(cell);
    if (const std::string_view *known = places.find(key)) return *known;
    std::string_view reason = world->can_place(player, id, cell).reason;
    if (reason.empty() && closes_way(*world, player, cells_of(kinds.row(id)), cell)) reason = "no_space";
    return places[key] = reason;
}

std::string_view Asked::refusal_anywhere(std::string_view id) const { return world->place_refusal(player, id); }

int32_t Asked::granary_plots(int32_t cell) {
    if (const int32_t *known = plots.find(cell)) return *known;
    const PlacementVerdict answer = world->granary_plots(player, cell);
    int32_t room = 0;
    for (const Verdict &plot : answer.verdicts) room += plot.ok();
    return plots[cell] = answer.ok() ? room : 0;
}
