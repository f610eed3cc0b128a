#include "ai/town/populating.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "data/lists.h"

using Building = RivalView::Building;
using Unit = RivalView::Unit;
using Site = RivalView::Site;

static constexpr double QUARRY_REACH = 50.0, QUARRY_SPREAD = 16.0, QUARRY_SERVED = 10.0, MINE_SERVED = 14.0,
                        MINER_NEAR = 25.0;
static constexpr int32_t QUARRY_MINERS = 3, CAPITOL_MINERS = 12, GRANARY_FARMERS = 6;
static constexpr int32_t MIN_OUTSIDE = 20, RELEASE_OUTSIDE = 10, CITIZEN_CAP = 60;
static constexpr double DEVELOP_SHARE = 0.4, FOOD_PLENTY = 1000.0, HOUSE_WOOD = 10.0;
static constexpr int64_t FILL_GAP_STEPS = 600, QUIET_STEPS = 600, PLACE_RETRY_STEPS = 300;

static int32_t capacity(const RivalEconomy &host, std::string_view id) {
    return int32_t(host.content().source["economy"]["populating"][id].number());
}
static int32_t outside(const RivalView &view) {
    return int32_t(std::count_if(view.units.begin(), view.units.end(),
                                 [](const Unit &citizen) { return citizen.task != Task::ENTER; }));
}
static int32_t inside(const RivalView &view) {
    int32_t people = 0;
    for (const Building &building : view.buildings) people += building.moved_in;
    return people;
}
static int32_t housed(const RivalView &view, const Building &building) {  // those on their way in too
    return building.moved_in + int32_t(std::count_if(view.units.begin(), view.units.end(), [&](const Unit &citizen) {
               return citizen.task == Task::ENTER && citizen.target == building.ref.slot;
           }));
}

bool Populating::enabled(const RivalEconomy &host) {
    return host.populating_enabled && host.level_row["populating"].boolean();
}

std::vector<Populating::Quarry> Populating::quarries(const RivalView &view, Vec2 home) {
    std::vector<const Site *> mines;
    for (const Site &site : view.sites)
        if (site.kind >= STONE_SITE && site.position.distance_to(home) <= QUARRY_REACH) mines.push_back(&site);
    std::sort(mines.begin(), mines.end(), [&](const Site *a, const Site *b) {
        const float to_a = a->position.distance_squared_to(home), to_b = b->position.distance_squared_to(home);
        return std::tie(to_a, a->slot) < std::tie(to_b, b->slot);
    });
    std::vector<Quarry> result;
    while (!mines.empty()) {
        Quarry quarry;
        const Vec2 first = mines.front()->position;
        std::vector<const Site *> others;
        bool has[IRON_SITE + 1] = {};
        double x = 0, z = 0;
        for (const Site *mine : mines) {
            if (mine->position.distance_to(first) > QUARRY_SPREAD) {
                others.push_back(mine);
                continue;
            }
            quarry.mines.push_back(mine);
            quarry.kinds += !has[mine->kind];
            has[mine->kind] = true;
            x += mine->position.x;
            z += mine->position.z;
        }
        const double count = double(quarry.mines.size());
        quarry.spot = {float(x / count), float(z / count)};
        quarry.home_distance = quarry.spot.distance_to(home);
        result.push_back(std::move(quarry));
        mines = std::move(others);
    }
    std::stable_sort(result.begin(), result.end(), [](const Quarry &a, const Quarry &b) {
        if (a.kinds != b.kinds) return a.kinds > b.kinds;
        if (a.mines.size() != b.mines.size()) return a.mines.size() > b.mines.size();
        return a.home_distance < b.home_distance;
    });
    return result;
}

