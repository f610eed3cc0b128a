#pragma once
#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// Watches the town: calls soldiers home, sends guards against raiders, and lets citizens hide while somebody strikes near them.
class TownDefence {
public:
    OrderedMap<UnitKey, int64_t> recalled;  // soldiers who were called home or guard the town, and since when
    int64_t repelled_step = -1000000;       // when the last raid was beaten
    int32_t repelled_size = 0;
    int32_t bells = 0, all_clears = 0;      // for those who watch the match

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    // When the town was last threatened; others wait a while from then.
    int64_t calm_from() const { return std::max(threat_step, guard_step); }

    MEMBERS(recalled, repelled_step, repelled_size, bells, all_clears, threat_step, recall_step, bell_step, peril_step,
            workplaces, home_deaths, deaths_seen, raid_size, guard_step, strikers)

private:
    struct Death {                          // a unit's slot comes back in time, with another generation
        int64_t step = 0;
        UnitKey unit = 0;
        MEMBERS(step, unit)
    };
    struct Town;
    struct Raid {
        int32_t count = 0, strays = 0;      // raiders, and how many of them are wolves or scouts
        Vec2 nearest;
    };

    void note_strikers(const RivalView &view);
    void note_deaths(const RivalEconomy &host, const Town &town);
    static Raid find_raiders(RivalEconomy &host, const Town &town, bool on_guard);
    void note_raid(const RivalView &view, const Raid &raid);
    void shelter(RivalEconomy &host, const Town &town, int64_t cooldown, int64_t recovery);
    static bool ring(RivalEconomy &host, const RivalView::Building &centre, bool clear);
    void recall(RivalEconomy &host, const Town &town);
    void send_guard(RivalEconomy &host, const Town &town, const Raid &raid);

    int64_t threat_step = -1000000, recall_step = -1000000;
    int64_t bell_step = -1000000;           // when the bell last rang
    int64_t peril_step = -1000000;          // when somebody last struck near the citizens or the work they left
    std::vector<Vec2> workplaces;           // where those were who hide
    std::vector<int64_t> home_deaths;       // when the latest were noted
    std::vector<Death> deaths_seen;         // of the same time
    int32_t raid_size = 0;                  // most raiders seen in the raid that goes on
    int64_t guard_step = -1000000;          // raiders were near
    OrderedMap<UnitKey, int64_t> strikers;  // enemies who attacked lately, and when they last did
};
