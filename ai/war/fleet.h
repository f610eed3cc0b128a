#pragma once
#include <optional>

#include "ai/war/at_sea.h"

class Invasion;

// The warships: how many, and where they sail together. They guard the fishing boats, hunt the enemy's, escort a landing,
// and with nothing else to do visit the enemy's waters.
class Fleet {
public:
    void decide(const AtSea &sea, const Invasion &invasion);
    void remember_waters(const AtSea &sea);  // where enemies fish and sail

    MEMBERS(job, aim, point, ordered_step, escorted, escort_ships, waters)

private:
    enum class Job : uint8_t { NONE, DEFEND, HUNT, ENEMY_SHIP, ESCORT, RAID, COAST, GUARD };
    struct Water {
        Vec2 position;
        int64_t step = 0;
        MEMBERS(position, step)
    };
    void train(const AtSea &sea);
    void lead(const AtSea &sea, const Invasion &invasion, bool full);
    bool escort(const AtSea &sea, const Invasion &invasion);
    void sail(const AtSea &sea, Job new_job, std::optional<Vec2> new_aim);

    Job job = Job::NONE;
    std::optional<Vec2> aim;
    std::optional<Vec2> point;       // where the last order sent them; none when the match took none
    int64_t ordered_step = -100000;
    Ref escorted;                    // the landing's first transport
    int32_t escort_ships = 0;
    OrderedMap<int64_t, Water> waters;  // by square
};
