#pragma once
#include "ai/war/at_sea.h"

// What an army finds before it on the land on which it fights: buildings, defenders, and what to raze first.
struct Assault {
    RivalEconomy &host;
    const RivalView &view;
    const Islands &land;
    int32_t island = -1;  // where it can go on foot

    bool reaches(Vec2 point) const { return land.at(point) == island; }
    const RivalView::KnownBuilding *building_near(Vec2 point) const;
    // What shoots, or keeps its side in the match: houses alone don't.
    const RivalView::KnownBuilding *stronghold_near(Vec2 point) const;
    bool shoots(const RivalView::KnownBuilding &building) const;
    int32_t foes_near(Vec2 point) const;  // who could fight there
    const RivalView::Enemy *enemy_near(Vec2 point) const;  // citizens too
    bool in_town(Vec2 point) const;
    // Most of them stand in or before a town that hardly anybody defends any more.
    bool holds_town(const Soldiers &soldiers) const;
    // All of them at once: on a march through the town they would stop at every house.
    bool raze(const Soldiers &soldiers, const RivalView::KnownBuilding &building) const;
};