const Building *Populating::serving(const RivalView &view, const Quarry &quarry) {
    const Building *nearest = nullptr;
    for (const Building &building : view.buildings) {
        if (building.id != "settlement" && building.id != "town_centre") continue;
        const bool near = building.position.distance_to(quarry.spot) <= QUARRY_SERVED ||
                          std::any_of(quarry.mines.begin(), quarry.mines.end(), [&](const Site *mine) {
                              return mine->position.distance_to(building.position) <= MINE_SERVED;
                          });
        if (near && (!nearest || building.position.distance_squared_to(quarry.spot) <
                                     nearest->position.distance_squared_to(quarry.spot)))
            nearest = &building;
    }
    return nearest;
}

bool Populating::mines_there(const Unit &citizen, const Quarry &quarry) {
    if (citizen.task == Task::CARRY_BACK)
        return citizen.carried >= STONE && citizen.position.distance_to(quarry.spot) <= MINER_NEAR;
    return citizen.task == Task::GATHER && citizen.target_kind == TargetKind::SITE &&
           std::any_of(quarry.mines.begin(), quarry.mines.end(),
                       [&](const Site *mine) { return mine->slot == citizen.target; });
}

std::optional<Vec2> Populating::settlement_spot(const RivalEconomy &host, const RivalView &view) {
    const Building *town = host.first("town_centre", true);
    if (!enabled(host) || !town) return std::nullopt;
    for (const Quarry &quarry : quarries(view, town->position))
        if (!serving(view, quarry)) return quarry.spot;
    return std::nullopt;
}

// A full settlement becomes a town: not while the next age asks for the only one.
bool Populating::must_stay(const RivalEconomy &host, const Building &settlement) {
    if (settlement.id != "settlement") return false;
    const Value &asked = host.advance_row_for_next_age()["required_building_ids"];
    const std::vector<const Building *> own = host.buildings("settlement");
    return lists(asked, "settlement") && !lists(asked, "town_centre") &&
           std::count_if(own.begin(), own.end(), [](const Building *building) { return building->finished(); }) <= 1;
}

void Populating::settle(RivalEconomy &host, const RivalView &view, const Value &age_row, const Quarry &quarry) {
    const Value &row = host.content().buildings().row("settlement");
    if (row.is_null() || view.step - place_step < PLACE_RETRY_STEPS || host.unfinished("settlement") ||
        host.food_infrastructure_pending())
        return;
    if (host.budget[WOOD] - row["cost"]["wood"].number() < ArmyPlan::reserve_floor(age_row)[WOOD]) return;
    place_step = view.step;
    host.construct("settlement", quarry.spot, QUARRY_PLACE_RADIUS, host.builder_for(quarry.spot));
}

bool Populating::affordable(const RivalEconomy &host, const RivalView &view, const Value &age_row, int32_t count,
                            bool needs_room) const {
    if (host.saving || host.controller.turtle.active || view.step - host.controller.defence.calm_from() < QUIET_STEPS)
        return false;
    const double ceiling = ArmyPlan::citizen_ceiling(host, view, age_row, CITIZEN_CAP);
    if (outside(view) - count < std::max(MIN_OUTSIDE, int32_t(std::ceil(DEVELOP_SHARE * ceiling)))) return false;
    if (needs_room && view.hardcap > 0) {
        const int32_t citizens = ArmyPlan::grown_to(int32_t(age_row["citizen_target"].number(CITIZEN_CAP)), view);
        if (view.hardcap - ArmyPlan::army_target(host, view, age_row) - citizens - inside(view) < count) return false;
    }
    double price = 50.0;
    for (const Value &row : host.content().units().rows) {
        if (row["role"].text() != "citizen" || row["age"].text() != host.content().ages().ids[size_t(view.age)]) continue;
        price = row["cost"]["food"].number(price);
        break;
    }
    const std::array<double, RESOURCES> floor = ArmyPlan::reserve_floor(age_row);
    return host.budget[FOOD] - count * price >= floor[FOOD] && host.budget[WOOD] - count * HOUSE_WOOD >= floor[WOOD];
}

bool Populating::waits(const RivalView &view, const Building &building, int32_t want) const {
    return view.step >= fill_step && view.step - fill_step < FILL_GAP_STEPS &&
           (building.ref.slot != fill_slot || want != fill_target);
}

