#pragma once
#include "view/chunked_batches.h"

// The shapes of bushes, animals, mines and fishing grounds.
class SiteModels {
public:
    enum Shape : int { BUSH, HALF_PICKED_BUSH, BARE_BUSH, ANIMAL, STONE, GOLD, IRON, SCHOOL, LEAPING_FISH, SHAPES };

    SiteModels();
    const ChunkedBatches::Kind &kind(int shape) const { return kinds[shape]; }
    // Of the match, and the share of the step that is drawn.
    void set_seconds(double seconds, double fraction);

private:
    ChunkedBatches::Kind kinds[SHAPES];
};
