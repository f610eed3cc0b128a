/*
 * Gets stone, gold and iron from islands that can't be reached on foot. A mine counts as overseas
 * once a gather order to it was refused as unreachable, or once a citizen sent there no longer
 * heads for it. Then decide loads a crew onto a free ship, and go_on carries the one voyage
 * through its stages, turns those who land into a colony and keeps the colonies building and
 * digging. The people in use are marked with the host anew in each reserve, and the price of a
 * settlement is put aside while a colony lacks one.
 */
#include "ai/war/colonies.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "ai/town_ground.h"
#include "engine/core/contains.h"
#include "sim/buildings/footprint.h"

using Unit = RivalView::Unit;
using Site = RivalView::Site;

static constexpr double HOME_M = 70.0, COLONY_WORK_M = 40.0, COLONY_SETTLEMENT_M = 14.0, COLONY_LANDED_M = 16.0, COLONY_ENEMY_CLEAR_M = 60.0;
static constexpr double STORE_M = 12.0;  // from the mine
static constexpr size_t COLONY = 6, COLONY_CREW_MIN = 3, COLONY_MIN_CITIZENS = 16, COLONY_MOST = 3, PROSPECT_CITIZENS = 40;
static constexpr int64_t COLONY_PATIENCE_STEPS = 900, COLONY_RETRY_STEPS = 3000, LAND_AGAIN_STEPS = 1800, BUILD_AGAIN_STEPS = 600;
static constexpr int64_t PROSPECT_STEPS = 600, PROSPECT_CHECK_STEPS = 100;
static constexpr double PROSPECT_MIN_AMOUNT = 1000.0;

static bool is_mine(const Site &site) { return site.kind == STONE_SITE || site.kind == GOLD_SITE || site.kind == IRON_SITE; }

static const Unit *citizen_of(const RivalView &view, Ref ref) {
    for (const Unit &citizen : view.units)
        if (citizen.ref == ref) return &citizen;
    return nullptr;
}

static bool near_enemy(const AtSea &sea, Vec2 at) {
    const float from_home = at.distance_to(sea.home);
    // A town centre rules a place out from farther away if it is nearer to it than our home: with
    // home 100 m off, one at 80 m is enough.
    return std::any_of(sea.view.enemy_buildings.begin(), sea.view.enemy_buildings.end(), [&](const RivalView::KnownBuilding &building) {
        const float distance = building.position.distance_to(at);
        return double(distance) <= COLONY_ENEMY_CLEAR_M || (building.kind == "town_centre" && distance < from_home);
    });
}

static bool has_store(const RivalView &view, Vec2 at) {
    return TownGround::settlement_within(view, at, COLONY_SETTLEMENT_M) != nullptr;
}

// Else the crew would stand beside its mine with full hands for good.
static bool has_room(const AtSea &sea, Vec2 at) {
    const Content::Table &kinds = sea.host.content().buildings();
    const GridPoint extent = cells_of(kinds.row("settlement"));
    for (int32_t cell = 0; cell < sea.view.width * sea.view.width; ++cell) {
        // Cells are 2 m wide, so half an extent in metres equals its number of cells: column 10
        // with an extent of 3 has its middle at 20 + 3 = 23.
        const Vec2 middle{float(cell % sea.view.width * 2 + extent.x), float(cell / sea.view.width * 2 + extent.z)};
        if (double(middle.distance_to(at)) > STORE_M) continue;
        const std::string_view refusal = sea.host.asked->refusal_at("settlement", cell);
        // A refusal for want of something says nothing against the ground, so the place still
        // counts as room.
        if (refusal.empty() || refusal.starts_with("not_enough_")) return true;
    }
    return false;
}

