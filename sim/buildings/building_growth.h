#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

// Citizens who have moved into buildings, and settlements that grow into towns from them.
class BuildingGrowth {
public:
    std::vector<int32_t> active;  // settlements that grow, in the order in which they began

    static int32_t capacity(const World &w, int32_t building);  // 0: nobody can move in
    // False without change when there is no room, or while a settlement grows: then nobody enters or leaves.
    bool set_entered(World &w, int32_t building, int32_t count);
    void tick(World &w);
    std::string fault(const World &w) const;

    MEMBERS(active)

private:
    void promote(World &w, int32_t building);
};
