#include <algorithm>

#include "engine/core/contains.h"
#include "sim/buildings/building_population.h"
#include "sim/buildings/building_questions.h"
#include "sim/realm/age_state.h"
#include "sim/realm/rearm_fee.h"
#include "sim/world.h"

// A row of the upgrades document turns one unit kind into another, everywhere at once. The rows of a line that open with
// the same age form a tier: they are bought together.

namespace {

const Value &upgrades(const World &w) { return w.content().source["upgrades"]; }

}  // namespace

const AgeState::Lines &AgeState::unit_lines(const World &w) const {
    const Value::List &document = upgrades(w)["rearming"].list();
    const size_t kinds = size_t(w.content().units().count());
    if (lines->out.size() == kinds) return *lines;
    *lines = {};
    lines->out.resize(kinds);
    lines->into.resize(kinds);
    for (const Value &entry : document) {
        const std::string &from = entry["from"].text();
        Row row;
        row.line = entry["line"].text();
        row.age = w.content().ages().index_of(entry["age"].text());
        row.from = w.content().units().index_of(from);
        row.to = w.content().units().index_of(entry["to"].text());
        row.building = w.content().buildings().index_of(entry["building"].text());
        row.hidden = contains(MatchApi::HIDDEN_UNIT_IDS, from);
        row.keeps_health = entry["preserve_health_fraction"].boolean();
        const int32_t index = int32_t(lines->rows.size());
        if (row.from >= 0) lines->out[size_t(row.from)].push_back(index);
        if (row.to >= 0) lines->into[size_t(row.to)].push_back(index);
        lines->rows.push_back(std::move(row));
    }
    return *lines;
}

int32_t AgeState::start_age(const World &w, int32_t player) {
    const std::vector<SeatEntry> &seats = w.match_state.players;
    return player < int32_t(seats.size()) ? seats[player].start_age : w.match_state.age[player];
}

// What opened before the match began is everybody's.
bool AgeState::bought(const World &w, int32_t player, int32_t row) const {
    const std::vector<Row> &rows = unit_lines(w).rows;
    if (player < 0 || player >= w.player_count || row < 0 || row >= int32_t(rows.size())) return false;
    return w.unit_improvements.rearm_used(player, row) || rows[size_t(row)].age <= start_age(w, player);
}

std::string_view AgeState::line_reason(const World &w, int32_t player, int32_t unit_kind) const {
    const Lines &known = unit_lines(w);
    for (const int32_t row : known.out[size_t(unit_kind)])
        if (bought(w, player, row)) return "upgraded";
    std::string_view reason;
    for (const int32_t row : known.into[size_t(unit_kind)]) {
        if (known.rows[size_t(row)].hidden) continue;
        if (bought(w, player, row)) return "";
        reason = "need_upgrade";
    }
    return reason;
}

int32_t AgeState::current_member(const World &w, int32_t player, std::string_view id) const {
    const Lines &known = unit_lines(w);
    int32_t kind = w.content().units().index_of(id);
    for (size_t moves = 0; moves <= known.rows.size() && kind >= 0; ++moves) {
        const std::vector<int32_t> &out = known.out[size_t(kind)];
        const auto next = std::find_if(out.begin(), out.end(), [&](int32_t row) { return bought(w, player, row); });
        if (next == out.end() || known.rows[size_t(*next)].to < 0) break;
        kind = known.rows[size_t(*next)].to;
    }
    return kind;
}

// The rows of the line that the side can buy next: those of the earliest age with any left.
std::vector<int32_t> AgeState::open_tier(const World &w, int32_t player, std::string_view line) const {
    const std::vector<Row> &rows = unit_lines(w).rows;
    const int32_t age = std::clamp(w.match_state.age[player], 0, w.content().ages().count() - 1);
    int32_t best = -1;
    std::vector<int32_t> tier;
    for (int32_t i = 0; i < int32_t(rows.size()); ++i) {
        const Row &row = rows[size_t(i)];
        if (row.line != line || row.hidden || row.age < 0 || row.age > age || (best >= 0 && row.age > best)) continue;
        if (bought(w, player, i)) continue;
        if (row.age != best) {
            best = row.age;
            tier.clear();
        }
        tier.push_back(i);
    }
    return tier;
}

Price AgeState::rearm_fee(const World &w, int32_t row) const {
    return ::rearm_fee(w.content(), upgrades(w)["rearming"].at(size_t(row)));
}

double AgeState::rearm_seconds(const World &w, int32_t row) const {
    const Value &entry = upgrades(w)["rearming"].at(size_t(row));
    return entry["time"].number(upgrades(w)["rearm_policy"]["time_by_age"][entry["age"].text()].number(REARM_SECONDS));
}

bool AgeState::upgrade_queued(const World &w, int32_t player, const Row &row) const {
    const std::vector<Row> &rows = unit_lines(w).rows;
    for (int32_t i = 0; i < int32_t(rows.size()); ++i)
        if (rows[size_t(i)].line == row.line && rows[size_t(i)].age == row.age &&
            w.structures.queues.holds(w, player, QueueKind::REARMING, i))
            return true;
    return false;
}

