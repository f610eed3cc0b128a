#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "data/content.h"
#include "engine/core/shared.h"
#include "sim/types.h"

// Every kind's numbers for fighting and moving, compiled from the content: what a step asks about a kind is one look
// into a column. They are saved with the match: a save keeps its own numbers when the documents have been tuned since.
class CombatTables {
public:
    // The kinds of a world that hasn't chosen the whole units table.
    static constexpr const char *PALETTE[] = {"axeman", "hoplite", "archer", "runner", "battering_ram"};
    static constexpr double FLIGHT_SPEED = 32.0;  // metres a second, of a shot whose row tells none
    static constexpr const char *FLIGHT_WEAPONS[] = {"bow",        "sling",     "longbow",     "crossbow",   "stone_shot",
                                                     "trebuchet", "naval_bow", "naval_cannon", "heavy_naval"};
    static constexpr double TARGET_HITS = 40.0;   // a victim that takes more blows isn't worth choosing

    // One entry a kind.
    std::vector<float> hp, armour, speed, damage, reach, minimum_range;
    std::vector<int32_t> period, wind_up;       // steps between blows; from the start of a swing to its blow
    std::vector<float> shot_speed, splash;      // metres a second, 0 without a projectile; metres, 0 for one victim
    std::vector<std::string> weapon_id;
    std::vector<uint8_t> touches;               // the weapon reaches by contact
    std::vector<uint8_t> charger;               // 1: a run adds to the blow, 2: and knocks down
    std::vector<uint8_t> knockable, instant_gun;
    std::vector<uint8_t> unit_search_mode;      // hurts 0 no kind of unit, 1 every kind, 2 some
    // A body is two circles of radius `side`, `half` metres ahead of and behind the unit; `span` bounds both. Most are
    // round: then half is 0 and both circles are one of radius `body`.
    std::vector<float> body, side, half, span;
    std::vector<float> start_seconds, stop_seconds;          // from rest to full speed and back
    std::vector<float> turn_rate, turn_stop, turn_keep;      // radians a second, radians, share of the speed

    // What one blow does, a row an attacker.
    Shared<float> hits, selectable, building_hits;
    std::vector<Shared<float>> building_hits_by_age;
    std::vector<float> fixture_building_hits;                // of a building without a kind
    int32_t building_count = 0;

    double unit_damage_scale = 1.0, landing_tolerance = 0.0;
    double blow_lead = 0.0, hit_slack = 0.0, gun_miss = 0.0, splash_full = 1.0, splash_edge = 1.0;
    double charge_run = 0.0, charge_bonus = 0.0;
    int32_t knock_steps = 0;
    double soft_margin = 0.4, march_radius = 15.0, march_ahead_pace = 0.85;

    // All units of the content, or the palette. Only for a fresh object.
    void compile(const Content &content, bool canonical);
    // The damage of one blow, 0 when it can't hurt: such a victim is no target. For a building the victim is its kind,
    // -1 for one without; the age is its owner's, -1 for the armour as the documents have it.
    double amount(int32_t attacker, int32_t victim, bool building = false, int32_t age = -1) const;
    int32_t kinds() const { return int32_t(hp.size()); }

    // The motion class of a unit's row: "start_s", "turn_deg_s" and so on.
    static const Value &motion_of(const Value &row);

    MEMBERS(hp, armour, speed, damage, reach, minimum_range, period, wind_up, shot_speed, splash, weapon_id, touches,
            charger, knockable, instant_gun, unit_search_mode, body, side, half, span, start_seconds, stop_seconds,
            turn_rate, turn_stop, turn_keep, hits, selectable, building_hits, building_hits_by_age,
            fixture_building_hits, building_count, unit_damage_scale, landing_tolerance, blow_lead, hit_slack, gun_miss,
            splash_full, splash_edge, charge_run, charge_bonus, knock_steps, soft_margin, march_radius,
            march_ahead_pace)

private:
    void add_body(const Value &row);
    void add_motion(const Value &row);
    void add_weapon(const Value &row, const Value &counters);
};
