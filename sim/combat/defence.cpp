#include "sim/combat/defence.h"

#include <algorithm>
#include <cmath>

#include "data/lists.h"
#include "sim/world.h"

static constexpr double BUCKET_METRES = 16.0;

// How much a weapon counts against a unit; 0 when it can't be aimed at it.
static double multiplier(const Value &counters, const std::string &weapon, const Value &victim, const Value &limit) {
    const std::string &armour = victim["armour_class"].text();
    if (!limit.list().empty() && !lists(limit, armour)) return 0.0;
    for (const Value *factor : {&counters["target_unit_overrides"][weapon][victim["id"].text()],
                                &counters["target_line_overrides"][weapon][victim["line"].text()],
                                &counters["multipliers"][weapon][armour]})
        if (!factor->is_null()) return factor->number();
    return 0.0;
}

const Defence::Tables &Defence::tables(const World &w) const {
    if (arms->ages == 0) compile(w);
    return *arms;
}

void Defence::compile(const World &w) const {
    const Content &content = w.content();
    const Value &counters = content.source["counters"];
    Tables &t = *arms;
    t = Tables();
    t.ages = std::max(1, content.ages().count());
    std::vector<const Value *> units;
    for (int32_t kind = 0; kind < w.combat_tables.kinds(); ++kind)
        units.push_back(
            &content.units().row(w.content_mode ? kind : content.units().index_of(CombatTables::PALETTE[kind])));
    for (const Value *unit : units) {
        const double armour = (*unit)["armour"].number();
        t.armour_melee.push_back(float((*unit)["armour_melee"].number(armour)));
        t.armour_missile.push_back(float((*unit)["armour_missile"].number(armour)));
        t.unit_height.push_back(float((*unit)["height"].number()));
    }
    OrderedMap<std::string, int32_t> known;
    for (const Value &row : content.buildings().rows) {
        const Value &attack = row["attack"];
        const double damage = attack["attack"].number();
        t.has_attack.push_back(damage > 0.0);
        t.range.push_back(float(attack["range"].number()));
        t.period.push_back(std::max(1, int32_t(std::ceil(attack["cooldown"].number(2.0) / DT))));
        t.citizens_per_shot.push_back(int32_t(attack["citizens_per_shot"].number()));
        t.shots_per_sheltered.push_back(int32_t(attack["shots_per_sheltered"].number()));
        t.muzzle_height.push_back(float(row["muzzle_height"].number(row["height"].number())));
        t.base_attack.push_back(float(damage));
        const Value::List base = damage > 0.0 ? Value::List{attack} : Value::List();
        const Value::List *now = &base;
        for (int32_t age = 0; age < t.ages; ++age) {
            const Value &change = attack["by_age"][age < content.ages().count() ? content.ages().ids[age] : "stone"];
            if (!change.is_null()) now = &change.list();  // and stays so in later ages
            for (size_t j = 0; j < ARMS_PER_AGE; ++j) {
                Arm arm;
                if (j < now->size()) {
                    const Value &entry = (*now)[j];
                    arm.weapon = entry["attack_type"].text();
                    arm.attack = float(entry["attack"].number());
                    arm.pierce = float(entry["armour_piercing"].number(attack["armour_piercing"].number()));
                }
                if (!arm.weapon.empty() && !known.contains(arm.weapon)) {
                    Factors factors;
                    factors.missile = counters["blow_class"][arm.weapon].text() == "missile";
                    for (const Value *unit : units)
                        factors.on_unit.push_back(float(multiplier(counters, arm.weapon, *unit, attack["targets"])));
                    known[arm.weapon] = int32_t(t.multipliers.size());
                    t.multipliers.push_back(std::move(factors));
                }
                if (!arm.weapon.empty()) arm.factors = known.get(arm.weapon);
                t.list.push_back(std::move(arm));
            }
        }
    }
}

