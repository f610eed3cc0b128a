#pragma once
#include <cstdint>
#include <string_view>

// What a weapon is to the eye and the ear: what flies from it, how fast, what smoke it leaves and what happens where it
// strikes. The match itself knows only damage, reach and speed.
struct WeaponWords {
    enum Shape : uint8_t { ARROW, STONE, JAVELIN, BALL, SHELL, TRACER, GRENADE, BOMB, TORPEDO, CHARGE, ROCKET, BOLT, PULSE, PLASMA,
                           RAIL, SHAPES };
    enum BlastKind : uint8_t { FIRE, WATER, ENERGY, FLAK };
    enum Family : uint8_t { OTHER, FIREARM, CANNON };
    struct Smoke {  // at the muzzle
        double life = 0.0, size = 0.0, opacity = 0.0;
        int puffs = 0;
        bool is_powder = false;  // white and thick
    };

    std::string_view id;
    Shape shape = ARROW;
    Family family = OTHER;
    std::string_view machine{};  // what fires it, as a model
    double lift = 1.0;           // how much higher than others of its shape it flies
    double blast_size = 0.0;     // metres; 0: it doesn't burst
    BlastKind blast = FIRE;
    double flash = 1.0;          // size of the muzzle flash, times its shape's
    int clods = 0;               // of earth that it throws up
    int guns = 1;                // of a ship that fire one after the other, along the side that it turns to its enemy
    Smoke smoke{};

    // Of any weapon; an unknown one shoots arrows.
    static const WeaponWords &of(std::string_view weapon);

    // Metres a second of what flies although the match lets it strike at once; 0 when nothing flies so.
    static constexpr double INSTANT_SPEED[SHAPES] = {0, 0, 0, 140, 70, 120, 14, 14, 14, 10, 38, 160, 120, 30, 160};
    static constexpr std::string_view SHAPE_NAMES[SHAPES] = {"arrow",   "stone",  "javelin", "ball", "shell", "tracer", "grenade", "bomb",
                                                             "torpedo", "charge", "rocket",  "bolt", "pulse", "plasma", "rail"};

    static Shape shot_shape(std::string_view weapon) { return of(weapon).shape; }
    static bool is_firearm(std::string_view weapon) { return of(weapon).family == FIREARM; }
    static bool is_cannon(std::string_view weapon) { return of(weapon).family == CANNON; }
    // The gun that fires it; "" for what is no cannon.
    static std::string_view gun_machine(std::string_view weapon) { return is_cannon(weapon) ? of(weapon).machine : std::string_view(); }
    // Whether the match itself tells when its shots leave and land.
    static bool is_sim_flight(std::string_view weapon);
    // 0 for these, too.
    static double instant_speed(std::string_view weapon) { return is_sim_flight(weapon) ? 0.0 : INSTANT_SPEED[shot_shape(weapon)]; }
};
