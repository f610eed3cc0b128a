#pragma once
#include <string>

#include "engine/core/value.h"

// The JSON documents that ship with the game, named by their path: "data/source/motion.json". Whole numbers stay
// whole in them, so ask for `number()`.

// Without it the program stops.
Value read_document(const std::string &path);

// Read on first use and kept as long as the program runs. One that is missing or no dictionary counts as an empty one.
const Value &document(const std::string &path);
