#include "sim/combat/combat.h"

#include <algorithm>
#include <array>
#include <limits>
#include <numbers>

#include "engine/core/contains.h"
#include "sim/combat/combat_blows.h"
#include "sim/height_bonus.h"
#include "sim/ways/cells_near.h"
#include "sim/world.h"

TargetCode Combat::nearest(const World &w, int32_t slot, double radius, bool killable_only) const {
    w.count(Work::TARGET_SEARCHES);
    const CombatTables &tables = w.combat_tables;
    const int32_t kind = w.type[slot], owner = w.owner[slot];
    if (tables.unit_search_mode[kind] != 0) {
        const auto search = [&](const Shared<float> &column) {
            const int32_t found = w.grid.nearest_enemy(w.x[slot], w.z[slot], radius, owner, w.alive, w.owner, w.type,
                                                       column.values(), kind * tables.kinds());
            return found >= 0 && !worth_a_look(w, slot, found) ? nearest_open(w, slot, radius, column.values()) : found;
        };
        int32_t found = search(tables.selectable);
        if (found < 0 && !killable_only) found = search(tables.hits);
        if (found >= 0) return found;
    }
    if (killable_only) return -1;
    const int32_t building = nearest_building(w, slot, radius);
    return building < 0 ? -1 : building_target(building);
}

// For when the nearest of all is hidden or out of reach: then everybody near is asked, one by one.
int32_t Combat::nearest_open(const World &w, int32_t slot, double radius, const std::vector<float> &column) const {
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    for (const int32_t i : w.grid.query(w.x[slot], w.z[slot], radius, *near)) {
        if (!w.alive[i] || !w.hostile(w.owner[slot], w.owner[i])) continue;
        if (!(column[size_t(w.type[slot] * w.combat_tables.kinds() + w.type[i])] > 0.0f)) continue;
        const float distance = w.position(i).distance_squared_to(w.position(slot));
        if (distance > nearest || (distance == nearest && i > best) || !worth_a_look(w, slot, i)) continue;
        best = i, nearest = distance;
    }
    return best;
}

// Walls and fields: it would take an army minutes to raze the next piece, and the next. Nor does a guard care for them.
static std::array<int32_t, 3> kinds_to_pass(const World &w, int32_t slot) {
    const bool marches = w.unit_order[slot] == ATTACK_MOVE && w.goal[slot] >= 0;
    if (!marches && !w.guard.has(slot)) return {-1, -1, -1};
    const Content::Table &kinds = w.content().buildings();
    return {kinds.index_of("wall"), kinds.index_of("gate"), kinds.index_of("farm_plot")};
}

bool Combat::goes_past(const World &w, int32_t slot, int32_t building) const {
    return contains(kinds_to_pass(w, slot), w.building_state.type[building]);
}

int32_t Combat::nearest_building(const World &w, int32_t slot, double radius) const {
    const Buildings &b = w.building_state;
    if (b.count() == 0) return -1;
    if (*filed_buildings != b.count()) {
        *buildings = SpatialGrid();
        buildings->setup(w.map_size);
        std::vector<float> x, z;
        for (const Vec2 at : b.position) x.push_back(at.x), z.push_back(at.z);
        buildings->rebuild(b.alive, x, z);
        *filed_buildings = b.count();
        w.count(Work::GRID_REBUILDS);
        w.count(Work::SCAN_BUILDING_ROWS, b.count());
    }
    const std::array<int32_t, 3> passed = kinds_to_pass(w, slot);
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    for (const int32_t i : buildings->query(w.x[slot], w.z[slot], radius, *near)) {
        w.count(Work::NEIGHBOUR_PAIRS);
        if (!b.alive[i] || !w.hostile(w.owner[slot], b.owner[i])) continue;
        if (contains(passed, b.type[i])) continue;
        if (w.combat_tables.amount(w.type[slot], b.type[i], true) == 0.0) continue;
        const float distance = b.position[i].distance_squared_to(w.position(slot));
        if (distance > nearest || (distance == nearest && i > best) || !worth_a_look(w, slot, building_target(i))) continue;
        best = i, nearest = distance;
    }
    return best;
}

