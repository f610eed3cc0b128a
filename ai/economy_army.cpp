#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/war/troops.h"
#include "engine/core/contains.h"
#include "engine/core/det_math.h"

using Unit = RivalView::Unit;
using Building = RivalView::Building;
using Site = RivalView::Site;

static constexpr double PRESS_METRES = 120.0;

static std::vector<Ref> refs_of(const std::vector<Unit> &units) {
    std::vector<Ref> refs;
    for (const Unit &unit : units) refs.push_back(unit.ref);
    return refs;
}

// In matches of the game only the towers: for the rest there are plans.
void RivalEconomy::military(Vec2 home) {
    if (view().age == content().ages().index_of("bronze") &&
        double(buildings("tower").size()) < level_row["towers"].number(2))
        construct("tower", home, 24, builder_for(home), true);
    if (!defence_enabled) raise_alarm(home);
    if (!scouting_enabled) scout(home);
    if (!saving && !army_plan_enabled) train_army(home);
    if (waves_enabled || endgame_enabled) return;
    check_pullback(home);
    maybe_attack(home);
}

void RivalEconomy::raise_alarm(Vec2 home) {
    const int64_t now = view().step, cooldown = steps_of("defence_cooldown_seconds");
    for (const Heard &event : view().events)
        if (event.kind == EventKind::ATTACKED || event.kind == EventKind::UNIT_DIED) threat_step = now;
    if (threat_step < 0 || now > threat_step + cooldown || now < last_bell_step + cooldown ||
        !first("town_centre", true))
        return;
    last_bell_step = now;
    move_home(refs_of(view().soldiers), home);
}

bool RivalEconomy::move_home(const std::vector<Ref> &units, Vec2 home) {
    static constexpr Vec2 BESIDE[] = {{0, 0},  {8, 0},  {-8, 0},  {0, 8},  {0, -8}, {8, 8},
                                      {-8, 8}, {8, -8}, {-8, -8}, {12, 0}, {0, 12}};
    if (units.empty()) return false;
    Command move = units_order(Action::MOVE, units);
    for (const Vec2 offset : BESIDE) {
        move.position = home + offset;
        if (send(move)) return true;
    }
    return false;
}

void RivalEconomy::scout(Vec2 home) {
    const int64_t pause = steps_of("scout_seconds");
    for (const Unit &unit : view().soldiers) {
        const UnitKey key = key_of(unit.ref);
        if (unit.role != "scout" || (unit.task != Task::IDLE && unit.task != Task::FIGHT)) continue;
        if (view().step - scout_last.get(key, -1000000) < pause) continue;
        const int32_t index = scout_index.get(key);
        Command move = units_order(Action::MOVE, {unit.ref});
        move.position = scout_waypoint(home, index);
        if (!send(move)) continue;
        scout_last[key] = view().step;
        scout_index[key] = index + 1;
    }
}

// First round the town, then on and on toward the farthest corner.
Vec2 RivalEconomy::scout_waypoint(Vec2 home, int32_t index) const {
    const float extent = float(view().metres());
    if (index < 8) return Troops::inside(view(), home + DetMath::from_angle(index * DetMath::PI / 4) * 60.0);
    Vec2 farthest;
    for (const Vec2 corner : {Vec2{extent, 0}, Vec2{0, extent}, Vec2{extent, extent}})
        if (corner.distance_squared_to(home) > farthest.distance_squared_to(home)) farthest = corner;
    const Vec2 direction = farthest == home ? Vec2{1, 1} : farthest - home;
    return Troops::inside(view(), home + direction.normalised() * (60.0 + (index - 8) * 40.0));
}

int32_t RivalEconomy::reserved_soldiers() const { return Needs::queued(content(), view(), false); }

std::string_view RivalEconomy::desired_role() const {
    static constexpr std::string_view ANSWERS[][2] = {{"melee", "ranged"},
                                                      {"anti_mounted", "ranged"},
                                                      {"ranged", "scout"},
                                                      {"mounted", "anti_mounted"}};  // "melee" for all others
    OrderedMap<std::string, int32_t> seen;
    for (const RivalView::Enemy &enemy : view().enemies)
        if (!enemy.role.empty()) ++seen[std::string(enemy.role)];
    if (seen.empty()) return "mixed";
    std::string_view most;
    int32_t count = 0;
    for (const auto &entry : seen)
        if (entry.value > count) most = entry.key, count = entry.value;
    for (const auto &answer : ANSWERS)
        if (answer[0] == most) return answer[1];
    return "melee";
}

