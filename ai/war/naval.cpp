#include "ai/war/naval.h"

#include <algorithm>

#include "ai/economy.h"
#include "engine/core/contains.h"

using KnownBuilding = RivalView::KnownBuilding;

static constexpr double DOCK_NEAR_FISH_M = 260.0, ENEMY_TOWN_M = 70.0, MEET_M = 40.0;
static constexpr int64_t SEA_EVIDENCE_STEPS = 6000;
static constexpr std::string_view OUTPOST_IDS[] = {"settlement", "dock", "naval_yard", "tower", "wall", "gate"};

void Naval::reserve(RivalEconomy &host, const RivalView &view) {
    colonies.reserve(host, view);
    shores.reserve(host);
    ferry.reserve(host);
}

// What the side has at the water and on it, and the fish it knows.
static void take_stock(AtSea &sea) {
    for (const RivalView::Building &building : sea.view.buildings) {
        const bool dock = building.id == "dock";
        if (!building.finished() || (!dock && building.id != "naval_yard")) continue;
        if (dock) sea.docks.push_back(building);
        if (sea.islands.leads_out(sea.islands.water_at(building.position))) (dock ? sea.ports : sea.yards).push_back(building);
    }
    for (const RivalView::Unit &unit : sea.view.soldiers) {
        if (unit.role == "fishing_boat") sea.boats.push_back(&unit);
        else if (unit.role == "transport") sea.transports.push_back(&unit);
        else if (unit.role == "warship") sea.warships.push_back(&unit);
        else if (unit.role != "scout") sea.army.push_back(&unit);
    }
    for (const RivalView::Site &site : sea.view.sites)
        if (site.kind == FISH) sea.fish.push_back(site);
}

void Naval::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.opening_plan) return;
    shores.savings.give_back(host);
    const RivalView::Building *town = host.first("town_centre", true);
    if (!town) return;

    AtSea sea{host, view, age_row, town->position, land(host)};
    take_stock(sea);
    find_enemies(sea);
    meet_ships(sea);
    fleet.remember_waters(sea);
    sea.met = met_at_sea;
    sea.by_sea = !sea.far.empty() && !sea.by_land && (met_at_sea || view.step >= SEA_EVIDENCE_STEPS);
    // No ship has found their town: it lies inland.
    if (!sea.by_land && !sea.shore_known && view.step >= SEA_EVIDENCE_STEPS && ferry.has_looked()) {
        const std::optional<Vec2> place = host.controller.battle.unsearched(view, sea.islands, sea.home, !sea.far.empty());
        if (place && sea.islands.at(*place) != sea.islands.at(sea.home)) sea.hideout = place;
        sea.by_sea = sea.by_sea || sea.hideout;
    }
    host.sea_invasion = sea.by_sea && !sea.ports.empty();
    lacks_port = sea.by_sea && sea.ports.empty();

    build_ports(sea);
    if (!age_row["navy"].dict().empty()) fleet.decide(sea, invasion);
    if (sea.by_sea) invasion.fight_on(sea);
    colonies.go_on(sea);
    if (!sea.docks.empty()) fishing.decide(sea);
    if (sea.ports.empty()) return;
    colonies.learn(sea);
    ferry.train(sea, colonies.wants_ship());

    Soldiers free = sea.transports;
    std::erase_if(free, [&](const RivalView::Unit *transport) { return transport->ref == colonies.ship(); });
    Soldiers spare = free;
    if (!sea.by_sea && !spare.empty()) spare.erase(spare.begin());  // it looks round
    colonies.decide(sea, spare, invasion.fleet);
    std::erase_if(free, [&](const RivalView::Unit *transport) { return transport->ref == colonies.ship(); });
    if (!sea.by_sea) {
        ferry.look_round(sea, free);
        if (sea.far.empty() || free.empty()) return;
        free.erase(free.begin());
        return ferry.call_home(sea, free);
    }
    // Outposts don't tell where their town is: one ship goes on looking for it.
    if (!sea.shore_known && free.size() > 1 && !invasion.uses(free.front()->ref) && sea.aboard(free.front()->ref) == 0) {
        ferry.look_round(sea, {free.front()});
        free.erase(free.begin());
    }
    invasion.decide(sea, free);
    if (!invasion.under_way()) ferry.call_home(sea, free);
}

