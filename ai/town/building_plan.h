#pragma once
#include <string_view>

#include "ai/rival_view.h"
#include "data/content.h"

class RivalEconomy;

// Builds what the age row lists: of each kind one, in that order.
class BuildingPlan {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    // Which of the age's buildings a town of this size builds by now.
    static Value::List due(const RivalView &view, const Value &age_row);
    static bool unlocked(const Content &content, std::string_view id, int32_t age);
};
