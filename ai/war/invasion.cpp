#include "ai/war/invasion.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/war/assault.h"
#include "engine/core/contains.h"

static constexpr int32_t MIN_WAVE = 6, LANDING_PARTY = 36;
static constexpr int64_t MUSTER_PATIENCE_STEPS = 1200, LOAD_PATIENCE_STEPS = 900;
static constexpr int64_t LAND_AGAIN_STEPS = 1800, LAND_REST_STEPS = 100, ABROAD_STEPS = 50;

void Invasion::enter(Phase next, int64_t step) {
    phase = next;
    phase_step = step;
}

std::optional<Vec2> Invasion::goal(const AtSea &sea) {
    const RivalView::KnownBuilding *town =
        Troops::nearest(sea.far, sea.home, [](const RivalView::KnownBuilding &building) { return building.kind == "town_centre"; });
    const auto on_shore = [&](const RivalView::KnownBuilding &building) { return sea.islands.holds_town(building.position, sea.home); };
    if (!town) town = Troops::nearest(sea.far, sea.home, on_shore);
    if (!town && !sea.hideout) town = Troops::nearest(sea.far, sea.home);  // the islets with their mines come last
    return town ? town->position : sea.hideout;
}

// On the goal's island they go there, on any other against what they find.
void Invasion::fight_on(const AtSea &sea) {
    const std::optional<Vec2> aim = goal(sea);
    if (!aim || sea.step() - abroad_step < ABROAD_STEPS) return;
    const int32_t here = sea.islands.at(sea.home), there = sea.islands.at(*aim);
    OrderedMap<int32_t, Soldiers> landed;  // by island
    for (const RivalView::Unit *unit : sea.army)
        if (const int32_t island = sea.islands.at(unit->position); island != here) landed[island].push_back(unit);
    for (const auto &group : landed) {
        const Assault assault{sea.host, sea.view, sea.islands, group.key};
        if (group.key == there) {
            // One shipload after the other would be beaten one after the other.
            const bool waits = phase == Phase::SAIL && sea.step() - phase_step < LAND_AGAIN_STEPS;
            lead(sea, assault, group.value, waits ? std::nullopt : aim);
        } else if (const RivalView::KnownBuilding *found = assault.building_near(Troops::centre_of(group.value))) {
            lead(sea, assault, group.value, found->position);
        }
    }
}

// Against fighters first, then what shoots, then the citizens who would build it all again, then the rest; to the goal where
// there is nobody.
void Invasion::lead(const AtSea &sea, const Assault &assault, Soldiers soldiers, std::optional<Vec2> aim) {
    const Vec2 centre = Troops::centre_of(soldiers);
    const RivalView::Enemy *enemy = assault.enemy_near(centre);
    const RivalView::KnownBuilding *stronghold =
        assault.in_town(centre) && assault.foes_near(centre) == 0 ? assault.stronghold_near(centre) : nullptr;
    if (stronghold && enemy && !assault.shoots(*stronghold)) stronghold = nullptr;
    const auto goes_on = [&](const RivalView::Unit *unit) {  // but who razes a building looks up when somebody comes
        return unit->task != Task::IDLE && !(enemy && is_building_target(unit->aim));
    };
    if (!stronghold) std::erase_if(soldiers, goes_on);
    if (enemy) aim = enemy->position;
    if (soldiers.empty() || (!stronghold && !aim)) return;
    abroad_step = sea.step();
    if ((!stronghold || !assault.raze(soldiers, *stronghold)) && aim) attack(sea, soldiers, *aim);
}

void Invasion::decide(const AtSea &sea, const Soldiers &transports) {
    const std::optional<Vec2> town = goal(sea);
    if (!town) return;
    const Vec2 aim = *town;
    const int32_t here = sea.islands.at(sea.home), there = sea.islands.at(aim);
    Soldiers at_home, abroad, stranded;
    for (const RivalView::Unit *unit : sea.army) {
        const int32_t island = sea.islands.at(unit->position);
        if (island == here) at_home.push_back(unit);
        else (island == there ? abroad : stranded).push_back(unit);
    }

    if (phase == Phase::MUSTER) {
        Soldiers loaded;
        int32_t aboard = 0;
        for (const RivalView::Unit *transport : transports)
            if (sea.aboard(transport->ref) > 0) {
                loaded.push_back(transport);
                aboard += sea.aboard(transport->ref);
            }
        if (!loaded.empty() && (aboard >= MIN_WAVE || at_home.empty())) {  // too late for the last landing; a handful waits for the next
            fleet = Troops::refs_of(loaded);
            target = aim;
            enter(Phase::LOAD, sea.step() - LOAD_PATIENCE_STEPS);
            boarded_step = phase_step;
        } else {
            muster(sea, transports, at_home, stranded, aim, Assault{sea.host, sea.view, sea.islands, there}.holds_town(abroad));
        }
    }
    if (phase == Phase::LOAD) return load(sea);
    if (phase == Phase::SAIL) return sail(sea, transports);
    if (phase != Phase::ASHORE) return;
    attack(sea, abroad, target.value_or(aim));
    enter(Phase::MUSTER, sea.step());
}

bool Invasion::board(const AtSea &sea, Ref transport, const Soldiers &soldiers) {
    Command load = units_order(Action::LOAD, Troops::refs_of(soldiers));
    load.ship = transport;
    if (!sea.host.send(load)) return false;
    if (!contains(fleet, transport)) fleet.push_back(transport);
    for (const RivalView::Unit *unit : soldiers) called.push_back(unit->ref);
    return true;
}

