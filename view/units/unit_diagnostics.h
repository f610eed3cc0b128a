#pragma once
#include <string>

// For those who make the art: units drawn from other files than the game's own.
struct UnitDiagnostics {
    bool force_pilots_diagnostic = false;   // everybody wears one of the first two bodies
    std::string diagnostic_bundle_root;     // folder of people's bodies; "": the game's
    std::string diagnostic_machine_source;  // the early ram's model, likewise
};