bool Combat::hidden(const World &w, int32_t slot, int32_t unit) const {
    if (w.structures.tasks.sheltered(w, unit)) return true;
    if (!w.sea.active || !w.fog_enabled || !w.sea.submarine[w.type[unit]]) return false;
    return (w.match_state.visible_to[unit] >> w.owner[slot] & 1) == 0;
}

bool Combat::too_near(const World &w, int32_t slot, TargetCode target) const {
    const float least = w.combat_tables.minimum_range[w.type[slot]];
    return least > 0.0f && w.position(slot).distance_to(w.position_of(target)) < least;
}

bool Combat::gets_at(const World &w, int32_t slot, TargetCode target) const {
    const Vec2 at = w.position_of(target);
    if (target >= 0 && w.single_paths.reaches(w, slot, w.cell_at(at))) return true;
    return double(w.position(slot).distance_to(at)) <= attack_reach(w, slot, target) + contact(w, slot, target) ||
           striking_cell(w, slot, target) >= 0;
}

// Whether a unit would reach the target from a place.
static auto strikes_from(const World &w, int32_t slot, TargetCode target) {
    const Combat &combat = w.combat_runtime;
    const double room = CombatSpread::melee(w, slot) ? 1.5 : -0.3;  // who strikes by hand comes up to the cell's edge
    const double least = w.combat_tables.minimum_range[w.type[slot]], reach = combat.attack_reach(w, slot, target) + room;
    return [&w, &combat, slot, target, least, reach, at = w.position_of(target), touch = combat.contact(w, slot, target)](Vec2 spot) {
        const double distance = spot.distance_to(at);
        return distance >= least && distance <= reach + (target < 0 ? combat.contact(w, slot, target, spot) : touch);
    };
}

// The nearest such place of those that it can come to.
template <class Reaches>
static int32_t striking_cell_of(const World &w, int32_t slot, TargetCode target, const Reaches &reaches) {
    constexpr double BEYOND_M = 3.0;  // a long house reaches farther from its middle than it does toward the unit
    const Combat &combat = w.combat_runtime;
    const double farthest = combat.attack_reach(w, slot, target) + combat.contact(w, slot, target) + (target < 0 ? BEYOND_M : 1.5) + 1.5;
    const auto strikes = strikes_from(w, slot, target);
    const Vec2 here = w.position(slot);
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    cells_near(w.width, w.cell_at(w.position_of(target)), farthest, [&](int32_t cell, int32_t) {
        if (!reaches(cell)) return;
        const Vec2 spot = w.centre(cell);
        const float way = spot.distance_squared_to(here);
        if (way >= nearest || !strikes(spot)) return;
        best = cell;
        nearest = way;
    });
    return best;
}

int32_t Combat::striking_cell(const World &w, int32_t slot, TargetCode target) const {
    const SinglePaths::Start start = w.single_paths.start_of(w, slot);
    return striking_cell_of(w, slot, target, [&](int32_t cell) { return start.reaches(cell); });
}

int32_t Combat::nearest_by_way(World &w, int32_t slot, TargetCode target) const {
    constexpr double LOOKS_M = 40.0;   // who has farther to go sets off toward his target
    constexpr size_t LOOKS_CELLS = 2000;
    const Vec2 at = w.position_of(target);
    const int32_t there = target >= 0 ? w.cell_at(at) : w.movement.nearest_open(w, at, w.owner[slot]);
    const bool comes_there = w.single_paths.reaches(w, slot, there);
    if (comes_there && CombatSpread::melee(w, slot)) return there;
    if (double(w.position(slot).distance_to(at)) - attack_reach(w, slot, target) <= LOOKS_M) {
        const auto strikes = strikes_from(w, slot, target);
        const int32_t near = w.single_paths.search->nearest(w.topology.mask_of(w, LAND), w.width, w.owner[slot], w.cell_at(w.position(slot)),
                                                            LOOKS_CELLS, [&](int32_t cell) { return strikes(w.centre(cell)); });
        if (near >= 0) return near;
    }
    return comes_there ? there : striking_cell(w, slot, target);
}

