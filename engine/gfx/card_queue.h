#pragma once
#include "engine/gfx/card.h"

// With two pictures before its card, a page stands still until the first is done. So while they take long, the next one waits
// for the one before.
class CardQueue {
public:
    bool is_busy();         // draw nothing this time
    void picture_given();

private:
    static constexpr int TRUSTED = 10;  // quick pictures in a row
    static constexpr double LONG_SECONDS = 0.1;

    int life = 0, quick = 0;
    GLsync picture = nullptr;           // the newest; null once it is done
    double since = 0.0;
};
