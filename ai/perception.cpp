/*
 * Turns a snapshot of the whole match into the RivalView of one player, holding what he owns, sees
 * or remembers. read fills a fresh view from the units, the events and the buildings, and then
 * from the fog memory if there is one. Roles, forest cells and the frontier are kept between calls
 * and worked out again only when the data behind them has changed.
 */
#include "ai/perception.h"

#include <cmath>

#include "engine/core/contains.h"

// A player is his own friend even without an entry in the list. An owner below zero or beyond the
// list is nobody else's friend.
bool Perception::is_friend(const Snapshot &s, int32_t player, int32_t other) const {
    if (player == other) return true;
    const std::vector<SeatEntry> &seats = s.match.players;
    if (other < 0 || size_t(other) >= seats.size() || size_t(player) >= seats.size()) return false;
    const auto team = [&](int32_t seat) { return seats[size_t(seat)].team < 0 ? seat : seats[size_t(seat)].team; };
    return team(player) == team(other);
}

RivalView Perception::read(const Snapshot &s, int32_t player, const Content &content) {
    // Roles are cached for one Content, told by its address, so that units need no lookup of text
    // each step.
    if (roles_of != &content) {
        roles_of = &content;
        roles.clear();
        for (int32_t kind = 0; kind < content.units().count(); ++kind) roles.push_back(content.units().text(kind, "role"));
    }
    RivalView view;
    view.step = s.step;
    view.age = s.match.age[size_t(player)];
    view.population = s.match.population[size_t(player)];
    view.limit = s.match.population_limit[size_t(player)];
    view.hardcap = s.match.population_hardcap[size_t(player)];
    for (int32_t r = 0; r < RESOURCES; ++r) view.resources[size_t(r)] = s.match.resources[size_t(player * RESOURCES + r)];
    view.market = s.market;
    // Only a first value: read_woods replaces it with the width of the wood grid.
    view.width = s.match.sight_width * 2;

    read_units(s, player, view);
    for (const StepEvent &event : s.events)
        if (event.player == player)
            view.events.push_back({event.kind, event.step, event.position, event.subject, event.target});
    read_buildings(s, player, content, view);
    if (s.fog_memory) read_memory(s, player, content, view);
    return view;
}

// Own citizens go to view.units and all other own units to view.soldiers. Others are listed only
// if visible and not friends; allied units appear nowhere. visible_to has one bit for each player:
// a value of 6, binary 110, means players 1 and 2 see the unit.
void Perception::read_units(const Snapshot &s, int32_t player, RivalView &view) const {
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        if (!s.alive[slot]) continue;
        const int32_t type = s.type[slot];
        const std::string_view role = size_t(type) < roles.size() ? roles[size_t(type)] : std::string_view();
        const Ref ref{slot, s.generation[slot]};
        if (s.owner[slot] == player) {
            RivalView::Unit unit;
            unit.ref = ref;
            unit.type = type;
            unit.role = role;
            unit.position = s.position(slot);
            unit.task = s.match.task[slot];
            unit.target_kind = s.match.task_target_kind[slot];
            unit.target = s.match.task_target[slot];
            unit.target_generation = s.match.task_target_generation[slot];
            unit.carried = s.match.carried_kind[slot];
            unit.carried_amount = s.match.carried_amount[slot];
            unit.health = s.health_fraction[slot];
            unit.order = s.unit_order[slot];
            unit.aim = s.target[slot];
            if (role == "citizen") {
                view.units.push_back(unit);
                continue;
            }
            // A soldier who has done what he was told keeps that task; he counts as idle all the same.
            if (s.idle[slot]) unit.task = Task::IDLE;
            view.soldiers.push_back(unit);
        } else if ((s.match.visible_to[slot] >> player & 1) && !is_friend(s, player, s.owner[slot])) {
            view.enemies.push_back({ref, type, role, s.position(slot), s.health_fraction[slot], s.owner[slot]});
        }
    }
    for (RivalView::Unit &unit : view.soldiers)
        unit.exploring = contains(s.exploring, unit.ref.slot);

    // cargo counts all who are aboard, but passengers leaves out the citizens. Each passenger
    // carries the ref of his transport, not one of his own.
    for (const Sea::Cargo &aboard : s.sea.cargo) {
        if (aboard.transport >= s.unit_count() || s.owner[aboard.transport] != player) continue;
        view.cargo[aboard.transport] = int32_t(aboard.kinds.size());
        for (const int32_t kind : aboard.kinds)
            if (roles[size_t(kind)] != "citizen")
                view.passengers.push_back({kind, roles[size_t(kind)], {aboard.transport, s.generation[aboard.transport]}});
    }
}

