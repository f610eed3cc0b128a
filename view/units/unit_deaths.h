#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/gfx/colour.h"
#include "sim/snapshot.h"
#include "view/units/fight_moves.h"
#include "view/units/ship_sinking.h"
#include "view/units/unit_motion.h"
#include "view/units/unit_table.h"

// One who died and still lies there. The match has forgotten him, and his slot may hold another long since; so he keeps
// all that it takes to draw him.
struct Corpse {
    int32_t key = 0;        // his slot, or a number below -1000 once that is taken again
    int32_t slot = -1, generation = 0, type = 0, owner = -1;
    Vec2 position, before;  // where he fell, and where he was a step earlier
    double facing = 0.0, facing_before = 0.0;
    int64_t step = 0;       // in which he was first seen dead
    int32_t life = 0;       // how many steps he is drawn
    Colour colour;
    int prop = 0;           // what he held: Props::kind_number
    Vec2 spread;            // how far beside that he is drawn
    double gone = 0.0;      // metres, on wheels or legs
    int clip_before = -1;   // what he did when he fell, and how far into it he was: from there he sinks down
    double into_before = 0.0;
    // Of hulls, as they last were.
    double pitch = 0.0, roll = 0.0, turret = 0.0;
    Vec2 glide;             // how far a plane still flies while it comes down

    // ClipCode of his fall. Another clip doesn't follow it.
    int code(int falls, int64_t now) const {
        const bool goes_over = clip_before >= 0 && now - step < ClipCode::BLEND_STEPS;
        return goes_over ? ClipCode::pack(falls, int(now - step) + 1, clip_before, false) : falls;
    }
    double elapsed(int64_t now) const { return std::max(0.0, double(now - step + 1) * DT); }  // seconds since his death
};

// Who died and who was hurt, told by two snapshots in a row.
class UnitDeaths {
public:
    static constexpr int32_t PLANE_STEPS = 20, SHIP_STEPS = int32_t(ShipSinking::SECONDS / DT);
    static constexpr int32_t LINGER_STEPS = 250, SINK_STEPS = 30, CAP = 300, BAR_HURT_STEPS = 40;
    static constexpr double SINK_M = 1.1, FLASH_SECONDS = 0.16, FLINCH_EXTRA_SECONDS = 0.1;

    void clear();
    // `finish` adds to a new corpse what the drawing knows of it.
    void observe(const Snapshot &old, const Snapshot &latest, int32_t player, const std::vector<DrawEntry> &table,
                 const std::function<void(Corpse &)> &finish);
    void observe_hurt(const Snapshot &old, const Snapshot &latest, int32_t player, FightMoves &fights);

    const std::vector<Corpse> &corpses() const { return dead; }
    static double sink(double elapsed);  // 0 to 1: how far it is in the ground
    static constexpr double GLIDE_M = 10.0, GLIDE_S = 1.5;
    bool recently_hurt(const Snapshot &current, int32_t slot) const;
    float hurt_stamp(const Snapshot &current, int32_t slot) const;  // 0 when all is well

private:
    struct Hurt {
        int32_t generation = -1;
        int64_t step = 0;
    };
    void age(const Snapshot &latest, int32_t player);

    std::vector<Corpse> dead;  // in the order in which they were recorded
    std::vector<Hurt> hurts;   // by slot
    int32_t last_key = -1000;
};

// A unit that stands there: alive, with health, at a place that exists.
inline bool is_valid(const Snapshot &s, int32_t slot) {
    return slot >= 0 && slot < s.unit_count() && s.alive[size_t(slot)] && s.health_fraction[size_t(slot)] > 0.0f && s.position(slot).is_finite();
}
