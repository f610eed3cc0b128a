#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "data/lists.h"
#include "sim/buildings/building_population.h"

static constexpr double AGE_DEVELOP_FRACTION = 0.6;
static constexpr double AGE_MAX_SECONDS_DEFAULT = 720.0;
static constexpr double AGE_RESERVE_LEAD_SECONDS = 120.0;
static constexpr double RICH_DWELL_SHARE = 0.5;
static constexpr int64_t FIRST_ATTACKS_STEP = 4200;  // the earliest that a rival may reach another

using Building = RivalView::Building;

const Value &RivalEconomy::advance_row_for_next_age() const {
    static const Value NONE;
    const Value &row = content().source["economy"]["age_up"].at(size_t(view().age + 1));
    const bool asks = !row["required_building_ids"].list().empty() || row["requires_current_age_buildings"].number() > 0;
    return asks ? row : NONE;
}

double RivalEconomy::seconds_in_age() const { return double(view().step - age_since) / 10.0; }
double RivalEconomy::age_seconds(std::string_view key, const Value &row, double fallback) const {
    return level_row[key].number(fallback) * row["age_min_scale"].number(1.0);
}
bool RivalEconomy::age_reserve_due(const Value &row) const {
    return seconds_in_age() >= age_seconds("age_min_seconds", row, 0) - AGE_RESERVE_LEAD_SECONDS;
}

// From its first attacks on, half a first wave stays in arms: the level's own, or that of its age, if it is larger. A level that
// guards its town expects the others earlier, and wants a whole wave for as long as its age has time. Whoever hides from a
// stronger army has too few in any case.
bool RivalEconomy::guarded(const Value &row) const {
    const auto guards = std::count_if(view().soldiers.begin(), view().soldiers.end(), [](const RivalView::Unit &unit) {
        return unit.role != "scout" && unit.role != "trader" && !Troops::is_ship(unit.role);
    });
    const bool disciplined = level_row["guard_town"].boolean();
    const bool whole = disciplined && seconds_in_age() < age_seconds("age_max_seconds", row, AGE_MAX_SECONDS_DEFAULT);
    const int64_t from = disciplined ? FIRST_ATTACKS_STEP : steps_of("earliest_attack_seconds");
    const double of_age = std::min(row["wave_thresholds"].at(0).number(), double(ArmyPlan::army_target(*this, view(), row)));
    const double wave = std::max(level_row["first_wave"].number(12), of_age);
    if (controller.turtle.active) return false;
    return view().step < from || double(guards) * (whole ? 1 : 2) >= wave;
}

const CommandEntry *RivalEconomy::advance_entry() {
    for (const Building &building : view().buildings)
        if (building.id == "town_centre" && building.finished())
            if (const CommandEntry *entry = asked->command(building_order(Action::ADVANCE, building.ref))) return entry;
    return nullptr;
}

bool RivalEconomy::age_played() const {
    const double dwell = seconds_in_age();
    if (dwell < age_seconds("age_min_seconds", age_row, 0) * (rich_at_cap() ? RICH_DWELL_SHARE : 1.0)) return false;

    const int32_t ceiling = std::min(CITIZEN_TRAIN_CAP, ArmyPlan::citizen_ceiling(*this, view(), age_row, 60, false));
    const int32_t citizens = std::max(6, int32_t(std::ceil(ceiling * AGE_DEVELOP_FRACTION)));
    int32_t soldiers = 0;
    if (const Value::List &waves = age_row["wave_thresholds"].list(); !waves.empty())
        soldiers = std::min(int32_t(waves.front().number()), ArmyPlan::army_target(*this, view(), age_row));
    const bool developed =
        int32_t(view().units.size()) >= citizens && ArmyPlan::army(view()) + reserved_soldiers() >= soldiers;
    return developed || dwell >= age_seconds("age_max_seconds", age_row, AGE_MAX_SECONDS_DEFAULT);
}

bool RivalEconomy::rich_at_cap() const {
    const Value &cost = advance_row_for_next_age()["cost"];
    if (view().hardcap <= 0 || view().population < view().hardcap / 2 || cost.dict().empty()) return false;
    const Price price = BuildingPopulation::price_of(cost);
    for (int32_t r = 0; r < RESOURCES; ++r)
        if (view().resources[size_t(r)] < 2.0 * price[size_t(r)]) return false;
    return true;
}