void Invasion::muster(const AtSea &sea, Soldiers transports, const Soldiers &at_home, const Soldiers &stranded, Vec2 aim, bool holds) {
    const int32_t capacity = sea.capacity();
    int32_t count = int32_t(at_home.size());
    for (const RivalView::Unit *transport : transports) count += sea.aboard(transport->ref);
    fleet.clear();
    called.clear();
    // Who has won an island goes on to the next. One ship stays for those at home, unless they are fewer.
    Soldiers left = stranded;
    while (!left.empty() && !transports.empty() && (transports.size() > 1 || count < int32_t(left.size()))) {
        const int32_t island = sea.islands.at(left.front()->position);
        Soldiers group;
        for (const RivalView::Unit *unit : left)
            if (int32_t(group.size()) < capacity && sea.islands.at(unit->position) == island) group.push_back(unit);
        std::erase_if(left, [&](const RivalView::Unit *unit) { return contains(group, unit); });
        if (board(sea, transports.back()->ref, group)) transports.pop_back();
    }

    // A handful would only be lost, and so would anybody who is fewer than those he saw there.
    int32_t need = std::max(MIN_WAVE, std::min({sea.first_wave(), capacity * int32_t(transports.size()), LANDING_PARTY}));
    if (muster_since < 0) muster_since = sea.step();
    if (sea.step() - muster_since >= MUSTER_PATIENCE_STEPS)
        need = std::max(MIN_WAVE, std::clamp(int32_t(Battle::known_army(sea.host, sea.view).size()), need / 2, need));
    if (holds) need = MIN_WAVE;  // else the few who are left raze the town for a quarter of an hour
    const auto dares = [&] {
        Soldiers party = at_home;
        party.resize(std::min(party.size(), size_t(capacity) * transports.size()));
        return holds || !Battle::on(sea.host) || sea.host.controller.battle.departure(sea.host, sea.view, party, party, aim);
    };
    const bool early = !holds && sea.step() < sea.host.steps_of("earliest_attack_seconds");
    if (!early && !transports.empty() && count >= need && dares()) {
        muster_since = -1;
        size_t next = 0;
        for (const RivalView::Unit *transport : transports) {
            const int32_t aboard = sea.aboard(transport->ref);
            if (aboard > 0) fleet.push_back(transport->ref);
            const size_t end = std::min(at_home.size(), next + size_t(std::max(0, capacity - aboard)));
            if (next == end) continue;
            board(sea, transport->ref, {at_home.begin() + std::ptrdiff_t(next), at_home.begin() + std::ptrdiff_t(end)});
            next = end;
        }
    }
    if (fleet.empty()) return;
    target = aim;
    enter(Phase::LOAD, sea.step());
}

bool Invasion::land_loaded(const AtSea &sea) {
    bool landed = false;
    for (const Ref transport : fleet)
        if (Troops::soldier(sea.view, transport) && sea.aboard(transport) > 0) landed = Ships::land(sea, transport, *target) || landed;
    return landed;
}

void Invasion::load(const AtSea &sea) {
    int32_t aboard = 0;
    for (const Ref transport : fleet)
        if (Troops::soldier(sea.view, transport)) aboard += sea.aboard(transport);
    // The ships may come from the enemy's shore: they wait for the rest from the first who is aboard.
    if (aboard > 0 && boarded_step < phase_step) boarded_step = sea.step();
    const bool patient = sea.step() - (aboard > 0 ? boarded_step : phase_step) < LOAD_PATIENCE_STEPS;
    const auto walks = [](const RivalView::Unit *unit) { return unit->task != Task::IDLE; };
    const Soldiers coming = Troops::living(sea.view, called);
    const bool walking = std::any_of(coming.begin(), coming.end(), walks);
    if (aboard > 0 && (!walking || !patient)) {
        if (land_loaded(sea)) return enter(Phase::SAIL, sea.step());
        if (!sea.hideout) return;
        sea.host.controller.battle.pass_over(sea.view, *target);
        target = sea.hideout;
    } else if (aboard == 0 && !patient) {
        enter(Phase::MUSTER, sea.step());
    }
}

void Invasion::sail(const AtSea &sea, const Soldiers &transports) {
    bool afloat = false, sailing = false;
    int32_t aboard = 0;
    for (const RivalView::Unit *transport : transports)
        if (contains(fleet, transport->ref)) {
            afloat = true;
            aboard += sea.aboard(transport->ref);
            sailing = sailing || (sea.aboard(transport->ref) > 0 && transport->task != Task::IDLE);
        }
    if (!afloat) return enter(Phase::MUSTER, sea.step());
    if (aboard == 0) {
        ++landings;
        return enter(Phase::ASHORE, sea.step());
    }
    // The beach was full: the last ones try again at once, for the next army waits for these ships.
    if (sea.step() - phase_step < (sailing ? LAND_AGAIN_STEPS : LAND_REST_STEPS)) return;
    land_loaded(sea);
    phase_step = sea.step();
}

void Invasion::attack(const AtSea &sea, const Soldiers &soldiers, Vec2 aim) {
    if (soldiers.empty()) return;
    const Command march = units_order(Action::ATTACK_MOVE, Troops::refs_of(soldiers));
    if (Troops::send_near(sea.host, march, aim, Ships::landing_offsets())) return;
    if (sea.hideout) sea.host.controller.battle.pass_over(sea.view, aim);
}
