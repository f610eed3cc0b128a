#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "sim/types.h"

// Aircraft: they fly until their order is done or their fuel is used up, go home, land and rearm. Off until the first
// plane is born.
class Sky {
public:
    struct View {
        std::vector<float> aloft_time;
        std::vector<int32_t> grounded_until, home_field;
    };

    bool active = false;
    // Per unit kind.
    std::vector<uint8_t> plane;
    std::vector<float> sortie, rearm;  // seconds
    // Per unit.
    std::vector<float> aloft_time;        // seconds
    std::vector<int32_t> grounded_until;  // a step; -1 none
    std::vector<int32_t> home_field;      // the airfield that it last headed for
    std::vector<uint8_t> returning, grounded;

    void configure(World &w);
    void spawned(World &w, int32_t kind) { active = active || kind_is_plane(w, kind); }
    void unit(int32_t slot);
    bool kind_is_plane(const World &w, int32_t kind) const;
    bool is_plane(const World &w, int32_t slot) const;
    bool landed(const World &w, int32_t slot) const;  // on the ground and not ready yet
    bool returns(int32_t slot) const { return active && returning[size_t(slot)]; }  // its orders wait until it has landed
    void update(World &w, int32_t slot);
    View snapshot() const;
    std::string fault(const World &w) const;

    MEMBERS(active, plane, sortie, rearm, aloft_time, grounded_until, home_field, returning, grounded)

private:
    int32_t nearest_field(const World &w, int32_t slot) const;
    void fly_home(World &w, int32_t slot, int32_t field);
    void land(World &w, int32_t slot);
};