// Those on the same island, the nearest first.
static std::vector<const Site *> mines_near(const AtSea &sea, Vec2 at) {
    std::vector<const Site *> mines;
    for (const Site &site : sea.view.sites)
        if (is_mine(site) && double(site.position.distance_to(at)) <= COLONY_WORK_M && sea.islands.at(site.position) == sea.islands.at(at))
            mines.push_back(&site);
    // Mines equally far away keep the order of the view. The pointers lead into that view and
    // mustn't outlive it.
    std::stable_sort(mines.begin(), mines.end(), [&](const Site *a, const Site *b) {
        return a->position.distance_squared_to(at) < b->position.distance_squared_to(at);
    });
    return mines;
}

bool Colonies::is_colonist(Ref citizen) const {
    // Knows only those who have landed; the crew of a voyage isn't among them yet.
    return std::any_of(colonies.begin(), colonies.end(), [&](const Colony &colony) {
        return contains(colony.people, citizen);
    });
}

void Colonies::reserve(RivalEconomy &host, const RivalView &view) {
    claim(host);
    savings = {};
    save_up(host, view);
}

void Colonies::save_up(RivalEconomy &host, const RivalView &view) {
    // Puts aside one price, however many colonies lack a settlement. One still under construction
    // already counts as a store, so nothing more is saved for it.
    if (std::any_of(colonies.begin(), colonies.end(), [&](const Colony &colony) { return !has_store(view, colony.position); }))
        savings.take(host, PutAside::price_of(host, "settlement"));
}

void Colonies::claim(RivalEconomy &host) const {
    if (voyage)
        for (const Ref ref : voyage->crew) host.mark(ref);
    for (const Colony &colony : colonies)
        for (const Ref ref : colony.people) host.mark(ref);
    if (prospector) host.mark(prospector->ref);
}

void Colonies::learn(const AtSea &sea) {
    for (const RivalEconomy::Receipt &receipt : sea.host.receipts) {
        if (receipt.step <= receipt_seen_step || receipt.reason != "cannot_move_here" || receipt.command.type != Action::GATHER ||
            !receipt.command.site.right())
            continue;
        const Site *site = sea.view.site(int32_t(*receipt.command.site));
        if (site && is_mine(*site)) overseas[site->slot] = {site->position, site->kind};
    }
    // Set one step back, so that receipts added later in this step are still read next time.
    // Called at step 500 it keeps 499, and receipts of step 500 are looked at again, which only
    // writes the same mine once more.
    receipt_seen_step = sea.step() - 1;
    for (const int32_t slot : overseas.keys())
        if (!sea.view.site(slot) || std::any_of(colonies.begin(), colonies.end(), [&](const Colony &colony) { return colony.site == slot; }))
            overseas.erase(slot);
}

void Colonies::go_on(const AtSea &sea) {
    // Work comes before sail, so a crew that lands in this call gets its first orders in the next
    // one.
    work(sea);
    judge_prospector(sea);
    if (voyage) sail(sea);
}

void Colonies::decide(const AtSea &sea, const Soldiers &free, const std::vector<Ref> &invaders) {
    if (voyage || colonies.size() >= COLONY_MOST || sea.step() < next_step || sea.view.units.size() < COLONY_MIN_CITIZENS) return;
    // With no mine known overseas, a citizen is only sent to find one when a ship is free that
    // could make use of the answer.
    if (overseas.empty()) {
        if (!free.empty()) prospect(sea);
        return;
    }
    const auto ship = std::find_if(free.begin(), free.end(), [&](const Unit *transport) {
        return !contains(invaders, transport->ref);
    });
    if (ship != free.end()) embark(sea, (*ship)->ref);
}

void Colonies::embark(const AtSea &sea, Ref transport) {
    int32_t best = -1;
    for (const auto &entry : overseas) {
        if (near_enemy(sea, entry.value.position)) continue;
        // The nearest to home in a straight line; of two equally far the first stays.
        if (best < 0 || entry.value.position.distance_squared_to(sea.home) < overseas.find(best)->position.distance_squared_to(sea.home))
            best = entry.key;
    }
    if (best < 0) return;
    const std::vector<Ref> crew = pick_colonists(sea);
    if (crew.size() < COLONY_CREW_MIN) return;
    // A mine without room for a settlement is struck off, so that the next call can turn to
    // another without waiting for next_step. A new refusal or prospector may enter it again.
    if (!has_room(sea, overseas.find(best)->position)) {
        overseas.erase(best);
        return;
    }
    Command load = units_order(Action::LOAD, crew);
    load.ship = transport;
    if (!sea.host.send(load)) {
        next_step = sea.step() + COLONY_RETRY_STEPS;
        return;
    }
    // Place and site are copied, since learn may strike the mine from overseas while the ship is
    // under way.
    voyage = Voyage{false, best, overseas.find(best)->position, crew, transport, sea.step()};
    claim(sea.host);
}

