#include "ai/war/army_plan.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "data/counter_pick.h"
#include "engine/core/contains.h"

static constexpr double CAP_STOCKED = 1500.0, CAP_SPENT = 500.0;
static constexpr int32_t GROWN_AT = 10, CAP_MARGIN = 2, CAP_RELEASE = 20, RICH_MARGIN = 5;

static constexpr double SEEN_BONUS = 2.0, ANSWER_WEIGHT = 0.35, ANSWER_FROM = 0.2, SCORE_MOST = 7.0 / 9.0, CLEARLY = 1e-6;
static constexpr int32_t MOST_SCOUTS = 3, SOLDIERS_PER_ENGINE = 8;
static constexpr std::string_view STRONG_WALLS[] = {"wall", "gate", "town_centre", "fortress"};  // soldiers take minutes to raze them
static constexpr std::string_view ROLE_ORDER[] = {"wall_breaker",  "melee",     "ranged",    "anti_mounted",
                                                  "scout",         "mounted",   "siege",     "area_siege",
                                                  "area_infantry", "anti_tank", "heavy_tank"};

using Building = RivalView::Building;

ArmyPlan::Role ArmyPlan::role_of(std::string_view name) {
    return Role(std::find(std::begin(ROLE_ORDER), std::end(ROLE_ORDER), name) - std::begin(ROLE_ORDER));
}
static ArmyPlan::Role role_of_unit(const Content &content, std::string_view id) {
    return ArmyPlan::role_of(content.units().row(id)["role"].text());
}

void ArmyPlan::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (host.saving || !host.army_plan_enabled) return;
    const Content &content = host.content();
    const Scores scores = score_enemies(host, view);
    Weights weights = mix_weights(view, age_row, scores);

    // Ships and traders have a place in the army, though none in the mix.
    Counts counts{};
    int32_t total = army(view);
    const auto count = [&](std::string_view role, int32_t places) {
        if (const Role known = role_of(role); known != ROLES) counts[known] += places;
    };
    for (const RivalView::Unit &unit : view.soldiers) count(unit.role, 1);
    for (const RivalView::Passenger &unit : view.passengers) count(unit.role, 1);
    for (const Building &building : view.buildings)
        for (const RivalView::Queued &entry : building.queue) {
            const std::string &role = content.units().text(entry.type, "role");
            if (entry.kind != QueueKind::TRAINING || role == "citizen") continue;
            count(role, entry.reserved);
            total += entry.reserved;
        }
    const auto wanted_roles = std::count_if(weights.begin(), weights.end(), [](double weight) { return weight > 0; });
    if (counts[SCOUT] >= MOST_SCOUTS && wanted_roles > 1) weights[SCOUT] = 0;
    const int32_t soldiers = std::accumulate(counts.begin(), counts.end(), 0);  // a few engines raze a town, but they win no battle
    if ((counts[WALL_BREAKER] + 1) * SOLDIERS_PER_ENGINE > soldiers && wanted_roles > 1) weights[WALL_BREAKER] = 0;
    const int32_t target = army_target(host, view, age_row);
    if (wanted_roles == 0 || total >= target) return;

    Pick pick = choose_producer(host, view, weights, counts, scores);
    if (!pick.producer) return;
    const auto unit = [&]() -> const Value & { return content.units().row(pick.id); };
    if (!above_reserve(view, unit(), age_row)) {
        note_short(host, view, unit(), age_row);
        if (!host.level_row["army_fallback"].boolean()) return;
        pick = affordable_producer(host, view, weights, counts, age_row);
        if (!pick.producer) return;
    }

    const CommandEntry *citizen = wanted_citizen(host, view, age_row);
    const int32_t population = int32_t(unit()["population"].number(1));
    Command train = building_order(Action::TRAIN, pick.producer->ref);
    train.id = pick.id;
    const CommandEntry *entry = host.asked->command(train);
    const int32_t most = std::min(pick.held ? 1 : QUEUE_LOOKAHEAD, QUEUE_LOOKAHEAD - int32_t(pick.producer->queue.size()));
    for (int32_t i = 0; i < most; ++i) {
        if (total >= target || view.population + host.reserved >= view.limit) return;
        if (citizen && entry && !leaves_citizen(host, entry->cost, citizen->cost, age_row)) return;
        if (!host.send(train)) return;
        host.reserved += population;
        total += population;
    }
}

