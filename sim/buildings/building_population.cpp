/*
 * Works out prices, pays them, and keeps the account of how many people a side has and may have.
 * Orders ask affordable and reason first, and transfer then moves the goods; it doesn't check the
 * stock itself. refresh rebuilds the limits and the drop-off list from the buildings, so it has to
 * run after a change in which of them work or of what type they are.
 */
#include "sim/buildings/building_population.h"

#include <algorithm>

#include "data/resource_names.h"
#include "sim/world.h"

namespace {

constexpr const char *COLUMNS[RESOURCES] = {"cost.food", "cost.wood", "cost.stone", "cost.gold", "cost.iron"};
constexpr std::string_view LACKS[RESOURCES] = {"not_enough_food", "not_enough_wood", "not_enough_stone",
                                               "not_enough_gold", "not_enough_iron"};
constexpr int32_t OPENING_PHASE = -1;

}  // namespace

Price BuildingPopulation::price(const World &w, std::string_view table, int32_t kind) {
    const Content::Table &rows = w.content().table(table);
    Price price{};
    for (int32_t r = 0; r < RESOURCES; ++r) price[size_t(r)] = float(rows.number(COLUMNS[r], kind));
    return price;
}

Price BuildingPopulation::price_of(const Value &cost) {
    Price price{};
    for (int32_t r = 0; r < RESOURCES; ++r) price[size_t(r)] = float(cost[RESOURCE_NAMES[r]].number());
    return price;
}

int32_t BuildingPopulation::age_of(const World &w, const Value &row) {
    return w.content().ages().index_of(row["age"].text("stone"));
}

std::string_view BuildingPopulation::affordable(const World &w, int32_t player, const Price &price) {
    // Names the first lack in the order of the resources, even if there are several. A stock equal
    // to the price is enough.
    for (int32_t r = 0; r < RESOURCES; ++r)
        if (price[size_t(r)] > 0.0f && w.match_state.resources[player * RESOURCES + r] < price[size_t(r)]) return LACKS[r];
    return "";
}

void BuildingPopulation::transfer(World &w, int32_t player, const Price &price, int32_t sign) {
    for (int32_t r = 0; r < RESOURCES; ++r)
        w.economy.write_stock(w, player, r, double(sign) * double(price[size_t(r)]), sign < 0);
}

std::string_view BuildingPopulation::reason(const World &w, int32_t player, int32_t extra, int32_t reserved) {
    // Summed in 64 bits so that it can't overflow. With a hard cap of 200 and a limit of 50, 51
    // needs houses, 201 is past all help, and exactly 50 is allowed.
    const int64_t wanted = int64_t(actual_population(w, player)) + reserved + extra;
    if (wanted > w.match_state.population_hardcap[player]) return "population_limit";
    return wanted > w.match_state.population_limit[player] ? "need_houses" : "";
}

int32_t BuildingPopulation::actual_population(const World &w, int32_t player) {
    if (!w.active || w.phase != OPENING_PHASE) return w.match_state.population[player];
    Headcount &count = *w.structures.headcount;
    // The units of all players are counted once and reused until the step or the number of free
    // slots changes. People inside buildings are added afresh below, so a change in moved_in shows
    // at once.
    if (count.step != w.step_index || count.free_slots != w.free_slots.size()) {
        count.step = w.step_index;
        count.free_slots = w.free_slots.size();
        count.units.assign(size_t(w.player_count), 0);
        for (int32_t i = 0; i < w.slot_count(); ++i)
            if (w.alive[i]) count.units[w.owner[i]] += w.economy.population_cost[w.type[i]];
        w.sea.count_aboard(w, count.units);
    }
    int32_t population = count.units[player];
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i] && b.owner[i] == player) population += b.moved_in[i];
    return population;
}

void BuildingPopulation::refresh(World &w) {
    const Buildings &b = w.building_state;
    MatchState &m = w.match_state;
    std::fill(m.population_limit.begin(), m.population_limit.end(), 0);
    w.economy.dropoffs.clear();
    for (int32_t i = 0; i < b.count(); ++i) {
        const int32_t type = b.type[i], player = b.owner[i];
        if (type < 0 || !b.working(i)) continue;
        // Held to the hard cap at each building: 95 plus 10 under a cap of 100 gives 100.
        m.population_limit[player] =
            std::min(m.population_hardcap[player], m.population_limit[player] + w.economy.building_population[type]);
        if (w.economy.drop_mask[type] != 0) w.economy.dropoffs.push_back(i);
    }
}
