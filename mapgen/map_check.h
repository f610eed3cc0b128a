#pragma once
#include <string>
#include <vector>

#include "engine/core/value.h"

// What the checks of a map found.
struct MapCheck {
    std::vector<std::string> failures;  // in words
    Value::Dict report = {};            // what they counted on the way, for whoever tunes the generator

    bool ok() const { return failures.empty(); }
};