ArmyPlan::Weights ArmyPlan::mix_weights(const RivalView &view, const Value &age_row, const Scores &scores) {
    Weights weights{};
    for (const Role role : {MELEE, RANGED, ANTI_MOUNTED})
        weights[role] = std::max(0.0, age_row["army_weights"][ROLE_ORDER[role]].number());
    if (scores.skill > 0) {
        for (int32_t role = 0; role < ROLES; ++role) {
            if (!scores.roles[size_t(role)]) continue;
            const double score = std::clamp(*scores.roles[size_t(role)], -SCORE_MOST, SCORE_MOST);
            double &weight = weights[size_t(role)];
            if (weight == 0 && score < ANSWER_FROM) continue;
            weight = (weight == 0 ? ANSWER_WEIGHT : weight) * strength((1 + score) / (1 - score), scores.skill);
        }
    } else {
        for (const RivalView::Enemy &enemy : view.enemies) {
            const std::string &answer = age_row["counters"][enemy.role].text();
            if (const Role role = role_of(answer); role != ROLES && answer != enemy.role) weights[role] += SEEN_BONUS;
        }
    }
    const bool walls = std::any_of(view.enemy_buildings.begin(), view.enemy_buildings.end(), [](const RivalView::KnownBuilding &building) {
        return contains(STRONG_WALLS, building.kind);
    });
    if (walls) weights[WALL_BREAKER] += SEEN_BONUS;
    return weights;
}

// The ratio to the power of the skill, in halves: a square root is exact everywhere.
double ArmyPlan::strength(double ratio, double skill) {
    const double root = std::sqrt(std::max(0.0, ratio));
    double result = 1.0;
    for (int32_t halves = std::clamp(int32_t(std::round(skill * 2)), 0, 6); halves > 0; --halves) result *= root;
    return result;
}

ArmyPlan::Scores ArmyPlan::score_enemies(RivalEconomy &host, const RivalView &view) {
    Scores scores;
    const double skill = host.level_row["counter_skill"].number();
    const OrderedMap<int32_t, double> &seen = host.controller.sightings.seen;
    if (skill <= 0 || seen.empty()) return scores;
    for (const Building &building : view.buildings) {
        if (!building.finished()) continue;
        for (const CommandEntry &entry : host.asked->training(building.ref)) {
            const bool soon = entry.available() || entry.reason.starts_with("not_enough_") ||
                              entry.reason == "population_limit" || entry.reason == "queue_full";
            const Value &row = host.content().units().row(entry.id);
            const std::string &role = row["role"].text();
            const bool soldier = role != "citizen" && role != "trader" && !Troops::is_ship(role);
            if (!soon || role.empty() || !soldier || scores.units.contains(entry.id)) continue;
            const double score = CounterPick::score(row, seen, host.content());
            scores.units[entry.id] = score;
            scores.skill = skill;
            if (const Role known = role_of(role); known != ROLES)
                if (std::optional<double> &best = scores.roles[known]; !best || score > *best + CLEARLY) best = score;
        }
    }
    return scores;
}

static double sum_of(const ArmyPlan::Weights &weights, const ArmyPlan::Counts &counts, int32_t &soldiers) {
    double sum = 0;
    soldiers = 0;
    for (size_t role = 0; role < weights.size(); ++role) {
        if (weights[role] <= 0) continue;
        sum += weights[role];
        soldiers += counts[role];
    }
    return sum;
}

ArmyPlan::Role ArmyPlan::choose_role(const Weights &weights, const Counts &counts) {
    int32_t soldiers = 0, best = ROLES;
    sum_of(weights, counts, soldiers);
    double most = 0;
    for (int32_t role = 0; role < ROLES; ++role) {
        const double deficit = weights[size_t(role)] * (soldiers + 1) - counts[size_t(role)];
        if (weights[size_t(role)] <= 0 || (best != ROLES && deficit <= most + CLEARLY)) continue;
        best = role;
        most = deficit;
    }
    return Role(best);
}

