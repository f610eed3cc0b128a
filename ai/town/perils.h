#pragma once
#include <vector>

#include "ai/rival_view.h"

class RivalEconomy;

// Where citizens died lately, away from any town. Wolves stay at their den: without this, one citizen after the other would go
// to finish the dock beside it.
class Perils {
public:
    void note(const RivalEconomy &host);  // before the plans forget whom they sent into houses and ships
    bool at(Vec2 place) const;

    MEMBERS(outside, places)

private:
    struct Place {
        Vec2 at;
        int64_t until = 0;
        MEMBERS(at, until)
    };
    OrderedMap<UnitKey, Vec2> outside;    // who worked there at the last decision
    std::vector<Place> places;
};
