#pragma once
#include <array>

#include "engine/gfx/card.h"

// How long the graphics card works on a picture. It answers some pictures later; nobody waits for it.
class CardTimer {
public:
    void begin();
    void end();
    double milliseconds() const { return newest; }  // 0 until there is an answer, and for cards that can't tell

private:
    void collect();

    std::array<CardObject, 4> queries{CardObject{CardObject::QUERY}, CardObject{CardObject::QUERY},
                                      CardObject{CardObject::QUERY}, CardObject{CardObject::QUERY}};
    int life = 0;
    bool can_tell = false, running = false;
    size_t asked = 0, answered = 0;
    double newest = 0.0;
};
