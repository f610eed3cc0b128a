#include "sim/realm/unit_improvements.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "sim/buildings/building_population.h"
#include "sim/world.h"

namespace {

const Value &rules(const World &w) { return w.content().source["upgrades"]["improvements"]; }

int32_t attribute_of(std::string_view name) {
    for (int32_t i = 0; i < UnitImprovements::ATTRIBUTES; ++i)
        if (UnitImprovements::NAMES[i] == name) return i;
    return -1;
}

// What an attribute of a kind becomes with so many points.
float improved(const World &w, int32_t kind, int32_t attribute, int32_t points) {
    const CombatTables &t = w.combat_tables;
    const std::vector<float> *base[] = {&t.damage, &t.hp, &t.armour, &t.speed, &t.reach};
    const double value = (*base[attribute])[kind];
    if (points == 0) return float(value);
    const Value &effect = rules(w)["effects_per_point"][UnitImprovements::NAMES[attribute]];
    const double gain = effect["value"].number() * points;
    return float(effect["operation"].text() == "base_fraction_add" ? value * (1.0 + gain) : value + gain);
}

// Who was unhurt stays so when his kind can take more, also aboard a ship.
void keep_shares(World &w, int32_t player, int32_t kind, double before) {
    const double now = w.unit_improvements.hp_for(player, kind);
    if (!(before > 0.0) || std::abs(now - before) < std::max(0.00001, 0.00001 * std::abs(now))) return;
    const auto keep = [&](float &health) { health = float(now * (double(health) / before)); };
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.alive[i] && w.owner[i] == player && w.type[i] == kind) keep(w.health[i]);
    for (Sea::Passenger *passenger : w.sea.aboard(w, player))
        if (passenger->kind == kind) keep(passenger->health);
}

}  // namespace

bool UnitImprovements::enabled(const World &w) {
    const Value &set = rules(w)["enabled"];
    return set.is_null() || set.boolean();
}

int32_t UnitImprovements::max_points(const World &w) { return int32_t(rules(w)["max_points_per_unit_type"].number()); }

void UnitImprovements::setup(World &w) {
    unit_count = w.combat_tables.kinds();
    rearm_count = int32_t(w.content().source["upgrades"]["rearming"].list().size());
    const size_t entries = size_t(w.player_count * unit_count * ATTRIBUTES);
    points.resize(entries, 0);
    effective->resize(entries);
    rearmed.resize(size_t(w.player_count * rearm_count), 0);
    for (int32_t player = 0; player < w.player_count; ++player)
        for (int32_t kind = 0; kind < unit_count; ++kind) recompute(w, player, kind);
}

void UnitImprovements::recompute(const World &w, int32_t player, int32_t kind) {
    for (int32_t a = 0; a < ATTRIBUTES; ++a) {
        const size_t at = size_t((player * unit_count + kind) * ATTRIBUTES + a);
        (*effective)[at] = improved(w, kind, a, points[at]);
    }
}

int32_t UnitImprovements::spent(int32_t player, int32_t kind) const {
    int32_t sum = 0;
    for (int32_t a = 0; a < ATTRIBUTES; ++a) sum += points[(player * unit_count + kind) * ATTRIBUTES + a];
    return sum;
}

// The number of the kind's next point, those in the queues counted.
int32_t UnitImprovements::next_index(const World &w, int32_t player, int32_t kind) const {
    int32_t next = spent(player, kind);
    for (const Queued &entry : queued(w, player)) next += entry.kind == kind;
    return next;
}

std::vector<UnitImprovements::Queued> UnitImprovements::queued(const World &w, int32_t player) const {
    const Buildings &b = w.building_state;
    std::vector<int32_t> buildings = w.structures.queues.active;
    std::sort(buildings.begin(), buildings.end());
    std::vector<Queued> found;
    for (const int32_t building : buildings) {
        if (!b.alive[building] || b.owner[building] != player) continue;
        for (int32_t at = building * QUEUE_LENGTH; at < (building + 1) * QUEUE_LENGTH; ++at) {
            if (b.queue_kind[at] != QueueKind::IMPROVEMENT) continue;
            Queued entry{b.queue_type[at] / ATTRIBUTES, b.queue_type[at] % ATTRIBUTES};
            std::copy_n(b.queue_paid.begin() + at * RESOURCES, RESOURCES, entry.paid.begin());
            entry.remaining = std::max(0.0, b.queue_duration[at] - b.queue_elapsed[at]);
            found.push_back(entry);
        }
    }
    return found;
}

CommandEntry UnitImprovements::plan(const World &w, int32_t player, std::string_view unit) const {
    CommandEntry row;
    row.type = Action::IMPROVE;
    row.id = unit;
    const int32_t kind = w.content().units().index_of(unit);
    if (!enabled(w)) row.reason = "not_implemented";
    else if (kind < 0 || kind >= unit_count || player < 0 || player >= w.player_count) row.reason = "improvement_unknown";
    if (!row.reason.empty()) return row;
    row.have = next_index(w, player, kind);
    const Value::List &costs = rules(w)["point_costs"].list();
    if (row.have >= max_points(w)) row.reason = "improvement_max_points";
    else if (row.have >= int32_t(costs.size())) row.reason = "improvement_needs_points";
    if (!row.reason.empty()) return row;
    row.cost = BuildingPopulation::price_of(costs[size_t(row.have)]);
    row.time = DURATION;
    return row;
}

