#include "sim/work/economy.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {

constexpr int32_t RESOURCE_OF[Economy::YIELDS] = {FOOD, FOOD, FOOD, STONE, GOLD, IRON, WOOD, FOOD};
constexpr const char *CAPACITY_OF[Economy::YIELDS] = {"forage", "hunt", "fish", "stone", "gold", "iron", "forest_cell", "wheat"};

}  // namespace

void Economy::compile(World &w) {
    const Content &content = w.content();
    const Value &economy = content.source["economy"], &populating = economy["populating"];
    rules.retarget_radius = economy["retarget_radius"].number();
    rules.shore_fishing_reach = economy["shore_fishing_reach"].number();
    for (int32_t i = 0; i < YIELDS; ++i)
        rules.capacity[size_t(i)] = int32_t(economy["site_capacity"][CAPACITY_OF[i]].number());
    rules.granary_citizens = int32_t(populating["granary"].number(8));
    rules.granary_bonus = populating["granary_bonus"].number();
    rules.mine_bonus_reach = populating["mine_bonus_reach"].number(10);
    rules.mine_bonus.clear();
    for (const Value &point : populating["mine_bonus"].list())
        rules.mine_bonus.push_back({int32_t(point.at(0).number()), point.at(1).number()});

    const Content::Table &units = content.units(), &buildings = content.buildings();
    rules.farm_plot = buildings.index_of("farm_plot");
    rules.granary = buildings.index_of("granary");
    rules.settlement = buildings.index_of("settlement");
    rules.town_centre = buildings.index_of("town_centre");
    citizen.clear();
    population_cost.clear();
    for (const Value &row : units.rows) {
        citizen.push_back(row["role"].text() == "citizen");
        population_cost.push_back(int32_t(row["population"].number(1)));
    }
    drop_mask.clear();
    building_population.clear();
    for (const Value &row : buildings.rows) {
        int32_t mask = 0;
        for (const Value &taken : row["dropoff"].list())
            for (int32_t r = 0; r < RESOURCES; ++r)
                if (economy["resources"].at(size_t(r)).text() == taken.text()) mask |= 1 << r;
        drop_mask.push_back(mask);
        building_population.push_back(int32_t(row["population"].number()));
    }
    w.match_state.population_hardcap.assign(size_t(w.player_count), int32_t(economy["match_population_limit"].number()));
}

void Economy::configure(World &w) {
    compile(w);
    const size_t stocks = size_t(w.player_count) * RESOURCES;
    stock.resize(stocks, 0.0);
    stock_published.resize(stocks, 0.0f);
    dropped.resize(stocks, 0.0);
    site_remaining.assign(w.match_state.site_amount.begin(), w.match_state.site_amount.end());
    forest_remaining.clear();
    w.progression.setup(w);
    configured = true;
}

void Economy::unit(World &w, int32_t slot) {
    if (slot >= int32_t(source_kind.size())) {
        const size_t units = size_t(w.slot_count());
        source_kind.resize(units, SourceKind::NONE);
        source.resize(units, -1);
        forest_origin.resize(units, -1);
        work_cell.resize(units, -1);
        work_position.resize(units);
        dropoff.resize(units, -1);
        cargo.resize(units, 0.0);
    }
    reach.unit(slot);
    points.cancel(slot);
    spots.unit(slot);
    source_kind[slot] = SourceKind::NONE;
    source[slot] = forest_origin[slot] = work_cell[slot] = dropoff[slot] = -1;
    cargo[slot] = 0.0;
}

void Economy::begin(World &w) {
    if (!configured) return;
    dropoffs.clear();
    building_cursor = 0;
    counting->limit.assign(size_t(w.player_count), 0);
    begin_count(w);
}

void Economy::begin_count(const World &w) {
    for (std::vector<int32_t> *counts : {&counting->population, &counting->idle_citizens, &counting->idle_soldiers})
        counts->assign(size_t(w.player_count), 0);
    counting->citizens_per_resource.assign(size_t(w.player_count) * RESOURCES, 0);
}

// The sides' room and the drop-offs, a part of the buildings at a time.
bool Economy::prepare(World &w, int32_t quota) {
    const Buildings &b = w.building_state;
    for (; quota > 0 && building_cursor < b.count(); --quota, ++building_cursor) {
        const int32_t type = b.type[building_cursor], player = b.owner[building_cursor];
        if (!b.working(building_cursor) || type < 0) continue;
        if (drop_mask[type] != 0) dropoffs.push_back(building_cursor);
        int32_t &limit = counting->limit[player];
        limit = std::min(w.match_state.population_hardcap[player], limit + building_population[type]);
    }
    if (building_cursor < b.count()) return false;
    if (configured) w.match_state.population_limit = counting->limit;
    return true;
}

