#pragma once
#include <cstdint>
#include <optional>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Builds settlements beside rich wild food that is far from the town, while there are no farms yet.
class Foraging {
public:
    bool due = false;  // a camp is wanted; Needs reads it before it is worked out again

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(due, tried)

private:
    static std::optional<Vec2> camp_spot(RivalEconomy &host, const RivalView &view, Vec2 home);

    int64_t tried = -1000000;
};