const Islands &Naval::land(const RivalEconomy &host) const {
    if (islands->empty()) islands->survey(*host.transport.value->world);
    return *islands;
}

bool Naval::same_island(const RivalEconomy &host, Vec2 a, Vec2 b) const { return land(host).at(a) == land(host).at(b); }

// While a town stands on our own island, the army walks there. When the last one has fallen, the war goes on over the water.
void Naval::find_enemies(AtSea &sea) {
    const std::vector<KnownBuilding> &known = sea.view.enemy_buildings;
    std::vector<Vec2> towns;
    for (const KnownBuilding &building : known)
        if (building.kind == "town_centre") towns.push_back(building.position);
    const int32_t home = sea.islands.at(sea.home);
    for (const KnownBuilding &building : known) {
        const auto close = [&](Vec2 town) { return double(town.distance_to(building.position)) <= ENEMY_TOWN_M; };
        const bool of_town = towns.empty() ? !contains(OUTPOST_IDS, building.kind) : std::any_of(towns.begin(), towns.end(), close);
        const bool here = sea.islands.at(building.position) == home;
        sea.by_land = sea.by_land || (here && of_town);
        if (!here || of_town) sea.far.push_back(building);
        sea.shore_known = sea.shore_known || (!here && sea.islands.holds_town(building.position, sea.home));
    }
}

void Naval::meet_ships(const AtSea &sea) {
    for (const RivalView::Enemy &enemy : sea.view.enemies) {
        if (!Troops::is_ship(enemy.role)) continue;
        for (const Soldiers *ships : {&sea.boats, &sea.transports, &sea.warships})
            for (const RivalView::Unit *ship : *ships) {
                if (double(ship->position.distance_to(enemy.position)) > MEET_M) continue;
                met_at_sea = true;
                met_war = met_war || enemy.role == "warship" || (enemy.role == "transport" && !sea.by_land);
            }
    }
}

void Naval::build_ports(AtSea &sea) {
    RivalEconomy &host = sea.host;
    const bool deleted = shores.tend_foundations(host, sea.view);
    const Content &content = host.content();
    shores.wanted = -1;
    if (deleted) return;
    const std::vector<const RivalView::Building *> docks = host.buildings("dock");
    const bool port = std::any_of(docks.begin(), docks.end(), [&](const RivalView::Building *dock) {
        return sea.islands.leads_out(sea.islands.water_at(dock->position));
    });
    // Who fishes in a pond needs another dock to cross the sea.
    if (sea.view.age >= 1 && (docks.empty() || (!port && !sea.by_land))) {
        shores.wanted = Shores::DOCK;
        const RivalView::Site *fish = docks.empty() ? Troops::nearest(sea.fish, sea.home) : nullptr;
        const bool near = fish && double(fish->position.distance_to(sea.home)) < DOCK_NEAR_FISH_M && !shores.searched_all(Shores::DOCK);
        if (!host.saving)
            shores.seek(sea, Shores::DOCK, near ? fish->position : sea.home, near ? Shores::RING_AT_FISH : Shores::RING_AT_HOME, docks.empty());
    }
    const bool afloat = !sea.boats.empty() || !sea.transports.empty() || !sea.warships.empty();
    const int32_t yard = content.buildings().index_of("naval_yard");
    const bool open = yard >= 0 && content.ages().index_of(content.buildings().text(yard, "age")) <= sea.view.age;
    if (!open || sea.age_row["navy"].dict().empty() || host.first("naval_yard", false)) return;
    if ((sea.docks.empty() && !afloat) || (!met_war && !sea.by_sea)) return;
    if (shores.wanted < 0) shores.wanted = Shores::NAVAL_YARD;
    if (!host.saving) shores.seek(sea, Shores::NAVAL_YARD, sea.home, Shores::RING_AT_HOME, false);
}
