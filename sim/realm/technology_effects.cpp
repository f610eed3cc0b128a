#include "sim/realm/technology_effects.h"

#include <algorithm>
#include <cmath>

#include "data/age_curve.h"
#include "engine/core/numbers.h"
#include "sim/realm/age_rules.h"
#include "sim/world.h"

namespace {

struct Source {
    const char *group, *name;            // the rate's place in the economy's rules
    std::string_view targets[2];         // what an effect may name it by
};
constexpr Source RATES[TechnologyEffects::SOURCES] = {
    {"food_sources", "forage", {"food", {}}}, {"food_sources", "hunt", {"food", {}}},
    {"food_sources", "fish", {"food", {}}},   {"gather_rates", "stone", {"stone", {}}},
    {"gather_rates", "gold", {"gold", {}}},   {"gather_rates", "iron", {"iron", {}}},
    {"gather_rates", "wood", {"wood", {}}},   {"food_sources", "wheat", {"food", "wheat"}},
};
// Compiled even when no building has such a number.
constexpr const char *STATS[] = {"hit_points", "build_time", "sight", "attack", "attack.range", "attack.interval", "population"};

}  // namespace

double TechnologyEffects::effective(const World &w, int32_t player, std::span<const std::string_view> targets,
                                    std::string_view attribute, double base) {
    const Content::Table &technologies = w.content().technologies();
    for (const std::string_view id : AgeRules::IDS) {
        const int32_t technology = technologies.index_of(id);
        if (technology < 0 || !w.match_state.knows(player, technology)) continue;
        for (const Value &effect : technologies.row(technology)["effects"].list()) {
            if (effect["attribute"].text() != attribute) continue;
            const std::string &target = effect["target"].text();
            bool meant = false;
            for (const std::string_view name : targets) meant = meant || (!name.empty() && name == target);
            if (!meant) continue;
            const std::string &operation = effect["operation"].text();
            if (operation == "multiply") base *= effect["value"].number();
            else if (operation == "add") base += effect["value"].number();
        }
    }
    return base;
}

void TechnologyEffects::setup(World &w) {
    const Content::Table &buildings = w.content().buildings();
    building_count = buildings.count();
    carry.assign(size_t(w.player_count), 0.0);
    gather.assign(size_t(w.player_count) * SOURCES, 0.0);
    building.clear();
    const std::vector<double> column(size_t(w.player_count * building_count), 0.0);
    for (const auto &entry : buildings.numbers) building[entry.key] = column;
    for (const char *path : STATS)
        if (!building.contains(path)) building[path] = column;
    for (int32_t player = 0; player < w.player_count; ++player) compile_player(w, player);
    seen->clear();
}

void TechnologyEffects::compile_player(World &w, int32_t player) {
    compiled_age.resize(size_t(w.player_count), 0);
    const int32_t age = compiled_age[player] = w.match_state.age[player];
    const Value &economy = w.content().source["economy"];
    const std::string_view citizen[] = {"citizen"};
    carry[player] = effective(w, player, citizen, "carry_capacity", economy["carry_capacity"].number());
    for (int32_t source = 0; source < SOURCES; ++source) {
        const Source &rate = RATES[source];
        gather[player * SOURCES + source] =
            effective(w, player, rate.targets, "gather_rate", economy[rate.group][rate.name].number());
    }

    const Content::Table &buildings = w.content().buildings();
    const double age_scale = AgeCurve::scale(economy, age);
    for (auto &entry : building) {
        const std::vector<float> &numbers = buildings.column(entry.key == "attack" ? "attack.attack" : entry.key);
        const bool grows = entry.key == "hit_points" || entry.key == "armour";
        for (int32_t kind = 0; kind < building_count; ++kind) {
            const std::string &id = buildings.ids[kind];
            const std::string_view targets[] = {"buildings", id, id == "wall" || id == "gate" ? "wall_gate" : ""};
            const double base = double(numbers[kind]) * (grows ? age_scale : 1.0);
            entry.value[player * building_count + kind] = effective(w, player, targets, entry.key, base);
        }
    }
}

double TechnologyEffects::stat(int32_t player, int32_t kind, std::string_view path) const {
    const std::vector<double> *column = building.find(std::string(path));
    return column ? (*column)[player * building_count + kind] : 0.0;
}

void TechnologyEffects::invalidate(World &w, int32_t player) {
    compile_player(w, player);
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i)
        if (b.alive[i] && b.owner[i] == player && b.type[i] >= 0) reconcile_slot(w, i);
}

void TechnologyEffects::reconcile_slot(World &w, int32_t slot) {
    Buildings &b = w.building_state;
    const double whole = stat(b.owner[slot], b.type[slot], "hit_points"), before = b.max_health[slot];
    if (std::abs(whole - before) < std::max(0.00001, 0.00001 * std::abs(whole))) return;
    const double share = before > 0.0 ? double(b.health[slot]) / before : 1.0;
    b.max_health[slot] = float(whole);
    b.health[slot] = float(whole * share);
    w.fog.building_changed(slot);
}

void TechnologyEffects::reconcile_buildings(World &w) {
    for (int32_t player = 0; player < w.player_count; ++player)
        if (player >= int32_t(compiled_age.size()) || compiled_age[player] != w.match_state.age[player]) invalidate(w, player);
    const Buildings &b = w.building_state;
    seen->resize(size_t(b.count()), -1);
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.alive[i] || b.type[i] < 0 || b.type[i] == (*seen)[i]) continue;
        reconcile_slot(w, i);
        (*seen)[i] = b.type[i];
    }
}

std::string TechnologyEffects::fault(const World &w) const {
    const size_t sides = size_t(w.player_count), kinds = size_t(w.content().buildings().count());
    if (carry.empty() && building_count == 0) return "";  // a world without the content's units
    if (carry.size() != sides || gather.size() != sides * SOURCES || compiled_age.size() != sides ||
        building_count != int32_t(kinds))
        return "technologies of other sides or buildings";
    if (!std::all_of(carry.begin(), carry.end(), [](double load) { return within(load, 0.1, 10000.0); }) ||
        !std::all_of(gather.begin(), gather.end(), [](double rate) { return within(rate, 0.0, 10000.0); }))
        return "citizens who gather or carry like nobody";
    for (const auto &column : building)
        if (column.value.size() != sides * kinds) return column.key + " isn't known for every side";
    if (seen->size() > w.building_state.alive.size()) return "buildings that aren't there were looked at";
    return "";
}