void Economy::count_unit(World &w, int32_t slot) {
    w.count(Work::ECONOMY_COUNT_UNITS);
    const int32_t player = w.owner[slot];
    counting->population[player] += population_cost[w.type[slot]];
    if (!citizen[w.type[slot]]) {
        const Task task = w.match_state.task[slot];
        if (task == Task::GATHER || task == Task::CARRY_BACK) ++counting->citizens_per_resource[player * RESOURCES + FOOD];  // a fishing boat
        else counting->idle_soldiers[player] += w.idle(slot);
        return;
    }
    if (w.match_state.task[slot] == Task::FIGHT && w.unit_order[slot] == NO_ORDER) w.set_task(slot, Task::IDLE);
    const Task task = w.match_state.task[slot];
    const bool works = w.goal[slot] >= 0 || task == Task::GATHER || task == Task::CARRY_BACK || task == Task::FARM;
    if (source_kind[slot] != SourceKind::NONE && works)
        ++counting->citizens_per_resource[player * RESOURCES + resource(w, source_kind[slot], source[slot])];
    else counting->idle_citizens[player] += w.idle(slot);
}

// Who has moved into a building or aboard a ship still belongs to his side.
void Economy::finish_count(World &w) {
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i]) counting->population[b.owner[i]] += b.moved_in[i];
    w.sea.count_aboard(w, counting->population);
    MatchState &m = w.match_state;
    m.population = counting->population;
    m.idle_citizens = counting->idle_citizens;
    m.idle_soldiers = counting->idle_soldiers;
    m.citizens_per_resource = counting->citizens_per_resource;
}

void Economy::recount(World &w) {
    begin_count(w);
    for (int32_t slot = 0; slot < w.slot_count(); ++slot)
        if (w.alive[slot]) count_unit(w, slot);
    finish_count(w);
}

int32_t Economy::yield(const World &w, SourceKind kind, int32_t id) const {
    if (kind == SourceKind::SITE) return w.match_state.site_kind[id];
    return kind == SourceKind::FOREST ? WOOD_CELL : WHEAT;
}

int32_t Economy::resource(const World &w, SourceKind kind, int32_t id) const { return RESOURCE_OF[yield(w, kind, id)]; }

bool Economy::available(const World &w, SourceKind kind, int32_t id) const {
    w.count(Work::ECONOMY_SOURCE_LOOKUPS);
    const MatchState &m = w.match_state;
    if (id < 0) return false;
    if (kind == SourceKind::FOREST)
        return id < w.cell_count() && w.terrain[id] == FOREST_GROUND && m.forest_wood[id] > 0.0f;
    if (kind == SourceKind::PLOT) return id < w.building_state.count() && w.building_state.working(id);
    return id < int32_t(m.site_amount.size()) && m.site_amount[id] > 0.0f;
}

Vec2 Economy::position(const World &w, SourceKind kind, int32_t id) const {
    if (kind == SourceKind::FOREST) return w.centre(id);
    return kind == SourceKind::PLOT ? w.building_state.position[id] : w.match_state.site_position[id];
}

bool Economy::is_plot_of(const World &w, int32_t player, int32_t building) const {
    return available(w, SourceKind::PLOT, building) && w.building_state.owner[building] == player &&
           w.building_state.type[building] == rules.farm_plot;
}

bool Economy::is_citizen(const World &w, int32_t slot) const {
    return w.content_mode && slot >= 0 && slot < w.slot_count() && citizen[w.type[slot]];
}

bool Economy::takes(const World &w, int32_t player, int32_t building, int32_t resource) const {
    const Buildings &b = w.building_state;
    return building >= 0 && building < b.count() && b.working(building) && b.owner[building] == player &&
           b.type[building] >= 0 && resource >= 0 && (drop_mask[b.type[building]] >> resource & 1) != 0;
}

void Economy::write_stock(World &w, int32_t player, int32_t resource, double amount, bool paying) {
    const int32_t at = player * RESOURCES + resource;
    float &shown = w.match_state.resources[at];
    if (stock_published[at] != shown) stock[at] = shown;
    stock[at] += amount;
    if (stock[at] < (paying ? 0.0005 : 0.0)) stock[at] = 0.0;
    shown = stock_published[at] = float(stock[at]);
}