ArmyPlan::Pick ArmyPlan::choose_producer(RivalEconomy &host, const RivalView &view, const Weights &weights,
                                         const Counts &counts, const Scores &scores) {
    const Content &content = host.content();
    const Role wanted = choose_role(weights, counts);
    int32_t soldiers = 0;
    const double sum = sum_of(weights, counts, soldiers);
    Pick best, other;
    double best_score = 0, other_deficit = 0;
    bool busy = false;  // a building has its hands full with the wanted role
    for (const Building &building : view.buildings) {
        if (!building.finished()) continue;
        if (int32_t(building.queue.size()) >= QUEUE_LOOKAHEAD) {
            for (const RivalView::Queued &entry : building.queue)
                busy = busy || (entry.kind == QueueKind::TRAINING &&
                                role_of(content.units().text(entry.type, "role")) == wanted);
            continue;
        }
        for (const CommandEntry &entry : host.asked->training(building.ref)) {
            const Role role = role_of_unit(content, entry.id);
            if (!entry.available() || role == ROLES || weights[role] <= 0) continue;
            if (role == wanted) {
                if (scores.skill <= 0) return {&building, entry.id, false};
                const double score = scores.units.get(entry.id);
                if (best.producer && score <= best_score + CLEARLY) continue;
                best = {&building, entry.id, false};
                best_score = score;
            } else {
                const double deficit = weights[role] / sum * (soldiers + 1) - counts[role];
                if (other.producer && deficit <= other_deficit + CLEARLY) continue;
                other = {&building, entry.id, busy};
                other_deficit = deficit;
            }
        }
    }
    if (best.producer) return best;
    other.held = busy;
    return busy && other_deficit <= 0 ? Pick{} : other;
}

ArmyPlan::Pick ArmyPlan::affordable_producer(RivalEconomy &host, const RivalView &view, Weights weights,
                                             const Counts &counts, const Value &age_row) {
    std::array<Pick, ROLES> options;
    for (const Building &building : view.buildings) {
        if (!building.finished() || int32_t(building.queue.size()) >= QUEUE_LOOKAHEAD) continue;
        for (const CommandEntry &entry : host.asked->training(building.ref)) {
            const Role role = role_of_unit(host.content(), entry.id);
            if (!entry.available() || role == ROLES || weights[role] <= 0 || options[role].producer) continue;
            if (above_reserve(view, host.content().units().row(entry.id), age_row))
                options[role] = {&building, entry.id, false};
        }
    }
    for (Role role = choose_role(weights, counts); role != ROLES; role = choose_role(weights, counts)) {
        if (options[role].producer) return options[role];
        weights[role] = 0;
    }
    return {};
}

// While citizens are missing, a soldier leaves the price of one.
const CommandEntry *ArmyPlan::wanted_citizen(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (!host.level_row["citizens_first"].boolean()) return nullptr;
    int32_t citizens = int32_t(view.units.size());
    const Building *town = nullptr;
    for (const Building &building : view.buildings) {
        for (const RivalView::Queued &entry : building.queue)
            citizens += entry.kind == QueueKind::TRAINING && host.content().units().text(entry.type, "role") == "citizen";
        if (!town && building.id == "town_centre" && building.finished() && building.queue.size() < 2) town = &building;
    }
    return town && citizens < citizen_ceiling(host, view, age_row, 60) ? host.citizen_entry(*town) : nullptr;
}
bool ArmyPlan::leaves_citizen(const RivalEconomy &host, const Price &soldier, const Price &citizen, const Value &age_row) {
    const std::array<double, RESOURCES> floor = reserve_floor(age_row);
    for (size_t r = 0; r < RESOURCES; ++r)
        if (const double price = double(soldier[r]) + citizen[r]; price > 0 && host.budget[r] - price < floor[r])
            return false;
    return true;
}

void ArmyPlan::note_short(RivalEconomy &host, const RivalView &view, const Value &row, const Value &age_row) {
    const std::array<double, RESOURCES> floor = reserve_floor(age_row);
    for (int32_t r = 0; r < RESOURCES; ++r) {
        const double price = row["cost"][RESOURCE_NAMES[r]].number();
        if (price <= 0 || view.resources[size_t(r)] - price >= floor[size_t(r)]) continue;
        host.army_short = r;
        host.army_short_step = view.step;
        return;
    }
}