Defence::Shot Defence::shot_damage(const World &w, int32_t kind, int32_t player, int32_t victim_type) const {
    const Tables &t = tables(w);
    Shot best;
    if (kind < 0 || size_t(kind) >= t.has_attack.size() || victim_type < 0 ||
        size_t(victim_type) >= t.armour_melee.size())
        return best;
    const int32_t age = std::clamp(w.match_state.age[player], 0, t.ages - 1);
    const double researched = w.progression.effects.stat(player, kind, "attack");
    const double factor = t.base_attack[kind] > 0.0f ? std::max(1.0, researched / double(t.base_attack[kind])) : 1.0;
    for (int32_t j = 0; j < ARMS_PER_AGE; ++j) {
        const int32_t index = (kind * t.ages + age) * ARMS_PER_AGE + j;
        const Arm &arm = t.list[index];
        if (arm.factors < 0) continue;
        const Factors &factors = t.multipliers[arm.factors];
        const double against = factors.on_unit[victim_type];
        if (!(against > 0.0)) continue;
        const double armour = factors.missile ? t.armour_missile[victim_type] : t.armour_melee[victim_type];
        const double damage = std::max(0.1, arm.attack * factor * against - armour * (1.0 - arm.pierce));
        if (damage > best.damage) best = {damage, index};
    }
    return best;
}

const std::vector<int32_t> &Defence::nearest_enemies(const World &w, int32_t building, int32_t count) {
    const Buildings &b = w.building_state;
    const Vec2 from = b.position[building];
    const int32_t owner = b.owner[building];
    const float range = arms->range[b.type[building]];
    std::vector<int32_t> &found = *nearest;
    found.clear();
    const auto before = [&](int32_t a, int32_t other) {
        const float near = from.distance_to(w.position(a)), far = from.distance_to(w.position(other));
        return near != far ? near < far : a < other;
    };
    // A little farther than the range: the grid measures in double, a tower in float.
    for (const int32_t i : units->query(from.x, from.z, double(range) + 0.01, *near)) {
        if (from.distance_to(w.position(i)) > range || !w.hostile(owner, w.owner[i])) continue;
        if (w.fog_enabled && !w.fog.visible(owner, w.position(i))) continue;
        if (w.structures.tasks.sheltered(w, i)) continue;
        if (int32_t(found.size()) == count && !before(i, found.back())) continue;
        if (int32_t(found.size()) == count) found.pop_back();
        found.insert(std::upper_bound(found.begin(), found.end(), i, before), i);
    }
    return found;
}

void Defence::tick(World &w) {
    const Buildings &b = w.building_state;
    cooldown.resize(b.alive.size());
    const Tables &t = tables(w);
    bool filed = false;
    for (int32_t i = 0; i < b.count(); ++i) {
        const int32_t kind = b.type[i];
        if (!b.working(i) || kind < 0 || !t.has_attack[kind]) continue;
        if (cooldown[i] > 0 && --cooldown[i] > 0) continue;
        int32_t shots = 1;
        if (const int32_t each = t.citizens_per_shot[kind]; each > 0) {
            if (b.sheltering[i] <= 0) continue;
            shots = std::max(1, b.sheltering[i] / each);
        } else {
            shots += std::max(0, b.sheltering[i]) * std::max(0, t.shots_per_sheltered[kind]);
        }
        if (!filed) {
            // The world's own grid is as old as the step, and lacks who has just come ashore.
            if (units->starts->empty()) units->setup(w.map_size, BUCKET_METRES);
            units->rebuild(w.alive, w.x, w.z);
            filed = true;
        }
        bool fired = false;
        for (const int32_t victim : nearest_enemies(w, i, shots)) {
            const Shot shot = shot_damage(w, kind, b.owner[i], w.type[victim]);
            if (!(shot.damage > 0.0)) continue;
            fired = true;
            const Vec2 from = b.position[i], to = w.position(victim);
            const double flight = double(from.distance_to(to)) / CombatTables::FLIGHT_SPEED / DT;
            // The step that is over counts already.
            const int64_t due = w.step_index + std::max(1, int32_t(std::ceil(flight)));
            w.projectiles.push_back({.due = due, .target = victim, .generation = w.generation[victim], .aim = to,
                                     .owner = b.owner[i], .type = kind, .building = i, .damage = shot.damage});
            w.emit({.kind = EventKind::SHOT_FIRED, .target = victim, .player = b.owner[i], .building = i,
                    .position = from, .to = to, .id = weapon(shot), .due_step = int32_t(due),
                    .source_height = t.muzzle_height[kind], .target_height = t.unit_height[w.type[victim]],
                    .from_building = true});
        }
        if (fired) cooldown[i] = t.period[kind];
    }
}
