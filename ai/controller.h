#pragma once
#include <cstdint>

#include "ai/sightings.h"
#include "ai/town/building_plan.h"
#include "ai/town/expansion.h"
#include "ai/town/foraging.h"
#include "ai/town/founding.h"
#include "ai/town/housing.h"
#include "ai/town/jobs.h"
#include "ai/town/populating.h"
#include "ai/town/rebuild.h"
#include "ai/town/recruitment.h"
#include "ai/town/research.h"
#include "ai/town/retiring.h"
#include "ai/town/trading.h"
#include "ai/war/army_plan.h"
#include "ai/war/battle.h"
#include "ai/war/endgame.h"
#include "ai/war/naval.h"
#include "ai/war/raids.h"
#include "ai/war/scouting.h"
#include "ai/war/town_defence.h"
#include "ai/war/turtle.h"
#include "ai/war/waves.h"
#include "engine/core/value.h"

// The plans of a rival with their memory, and the order in which they get their say: who comes first spends first.
class Controller {
public:
    static constexpr int32_t SUBJECTS = 24;

    Value opening;  // how the match begins; null for none

    Sightings sightings;
    Founding founding;
    Expansion expansion;
    Retiring retiring;
    Recruitment recruitment;
    Rebuild rebuild;
    Housing housing;
    Jobs jobs;
    Foraging foraging;
    BuildingPlan building_plan;
    Scouting scouting;
    ArmyPlan army_plan;
    Populating populating;
    Trading trading;
    Battle battle;
    TownDefence defence;
    Turtle turtle;
    Raids raids;
    Waves waves;
    Endgame endgame;
    Naval naval;
    Research research;

    // What the rival's age asks, after its opening and its personality. "holds_age_reserve" tells whether to put the price
    // of the next age aside. Who guards his town keeps no reserves at all until he has his guards.
    Value age_row(const RivalEconomy &host) const;
    bool under_attack(const RivalEconomy &host) const;
    // Under attack, and with too few guards where the level wants them, everything goes into arms.
    bool arms_first(const RivalEconomy &host, const Value &row) const;
    void run(int32_t subject, RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(opening, sightings, founding, expansion, retiring, recruitment, rebuild, housing, jobs, foraging, building_plan,
            scouting, army_plan, populating, trading, battle, defence, turtle, raids, waves, endgame, naval, research)
};
