#include "ai/war/fishing.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/det_math.h"

static constexpr int32_t FISH_FLOOR = 2, FISH_PER_SITE = 3, FISH_MOST = 10;
static constexpr double BOAT_SHARE = 0.4, FOOD_PILED_STOCK = 4000.0;
static constexpr int64_t BOAT_ORDER_STEPS = 100, BOAT_RETRY_STEPS = 6000, LOOK_STEPS = 300;
static constexpr double LOOK_RINGS[] = {18.0, 32.0, 46.0};
static constexpr int32_t LOOK_LEGS = 24, LOOK_TRIES = 8;

void Fishing::decide(const AtSea &sea) {
    RivalEconomy &host = sea.host;
    learn(sea);
    // Every boat stays in its lake. Those for whom it has too few fish would lie idle for the rest of the match; with none at
    // all one looks round for more.
    OrderedMap<int32_t, int32_t> room;  // by water
    for (const RivalView::Site &site : sea.fish) room[sea.islands.water_at(site.position)] += FISH_PER_SITE;
    const auto at_fish = std::find_if(sea.docks.begin(), sea.docks.end(), [&](const RivalView::Building &dock) {
        return room.contains(sea.islands.water_at(dock.position));
    });
    const bool none = at_fish == sea.docks.end(), looks = none && look_leg < LOOK_LEGS;
    Soldiers spare;
    for (const bool idle : {false, true})
        for (const RivalView::Unit *boat : sea.boats)
            if ((boat->task == Task::IDLE) == idle && --room[sea.islands.water_at(boat->position)] < 0) spare.push_back(boat);
    if (spare.size() > size_t(looks)) retire(sea, spare.back()->ref);
    if (looks && !host.saving) look_for_fish(sea, sea.docks.front());
    if (none) return;
    look_leg = 0;

    const RivalView::Building &dock = *at_fish;
    const int32_t count = int32_t(sea.boats.size()), water = sea.islands.water_at(dock.position);
    const int32_t sites = int32_t(std::count_if(sea.fish.begin(), sea.fish.end(), [&](const RivalView::Site &site) {
        return !blocked.contains(site.slot) && sea.islands.water_at(site.position) == water;
    }));
    if (sites == 0) return;

    const int32_t wanted = wanted_boats(sea, sites);
    if (count + Ships::queued(host, dock, "fishing_boat") < wanted && !host.saving) Ships::train(host, dock, "fishing_boat");
    const bool piled = wanted == 0 || sea.view.resources[FOOD] >= FOOD_PILED_STOCK;
    if (piled && count > FISH_FLOOR && sea.view.population + 1 >= sea.view.limit) retire(sea, sea.boats.back()->ref);
    send_boats(sea, piled ? size_t(FISH_FLOOR) : sea.boats.size());
}

void Fishing::retire(const AtSea &sea, Ref boat) {
    if (sea.step() - retire_step >= BOAT_ORDER_STEPS && sea.host.send(units_order(Action::DELETE, {boat}))) retire_step = sea.step();
}

// Who is idle again after his order hasn't found a way.
void Fishing::learn(const AtSea &sea) {
    for (const int32_t site : blocked.keys())
        if (*blocked.find(site) <= sea.step()) blocked.erase(site);
    OrderedMap<UnitKey, Boat> living;
    for (const RivalView::Unit *unit : sea.boats) {
        Boat boat = boats.get(key_of(unit->ref));
        if (boat.site >= 0 && unit->task == Task::IDLE && sea.step() > boat.sent_step) {
            blocked[boat.site] = sea.step() + BOAT_RETRY_STEPS;
            boat.site = -1;
        } else if (unit->task != Task::IDLE && sea.step() - boat.sent_step >= BOAT_ORDER_STEPS) {
            boat.site = -1;
        }
        living[key_of(unit->ref)] = boat;
    }
    boats = std::move(living);
}

int32_t Fishing::wanted_boats(const AtSea &sea, int32_t sites) const {
    const double share = sea.host.need_split.empty() ? 50.0 : sea.host.need_split[FOOD];
    if (share <= 0) return 0;
    const double hands = double(sea.view.units.size()) * share / 100.0;
    return std::min(std::min(FISH_PER_SITE * sites, FISH_MOST), std::max(FISH_FLOOR, int32_t(std::round(hands * BOAT_SHARE))));
}

void Fishing::send_boats(const AtSea &sea, size_t most) {
    for (size_t i = 0; i < std::min(most, sea.boats.size()); ++i) {
        const RivalView::Unit &unit = *sea.boats[i];
        Boat &boat = boats[key_of(unit.ref)];
        if (unit.task != Task::IDLE || sea.step() - boat.order_step < BOAT_ORDER_STEPS) continue;
        boat.order_step = sea.step();
        const int32_t water = sea.islands.water_at(unit.position);
        const RivalView::Site *site = Troops::nearest(sea.fish, unit.position, [&](const RivalView::Site &each) {
            return !blocked.contains(each.slot) && sea.islands.water_at(each.position) == water;
        });
        if (!site) continue;
        Command gather = units_order(Action::GATHER, {unit.ref});
        gather.site = int64_t(site->slot);
        if (sea.host.send(gather)) {
            boat.site = site->slot;
            boat.sent_step = sea.step();
        } else {
            blocked[site->slot] = sea.step() + BOAT_RETRY_STEPS;
        }
    }
}

void Fishing::look_for_fish(const AtSea &sea, const RivalView::Building &dock) {
    if (sea.boats.empty()) {
        if (Ships::queued(sea.host, dock, "fishing_boat") == 0) Ships::train(sea.host, dock, "fishing_boat");
        return;
    }
    const RivalView::Unit &boat = *sea.boats.front();
    if (boat.task != Task::IDLE && sea.step() - look_step < LOOK_STEPS) return;
    Command move = units_order(Action::MOVE, {boat.ref});
    for (int32_t tries = 0; tries < LOOK_TRIES && look_leg < LOOK_LEGS; ++tries) {
        const int32_t leg = look_leg++;
        move.position = dock.position + DetMath::from_angle(leg % 8 * DetMath::PI / 4) * LOOK_RINGS[leg / 8];
        if (!sea.host.send(move)) continue;
        look_step = sea.step();
        return;
    }
}

std::string Fishing::fault() const { return look_leg < 0 || look_leg > LOOK_LEGS ? "its boats look for fish nowhere" : ""; }