std::string_view UnitImprovements::reason(const World &w, int32_t player, const Command &command) const {
    const std::string id = command.id.or_else("");
    const int32_t kind = w.content().units().index_of(id), attribute = attribute_of(command.attribute.or_else(""));
    if (!enabled(w)) return "not_implemented";
    if (kind < 0 || attribute < 0) return "improvement_unknown";
    const bool shoots = w.content_mode && w.combat_tables.shot_speed[kind] > 0.0f;
    const bool armed = w.content().units().number("attack", kind) > 0.0;
    if ((attribute == RANGE && !shoots) || (attribute == ATTACK && !armed)) return "improvement_unknown";

    const Buildings &b = w.building_state;
    if (!command.building.right() || !MatchApi::valid_ref(w, *command.building, true)) return "improvement_needs_building";
    const int32_t building = command.building->slot;
    if (b.owner[building] != player) return "not_yours";
    const bool producer = b.finished(building) && b.type[building] >= 0 &&
                          w.content().buildings().ids[b.type[building]] == w.content().units().text(kind, "building");
    if (!producer || !w.api.unit_trainable(w, player, id).empty()) return "improvement_needs_building";

    const CommandEntry next = plan(w, player, id);
    if (!next.reason.empty()) return next.reason;
    if (w.structures.queues.holds(w, player, QueueKind::IMPROVEMENT, kind * ATTRIBUTES + attribute))
        return "improvement_already_queued";
    if (w.structures.queues.count(w, building) >= QUEUE_LENGTH) return "queue_full";
    return BuildingPopulation::affordable(w, player, next.cost);
}

void UnitImprovements::apply(World &w, int32_t player, const Command &command) {
    std::string_view refused = reason(w, player, command);
    if (refused.empty()) {
        const CommandEntry next = plan(w, player, *command.id);
        const int32_t type = w.content().units().index_of(*command.id) * ATTRIBUTES + attribute_of(*command.attribute);
        if (!w.structures.queues.enqueue(w, command.building->slot, QueueKind::IMPROVEMENT, type, next.cost, next.time))
            refused = "queue_refused";
    }
    if (!refused.empty()) w.emit({.kind = EventKind::REFUSED, .player = player, .reason = std::string(refused)});
}

bool UnitImprovements::completed(World &w, int32_t building, int32_t type) {
    const int32_t kind = type / ATTRIBUTES, attribute = type % ATTRIBUTES, player = w.building_state.owner[building];
    if (kind < 0 || kind >= unit_count) return true;
    const double before = hp_for(player, kind);
    ++points[(player * unit_count + kind) * ATTRIBUTES + attribute];
    recompute(w, player, kind);
    keep_shares(w, player, kind, before);
    // Those who are alive walk faster at once.
    w.movement.maximum_step = std::max(w.movement.maximum_step, speed_for(player, kind) * DT);
    w.emit({.kind = EventKind::IMPROVED,
            .player = player,
            .building = building,
            .id = w.content().units().ids[kind],
            .attribute = NAMES[attribute],
            .amount = double(spent(player, kind))});
    return true;
}

bool UnitImprovements::rearm_used(int32_t player, int32_t row) const {
    const bool known = player >= 0 && row >= 0 && row < rearm_count && size_t(player * rearm_count + row) < rearmed.size();
    return !known || rearmed[player * rearm_count + row] != 0;
}

void UnitImprovements::mark_rearmed(int32_t player, int32_t row) {
    if (!rearm_used(player, row)) rearmed[player * rearm_count + row] = 1;
}

// Points that don't fit under the limit are lost.
void UnitImprovements::transfer(World &w, int32_t player, int32_t from, int32_t to) {
    if (from < 0 || to < 0 || from >= unit_count || to >= unit_count) return;
    const int32_t most = max_points(w);
    const double before = hp_for(player, to);
    int32_t total = spent(player, to);
    for (int32_t a = 0; a < ATTRIBUTES; ++a) {
        int32_t &left = points[(player * unit_count + from) * ATTRIBUTES + a];
        const int32_t taken = std::min(left, std::max(0, most - total));
        points[(player * unit_count + to) * ATTRIBUTES + a] += taken;
        total += taken;
        left = 0;
    }
    recompute(w, player, from);
    recompute(w, player, to);
    keep_shares(w, player, to, before);
}

UnitImprovements::Stats UnitImprovements::effective_stats(const World &w, int32_t player, std::string_view unit) const {
    Stats stats;
    const int32_t kind = w.content().units().index_of(unit);
    stats.known = kind >= 0;
    for (int32_t a = 0; a < ATTRIBUTES && stats.known; ++a) {
        stats.base[size_t(a)] = w.content().units().number(NAMES[a], kind);
        stats.effective[size_t(a)] = value(player, kind, Attribute(a));
        const size_t at = size_t((player * unit_count + kind) * ATTRIBUTES + a);
        if (player < 0 || kind >= unit_count || at >= points.size()) continue;
        stats.points[size_t(a)] = points[at];
        stats.next[size_t(a)] = improved(w, kind, a, points[at] + 1);
    }
    return stats;
}

std::string UnitImprovements::fault(const World &w) const {
    const size_t entries = size_t(w.player_count) * size_t(w.combat_tables.kinds()) * ATTRIBUTES;
    if (unit_count != w.combat_tables.kinds() || points.size() != entries || effective->size() != entries)
        return "points for other units";
    if (rearm_count != int32_t(w.content().source["upgrades"]["rearming"].list().size()) ||
        rearmed.size() != size_t(w.player_count * rearm_count))
        return "other unit lines";
    for (const int32_t bought : points)
        if (bought < 0 || bought > max_points(w)) return "more points than can be bought";
    for (const float number : *effective)
        if (!within(number, 0.0, 100000.0)) return "a kind as it can't become";
    return "";
}
