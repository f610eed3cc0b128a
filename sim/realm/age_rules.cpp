#include "sim/realm/age_rules.h"

#include <algorithm>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/buildings/building_population.h"
#include "sim/world.h"

const Value::List &AgeRules::ladder(const World &w) { return w.content().source["economy"]["age_up"].list(); }

const Value &AgeRules::advance_row_for(const World &w, int32_t player) {
    const Value::List &rows = ladder(w);
    return rows[size_t(std::clamp(w.match_state.age[player] + 1, 0, int32_t(rows.size()) - 1))];
}

int32_t AgeRules::end_age(const World &w, int32_t player) {
    const int32_t last = std::max(0, int32_t(ladder(w).size()) - 1);
    const std::vector<SeatEntry> &seats = w.match_state.players;
    return player < int32_t(seats.size()) ? std::clamp(seats[player].end_age, 0, last) : last;
}

std::string_view AgeRules::can_advance(const World &w, int32_t player) {
    return w.match_state.age[player] >= end_age(w, player) ? "age_beyond_end" : "";
}

int32_t AgeRules::counted_buildings(const World &w, int32_t player, int32_t limit) {
    const Buildings &b = w.building_state;
    const Content::Table &kinds = w.content().buildings();
    const Value &wanted = advance_row_for(w, player)["required_building_ids"];
    std::vector<uint8_t> counts(size_t(kinds.count()));
    for (int32_t kind = 0; kind < kinds.count(); ++kind) {
        counts[size_t(kind)] = wanted.list().empty()
                                   ? BuildingPopulation::age_of(w, kinds.row(kind)) <= w.match_state.age[player]
                                   : lists(wanted, kinds.ids[kind]);
    }
    int32_t found = 0;
    bool first_town = true;  // it never counts, and no other takes its place when it has fallen
    for (int32_t i = 0; i < b.count() && found < limit; ++i) {
        if (b.owner[i] != player || b.type[i] < 0) continue;
        if (b.type[i] == w.economy.rules.town_centre && std::exchange(first_town, false)) continue;
        found += b.working(i) && counts[size_t(b.type[i])];
    }
    return found;
}

int32_t AgeRules::needed_buildings(const World &w, int32_t player) {
    return std::max(0, int32_t(advance_row_for(w, player)["requires_current_age_buildings"].number()));
}

namespace {

bool knows_the_steps_before(const World &w, int32_t player, const Value &row) {
    for (const Value &before : row["requires"].list()) {
        const int32_t technology = w.content().technologies().index_of(before.text());
        if (technology < 0 || !w.match_state.knows(player, technology)) return false;
    }
    return true;
}

bool known_or_queued(const World &w, int32_t player, int32_t technology) {
    return w.match_state.knows(player, technology) || w.structures.queues.holds(w, player, QueueKind::RESEARCH, technology);
}

std::string_view advance_reason(const World &w, int32_t player, int32_t building) {
    if (w.building_state.type[building] != w.economy.rules.town_centre) return "need_buildings";
    if (const std::string_view refused = AgeRules::can_advance(w, player); !refused.empty()) return refused;
    if (w.structures.queues.holds(w, player, QueueKind::ADVANCE)) return "invalid_command";
    const int32_t need = AgeRules::needed_buildings(w, player);
    return need > 0 && AgeRules::counted_buildings(w, player, need) < need ? "need_buildings" : "";
}

std::string_view research_reason(const World &w, int32_t player, int32_t building, const Given<std::string> &id) {
    const Content::Table &technologies = w.content().technologies();
    if (!id.right()) return "invalid_command";
    const int32_t technology = technologies.index_of(*id);
    if (technology < 0) return "unknown_data_id";
    if (!contains(AgeRules::IDS, *id)) return "not_implemented";
    const Value &row = technologies.row(technology);
    if (BuildingPopulation::age_of(w, row) > w.match_state.age[player]) return "need_age";
    const int32_t type = w.building_state.type[building];
    if (type < 0 || w.content().buildings().ids[type] != row["building"].text()) return "need_buildings";
    if (known_or_queued(w, player, technology)) return "invalid_command";
    return knows_the_steps_before(w, player, row) ? "" : "need_research";
}

}  // namespace

bool AgeRules::offered(const World &w, int32_t player, int32_t technology) {
    const Value &row = w.content().technologies().row(technology);
    return BuildingPopulation::age_of(w, row) <= w.match_state.age[player] && !known_or_queued(w, player, technology) &&
           knows_the_steps_before(w, player, row);
}

std::string_view AgeRules::reason(const World &w, int32_t player, const Command &command) {
    if (!command.building.right()) return "invalid_command";
    if (command.queue) return "not_implemented";
    const int32_t building = command.building->slot;
    if (!w.building_state.finished(building)) return "need_buildings";
    const bool research = command.type == Action::RESEARCH;
    const std::string_view refused =
        research ? research_reason(w, player, building, command.id) : advance_reason(w, player, building);
    if (!refused.empty()) return refused;
    if (w.structures.queues.count(w, building) >= QUEUE_LENGTH) return "queue_full";
    const Content::Table &technologies = w.content().technologies();
    const Value &row = research ? technologies.row(*command.id) : advance_row_for(w, player);
    return BuildingPopulation::affordable(w, player, BuildingPopulation::price_of(row["cost"]));
}
