#pragma once
#include <optional>

#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// One small, fast party at a time against citizens who work at an unguarded granary or settlement.
class Raids {
public:
    int32_t sent = 0;  // for those who watch the match

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    // Whether a soldier is out on a raid: then no other plan takes him.
    bool owns(UnitKey soldier) const;

    MEMBERS(sent, phase, raiders, raid_size, target, phase_step, last_seen_step, last_end_step, last_target, rest)

private:
    enum class Phase : uint8_t { IDLE, OUT, HIT, HOME };
    struct Party;

    void start(RivalEconomy &host, const RivalView &view, Vec2 home);
    const RivalView::KnownBuilding *choose_target(const RivalView &view, Vec2 home) const;
    static std::vector<Ref> pick_raiders(const RivalEconomy &host, const RivalView &view, Vec2 home);
    void walk_out(RivalEconomy &host, const Party &party);
    void hit(RivalEconomy &host, const Party &party);
    bool should_leave(const Party &party) const;
    void go_home(RivalEconomy &host, const Party &party);
    void walk_home(RivalEconomy &host, const Party &party);
    void end(const RivalView &view);

    Phase phase = Phase::IDLE;
    std::vector<Ref> raiders;
    int32_t raid_size = 0;              // when it left
    std::optional<Vec2> target;         // where they approach
    int64_t phase_step = -1;
    int64_t last_seen_step = -1;        // a citizen was in reach
    int64_t last_end_step = -1000000;
    std::optional<Vec2> last_target;    // the building of the last raid
    std::optional<Vec2> rest;           // where they come home to
};