int32_t ArmyPlan::army(const RivalView &view) { return int32_t(view.soldiers.size() + view.passengers.size()); }

double ArmyPlan::cap_scale(const RivalView &view) { return std::max(1.0, view.hardcap / REFERENCE_CAP); }
int32_t ArmyPlan::scaled(int32_t value, const RivalView &view) { return int32_t(std::round(value * cap_scale(view))); }
int32_t ArmyPlan::grown_to(int32_t value, const RivalView &view) {
    const bool grown = cap_scale(view) > 1.0 && view.population >= int32_t(REFERENCE_CAP) - GROWN_AT;
    return grown ? scaled(value, view) : value;
}

int32_t ArmyPlan::army_target(const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    const int32_t half = view.hardcap / 2;
    int32_t target = grown_to(int32_t(host.level_row["soldier_target"].number(40)), view);
    if (const Value::List &waves = age_row["wave_thresholds"].list(); !waves.empty())
        target = std::max(target, int32_t(waves.front().number()));
    if (view.hardcap <= 0) return target;
    return host.level_row["keep_buildings_busy"].boolean() || host.cap_mode || host.rich ? half : std::min(target, half);
}

static double largest_stock(const RivalView &view) {
    return *std::max_element(view.resources.begin(), view.resources.end());
}

bool ArmyPlan::cap_mode_now(bool was, const RivalView &view) {
    if (view.hardcap <= 0) return false;
    return was ? largest_stock(view) >= CAP_SPENT && view.population >= view.hardcap - scaled(CAP_RELEASE, view)
               : largest_stock(view) >= CAP_STOCKED && view.population >= view.hardcap - CAP_MARGIN;
}
bool ArmyPlan::rich_now(bool was, const RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (was) return largest_stock(view) >= CAP_SPENT;
    return view.hardcap > 0 && largest_stock(view) >= CAP_STOCKED && view.population >= view.hardcap / 2 &&
           citizens_counted(host, view) >= citizen_ceiling(host, view, age_row, 60) - RICH_MARGIN;
}

int32_t ArmyPlan::citizens_counted(const RivalEconomy &host, const RivalView &view) {
    return int32_t(view.units.size()) + host.citizen_orders + Needs::queued(host.content(), view, true);
}

int32_t ArmyPlan::citizen_ceiling(const RivalEconomy &host, const RivalView &view, const Value &age_row,
                                  int32_t fallback, bool grow) {
    int32_t ceiling = int32_t(age_row["citizen_target"].number(fallback));
    if (grow) ceiling = grown_to(ceiling, view);
    if (view.hardcap <= 0 || !host.army_plan_enabled) return ceiling;
    int32_t most = view.hardcap - army_target(host, view, age_row);
    if (host.populating_enabled)
        for (const RivalView::Building &building : view.buildings) most -= building.moved_in;
    return std::min(ceiling, most);
}

std::array<double, RESOURCES> ArmyPlan::reserve_floor(const Value &age_row) {
    std::array<double, RESOURCES> floor{};
    for (size_t r = 0; r < RESOURCES; ++r) {
        floor[r] = age_row["production_reserve"][RESOURCE_NAMES[r]].number();
        if (age_row["holds_age_reserve"].boolean(true)) floor[r] += age_row["age_reserve"][RESOURCE_NAMES[r]].number();
    }
    return floor;
}
Value ArmyPlan::citizen_row(const Value &age_row) {
    Value row = age_row;
    if (Value::Dict *fields = row.as<Value::Dict>()) (*fields)["holds_age_reserve"] = false;
    return row;
}
double ArmyPlan::purchase_floor(const Value &age_row, int32_t resource) {
    const std::string_view name = RESOURCE_NAMES[resource];
    return std::max(age_row["production_reserve"][name].number(), age_row["age_reserve"][name].number());
}
bool ArmyPlan::above_reserve(const RivalView &view, const Value &row, const Value &age_row) {
    const std::array<double, RESOURCES> floor = reserve_floor(age_row);
    for (size_t r = 0; r < RESOURCES; ++r) {
        const double price = row["cost"][RESOURCE_NAMES[r]].number();
        if (price > 0 && view.resources[r] - price < floor[r]) return false;
    }
    return true;
}
