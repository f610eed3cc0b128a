#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "sim/snapshot.h"

// The sounds of a match by name, "hit-axe", and which of them an event makes. A sound has several takes, so that a fight
// doesn't sound like a machine.
struct SoundTable {
    static constexpr const char *EFFECT_ROOT = "assets/tolvar/audio/effects";

    struct Row {
        std::string_view id;
        int takes;
        double gain = 0.0;              // dB
        std::string_view stand_in = {};  // the file that is heard while the sound has none of its own
    };
    static const std::vector<Row> &rows();
    static const Row *row(std::string_view id);  // null for an unknown one

    static std::vector<std::string> files_for(std::string_view id);  // whether or not they are there
    static std::vector<std::string> resolve(std::string_view id);    // those that are there, or what stands in for them
    static std::vector<std::string_view> missing_primary();          // sounds that lack a take

    // Of a sound that was played so often already.
    static int variant_index(std::string_view id, int64_t plays_so_far);
    static double pitch_for(std::string_view id, int64_t plays_so_far);
    static double gain_db(std::string_view id);

    // "" for an event that nobody hears.
    static std::string_view sound_for(const Content &content, const Snapshot &now, const StepEvent &event);
    static std::string_view shot_sound(std::string_view weapon, bool modern = false);
    static std::string_view hit_sound(std::string_view weapon);
    static bool building_target(const StepEvent &event) { return is_building_target(event.raw.target); }

    // Metres a second of a shot that the match itself lets strike at once; 0 for everything else.
    static double instant_speed(std::string_view weapon);

    // Of the unit in a slot; "" and no where there is none.
    static const Value &row_of(const Content &content, const Snapshot &now, int32_t slot);
    static std::string_view weapon_of(const Content &content, const Snapshot &now, int32_t slot);
    static bool burst_slot(const Content &content, const Snapshot &now, int32_t slot);  // its rifle fires bursts
};