void RivalEconomy::train_army(Vec2 home) {
    static constexpr std::string_view MIXED[] = {"melee", "ranged", "anti_mounted"};
    const std::string_view wanted = desired_role();
    const bool early =
        view().age == content().ages().index_of("stone") || view().age == content().ages().index_of("bronze");
    if (early && wanted == "ranged" && !first("archery_range", false) && !food_infrastructure_pending())
        construct("archery_range", home, 20, builder_for(home), true);

    const int32_t soldiers = int32_t(view().soldiers.size());
    const std::string_view role = wanted == "mixed" ? MIXED[soldiers % 3] : wanted;
    const Building *producer = nullptr;
    std::string id;
    bool exact = false;
    for (const Building &building : view().buildings) {
        if (!building.finished() || exact) continue;
        for (const CommandEntry &entry : asked->training(building.ref)) {
            const std::string &trained = content().units().row(entry.id)["role"].text();
            if (exact || !entry.available() || trained == "citizen" || (producer && trained != role)) continue;
            producer = &building;
            id = entry.id;
            exact = trained == role;
        }
    }
    if (!producer) return;

    const int32_t target = ArmyPlan::grown_to(int32_t(level_row["soldier_target"].number(40)), view());
    const int32_t population = int32_t(content().units().row(id)["population"].number(1));
    Command train = building_order(Action::TRAIN, producer->ref);
    train.id = id;
    for (size_t queued = producer->queue.size(); queued < 2; ++queued) {
        if (!level_row["keep_buildings_busy"].boolean() && soldiers + reserved_soldiers() >= target) return;
        if (view().population + reserved >= view().limit || !send(train)) return;
        reserved += population;
    }
}

void RivalEconomy::ensure_rams(Vec2 home) {
    const Building *workshop = first("siege_workshop", false);
    if (!workshop && !unfinished("siege_workshop")) construct("siege_workshop", home, 20, builder_for(home), true);
    if (!workshop || !workshop->finished()) return;
    Command train = building_order(Action::TRAIN, workshop->ref);
    train.id = std::string("battering_ram");
    const CommandEntry *entry = asked->command(train);
    if (!entry || !entry->available()) return;
    const int32_t population = int32_t(content().units().row("battering_ram")["population"].number(1));
    for (size_t queued = workshop->queue.size(); queued < 2 && send(train); ++queued) reserved += population;
}

void RivalEconomy::check_pullback(Vec2 home) {
    std::vector<Ref> living;
    for (const Unit &unit : view().soldiers)
        if (contains(army_group, unit.ref)) living.push_back(unit.ref);
    if (army_group.empty() || int32_t(living.size()) * 2 > army_group_size) return;
    move_home(living, home);
    army_group.clear();
    army_group_size = army_phase = press_index = 0;
    next_press = 0;
}

// Three attacks as the army grows, then one press after the other.
void RivalEconomy::maybe_attack(Vec2 home) {
    static constexpr const char *THRESHOLDS[] = {"attack_first", "attack_second", "attack_third"};
    static constexpr double MOST[] = {12, 24, 40};
    static constexpr double RINGS[] = {6, 8, 10, 12, 14, 16, 18, 21, 24};
    const bool pressing = army_phase == 3;
    if (!saving && (pressing || army_phase + 1 >= level_row["ram_from_attack"].number(3))) ensure_rams(home);

    const std::vector<Ref> soldiers = refs_of(view().soldiers);
    if (pressing) {
        if (view().step < next_press) return;
        next_press = view().step + steps_of("re_attack_seconds", 20);
    } else if (double(soldiers.size()) < level_row[THRESHOLDS[army_phase]].number(MOST[army_phase])) {
        return;
    }
    if (soldiers.empty()) return;

    Vec2 aim = attack_target(home);
    if (pressing) {
        std::vector<Vec2> aims = {aim};
        for (const Site &site : view().sites)
            if (site.position.distance_to(aim) < PRESS_METRES) aims.push_back(site.position);
        aim = aims[size_t(press_index++) % aims.size()];
    }
    Command attack = units_order(Action::ATTACK_MOVE, soldiers);
    attack.position = aim;
    bool sent = send(attack);
    for (const double ring : RINGS)
        for (int32_t k = 0; k < 8 && !sent; ++k) {
            attack.position = aim + DetMath::from_angle(k * DetMath::PI / 4) * ring;
            sent = send(attack);
        }
    if (!sent) return;
    army_phase = std::min(army_phase + 1, 3);
    army_group = soldiers;
    army_group_size = int32_t(soldiers.size());
}

Vec2 RivalEconomy::attack_target(Vec2 home) const {
    const RivalView::Enemy *nearest = nullptr;
    for (const RivalView::Enemy &enemy : view().enemies)
        if (!nearest || enemy.position.distance_squared_to(home) < nearest->position.distance_squared_to(home))
            nearest = &enemy;
    if (nearest) return nearest->position;
    return Troops::opposite(view(), home);  // most likely on the other side
}
