#pragma once
#include "ui/data/hud_snapshot.h"

// Which parts of the interface have another shape in a new snapshot and must be built anew. What only counts up or
// down (health, stocks, progress, seconds) is no change of shape: controls that are there show it by themselves.
struct HudChanges {
    bool all = false;  // another menu, side or outcome
    bool top = false, commands = false, selection = false, notifications = false, tooltip = false;

    static HudChanges between(const HudSnapshot &shown, const HudSnapshot &next);
};
