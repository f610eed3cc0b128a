#pragma once
#include <optional>
#include <string_view>

#include "ai/war/battle_estimate.h"
#include "ai/war/troops.h"

class Islands;
class RivalEconomy;
class Value;

// Whether a fight can be won: when a wave leaves and breaks off, where the town's guards stand, and what single soldiers do
// while a wave attacks. Lower levels go without, but for the search when nobody knows of any enemy.
class Battle {
public:
    static bool on(const RivalEconomy &host);

    // Who is in sight, and of those seen before as many as are left in memory.
    static std::vector<Estimate::Unit> known_army(const RivalEconomy &host, const RivalView &view);

    void observe(RivalEconomy &host, const RivalView &view);
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    // Whether the gathered wave goes. It may take everybody along: then `group` becomes `living`.
    bool departure(RivalEconomy &host, const RivalView &view, Soldiers &group, const Soldiers &living, Vec2 aim);
    void escort(RivalEconomy &host, const Soldiers &group);  // guards for the siege engines of a wave that has left
    bool losing(RivalEconomy &host, const RivalView &view, const Soldiers &living, Vec2 centre);
    // Has something of its own to do, and is left alone.
    bool busy(Ref soldier, const RivalView &view);
    // Whether guards who can't meet the raiders in the field hold the town under its towers.
    bool holds_town(RivalEconomy &host, const RivalView &view, const Soldiers &guards, const std::vector<Estimate::Unit> &raiders,
                    Vec2 raider_at, Vec2 home);

    // Where on land none of ours has been for long: the nearest on our own island, else on another. Who lives abroad is
    // looked for on other islands, where there is room for a town.
    std::optional<Vec2> unsearched(const RivalView &view, const Islands &land, Vec2 home, bool abroad = false) const;
    void pass_over(const RivalView &view, Vec2 place);  // nobody gets there

    MEMBERS(hold_from, escorts, pulled, finishing, swept, searching, field_margin)

private:
    struct Search {
        int32_t square = -1;
        int64_t step = 0;
        MEMBERS(square, step)
    };
    struct Fight;  // what the soldiers of a decision have in common

    static int64_t foe_support(const RivalEconomy &host, const RivalView &view, Vec2 at);
    static int64_t own_support(const RivalEconomy &host, const RivalView &view, Vec2 at);
    bool lead(Fight &fight, const RivalView::Unit &soldier);  // true when an order went out
    bool pull_out(Fight &fight, const RivalView::Unit &soldier);
    bool save_engine(Fight &fight, const RivalView::Unit &engine, Vec2 enemy, double distance);
    bool step_back(Fight &fight, const RivalView::Unit &soldier, const RivalView::Enemy &enemy, double distance);
    bool focus(Fight &fight, const RivalView::Unit &soldier);
    bool finish(Fight &fight, const RivalView::Unit &soldier);
    bool fight_back(Fight &fight, const RivalView::Unit &soldier);
    bool guard_engine(Fight &fight, const RivalView::Unit &soldier);
    void search(Fight &fight);

    int64_t hold_from = -1;                       // since when a wave is held back
    OrderedMap<UnitKey, Ref> escorts;             // by guard, the siege engine
    OrderedMap<UnitKey, int64_t> pulled;          // the wounded, and when they were sent home
    OrderedMap<UnitKey, Ref> finishing;           // the building each was sent to raze
    OrderedMap<int32_t, int64_t> swept;           // by square, when somebody was there
    OrderedMap<UnitKey, Search> searching;
    int64_t field_margin = -1000;                 // of the newest estimate, when it was one of a fight in the field
};
