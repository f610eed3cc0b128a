#pragma once
#include <optional>

#include "ai/war/at_sea.h"
#include "engine/core/contains.h"

struct Assault;

// The army goes over the water: it gathers at home, boards, lands near the enemy's town and attacks; then the next one.
class Invasion {
public:
    std::vector<Ref> fleet;            // the transports that were loaded
    std::optional<Vec2> target;
    int32_t landings = 0;              // for those who watch the match

    void fight_on(const AtSea &sea);   // who has landed, whatever has become of the ships and the dock
    void decide(const AtSea &sea, const Soldiers &transports);
    bool uses(Ref transport) const { return under_way() && contains(fleet, transport); }
    bool under_way() const { return phase == Phase::LOAD || phase == Phase::SAIL; }

    MEMBERS(fleet, target, landings, called, phase, phase_step, boarded_step, muster_since, abroad_step)

private:
    enum class Phase : uint8_t { MUSTER, LOAD, SAIL, ASHORE };
    static std::optional<Vec2> goal(const AtSea &sea);
    void enter(Phase next, int64_t step);
    void lead(const AtSea &sea, const Assault &assault, Soldiers soldiers, std::optional<Vec2> aim);
    void muster(const AtSea &sea, Soldiers transports, const Soldiers &at_home, const Soldiers &stranded, Vec2 aim, bool holds);
    bool board(const AtSea &sea, Ref transport, const Soldiers &soldiers);
    void load(const AtSea &sea);
    void sail(const AtSea &sea, const Soldiers &transports);
    bool land_loaded(const AtSea &sea);
    static void attack(const AtSea &sea, const Soldiers &soldiers, Vec2 aim);

    std::vector<Ref> called;           // to come aboard
    Phase phase = Phase::MUSTER;
    int64_t phase_step = 0;
    int64_t boarded_step = -1;         // when the first came aboard
    int64_t muster_since = -1;
    int64_t abroad_step = -100000;     // when idle soldiers over there were last sent on
};
