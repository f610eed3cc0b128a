#include "ai/controller.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_tables.h"

static constexpr int64_t UNDER_ATTACK_STEPS = 600;

bool Controller::under_attack(const RivalEconomy &host) const { return host.view().step - defence.calm_from() < UNDER_ATTACK_STEPS; }

bool Controller::arms_first(const RivalEconomy &host, const Value &row) const {
    return under_attack(host) || (host.level_row["guard_town"].boolean() && !host.guarded(row));
}

Value Controller::age_row(const RivalEconomy &host) const {
    const int32_t last = PlanTables::ages() - 1, age = std::clamp(host.view().age, 0, std::max(last, 0));
    Value row = PlanTables::age_row(age);
    Openings::apply_age(row, PlanTables::age_id(age), opening);
    Personality::apply_age(row, host.personality);
    const bool holds = age < last && host.advance_open && host.age_reserve_due(row) && host.guarded(row) && !under_attack(host);
    if (arms_first(host, row)) (*row.as<Value::Dict>())["production_reserve"] = Value::Dict();
    (*row.as<Value::Dict>())["holds_age_reserve"] = holds;
    return row;
}

void Controller::run(int32_t subject, RivalEconomy &host, const RivalView &view, const Value &age_row) {
    switch (subject) {
        case 0: return sightings.note(view, host.level_row["counter_memory"].boolean(true));
        case 1: return founding.decide(host, view, age_row);
        case 2: return naval.reserve(host, view);
        case 3: return expansion.reserve(host, view);
        case 4: return retiring.decide(host, view, age_row);
        case 5: return recruitment.decide(host, view, age_row);
        case 6: return rebuild.decide(host, view, age_row);
        case 7: return housing.decide(host, view, age_row);
        case 8: return jobs.decide(host, view, age_row);
        case 9: return foraging.decide(host, view, age_row);
        case 10: return building_plan.decide(host, view, age_row);
        case 11: return scouting.decide(host, view, age_row);
        case 12: {  // better arms come before more soldiers, who would always take the wood first
            PutAside renewal;
            if (!under_attack(host)) renewal.take(host, host.renewal_price);
            army_plan.decide(host, view, age_row);
            return renewal.give_back(host);
        }
        case 13: return populating.decide(host, view, age_row);
        case 14: return trading.decide(host, view, age_row);
        case 15: return battle.observe(host, view);
        case 16: return defence.decide(host, view, age_row);
        case 17: return turtle.decide(host, view, age_row);
        case 18: return raids.decide(host, view, age_row);
        case 19: return waves.decide(host, view, age_row);
        case 20: return battle.decide(host, view, age_row);
        case 21: return expansion.decide(host, view, age_row);
        case 22: return endgame.decide(host, view, age_row);
        case 23: return naval.decide(host, view, age_row);
        default: return;
    }
}