std::string Economy::fault(const World &w) const {
    if (configured != w.content_mode) return "its rules are missing, or nobody works by them";
    const size_t units = w.alive.size(), stocks = configured ? size_t(w.player_count) * RESOURCES : stock.size();
    for (const size_t length : {source_kind.size(), source.size(), forest_origin.size(), work_cell.size(),
                                work_position.size(), dropoff.size(), cargo.size()})
        if (length != units) return "work of " + std::to_string(length) + " units, not " + std::to_string(units);
    if (stock.size() != stocks || stock_published.size() != stocks || dropped.size() != stocks) return "a side without a stock";
    if (!configured) return "";
    if (citizen.size() != size_t(w.content().units().count()) || population_cost.size() != citizen.size() ||
        drop_mask.size() != size_t(w.content().buildings().count()) || building_population.size() != drop_mask.size())
        return "rules for other units or buildings";
    for (const std::vector<int32_t> *people : {&population_cost, &building_population})
        for (const int32_t count : *people)
            if (count < 0 || count > 1000) return "room for no such people";
    for (const int32_t kind : {rules.farm_plot, rules.granary, rules.settlement, rules.town_centre})
        if (kind < -1 || kind >= w.content().buildings().count()) return "its rules are about unknown buildings";
    for (const double metres : {rules.retarget_radius, rules.shore_fishing_reach, rules.mine_bonus_reach})
        if (!within(metres, 0.0, 200.0)) return "its rules reach too far";
    const auto too_much = [](const Bonus &bonus) { return !within(bonus.share, 0.0, 10.0); };
    if (too_much({0, rules.granary_bonus}) || std::any_of(rules.mine_bonus.begin(), rules.mine_bonus.end(), too_much))
        return "a bonus that nobody gets";
    for (size_t i = 1; i < rules.mine_bonus.size(); ++i)
        if (rules.mine_bonus[i].citizens <= rules.mine_bonus[i - 1].citizens) return "the bonus of its mines doesn't rise";
    if (site_remaining.size() != w.match_state.site_kind.size()) return "another number of sites";
    for (const double amount : site_remaining)
        if (!(amount >= 0.0)) return "a site that owes something";
    for (const auto &wood : forest_remaining)
        if (wood.key < 0 || wood.key >= w.cell_count() || !(wood.value >= 0.0)) return "a wood that owes something";
    if (building_cursor < 0) return "a building before the first";
    for (const int32_t building : dropoffs)
        if (building < 0 || building >= w.building_state.count()) return "a drop-off that isn't there";

    OrderedMap<int32_t, int32_t> workers;
    for (size_t i = 0; i < units; ++i) {
        if (work_cell[i] < -1 || work_cell[i] >= w.cell_count() || !w.on_map(work_position[i]) || forest_origin[i] < -1 ||
            forest_origin[i] >= w.cell_count())
            return "a work cell off the map";
        if (!within(cargo[i], 0.0, 100000.0)) return "a load that nobody carries";
        if (dropoff[i] < -1 || dropoff[i] >= w.building_state.count()) return "a way to no drop-off";
        if (source_kind[i] == SourceKind::NONE) continue;
        const int32_t sources = source_kind[i] == SourceKind::SITE     ? int32_t(site_remaining.size())
                                : source_kind[i] == SourceKind::FOREST ? w.cell_count()
                                : source_kind[i] == SourceKind::PLOT   ? w.building_state.count()
                                                                       : 0;
        if (source[i] < 0 || source[i] >= sources) return "work at no source";
        ++workers[key(source_kind[i], source[i])];
    }
    if (workers.size() != reservations.size()) return "places taken at other sources";
    for (const auto &entry : workers)
        if (reservations.get(entry.key, 0) != entry.value) return "places that nobody takes";
    std::string wrong = points.fault(w);
    for (int32_t i = 0; wrong.empty() && i < w.slot_count(); ++i)
        if (w.match_state.task[i] == Task::CARRY_BACK && points.is_probing(i) && points.selected_target(i) < 0)
            wrong = "a load on its way to no drop-off";
    if (wrong.empty()) wrong = spots.fault(w);
    return wrong.empty() ? reach.fault(w) : wrong;
}