void Populating::fill(RivalEconomy &host, const RivalView &view, const Building &building, int32_t want, int32_t need,
                      const Quarry *quarry) {
    std::vector<std::tuple<int32_t, float, const Unit *>> order;
    for (const Unit &citizen : view.units) {
        if (!host.free_hand(citizen) || host.ordered_now.contains(key_of(citizen.ref)) ||
            citizen.target_kind == TargetKind::BUILDING)
            continue;
        if (quarry && mines_there(citizen, *quarry)) continue;
        const int32_t rank = citizen.task == Task::IDLE ? 0 : citizen.carried_amount <= 0 ? 1 : 2;
        order.push_back({rank, citizen.position.distance_squared_to(building.position), &citizen});
    }
    std::sort(order.begin(), order.end(), [](const auto &a, const auto &b) {
        return std::tie(std::get<0>(a), std::get<1>(a), std::get<2>(a)->ref.slot) <
               std::tie(std::get<0>(b), std::get<1>(b), std::get<2>(b)->ref.slot);
    });
    int32_t sent = 0;
    for (size_t i = 0; i < order.size() && sent < need; ++i) {
        const Ref citizen = std::get<2>(order[i])->ref;
        Command enter = units_order(Action::MOVE_IN, {citizen});
        enter.building = building.ref;
        if (!host.send(enter)) continue;
        ++sent;
        host.mark(citizen);
        host.ordered_now[key_of(citizen)] = true;
    }
    if (sent == 0 || (fill_slot == building.ref.slot && fill_target == want)) return;
    fill_step = view.step;
    fill_slot = building.ref.slot;
    fill_target = want;
}

void Populating::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!enabled(host)) return;
    if (outside(view) < RELEASE_OUTSIDE) {
        for (const Building &building : view.buildings)
            if (building.moved_in > 0 && building.id != "settlement")
                host.send(building_order(Action::MOVE_OUT, building.ref));
        return;
    }
    const Building *town = host.first("town_centre", true);
    if (host.saving || !town) return;

    const int32_t settled = capacity(host, "settlement");
    for (const Quarry &quarry : quarries(view, town->position)) {
        const int32_t miners = int32_t(std::count_if(
            view.units.begin(), view.units.end(), [&](const Unit &citizen) { return mines_there(citizen, quarry); }));
        const Building *building = serving(view, quarry);
        if (miners < QUARRY_MINERS) continue;
        if (!building) {
            settle(host, view, age_row, quarry);
            continue;
        }
        if (!building->finished() || must_stay(host, *building)) continue;
        const bool capitol = building->id == "town_centre" && miners >= CAPITOL_MINERS;
        const int32_t want =
            capitol ? int32_t(host.content().source["economy"]["populating"]["capitol_citizens"].number(15)) : settled;
        const int32_t there = housed(view, *building), need = want - there;
        if (need <= 0) continue;
        if (waits(view, *building, want)) return;
        if (!affordable(host, view, age_row, need, there >= settled)) continue;
        return fill(host, view, *building, want, need, &quarry);
    }

    const int32_t granary_room = capacity(host, "granary");
    const std::vector<const Building *> granaries = host.buildings("granary");
    const bool one_full = std::any_of(granaries.begin(), granaries.end(),
                                      [&](const Building *granary) { return housed(view, *granary) >= granary_room; });
    for (const Building *granary : granaries) {
        const int32_t farmers = int32_t(std::count_if(view.units.begin(), view.units.end(), [&](const Unit &citizen) {
            return citizen.task != Task::BUILD && host.farm_parent(citizen) == granary;
        }));
        const int32_t need = granary_room - housed(view, *granary);
        if (!granary->finished() || farmers < GRANARY_FARMERS || need <= 0) continue;
        if (waits(view, *granary, granary_room) || (one_full && host.budget[FOOD] >= FOOD_PLENTY)) return;
        if (!affordable(host, view, age_row, need, one_full)) return;
        return fill(host, view, *granary, granary_room, need, nullptr);
    }
}