void Colonies::end_voyage(const AtSea &sea) {
    voyage.reset();
    // The pause follows every voyage, whether it founded a colony or failed.
    next_step = sea.step() + COLONY_RETRY_STEPS;
}

void Colonies::sail(const AtSea &sea) {
    const Unit *ship = Troops::soldier(sea.view, voyage->ship);
    if (!ship) return end_voyage(sea);
    const int32_t aboard = sea.aboard(voyage->ship);
    const int64_t waited = sea.step() - voyage->step;
    if (!voyage->sails) {
        // A full crew sails at once. Otherwise whoever is aboard sails after 900 steps, and if
        // nobody has boarded after 1800 the voyage ends. When the landing order fails, the ship
        // stays in this stage and tries again in the next call.
        if (aboard > 0 && (size_t(aboard) >= voyage->crew.size() || waited >= COLONY_PATIENCE_STEPS)) {
            if (!Ships::land(sea, voyage->ship, voyage->position)) return;
            voyage->sails = true;
            voyage->step = sea.step();
        } else if (aboard == 0 && waited >= 2 * COLONY_PATIENCE_STEPS) {
            end_voyage(sea);
        }
        return;
    }
    if (aboard > 0) {
        // The clock was set anew on sailing. If somebody is still aboard after 1800 steps, the
        // landing order is repeated.
        if (waited < LAND_AGAIN_STEPS) return;
        Ships::land(sea, voyage->ship, voyage->position);
        voyage->step = sea.step();
        return;
    }
    std::vector<Ref> people;  // without those who missed the ship
    for (const Ref ref : voyage->crew)
        if (const Unit *citizen = citizen_of(sea.view, ref); citizen && double(citizen->position.distance_to(ship->position)) <= COLONY_LANDED_M)
            people.push_back(ref);
    // Must come before end_voyage, which clears the voyage read here. If nobody stands within 16 m
    // of the ship, no colony is founded.
    if (!people.empty()) colonies.push_back({voyage->site, voyage->position, std::move(people)});
    end_voyage(sea);
}

std::vector<Ref> Colonies::pick_colonists(const AtSea &sea) const {
    std::vector<Ref> chosen;
    // The idle are taken first and gatherers only fill up the rest, so the last in the list is a
    // gatherer if any was needed and found. prospect sends that last one.
    for (const bool idle : {true, false})
        for (const Unit &citizen : sea.view.units) {
            if (chosen.size() >= COLONY) return chosen;
            if (idle ? citizen.task != Task::IDLE : !citizen.gathering()) continue;
            if (citizen.target_kind == TargetKind::BUILDING || !sea.host.free_hand(citizen) || is_colonist(citizen.ref)) continue;
            if (double(citizen.position.distance_to(sea.home)) <= HOME_M) chosen.push_back(citizen.ref);
        }
    return chosen;
}

