#pragma once
#include <cstdint>
#include <map>
#include <string>

// For those who make the art: units drawn from other files than the game's own, or doing what nobody orders.
struct UnitDiagnostics {
    bool force_pilots_diagnostic = false;       // everybody wears one of the first two bodies
    std::string diagnostic_bundle_root = {};    // folder of people's bodies; "": the game's
    std::string diagnostic_machine_source = {}; // the early ram's model, likewise
    std::string motion_root = {};               // folder of people's moves, likewise
    bool motion_enabled = true;                 // else people have but the six clips that come with their bodies
    bool rigged_enabled = true;                 // else riders and horses are stiff figures
    bool xray_enabled = true;                   // people shine through what hides them
    std::map<int32_t, int> motion_sheet = {};   // the clip that a unit plays whatever it does, by slot
};
