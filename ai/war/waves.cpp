/*
 * Gathers soldiers into a wave, sends them at the enemy and brings them home, with one phase
 * handled per decision. decide first takes out soldiers whom the defence or the raids claim, then
 * fixes the wave's size and rally point, and hands over to gather, attack or retreat. Two lists
 * carry the wave: committed holds those collected for it, departed those who left, and
 * committed_total is the number that losses are measured against. fresh_wave clears them and goes
 * back to gathering. It also unsets size and rally point, so decide must fill both before a phase
 * runs.
 */
#include "ai/war/waves.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/war/assault.h"

static constexpr double ARRIVE_FRACTION = 0.9, HOME_METRES = 12.0;
static constexpr double RETREAT_SLACK = 2.0, RETREAT_PROGRESS = 0.25, COUNTER_SHARE = 0.75;
static constexpr int32_t PRESS_MIN = 6;
static constexpr int64_t PRESS_MEMORY_STEPS = 1800, PUSH_STEPS = 100, COUNTER_STEPS = 600, RETREAT_STEPS = 2400;

static bool marches(const RivalView::Unit &unit) { return unit.role != "scout" && !Troops::is_ship(unit.role); }

// What a phase needs of the decision.
struct Waves::Now : Assault {
    const Value &age_row;
    Vec2 home;
    double radius = HOME_METRES;
    int64_t earliest = 0, patience = 0;

    // Who is nearest to be fought, seen from there.
    Vec2 target_from(Vec2 point) const {
        const auto on_land = [&](const RivalView::Enemy &enemy) { return !Troops::is_ship(enemy.role) && reaches(enemy.position); };
        // Falls back step by step from an enemy in view to a known building and then to a guess
        // across the map, so there is a target even before anything was seen.
        if (const RivalView::Enemy *enemy = Troops::nearest(view.enemies, point, on_land)) return enemy->position;
        if (const RivalView::KnownBuilding *building = building_near(point)) return building->position;
        if (!view.enemy_buildings.empty()) return view.enemy_buildings.front().position;  // beyond the water: the order is refused
        const Vec2 opposite = Troops::opposite(view, home);
        return reaches(opposite) ? opposite : host.controller.battle.unsearched(view, land, home).value_or(opposite);
    }
};

Soldiers Waves::living_refs(const std::vector<Ref> &refs, const RivalView &view) {
    Soldiers result = Troops::living(view, refs);
    std::erase_if(result, [](const RivalView::Unit *unit) { return !marches(*unit); });
    return result;
}

void Waves::release(Ref soldier) {
    // The total falls with him, so that a man sent home isn't counted as lost: of 20 who left, 4
    // released make 16, and the wave turns back at 8 instead of 10.
    if (std::erase(departed, soldier) > 0) committed_total = std::max(0, committed_total - 1);
}

void Waves::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.waves_enabled) return;
    // These two come before the early returns, so recalls are noticed even while the turtle state
    // or a sea invasion holds the waves still.
    yield_soldiers(host);
    gather_after_calm(host, view);
    const int32_t sizes = int32_t(age_row["wave_thresholds"].list().size());
    const RivalView::Building *town = host.first("town_centre", true);
    if (sizes == 0 || !town || host.sea_invasion || host.controller.turtle.active) return;

    const Islands &land = host.controller.naval.land(host);
    Now now{{host, view, land, land.at(town->position)}, age_row, town->position};
    now.radius = age_row["rally_radius"].number(HOME_METRES);
    now.earliest = host.steps_of("earliest_attack_seconds");
    if (now.earliest <= 0) now.earliest = RivalEconomy::steps(age_row["earliest_attack_seconds"].number());
    now.patience = RivalEconomy::steps(age_row["gather_patience_seconds"].number());
    // Past the end of the list the last size is used again.
    wave_index = std::min(wave_index, sizes - 1);
    // Stays fixed until fresh_wave, so a new age doesn't shift the goal of a wave that is already
    // gathering.
    if (wave_threshold < 0) wave_threshold = size_of_wave(now);
    if (!rally) rally = Troops::inside(view, now.home + Vec2{float(std::max(now.radius + 2, 14.0)), 0});

    const auto stranded = [&](Ref soldier) {
        const RivalView::Unit *unit = Troops::soldier(view, soldier);
        return unit && !now.reaches(unit->position);
    };
    // The dead stay in the lists here, as only a living soldier can be found on other land;
    // living_refs leaves them out at each use.
    std::erase_if(committed, stranded);
    std::erase_if(departed, stranded);

    switch (phase) {
        case Phase::GATHER: return gather(now);
        case Phase::ATTACK: return attack(now);
        case Phase::RETREAT: return retreat(now);
    }
}

