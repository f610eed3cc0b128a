#include "ai/war/endgame.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/contains.h"

static constexpr double TC_WOOD = 500, TC_STONE = 400;
static constexpr int64_t TURTLING_WAITS = 3, HOPELESS_STEPS = 1800;
static constexpr size_t GROUP = 6;          // one by one they'd only die, and the town would have no guards
// It thrives with more people than this, and than one for every four places that its houses had at their best.
static constexpr int32_t HANDFUL = 10, EMPTY_HOUSES = 4;

void Endgame::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.endgame_enabled) return;
    observe(view);
    reinforce(host, view);
    check_resignation(host, view, age_row);
}

void Endgame::observe(const RivalView &view) {
    std::vector<UnitKey> now;
    for (const RivalView::Enemy &enemy : view.enemies) now.push_back(key_of(enemy.ref));
    if (!now.empty()) {
        enemy_last_position = view.enemies.back().position;
        for (const UnitKey key : previous_enemies) enemy_losses += !std::binary_search(now.begin(), now.end(), key);
    }
    enemy_peak = std::max(enemy_peak, int32_t(now.size()));
    previous_enemies = std::move(now);  // by rising slot, so also by key
}

void Endgame::reinforce(RivalEconomy &host, const RivalView &view) {
    if ((enemy_peak == 0 && view.enemy_buildings.empty()) || host.controller.turtle.active) return;
    const RivalView::Building *town = host.first("town_centre", true);
    const auto walks_to = [&](Vec2 point) { return !town || host.controller.naval.same_island(host, point, town->position); };
    // Who belongs to a wave goes with it: sent out alone, he would be called back at once.
    const Waves &waves = host.controller.waves;
    const std::vector<Ref> &wave = waves.phase == Waves::Phase::GATHER ? waves.committed : waves.departed;
    const bool led = town && !host.sea_invasion;
    int32_t own = 0;
    std::vector<Ref> fresh;
    for (const RivalView::Unit &unit : view.soldiers) {
        if (unit.role == "scout") continue;
        ++own;
        const UnitKey key = key_of(unit.ref);
        if (!Troops::is_ship(unit.role) && !host.controller.raids.owns(key) && !pressed.contains(key) && walks_to(unit.position) &&
            !(led && contains(wave, unit.ref)))
            fresh.push_back(unit.ref);
    }
    const bool ahead = own > enemy_peak || (enemy_losses > 0 && own == enemy_peak);
    if (!ahead || fresh.size() < GROUP || view.step - last_press_step < host.steps_of("decision_seconds", 3)) return;

    const RivalView::KnownBuilding *building = town ? Troops::nearest(view.enemy_buildings, town->position) : nullptr;
    const float middle = float(std::max(4.0, view.metres()) / 2);
    const Vec2 target = building ? building->position
                        : enemy_last_position ? *enemy_last_position
                        : town ? Troops::opposite(view, town->position) : Vec2{middle, middle};
    if (!walks_to(target) || !Troops::send_near(host, units_order(Action::ATTACK_MOVE, fresh), target, Troops::attack_offsets())) return;
    last_press_step = view.step;
    for (const Ref ref : fresh) pressed[key_of(ref)] = true;
}

void Endgame::check_resignation(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const int32_t people = int32_t(view.units.size()) + ArmyPlan::army(view);  // who has moved in neither works nor fights
    most_room = std::max(most_room, view.limit);
    if (host.first("town_centre", true) && people > std::max(HANDFUL, most_room / EMPTY_HOUSES)) thrived_step = view.step;
    const bool hopeless = thrived_step >= 0 && view.step - thrived_step >= HOPELESS_STEPS;
    if (resign_sent || !host.resignation_enabled || (!hopeless && viable(host, view))) {
        lost_since_step = -1;
        return;
    }
    if (lost_since_step < 0) lost_since_step = view.step;
    const int64_t wait = RivalEconomy::steps(age_row["recovery_seconds"].number()) * (host.controller.turtle.active ? TURTLING_WAITS : 1);
    if (view.step - lost_since_step < wait) return;
    Command resign;
    resign.type = Action::RESIGN;
    resign_sent = host.send(resign);
}

// Whether there is anything to go on with: a place that trains, a fighter, a citizen, or the price of a town.
bool Endgame::viable(const RivalEconomy &host, const RivalView &view) {
    const Content::Table &kinds = host.content().buildings();
    for (const RivalView::Building &building : view.buildings)
        if (building.finished() && (building.id == "town_centre" || building.id == "settlement" ||
                                    (building.type >= 0 && !kinds.row(building.type)["trains"].list().empty())))
            return true;
    const auto fights = [](const auto &unit) { return unit.role != "scout"; };
    if (std::any_of(view.soldiers.begin(), view.soldiers.end(), fights) || std::any_of(view.passengers.begin(), view.passengers.end(), fights))
        return true;
    if (!view.units.empty()) return true;
    const int32_t town = kinds.index_of("town_centre");
    if (town < 0) return false;
    const Value &cost = kinds.row(town)["cost"];
    return view.resources[WOOD] >= cost["wood"].number(TC_WOOD) && view.resources[STONE] >= cost["stone"].number(TC_STONE);
}