// The rival counts without its first town; the match may count otherwise, and then the match decides.
bool RivalEconomy::advance_requirements_met(const Value &row) const {
    const Value &ids = row["required_building_ids"];
    const Building *town = first("town_centre", true);
    int32_t standing = 0;
    for (const Building &building : view().buildings)
        standing += building.finished() && &building != town && (ids.list().empty() || lists(ids, building.id));
    return standing >= row["requires_current_age_buildings"].number();
}

void RivalEconomy::advance_age() {
    saving = false;
    const Value &row = advance_row_for_next_age();
    const bool queued = std::any_of(view().buildings.begin(), view().buildings.end(), [](const Building &building) {
        return std::any_of(building.queue.begin(), building.queue.end(),
                           [](const RivalView::Queued &entry) { return entry.kind == QueueKind::ADVANCE; });
    });
    if (row.is_null() || queued || !advance_open || !age_played()) return;

    const bool counted = advance_requirements_met(row);
    for (const Building &building : view().buildings) {
        if (building.id != "town_centre" || !building.finished()) continue;
        if (send(building_order(Action::ADVANCE, building.ref)) || !counted) return;
    }
    const CommandEntry *entry = advance_entry();
    saving = entry && (entry->available() || entry->reason == "queue_full");
}

static bool payable_later(const CommandEntry &entry) { return entry.available() || entry.reason.starts_with("not_enough_"); }

void RivalEconomy::purchases() {
    renewal_price = {};
    for (const Value &purchase : age_row["purchases"].list()) {
        const Action action = action_of(purchase["action"].text());
        if (action == Action::UNKNOWN) continue;
        const std::string &unit = purchase["unit"].text(), &line = purchase["line"].text();
        // What can't wait may cost the next age: old arms lose against new ones, whatever it would bring.
        const bool urgent = purchase["before_age"].boolean();
        const auto payable = [&, urgent](int32_t r, double price) {
            if (urgent && price <= 0) return true;
            const double floor = urgent ? age_row["production_reserve"][RESOURCE_NAMES[r]].number() : ArmyPlan::purchase_floor(age_row, r);
            return budget[size_t(r)] - price >= floor;
        };
        for (const Building &building : view().buildings) {
            if (!building.finished() || !kind_offers(building, purchase)) continue;
            Command order = building_order(action, building.ref);
            if (!purchase["attribute"].is_null()) order.attribute = purchase["attribute"].text();
            if (const std::string &id = line.empty() ? unit : line; !id.empty()) order.id = id;
            const bool any_line = action == Action::REARM && line.empty() && unit.empty();
            const CommandEntry *entry = any_line ? open_line(building, order) : asked->command(order);
            if (!entry) continue;
            bool affordable = true;
            for (int32_t r = 0; r < RESOURCES; ++r) affordable = affordable && payable(r, entry->cost[size_t(r)]);
            if (affordable && entry->available() && send(order)) break;
            if (urgent && action == Action::REARM && renewal_price == Price{} && payable_later(*entry)) renewal_price = entry->cost;
        }
    }
}

bool RivalEconomy::has_of_line(std::string_view line) const {
    const Content::Table &units = content().units();
    const auto of_line = [&](const RivalView::Unit &unit) { return units.text(unit.type, "line") == line; };
    return line == "citizen" || std::any_of(view().soldiers.begin(), view().soldiers.end(), of_line);
}

// The first line of its units that can be rearmed there; the order gets its name.
const CommandEntry *RivalEconomy::open_line(const Building &building, Command &order) {
    for (const Value &row : content().source["upgrades"]["rearming"].list()) {
        if (row["building"].text() != building.id || !has_of_line(row["line"].text())) continue;
        order.id = row["line"].text();
        const CommandEntry *entry = asked->command(order);
        if (entry && payable_later(*entry)) return entry;
    }
    return nullptr;
}

bool RivalEconomy::kind_offers(const Building &building, const Value &purchase) {
    const std::string &action = purchase["action"].text(), &unit = purchase["unit"].text(), &line = purchase["line"].text();
    const std::string key = std::string(building.id) + '|' + action + '|' + unit + '|' + line;
    if (const bool *known = offers->find(key)) return *known;
    bool offered = action != "improve" && action != "rearm";
    if (action == "improve") {
        const Value &trains = content().buildings().row(building.type)["trains"];
        offered = unit.empty() ? !trains.list().empty() : lists(trains, unit);
    }
    if (action == "rearm")
        for (const Value &row : content().source["upgrades"]["rearming"].list())
            offered = offered || (row["building"].text() == building.id && (line.empty() || row["line"].text() == line));
    return offers.value[key] = offered;
}
