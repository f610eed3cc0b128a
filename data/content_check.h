#pragma once
#include <string>
#include <vector>

#include "engine/core/value.h"

// Keeps the documents of the game whole. A broken rule in them rarely stops anything: a barracks has nothing to train,
// a rival never advances, a weapon hurts nobody. So the tests read every shipped document against these rules, and so
// does a development build when it starts.
struct ContentFaults {
    std::vector<std::string> errors;    // "units.json: axeman: cooldown 1.1: lasts a step longer than written"
    std::vector<std::string> warnings;  // nothing breaks, but somebody should look
};

// All fifteen by their names: "units", "levels". One that cannot be read stays out.
Value shipped_documents();

// When a document has the wrong form, only that is told: the other rules need whole documents.
ContentFaults check_content(const Value &documents);
