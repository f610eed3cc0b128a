/*
 * Finds work for a rival's citizens and orders the buildings their economy needs. assign_jobs
 * settles a resource for each free citizen, tries farm_dispatch when it is food, and otherwise
 * lets target turn the resource into a site or forest cell. The searches for work read the current
 * view and pass over sources that failed, are blocked, lie in peril or are off the home island.
 * Orders leave through send, which lowers budget, so whoever asks first is served first.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "data/lists.h"

static constexpr int32_t GRANARY_LIMIT = 3, FARMERS_EACH = 8;
static constexpr double FARM_PLANNER_WOOD = 300.0;
static constexpr float FAILED_FOREST_M = 10.0f;
// food_now fills room and rate by position in this list and best_food reads them by site.kind, so
// the order must follow SiteKind up to FISH.
static constexpr const char *WILD_FOOD_NAMES[] = {"forage", "hunt", "fish"};  // by kind of site

using Unit = RivalView::Unit;
using Building = RivalView::Building;
using Site = RivalView::Site;

// Returns a pointer into view().sites, good only as long as that view, or null. Without
// only_workable even a failed site counts, which suits callers who need a place to build.
const Site *RivalEconomy::nearest_site(SiteKind kind, Vec2 at, bool only_workable) const {
    const Site *nearest = nullptr;
    float least = 0;
    for (const Site &site : view().sites) {
        if (site.kind != kind || (only_workable && !workable({-1, Job::Field::SITE, site.slot}))) continue;
        const float squared = site.position.distance_squared_to(at);
        // Distance goes first to spare the other lookups for a site that would lose anyway. least
        // means nothing until nearest is set.
        if ((nearest && squared >= least) || (only_workable && (perils.at(site.position) || !on_foot(site.position)))) continue;
        nearest = &site;
        least = squared;
    }
    return nearest;
}

RivalEconomy::Job RivalEconomy::target(int32_t resource, Vec2 at) {
    const Site *site = nullptr;
    switch (resource) {
        case WOOD: return nearest_wood(at);
        case FOOD:
            if (!opening()) site = best_food(at);
            else if (site = nearest_site(FORAGE, at, true); !site) site = nearest_site(HERD, at, true);
            break;
        case STONE: site = nearest_site(STONE_SITE, at, true); break;
        case GOLD: site = nearest_site(GOLD_SITE, at, true); break;
        case IRON: site = nearest_site(IRON_SITE, at, true); break;
        default: break;
    }
    return site ? Job{resource, Job::Field::SITE, site->slot} : Job{};
}

RivalEconomy::Job RivalEconomy::nearest_wood(Vec2 at) const {
    std::vector<Vec2> avoided;
    // The key holds the field in its upper 32 bits and the cell in the lower ones. The value is
    // the step at which the failure expires.
    for (const auto &failed : failed_sources)
        if (Job::Field(failed.key >> 32) == Job::Field::FOREST_CELL && failed.value > view().step)
            avoided.push_back(view().centre(int32_t(failed.key)));
    int32_t nearest = -1;
    float least = 0;
    for (const int32_t cell : view().forests) {
        const Vec2 centre = view().centre(cell);
        const float squared = centre.distance_squared_to(at);
        if (nearest >= 0 && squared >= least) continue;
        // A failed cell rules out its surroundings too: with the limit of 10, a cell 8 away is
        // skipped and one 12 away is still considered.
        if (std::any_of(avoided.begin(), avoided.end(),
                        [&](Vec2 failed) { return failed.distance_to(centre) <= FAILED_FOREST_M; }))
            continue;
        if (placement_blocked(work_key(Job::Field::FOREST_CELL, cell)) || perils.at(centre) || !on_foot(centre)) continue;
        nearest = cell;
        least = squared;
    }
    return nearest >= 0 ? Job{WOOD, Job::Field::FOREST_CELL, nearest} : Job{};
}

double RivalEconomy::drop_distance(Vec2 position, const std::vector<Vec2> &drops, Vec2 fallback) {
    if (drops.empty()) return position.distance_to(fallback);
    float least = position.distance_squared_to(drops.front());
    for (const Vec2 drop : drops) least = std::min(least, position.distance_squared_to(drop));
    return std::sqrt(double(least));
}

// Worked out once for each step and then shared. workers stays as the view shows it; orders sent
// meanwhile are counted in site_sent instead.
RivalEconomy::Food &RivalEconomy::food_now() {
    Food &known = food.value;
    if (known.step == view().step) return known;
    known = {};
    known.step = view().step;
    for (const Unit &citizen : view().units)
        if (citizen.gathering() && citizen.target_kind == TargetKind::SITE) ++known.workers[citizen.target];
    for (const Building &building : view().buildings) {
        const Value &taken = content().buildings().row(building.type)["dropoff"];
        if (building.finished() && lists(taken, "food")) known.drops.push_back(building.position);
    }
    const Value &economy = content().source["economy"];
    for (size_t kind = 0; kind < known.room.size(); ++kind) {
        known.room[kind] = int32_t(economy["site_capacity"][WILD_FOOD_NAMES[kind]].number(6));
        known.rate[kind] = economy["food_sources"][WILD_FOOD_NAMES[kind]].number(0.5);
    }
    // With drop points the ranking does not depend on who asks, so it is kept. Without them
    // best_food ranks from its own position.
    if (!known.drops.empty()) known.ranking = food_ranking(known, {});
    return known;
}
const std::vector<Vec2> &RivalEconomy::food_drops() { return food_now().drops; }

// The wild food by the walk for each load of it. With a place to bring it to, the walk is from there, not from `at`.
std::vector<int32_t> RivalEconomy::food_ranking(const Food &known, Vec2 at) const {
    std::vector<std::pair<double, int32_t>> order;
    for (int32_t i = 0; i < int32_t(view().sites.size()); ++i) {
        const Site &site = view().sites[size_t(i)];
        // A walk of 30 at rate 0.5 scores 60; one of 40 at rate 1 scores 40 and comes first. The
        // floor of 0.05 prevents a division by zero. Equal scores go by index.
        if (site.kind <= FISH)
            order.push_back({drop_distance(site.position, known.drops, at) / std::max(0.05, known.rate[site.kind]), i});
    }
    std::sort(order.begin(), order.end());
    std::vector<int32_t> ranking;
    for (const std::pair<double, int32_t> &entry : order) ranking.push_back(entry.second);
    return ranking;
}

const Site *RivalEconomy::best_food(Vec2 at) {
    const Food &known = food_now();
    const std::vector<int32_t> ranking = known.drops.empty() ? food_ranking(known, at) : known.ranking;
    for (const int32_t i : ranking) {
        const Site &site = view().sites[size_t(i)];
        // With room for 6, 4 at work and 2 just sent fill the site, and the next in the ranking is
        // tried. Without site_sent one decision could overfill it.
        if (known.workers.get(site.slot) + site_sent.get(site.slot) < known.room[site.kind] &&
            workable({-1, Job::Field::SITE, site.slot}) && !perils.at(site.position) && on_foot(site.position))
            return &site;
    }
    return nullptr;
}

bool RivalEconomy::has_source(int32_t resource) {
    if (resource == WOOD)
        return std::any_of(view().forests.begin(), view().forests.end(), [&](int32_t cell) { return on_foot(view().centre(cell)); });
    if (resource == FOOD) return best_food({}) != nullptr;
    // Relies on stone, gold and iron having the same order among the resources as among the site
    // kinds.
    const SiteKind kind = SiteKind(int32_t(STONE_SITE) + resource - int32_t(STONE));
    return std::any_of(view().sites.begin(), view().sites.end(), [&](const Site &site) {
        return site.kind == kind && !source_failed({resource, Job::Field::SITE, site.slot}) && on_foot(site.position);  // a full mine is worked
    });
}

bool RivalEconomy::on_foot(Vec2 at) const {
    const Building *home = town();
    return !home || controller.naval.same_island(*this, home->position, at);
}

// Returns the granary a citizen farms for, or null. A plot leads there through plot_parent. One
// who carries to a granary may be bringing wild food, so his entry in jobs decides. Slots are used
// again, hence the checks of generations.
const Building *RivalEconomy::farm_parent(const Unit &citizen) const {
    if (citizen.target_kind != TargetKind::BUILDING) return nullptr;
    if (citizen.task != Task::CARRY_BACK && citizen.task != Task::BUILD && citizen.task != Task::FARM) return nullptr;
    const Building *at = building_at(citizen.target);
    if (!at || at->ref.generation != citizen.target_generation) return nullptr;
    if (at->id == "granary" && citizen.task == Task::CARRY_BACK) {
        const Job *job = jobs.find(key_of(citizen.ref));  // others bring wild food there
        return job && job->farms() && job->target == at->ref.slot ? at : nullptr;
    }
    if (at->id != "farm_plot") return nullptr;
    const Building *granary = building_at(at->plot_parent);
    return granary && granary->id == "granary" && granary->ref.generation == at->plot_generation ? granary : nullptr;
}

// Takes the first finished granary in the order of the view, not the nearest, that has fewer than
// 8 farmers. planned_farms adds those sent but not seen yet: 6 seen and 2 planned make it full.
bool RivalEconomy::farm_dispatch(const Unit &citizen) {
    for (const Building &granary : view().buildings) {
        if (granary.id != "granary" || !granary.finished()) continue;
        const UnitKey key = key_of(granary.ref);
        int32_t farmers = planned_farms.get(key);
        for (const Unit &other : view().units) farmers += farm_parent(other) == &granary;
        if (farmers >= FARMERS_EACH) continue;
        Command farm = units_order(Action::FARM, {citizen.ref});
        farm.building = granary.ref;
        // send turns a blocked key away without a receipt, so the block is noticed here and still
        // sets farm_no_plot for build_granary.
        if (placement_blocked(retry_key(farm))) {
            farm_no_plot = true;
            continue;
        }
        if (send(farm)) {
            ++planned_farms[key];
            mark(citizen.ref);
            jobs[key_of(citizen.ref)] = {FOOD, Job::Field::BUILDING, granary.ref.slot};
            return true;
        }
        farm_no_plot = farm_no_plot || receipts.back().reason == "no_free_plot";
    }
    return false;
}

bool RivalEconomy::food_is_blocking() const {
    if (budget[FOOD] < ArmyPlan::purchase_floor(age_row, FOOD)) return true;
    return std::any_of(receipts.begin(), receipts.end(), [&](const Receipt &receipt) {
        return receipt.step == view().step && receipt.reason == "not_enough_food";
    });
}

static bool granary_known(const Content &content, int32_t age) {
    const int32_t from = content.ages().index_of(content.buildings().row("granary")["age"].text());
    return from >= 0 && from <= age;
}
bool RivalEconomy::food_infrastructure_pending() const {
    return granary_known(content(), view().age) && !granary_ready() && food_is_blocking();
}

int32_t RivalEconomy::farmers_at_plots() const {
    return int32_t(std::count_if(view().units.begin(), view().units.end(), [](const Unit &citizen) {
        return citizen.target_kind == TargetKind::BUILDING &&
               (citizen.task == Task::FARM || citizen.task == Task::CARRY_BACK);
    }));
}
int32_t RivalEconomy::citizen_train_cap() const { return ArmyPlan::grown_to(CITIZEN_TRAIN_CAP, view()); }

// How many have a job at each resource. It lasts as long as its source is known, whether he works there or not.
std::array<int32_t, RESOURCES> RivalEconomy::count_jobs() {
    // Brings jobs up to date before counting. A farmer's entry follows from what he does, and a
    // farm entry is dropped once he has left the farm. binary_search needs view().forests in
    // ascending order, as Perception::read_woods builds it. The second find allows for an erased
    // entry.
    std::array<int32_t, RESOURCES> counts{};
    for (const Unit &citizen : view().units) {
        const UnitKey key = key_of(citizen.ref);
        if (const Building *granary = farm_parent(citizen)) jobs[key] = {FOOD, Job::Field::BUILDING, granary->ref.slot};
        else if (const Job *job = jobs.find(key)) {
            const bool lasts = job->field == Job::Field::SITE
                                   ? view().site(job->target) != nullptr
                                   : job->field == Job::Field::FOREST_CELL &&
                                         std::binary_search(view().forests.begin(), view().forests.end(), job->target);
            if (!lasts) jobs.erase(key);
        }
        if (const Job *job = jobs.find(key)) ++counts[size_t(job->resource)];
    }
    return counts;
}

// The resource that lacks most hands, going by each one's share of all citizens.
static int32_t most_wanted(const std::array<double, RESOURCES> &shares, const std::array<int32_t, RESOURCES> &counts, size_t citizens) {
    int32_t wanted = FOOD;
    double most = -std::numeric_limits<double>::infinity();
    for (int32_t r = 0; r < RESOURCES; ++r) {
        // With 20 citizens, shares of 0.5 and 0.3 and counts of 9 and 4, food lacks 1 and wood 2,
        // so wood wins. A tie stays with the earlier resource; without any share the answer is
        // food.
        const double lack = shares[size_t(r)] * double(citizens) - counts[size_t(r)];
        if (shares[size_t(r)] <= 0 || lack <= most) continue;
        most = lack;
        wanted = r;
    }
    return wanted;
}

// Visits each citizen once and raises counts with each new job, so the next one sees the new
// balance. Who has a job keeps its resource. If no source is found or send refuses, he gets no new
// entry.
void RivalEconomy::assign_jobs(Vec2 home) {
    const std::vector<Unit> &citizens = view().units;
    // Must come before the loop, or jobs whose source is gone would be taken for known ones.
    std::array<int32_t, RESOURCES> counts = count_jobs();
    std::array<double, RESOURCES> shares = {0.5, 0.3, 0.1, 0.1, 0};
    if (view().age == content().ages().index_of("bronze")) shares = {0.4, 0.25, 0.1, 0.1, 0.15};
    if (!opening() && !need_split.empty())
        for (size_t r = 0; r < RESOURCES; ++r) shares[r] = need_split[r] / 100.0;
    const bool stone_age = view().age == content().ages().index_of("stone");
    const int32_t gold_quota =
        stone_age && nearest_site(GOLD_SITE, home) ? int32_t(level_row["gold_quota_stone"].number(2)) : 0;

    for (const Unit &citizen : citizens) {
        const UnitKey key = key_of(citizen.ref);
        if (citizen.busy() || farm_parent(citizen)) continue;
        // Comes before the checks that skip him, so that a citizen ordered elsewhere still has his
        // new job on record.
        if (const Job *pending = pending_jobs.find(key)) jobs[key] = *pending;
        if (ordered_now.contains(key) || (!opening() && planned_workers.contains(key))) continue;
        const Job *known = jobs.find(key);
        const Job job = known ? *known : Job{};
        const int32_t ordinal = ordinals.get(key);
        // From ordinal 10 on, a gatherer of wild food may be called away to a farm once a granary
        // is ready.
        const bool may_farm = ordinal >= 10, wants_farm = may_farm && job && job.resource == FOOD && granary_ready();
        const bool at_work = job && citizen.gathering();
        if (at_work && !wants_farm) continue;

        int32_t resource = job.resource;
        // Ordinals up to 5 start on food, 6 to 9 on wood. Later ones fill the gold quota first,
        // then go where hands lack most: with a quota of 2 and one at gold, the next goes to gold.
        if (!job) {
            resource = FOOD;
            if (ordinal >= 6 && ordinal <= 9) resource = WOOD;
            else if (may_farm && counts[GOLD] < gold_quota) resource = GOLD;
            else if (may_farm) resource = most_wanted(shares, counts, citizens.size());
        }
        if (resource == FOOD && may_farm && farm_dispatch(citizen)) {
            if (!job) ++counts[FOOD];
            continue;
        }
        if (at_work) continue;
        const Job destination = target(resource, home);
        if (!destination || !send(gather_order(citizen, destination))) continue;
        // mark is false, so ordered_now does not list him. last_sent does, and
        // learn_failed_sources checks by it whether he got to work.
        note_sent(citizen, destination, false);
        if (!job) ++counts[size_t(resource)];
        jobs[key] = destination;
    }
}

// Sets just one of the two targets, and send and retry_key go by which it is. Any field but SITE
// is taken as a forest cell.
Command RivalEconomy::gather_order(const Unit &citizen, const Job &destination) {
    Command gather = units_order(Action::GATHER, {citizen.ref});
    (destination.field == Job::Field::SITE ? gather.site : gather.forest_cell) = int64_t(destination.target);
    return gather;
}

const CommandEntry *RivalEconomy::citizen_entry(const Building &town) {
    const Content::Table &units = content().units();
    for (const CommandEntry &entry : asked->training(town.ref))
        if (units.row(entry.id)["role"].text() == "citizen") return &entry;
    return nullptr;
}

void RivalEconomy::train(const Building &town) {
    const int32_t citizens = int32_t(view().units.size()), cap = citizen_train_cap();
    if (claimed_towns.contains(key_of(town.ref)) || !town.finished() || citizens + reserved >= cap) return;

    const Site *food_site = opening() ? nearest_site(FORAGE, town.position) : best_food(town.position);
    if (!food_site) food_site = nearest_site(HERD, town.position);
    if (food_site && on_foot(food_site->position) && (town.rally_kind != RallyKind::SITE || town.rally_target != food_site->slot)) {
        Command rally = building_order(Action::RALLY, town.ref);
        rally.position = food_site->position;
        rally.site = int64_t(food_site->slot);
        send(rally);
    }

    const CommandEntry *entry = citizen_entry(town);
    if (!entry) return;
    const Value &row = content().units().row(entry->id);
    if (!ArmyPlan::above_reserve(view(), row, ArmyPlan::citizen_row(age_row))) return;
    const int32_t ceiling = ArmyPlan::citizen_ceiling(*this, view(), age_row, 60);
    Command order = building_order(Action::TRAIN, town.ref);
    order.id = entry->id;
    for (size_t queued = town.queue.size(); queued < 2; ++queued) {
        // reserved grows with each order, so the limits are tested every round. At a cap of 30, 28
        // citizens and 1 reserved leave room for one more.
        if (citizens + reserved >= cap || view().population + reserved >= view().limit ||
            ArmyPlan::citizens_counted(*this, view()) >= ceiling)
            return;
        if (!send(order)) return;
        reserved += int32_t(row["population"].number(1));
        ++citizen_orders;
    }
}

void RivalEconomy::house_and_barracks(Vec2 home) {
    const bool full_grown = view().hardcap > 0 && view().limit >= view().hardcap;  // more houses would make no more room
    // With a limit of 20, a population of 17 and 1 reserved, 2 places are left and a house is due.
    if (!full_grown && view().limit - view().population - reserved <= 2 && !unfinished("house"))
        construct("house", home, 24, builder_for(home), true);
    if (view().units.size() >= 12 && !first("barracks", false) && !food_infrastructure_pending())
        construct("barracks", home, 24, builder_for(home), true);
}

void RivalEconomy::settle_at_sites(Vec2 home) {
    const auto settle = [&](SiteKind kind, size_t citizens) {
        const Site *site = nearest_site(kind, home);
        if (site && view().units.size() >= citizens && !settlement_near(site->position) && !food_infrastructure_pending())
            construct("settlement", site->position, 8, builder_for(site->position));
    };
    settle(GOLD_SITE, 16);
    settle(STONE_SITE, 20);
}

void RivalEconomy::buy() {
    purchases();
    if (!opening()) controller.research.decide(*this, age_row, Jobs::work_counts(view()), farmers_at_plots());
}

void RivalEconomy::build_granary(Vec2 home) {
    if (!granary_known(content(), view().age)) return;
    const int32_t granaries = int32_t(buildings("granary").size());
    // farm_parent also answers for citizens still building a plot, who are left out of the count
    // here.
    const int32_t farmers = int32_t(std::count_if(view().units.begin(), view().units.end(), [&](const Unit &citizen) {
        return citizen.task != Task::BUILD && farm_parent(citizen);
    }));
    // After the first, a granary needs a reason: no free plot while food is short, 8 farmers at a
    // single granary, or the planner's rule. By that rule a third needs 12 farmers, 300 wood and
    // no granary unfinished.
    const bool wanted = granaries == 0 || (granaries < GRANARY_LIMIT && farm_no_plot && food_is_blocking()) ||
                        (farmers >= FARMERS_EACH && granaries < 2) ||
                        (farm_planner() && granaries < GRANARY_LIMIT && farmers >= 6 * granaries &&
                         !unfinished("granary") && budget[WOOD] >= FARM_PLANNER_WOOD);
    // A split that gives food no share stops even the first granary; an empty split does not.
    const bool food_piled = !need_split.empty() && need_split[FOOD] <= 0;
    if (wanted && !saving && !food_piled) construct("granary", home, 16, builder_for(home));
}

void RivalEconomy::move_into_settlement(Vec2 home) {
    if (view().age != content().ages().index_of("bronze")) return;
    const auto town_at = [&](SiteKind kind) {
        const Site *site = nearest_site(kind, home);
        return site ? settlement_near(site->position) : nullptr;
    };
    const Building *settlement = town_at(GOLD_SITE);
    // The settlement at the gold comes first; once it is a town centre, the one at the stone
    // follows.
    if (settlement && settlement->id == "town_centre") settlement = town_at(STONE_SITE);
    if (view().units.size() < 30 || !settlement || settlement->id != "settlement" || !settlement->finished()) return;

    // Those inside and those on their way both take a place: 2 and 1 leave 2 of 5.
    int32_t places = 5 - settlement->moved_in;
    for (const Unit &citizen : view().units)
        places -= citizen.task == Task::ENTER && citizen.target == settlement->ref.slot;
    for (const Unit &citizen : view().units) {
        if (places <= 0) return;
        const UnitKey key = key_of(citizen.ref);
        if ((citizen.busy() && citizen.task != Task::REPAIR) || planned_workers.contains(key) ||
            ordered_now.contains(key) || farm_parent(citizen))
            continue;
        Command enter = units_order(Action::MOVE_IN, {citizen.ref});
        enter.building = settlement->ref;
        if (!send(enter)) continue;
        --places;
        mark(citizen.ref);
    }
}