// The town comes first, and raids keep whom they have.
void Waves::yield_soldiers(const RivalEconomy &host) {
    // Built anew each decision, so commit can take back a soldier whom the defence has let go.
    yielded.clear();
    for (const auto &entry : host.controller.defence.recalled) yielded[entry.key] = true;
    const auto called = [&](Ref soldier) { return yielded.contains(key_of(soldier)); };
    // A sum, unlike ||, runs both erasures even when the first finds somebody.
    if (std::erase_if(committed, called) + std::erase_if(departed, called) > 0) recalled_seen = true;
    std::erase_if(committed, [&](Ref soldier) { return host.controller.raids.owns(key_of(soldier)); });
}

void Waves::gather_after_calm(const RivalEconomy &host, const RivalView &view) {
    if (!recalled_seen) return;
    const int64_t calm = host.controller.defence.calm_from();
    if (phase != Phase::GATHER) {
        // A wave in the field is given up only after calm has lasted re_attack_seconds; a negative
        // step counts as no calm yet. While gathering, the flag is simply dropped.
        if (calm < 0 || view.step - calm < host.steps_of("re_attack_seconds", 20)) return;
        fresh_wave();
    }
    recalled_seen = false;
}

// What the level says, else the age; but no more than the army may have.
int32_t Waves::size_of_wave(const Now &now) const {
    const Value &level = now.host.level_row, &later = level["later_wave_sizes"];
    const size_t index = size_t(wave_index);
    int32_t size = int32_t(now.age_row["wave_thresholds"].at(index).number());
    double wanted = -1;
    // The later sizes begin with the second wave: with 3 entries, index 1 reads entry 0 and index
    // 5 reads entry 2, the last. Without a positive number the age's size stands.
    if (index == 0) wanted = level["first_wave"].number(-1);
    else if (!later.list().empty()) wanted = later.at(std::min(index, later.list().size()) - 1).number(-1);
    if (int32_t(wanted) > 0) size = int32_t(wanted);
    const int32_t most = ArmyPlan::army_target(now.host, now.view, now.age_row);
    return most > 0 ? std::min(size, most) : size;
}

bool Waves::at_rally(const Now &now, const RivalView::Unit &soldier) const {
    const double distance = soldier.position.distance_to(*rally);
    // With a radius of 12 an idle soldier counts up to 18 metres, so one kept out by the crowd
    // doesn't hold up the wave.
    return distance <= now.radius || (soldier.task == Task::IDLE && distance <= 1.5 * now.radius);
}

void Waves::commit(const Now &now) {
    OrderedMap<UnitKey, bool> ours;
    // Looked up by key, so nobody is added twice however often this runs.
    for (const Ref ref : committed) ours[key_of(ref)] = true;
    for (const RivalView::Unit &unit : now.view.soldiers) {
        const UnitKey key = key_of(unit.ref);
        const bool taken = ours.contains(key) || yielded.contains(key) || now.host.controller.raids.owns(key);
        if (!taken && marches(unit) && now.reaches(unit.position)) committed.push_back(unit.ref);
    }
}

// The first place that has room for them becomes the rally point.
void Waves::call_stragglers(const Now &now, const Soldiers &stragglers) {
    std::vector<Vec2> places = Troops::rings({now.radius + 4, now.radius + 8, now.radius + 12});
    for (Vec2 &place : places) place += now.home;
    // The present rally point is tried first. The others lie round the town centre, 16, 20 and 24
    // metres out for a radius of 12.
    places.front() = *rally;
    if (const std::optional<Vec2> found = Troops::send_near(now.host, units_order(Action::MOVE, Troops::refs_of(stragglers)), {}, places))
        rally = found;
}