bool Combat::far_round(const World &w, int32_t slot, TargetCode target) const {
    const double leash = w.combat_state.roams(w, slot);
    const Vec2 at = w.position_of(target);
    const double gap = double(w.position(slot).distance_to(at)) - attack_reach(w, slot, target) - contact(w, slot, target);
    const Domain domain = w.domain_of(slot);
    const int32_t cell = w.cell_at(w.position(slot)), goal = w.cell_at(at);
    if (gap <= 0.0 || gap > leash || w.topology.clear_between(w, domain, cell, goal)) return false;
    const int32_t most = int32_t(leash / CELL_SIZE * std::numbers::sqrt2) + 2;  // over open ground it comes everywhere within its leash
    const std::array<int32_t, 5> from{cell, domain, w.owner[slot], most, w.topology.revision};
    if (*walks_from != from) {
        *walks_from = from;
        walks->flood(w.topology.mask_of(w, domain), w.width, w.owner[slot], cell, most);
    }
    const auto comes_to = [&](int32_t place) { return walks->came_to(place, most); };
    return !(target >= 0 && comes_to(goal)) && striking_cell_of(w, slot, target, comes_to) < 0;
}

bool Combat::worth_a_look(const World &w, int32_t slot, TargetCode target) const {
    return !(target >= 0 && hidden(w, slot, target)) && !too_near(w, slot, target) && gets_at(w, slot, target) &&
           !far_round(w, slot, target);
}

bool Combat::valid(const World &w, int32_t slot) const {
    const TargetCode target = w.target[slot];
    if (!w.stands(target)) return false;
    if (is_building_target(target))
        return w.owner_of(target) != w.owner[slot] &&
               w.combat_tables.amount(w.type[slot], w.building_state.type[building_of(target)], true) > 0.0;
    return w.generation[target] == w.target_generation[slot] &&
           w.hostile(w.owner[slot], w.owner[target]) && w.combat_tables.amount(w.type[slot], w.type[target]) > 0.0 &&
           !hidden(w, slot, target);
}

// Missiles fly farther from high ground.
double Combat::range_bonus(const World &w, int32_t slot, TargetCode target) const {
    if (!w.content_mode || !(w.combat_tables.shot_speed[w.type[slot]] > 0.0f) || !w.has_map()) return 0.0;
    static const HeightBonus BONUS("missile_range_from_height");
    const auto height = [&](Vec2 at) { return MapData::quantised(w.generated_map->height[w.cell_at(at)]); };
    return BONUS.of(height(w.position(slot)) - height(w.position_of(target)));
}

double Combat::attack_reach(const World &w, int32_t slot, TargetCode target) const {
    return w.unit_improvements.reach_for(w.owner[slot], w.type[slot]) + range_bonus(w, slot, target);
}

double Combat::contact(const World &w, int32_t slot, TargetCode target) const {
    return contact(w, slot, target, w.position(slot));
}

double Combat::contact(const World &w, int32_t slot, TargetCode target, Vec2 from) const {
    if (is_building_target(target)) {
        const int32_t building = building_of(target);
        const double centre = from.distance_to(w.building_state.position[building]);
        return std::max(0.0, centre - building_gap(w, building, from));
    }
    const CombatTables &tables = w.combat_tables;
    if (target == -1 || !tables.touches[w.type[slot]]) return 0.0;
    return std::max(0.0, double(tables.body[w.type[slot]]) + double(tables.body[w.type[target]]) - 0.8);
}

double Combat::building_gap(const World &w, int32_t building, Vec2 from) const {
    if (w.content_mode)
        if (const CellRect *box = w.economy.points.box(w, building)) return from.distance_to(box->nearest(from));
    const Buildings &b = w.building_state;
    return std::max(0.0, double(from.distance_to(b.position[building])) - double(b.radius[building]));
}