void Colonies::work(const AtSea &sea) {
    // What was saved has to be free again before construct can spend it below; save_up takes it
    // back at the end.
    savings.give_back(sea.host);
    for (Colony &colony : colonies) {
        // The dead go first: after this, citizen_of finds everybody left in the colony, and its
        // result is used below without a check.
        std::erase_if(colony.people, [&](Ref ref) { return !citizen_of(sea.view, ref); });
        if (colony.people.empty()) continue;
        std::vector<Ref> idle;
        for (const Ref ref : colony.people)
            if (citizen_of(sea.view, ref)->task == Task::IDLE) idle.push_back(ref);
        const std::vector<const Site *> mines = mines_near(sea, colony.position);
        const RivalView::Building *store = TownGround::settlement_within(sea.view, colony.position, COLONY_SETTLEMENT_M);
        const bool builds = !store && sea.step() - colony.build_step >= BUILD_AGAIN_STEPS;
        // Nothing is left to dig, or somebody else was the first to build there: they would stand about for good.
        const bool done = idle.size() == colony.people.size() && (mines.empty() || (builds && !has_room(sea, colony.position)));
        if (done && sea.host.send(units_order(Action::DELETE, colony.people))) {
            colony.people.clear();
            continue;
        }
        if (builds) {
            // Set even if construct fails, so the next try comes 600 steps later either way.
            colony.build_step = sea.step();
            const Ref builder = idle.empty() ? colony.people.front() : idle.front();
            // The builder leaves the idle only if the order went out; otherwise the gather order
            // below would call him off his work.
            if (sea.host.construct("settlement", colony.position, STORE_M, citizen_of(sea.view, builder))) std::erase(idle, builder);
        }
        // An unfinished store takes all idle hands, and nobody is sent to dig until it stands.
        if (store && !store->finished() && !idle.empty()) {
            Command help = units_order(Action::HELP, idle);
            help.building = store->ref;
            sea.host.send(help);
            continue;
        }
        // Others dig there too: together they would be refused where there is room for some.
        for (const Ref ref : idle) {
            Command gather = units_order(Action::GATHER, {ref});
            // Goes from the nearest mine outwards until one accepts him; if all refuse, he stays
            // idle until the next call.
            for (const Site *mine : mines) {
                gather.site = int64_t(mine->slot);
                if (sea.host.send(gather)) break;
            }
        }
    }
    // Emptied colonies are removed only here, as erasing inside the loop would upset its
    // iteration. It also makes room under the limit of three.
    std::erase_if(colonies, [](const Colony &colony) { return colony.people.empty(); });
    save_up(sea.host, sea.view);  // the town's daily work comes after the plans
}

// One citizen tries to walk to a far mine. If he doesn't even set out, it lies beyond the water.
void Colonies::prospect(const AtSea &sea) {
    if (prospector || sea.step() - prospect_step < PROSPECT_STEPS || sea.view.units.size() < PROSPECT_CITIZENS) return;
    const Site *site = Troops::nearest(sea.view.sites, sea.home, [&](const Site &each) {
        return is_mine(each) && each.amount >= PROSPECT_MIN_AMOUNT && !prospected.contains(each.slot) &&
               double(each.position.distance_to(sea.home)) > HOME_M && !has_store(sea.view, each.position) && !near_enemy(sea, each.position);
    });
    if (!site) return;
    const std::vector<Ref> citizens = pick_colonists(sea);
    if (citizens.empty()) return;
    // Step and site are noted before the order is sent, so a refused one also uses up the wait,
    // and no mine is tried twice.
    prospect_step = sea.step();
    prospected[site->slot] = true;
    Command gather = units_order(Action::GATHER, {citizens.back()});
    gather.site = int64_t(site->slot);
    if (!sea.host.send(gather)) return;
    prospector = Prospector{citizens.back(), site->slot, {site->position, site->kind}, sea.step()};
    claim(sea.host);
}

void Colonies::judge_prospector(const AtSea &sea) {
    if (!prospector || sea.step() - prospector->step < PROSPECT_CHECK_STEPS) return;
    const Unit *citizen = citizen_of(sea.view, prospector->ref);
    const bool still_goes = citizen && citizen->target_kind == TargetKind::SITE && citizen->target == prospector->site;
    // Whoever still heads for the mine after 100 steps has found a way, so it isn't overseas. A
    // citizen who is gone proves nothing, and the mine isn't entered either.
    if (citizen && !still_goes) overseas[prospector->site] = prospector->mine;
    prospector.reset();
}