void Perception::read_buildings(const Snapshot &s, int32_t player, const Content &content, RivalView &view) const {
    const Buildings &b = s.buildings;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        if (!b.alive[slot] || b.owner[slot] != player) continue;
        RivalView::Building building;
        building.ref = {slot, b.generation[slot]};
        building.type = b.type[slot];
        if (b.type[slot] >= 0) building.id = content.buildings().ids[size_t(b.type[slot])];
        building.position = b.position[slot];
        building.cell = b.cell[slot];
        building.progress = b.progress[slot];
        // The queues of all buildings lie in one list: at a length of 5, slot 3 would own places
        // 15 to 19. Empty places are skipped, so queue.size() is the number waiting.
        for (int32_t place = slot * QUEUE_LENGTH; place < (slot + 1) * QUEUE_LENGTH; ++place)
            if (b.queue_kind[place] != QueueKind::EMPTY)
                building.queue.push_back({b.queue_kind[place], b.queue_type[place], b.queue_population[place]});
        building.rally_kind = b.rally_kind[slot];
        building.rally_target = b.rally_target[slot];
        building.moved_in = b.moved_in[slot];
        building.plot_parent = b.plot_granary[slot];
        building.plot_generation = b.plot_granary_generation[slot];
        view.buildings.push_back(std::move(building));
    }
}

// Gives what the player remembers, which may be out of date. Sites known to be used up are left
// out, so the searches in RivalEconomy never meet them.
void Perception::read_memory(const Snapshot &s, int32_t player, const Content &content, RivalView &view) {
    const FogState::Memory &memory = *s.fog_memory;
    if (size_t(player) < memory.sites.size()) {
        const std::vector<RememberedSite> &sites = memory.sites[size_t(player)];
        for (int32_t slot = 0; slot < int32_t(sites.size()); ++slot) {
            const RememberedSite &site = sites[size_t(slot)];
            if (site.known && site.amount > 0)
                view.sites.push_back({slot, SiteKind(site.kind), site.position, site.amount});
        }
    }

    if (size_t(player) < memory.forest_wood.size()) read_woods(memory.forest_wood[size_t(player)], view);
    if (size_t(player) < s.match.sight.size()) read_frontier(s.match.sight[size_t(player)], s.match.sight_width, view);

    for (const RememberedBuilding &seen : memory.buildings) {
        if (!seen.known || seen.player != player || is_friend(s, player, seen.owner)) continue;
        if (size_t(seen.owner) < s.match.out.size() && s.match.out[size_t(seen.owner)]) continue;  // fallen, as everybody has heard
        RivalView::KnownBuilding building;
        if (seen.type >= 0) building.kind = content.buildings().ids[size_t(seen.type)];
        building.owner = seen.owner;
        building.position = seen.position;
        building.cell = seen.cell;
        building.slot = seen.slot;
        building.generation = seen.generation;
        building.progress = seen.progress;
        view.enemy_buildings.push_back(building);
    }
}

void Perception::read_woods(const SharedBlocks<float> &now, RivalView &view) {
    // The grid is square, so 65536 cells give a width of 256. Rounding protects against a root
    // that comes out slightly too small.
    view.width = int32_t(std::lround(std::sqrt(double(now.size()))));
    if (!now.same_as(wood)) {
        // Nearly always a few cells lost a little wood and none its last.
        bool changed = wood.size() != now.size();
        // Only a cell that crosses zero alters the list; a loss from 5 to 4 does not. If the sizes
        // differ, changed is already true and wood[i], which might not exist, is not read.
        now.each_change(wood, [&](size_t from, size_t to) {
            for (size_t i = from; !changed && i < to; ++i) changed = (wood[i] > 0) != (now[i] > 0);
        });
        if (changed) {
            const std::vector<float> after = now.values();
            // Filled by rising index, so the list is sorted. RivalEconomy::count_jobs relies on
            // that for its binary search.
            std::vector<int32_t> cells;
            for (size_t i = 0; i < after.size(); ++i)
                if (after[i] > 0) cells.push_back(int32_t(i));
            forests = std::move(cells);
        }
        // Stored even if the list stayed the same, so the next comparison covers only newer
        // changes.
        wood = now;
    }
    view.forests = forests;
}

void Perception::read_frontier(const Shared<uint8_t> &tiles, int32_t width, RivalView &view) {
    if (!tiles.same_as(sight)) {
        std::vector<Vec2> edge;
        const uint8_t *at = tiles.data();
        // A tile is on the frontier if it is seen and one of its four neighbours is not. The edge
        // of the map does not count as unseen, and the tests of x and z keep the reads inside the
        // grid. Tile 3, 0 yields the centre 14, 2.
        for (int32_t z = 0; z < width; ++z)
            for (int32_t x = 0; x < width; ++x, ++at)
                if (*at && ((x > 0 && !at[-1]) || (x + 1 < width && !at[1]) || (z > 0 && !at[-width]) ||
                            (z + 1 < width && !at[width])))
                    edge.push_back({float((x + 0.5) * 4), float((z + 0.5) * 4)});
        frontier = std::move(edge);
        sight = tiles;
    }
    view.frontier = frontier;
}