AgeState::RearmPlan AgeState::rearm_plan(const World &w, int32_t player, const Command &command) const {
    const Buildings &b = w.building_state;
    if (!command.building.right()) return {"invalid_command"};
    const int32_t building = command.building->slot;
    if (building < 0 || building >= b.count() || !b.working(building)) return {"need_buildings"};
    const std::vector<Row> &rows = unit_lines(w).rows;
    const std::vector<int32_t> tier = open_tier(w, player, command.id.or_else(""));
    const auto first = std::find_if(tier.begin(), tier.end(), [&](int32_t row) {
        return rows[size_t(row)].from >= 0 && rows[size_t(row)].to >= 0;
    });
    if (first == tier.end()) return {"line_exhausted"};
    const Row &row = rows[size_t(*first)];
    if (b.type[building] < 0 || b.type[building] != row.building) return {"wrong_building"};
    if (upgrade_queued(w, player, row)) return {"upgrade_queued"};
    if (w.structures.queues.count(w, building) >= QUEUE_LENGTH) return {"queue_full"};
    const Price fee = rearm_fee(w, *first);
    return {BuildingPopulation::affordable(w, player, fee), *first, fee, rearm_seconds(w, *first)};
}

bool AgeState::rearm_done(World &w, int32_t building, int32_t bought_row) {
    const std::vector<Row> &rows = unit_lines(w).rows;
    if (bought_row < 0 || bought_row >= int32_t(rows.size())) return false;
    const int32_t player = w.building_state.owner[building];
    const Row &first = rows[size_t(bought_row)];
    for (int32_t i = 0; i < int32_t(rows.size()); ++i) {
        const Row &row = rows[size_t(i)];
        if (row.line != first.line || row.age != first.age) continue;
        w.unit_improvements.mark_rearmed(player, i);
        if (row.from >= 0 && row.to >= 0) convert(w, player, row);
    }
    emit(w, building, EventKind::REARMED, first.to < 0 ? std::string() : w.content().units().ids[first.to]);
    return true;
}

void AgeState::convert(World &w, int32_t player, const Row &row) {
    Buildings &b = w.building_state;
    // A point on its way to the old kind would come to nothing: it is paid back.
    for (int32_t building = 0; building < b.count(); ++building) {
        if (!b.alive[building] || b.owner[building] != player) continue;
        for (int32_t i = w.structures.queues.count(w, building) - 1; i >= 0; --i) {
            const int32_t at = building * QUEUE_LENGTH + i;
            if (b.queue_kind[at] == QueueKind::IMPROVEMENT && b.queue_type[at] / UnitImprovements::ATTRIBUTES == row.from) {
                w.structures.queues.cancel(w, building, i);
            } else if (b.queue_kind[at] == QueueKind::TRAINING && b.queue_type[at] == row.from) {
                b.queue_type[at] = row.to;
                b.queue_population[at] = w.economy.population_cost[row.to];
            }
        }
    }

    const double before = w.unit_improvements.hp_for(player, row.from);
    w.unit_improvements.transfer(w, player, row.from, row.to);
    const double now = w.unit_improvements.hp_for(player, row.to);
    bool any = false;
    const auto rearm = [&](int32_t &kind, float &health) {
        if (kind != row.from) return;
        const float share = before > 0.0 ? float(double(health) / before) : 1.0f;
        w.match_state.population[player] += w.economy.population_cost[row.to] - w.economy.population_cost[row.from];
        kind = row.to;
        health = float(row.keeps_health ? std::max(1.0, double(share) * now) : now);
        any = true;
    };
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.owner[i] == player) rearm(w.type[i], w.health[i]);
    for (Sea::Passenger *passenger : w.sea.aboard(w, player)) rearm(passenger->kind, passenger->health);
    if (!any) return;
    // Else those who search for neighbours would miss a larger or faster kind until one of it is trained.
    w.movement.maximum_step = std::max(w.movement.maximum_step, w.unit_improvements.speed_for(player, row.to) * DT);
    double &widest = w.sea.ship_kind(w, row.to) ? *w.movement.body_max_sea : *w.movement.body_max_land;
    widest = std::max(widest, double(w.combat_tables.span[row.to]));
}

void AgeState::rearm_entries(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {
    if (!out.wants(Action::REARM)) return;
    const std::vector<Row> &rows = unit_lines(w).rows;
    const Content::Table &units = w.content().units();
    const int32_t producer = w.building_state.type[selection.building->slot];
    std::vector<std::string_view> seen;
    for (const Row &row : rows) {
        if (row.building != producer || contains(seen, row.line)) continue;
        seen.push_back(row.line);
        if (!out.wants(Action::REARM, row.line)) continue;
        const std::vector<int32_t> tier = open_tier(w, player, row.line);
        if (tier.empty() || rows[size_t(tier.front())].building != producer) continue;
        CommandEntry entry = BuildingQuestions::entry(w, player, selection, Action::REARM, row.line);
        if (entry.reason == "upgrade_queued") continue;
        const auto name = [&](int32_t kind) { return kind < 0 ? std::string() : units.ids[kind]; };
        for (const int32_t each : tier) entry.from_units.push_back(name(rows[size_t(each)].from));
        entry.from = entry.from_units.front();
        entry.to = name(rows[size_t(tier.front())].to);
        entry.cost = rearm_fee(w, tier.front());
        entry.time = rearm_seconds(w, tier.front());
        out.add(std::move(entry));
    }
}
