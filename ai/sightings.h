#pragma once
#include <cstdint>

#include "ai/rival_view.h"

// What a rival has seen of the enemies' armies: a count for each kind of unit, which fades while it is out of sight.
class Sightings {
public:
    OrderedMap<int32_t, double> seen;  // by rising kind

    // Without memory only what is in sight now counts.
    void note(const RivalView &view, bool memory);

    MEMBERS(seen, noted)

private:
    int64_t noted = -1;  // the last note's step
};