double Combat::damage_to(const World &w, int32_t side, int32_t kind, TargetCode target) const {
    const double base = w.combat_tables.damage[kind];
    const double share = base > 0.0 ? w.unit_improvements.value(side, kind, UnitImprovements::ATTACK) / base : 1.0;
    if (!is_building_target(target)) return softened(w, target, w.combat_tables.amount(kind, w.type[target]) * share);
    const int32_t building = building_of(target);
    const int32_t owner = w.building_state.owner[building];
    return w.combat_tables.amount(kind, w.building_state.type[building], true, w.match_state.age[owner]) * share;
}

double Combat::softened(const World &w, int32_t victim, double amount) const {
    constexpr double LEAST = 0.1;  // of a blow that can hurt at all
    const int32_t kind = w.type[victim];
    const double bought = w.unit_improvements.value(w.owner[victim], kind, UnitImprovements::ARMOUR) - double(w.combat_tables.armour[kind]);
    return bought > 0.0 ? std::max(std::min(LEAST, amount), amount - bought) : amount;
}

void Combat::strike(World &w, int32_t i, TargetCode target, Vec2 at) {
    if (!w.stands(target)) return;
    if (is_building_target(target) ? w.owner_of(target) == w.owner[i] : !w.hostile(w.owner[i], w.owner[target])) return;
    const CombatTables &tables = w.combat_tables;
    const int32_t kind = w.type[i];
    const double amount = damage_to(w, w.owner[i], kind, target);
    if (amount == 0.0) return;

    w.combat_state.struck(w, i);
    w.emit({.kind = EventKind::ATTACKED, .slot = i, .target = target});
    if (w.sea.active) w.sea.fired(w, i);
    Projectile shot{.due = w.step_index, .target = target, .generation = target >= 0 ? w.generation[target] : -1,
                    .aim = at, .owner = w.owner[i], .type = kind, .splash = tables.splash[kind], .slot = i};
    if (tables.shot_speed[kind] > 0.0f) {
        shot.aim = Blows::aim(w, i, target, at);
        shot.due += Blows::flight_steps(w, i, shot.aim);
        w.emit({.kind = EventKind::SHOT_FIRED, .slot = i, .target = target, .position = w.position(i), .to = shot.aim,
                .due_step = int32_t(shot.due)});
        w.projectiles.push_back(shot);
    } else if (shot.splash > 0.0f) {
        impact(w, shot);
    } else if (target >= 0 && tables.instant_gun[kind]) {
        shoot_gun(w, i, target, amount);
    } else if (tables.charger[kind] && w.combat_state.charge_blow(w, i, target)) {
        charge(w, i, target, amount);
    } else {
        wound(w, target, amount, i);
    }
}

void Combat::shoot_gun(World &w, int32_t i, int32_t target, double amount) {
    const int32_t roll = Blows::draw(w, i, target);
    if (!Blows::gun_misses(w, target, roll)) return wound(w, target, amount, i);
    const Vec2 spot = Blows::beside(w, i, target, roll);
    const int32_t victim = Blows::landing_victim(w, spot, target, -1, w.owner[i], w.type[i]);
    if (victim < 0) return Blows::missed(w, i, target, spot, w.type[i]);
    wound(w, victim, damage_to(w, w.owner[i], w.type[i], victim), i);
}

void Combat::charge(World &w, int32_t i, int32_t target, double amount) {
    const CombatTables &tables = w.combat_tables;
    const double blow = amount * (1.0 + tables.charge_bonus);
    w.emit({.kind = EventKind::CHARGE, .slot = i, .target = target, .id = tables.weapon_id[w.type[i]], .amount = blow});
    wound(w, target, blow, i);
    if (tables.charger[w.type[i]] == 2 && w.alive[target] && tables.knockable[w.type[target]] && !w.wild(target))
        w.combat_state.knock(w, target, i);
}

