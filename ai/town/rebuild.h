#pragma once
#include <array>
#include <cstdint>
#include <string_view>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Builds again what was lost, near where the last of its kind stood.
class Rebuild {
public:
    static constexpr std::string_view TRACKED[] = {"town_centre",   "house",          "granary", "barracks",
                                                   "archery_range", "siege_workshop", "tower",   "settlement"};

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(known, last, begun)

private:
    static constexpr size_t KINDS = std::size(TRACKED);
    std::array<int32_t, KINDS> known{};  // the most of each kind that ever stood
    std::array<Vec2, KINDS> last{};
    bool begun = false;
};