void Waves::gather(const Now &now) {
    commit(now);
    const Soldiers living = living_refs(committed, now.view);
    Soldiers stragglers;
    for (const RivalView::Unit *unit : living)
        if (double(unit->position.distance_to(*rally)) > now.radius) stragglers.push_back(unit);
    if (!stragglers.empty()) call_stragglers(now, stragglers);

    Soldiers group = living;
    // Sorted only now, since call_stragglers may have moved the rally point. Equal distances go by
    // slot, which keeps the order definite.
    std::sort(group.begin(), group.end(), [&](const RivalView::Unit *a, const RivalView::Unit *b) {
        const float to_a = a->position.distance_squared_to(*rally), to_b = b->position.distance_squared_to(*rally);
        return to_a != to_b ? to_a < to_b : a->ref.slot < b->ref.slot;
    });
    // No more than the wave's size leave. The rest stay committed, and push can bring them in
    // later.
    group.resize(std::min(group.size(), size_t(std::max(0, wave_threshold))));
    const auto is_there = [&](const RivalView::Unit *unit) { return at_rally(now, *unit); };
    const int32_t arrived = int32_t(std::count_if(group.begin(), group.end(), is_there));

    const int64_t step = now.view.step;
    const int32_t count = int32_t(living.size());
    // Half is rounded up: a wave of 15 may leave with 8 once patience has run out.
    const bool patient = now.patience > 0 && step >= now.earliest + now.patience && count >= std::max(1, (wave_threshold + 1) / 2);
    const bool won = field_won_step >= 0 && step - field_won_step <= PRESS_MEMORY_STEPS;
    // Called just once per decision, because a yes also records the raid as answered.
    const bool counter = counters(now, count);
    const bool press = counter || (count >= PRESS_MIN && now.view.enemies.empty() && now.building_near(now.home) &&
                                   (won || !now.host.level_row["press_needs_won_field"].boolean()));
    // Of 15 chosen, 14 must have arrived; 13 would be only 0.87.
    const bool gathered = !group.empty() && double(arrived) / double(group.size()) >= ARRIVE_FRACTION;
    if (step < now.earliest && !counter) return;
    if ((count < wave_threshold || !gathered) && !patient && !press) return;

    const Vec2 aim = now.target_from(now.home);
    Battle &battle = now.host.controller.battle;
    if (Battle::on(now.host) && !battle.departure(now.host, now.view, group, living, aim)) return;
    // The phase changes only after the match has accepted the order, so a refusal leaves the wave
    // gathering until the next decision.
    if (group.empty() || !Troops::send_near(now.host, units_order(Action::ATTACK_MOVE, Troops::refs_of(group)), aim, Troops::attack_offsets()))
        return;

    phase = Phase::ATTACK;
    departed = Troops::refs_of(group);
    committed_total = int32_t(group.size());
    // Several reasons can hold at once; the first in this order is reported.
    const Why why = counter ? Why::COUNTER : gathered ? Why::ARRIVED : press ? Why::PRESS : Why::PATIENCE;
    departures.push_back({wave_index, step, committed_total, arrived, wave_threshold, why});
    if (Battle::on(now.host)) battle.escort(now.host, group);
}

// Raiders who were beaten at the town have weakened their own. Each such raid is answered once.
bool Waves::counters(const Now &now, int32_t living) {
    const TownDefence &defence = now.host.controller.defence;
    if (!now.host.level_row["counter_attack"].boolean()) return false;
    if (defence.repelled_step <= countered_step || now.view.step - defence.repelled_step > COUNTER_STEPS) return false;
    // After 10 beaten raiders 8 soldiers are needed, 7.5 rounded up, and after a small raid still
    // 6.
    if (living < std::max(PRESS_MIN, int32_t(std::ceil(defence.repelled_size * COUNTER_SHARE)))) return false;
    countered_step = defence.repelled_step;
    return true;
}

void Waves::attack(const Now &now) {
    const Soldiers living = living_refs(departed, now.view);
    if (turns_home(now, living)) return;
    if (living.empty()) {
        if (recalled_seen) return;  // they defend the town
        field_won_step = -1;
        return fresh_wave();
    }
    // Who razes a building looks up when somebody comes.
    const bool surprised = field_won_step == last_push_step && now.foes_near(Troops::centre_of(living)) > 0;
    if (now.view.step - last_push_step < PUSH_STEPS && !surprised) return;
    last_push_step = now.view.step;
    push(now, living);
}