void Combat::impact(World &w, const Projectile &shot) {
    if (shot.from_building()) return building_impact(w, shot);
    if (shot.splash > 0.0f) return splash(w, shot);
    if (shot.target >= 0) {
        const int32_t victim = Blows::landing_victim(w, shot.aim, shot.target, shot.generation, shot.owner, shot.type);
        if (victim < 0) return Blows::missed(w, shot.slot, shot.target, shot.aim, shot.type);
        return wound(w, victim, damage_to(w, shot.owner, shot.type, victim), shot.slot);
    }
    const int32_t building = building_of(shot.target);
    if (building >= 0 && building < w.building_state.count() && w.building_state.owner[building] != shot.owner)
        wound(w, shot.target, damage_to(w, shot.owner, shot.type, shot.target));
}

// Everybody near is hurt but the shooter's own side: allies and animals too.
void Combat::splash(World &w, const Projectile &shot) {
    const CombatTables &tables = w.combat_tables;
    const double radius = shot.splash;
    w.grid.query(shot.aim.x, shot.aim.z, radius + std::max(1.0, *w.movement.body_max_land), *struck);
    int32_t victims = 0, kills = 0;
    for (const int32_t unit : *struck) {
        w.count(Work::NEIGHBOUR_PAIRS);
        if (!w.alive[unit] || w.owner[unit] == shot.owner) continue;
        const double edge =
            std::max(0.0, double(w.position(unit).distance_to(shot.aim)) - double(tables.body[w.type[unit]]));
        if (edge > radius) continue;
        const double share = damage_to(w, shot.owner, shot.type, unit) * Blows::falloff(w, edge, radius);
        if (!(share > 0.0)) continue;
        ++victims;
        wound(w, unit, share, shot.slot);
        kills += !w.alive[unit];
    }
    Blows::splashed(w, shot.slot, shot.aim, radius, shot.type, victims, kills);
    const Buildings &b = w.building_state;
    for (int32_t i = 0; i < b.count(); ++i) {
        w.count(Work::NEIGHBOUR_PAIRS);
        if (!b.alive[i] || b.owner[i] == shot.owner) continue;
        if (double(b.position[i].distance_to(shot.aim)) <= radius + double(b.radius[i]))
            wound(w, building_target(i), damage_to(w, shot.owner, shot.type, building_target(i)));
    }
}

void Combat::building_impact(World &w, const Projectile &shot) {
    if (!MatchApi::valid_ref(w, {shot.target, shot.generation}) || w.owner[shot.target] == shot.owner) return;
    if (!(shot.damage > 0.0)) return;
    const Defence &defence = w.structures.defence;
    const Defence::Shot arms = defence.shot_damage(w, shot.type, shot.owner, w.type[shot.target]);  // for the sound of the hit
    w.emit({.kind = EventKind::ATTACKED, .target = shot.target, .player = shot.owner, .id = arms.arm < 0 ? "" : defence.weapon(arms)});
    wound(w, shot.target, softened(w, shot.target, shot.damage), building_target(shot.building));
}

bool Combat::defended(const World &w, int32_t slot) const {
    if (*keeps_step != w.step_index) {
        *keeps_step = w.step_index;
        keeps->resize(size_t(w.player_count));
        for (std::vector<Vec2> &side : *keeps) side.clear();
        const Content::Table &kinds = w.content().buildings();
        const int32_t town = kinds.index_of("town_centre"), capitol = kinds.index_of("capitol");
        const Buildings &b = w.building_state;
        for (int32_t i = 0; i < b.count(); ++i)
            if (b.type[i] >= 0 && (b.type[i] == town || b.type[i] == capitol) && b.working(i))
                (*keeps)[b.owner[i]].push_back(b.position[i]);
    }
    for (const Vec2 keep : (*keeps)[w.owner[slot]])
        if (double(keep.distance_squared_to(w.position(slot))) <= DEFENDER_RADIUS * DEFENDER_RADIUS) return true;
    return false;
}

void Combat::wound(World &w, TargetCode victim, double amount, TargetCode attacker) {
    if (victim >= 0 && w.structures.tasks.sheltered(w, victim)) return;
    if (victim >= 0 && amount > 0.0 && defended(w, victim)) amount *= DEFENDER_SHARE;
    w.hurt(victim, amount, attacker);
}