bool Waves::turns_home(const Now &now, const Soldiers &living) {
    if (living.empty()) return false;
    if (now.holds_town(living)) return false;  // they raze it, however few are left
    // Exactly half is enough: 10 left of 20 turn home. The battle's estimate is asked only when
    // more are left.
    const bool half = committed_total > 0 && int32_t(living.size()) * 2 <= committed_total;
    const bool losing = !half && now.host.controller.battle.losing(now.host, now.view, living, Troops::centre_of(living));
    if ((!half && !losing) || now.view.step - last_retreat_step < now.host.steps_of("decision_seconds")) return false;
    Command home = units_order(Action::MOVE, Troops::refs_of(living));
    home.position = *rally;
    // A refused order changes nothing, and the wave goes on attacking.
    if (!now.host.send(home)) return false;
    phase = Phase::RETREAT;
    last_retreat_step = now.view.step;
    retreats.push_back({wave_index, now.view.step, int32_t(living.size()), committed_total, wave_threshold, half ? Why::HALF : Why::ESTIMATE});
    field_won_step = -1;
    return true;
}

void Waves::push(const Now &now, const Soldiers &living) {
    const RivalView &view = now.view;
    const Vec2 centre = Troops::centre_of(living);
    const RivalView::KnownBuilding *building = now.building_near(centre);
    // won includes a known building, so building isn't null where won is tested below.
    const bool won = building && now.foes_near(centre) == 0, razes = won && now.in_town(centre);
    if (razes) field_won_step = view.step;
    Soldiers soldiers = living;
    if (won || now.holds_town(living)) {
        // Brings in soldiers who stayed behind or are new. They join committed but not departed,
        // so they don't change the count of losses.
        commit(now);
        soldiers = living_refs(committed, view);
    }
    std::erase_if(soldiers, [&](const RivalView::Unit *unit) {
        // Until the field is won, a soldier occupied with a foe keeps at it; the idle and those
        // aimed at a building may get the new order.
        const bool free = won || unit->task == Task::IDLE || is_building_target(unit->aim);
        return !free || now.host.controller.battle.busy(unit->ref, view);
    });
    if (soldiers.empty()) return;
    // On the march and in the town the same goal: two would send them to and fro.
    const RivalView::KnownBuilding *stronghold = won ? now.stronghold_near(centre) : nullptr;
    if (stronghold) building = stronghold;
    if (razes && stronghold && now.raze(soldiers, *stronghold)) return;
    const Command attack = units_order(Action::ATTACK_MOVE, Troops::refs_of(soldiers));
    Troops::send_near(now.host, attack, won ? building->position : now.target_from(centre), Troops::attack_offsets());
}

void Waves::retreat(const Now &now) {
    const Soldiers living = living_refs(departed, now.view);
    if (living.empty()) {
        if (!recalled_seen) fresh_wave();
        return;
    }
    Soldiers stragglers;
    OrderedMap<UnitKey, double> distances;
    for (const RivalView::Unit *unit : living) {
        if (at_rally(now, *unit)) continue;
        const UnitKey key = key_of(unit->ref);
        const double distance = unit->position.distance_to(*rally), *before = retreat_last.find(key);
        distances[key] = distance;
        // He may stand in the crowd that has arrived, and get no closer.
        const bool waits = before && *before - distance < RETREAT_PROGRESS && distance <= RETREAT_SLACK * now.radius;
        if (!waits) stragglers.push_back(unit);
    }
    // Replaced only after the loop, which reads the distances of the last decision through before.
    retreat_last = std::move(distances);
    // Who hasn't found home by then gathers with the next wave.
    if (stragglers.empty() || now.view.step - last_retreat_step >= RETREAT_STEPS) return fresh_wave();
    Command home = units_order(Action::MOVE, Troops::refs_of(stragglers));
    home.position = *rally;
    now.host.send(home);
}

void Waves::fresh_wave() {
    // Survivors aren't lost by the clearing, since commit collects them again from the view.
    // field_won_step is left as it is, so after a recall the next wave can still press on a won
    // field.
    ++wave_index;
    phase = Phase::GATHER;
    wave_threshold = -1;
    committed.clear();
    departed.clear();
    committed_total = 0;
    retreat_last.clear();
    // A phase must return right after this call, because at_rally and the orders home read the
    // rally point.
    rally.reset();
}
