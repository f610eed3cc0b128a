#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "sim/types.h"

// Herds are single animals that rest, amble to another spot and rest again, while nobody is after them. One that has been
// partly eaten stays where it is.
class HerdDrift {
public:
    void split(World &w, std::span<const Vec2> starts);  // big herds into animals, when a match begins
    void complete_step(World &w);
    std::string fault(const World &w) const;

    MEMBERS(home, goal, rest, counter, occupied, seen_buildings)

private:
    bool ground(const World &w, Vec2 p) const;
    bool open(const World &w, Vec2 p) const;
    int32_t draw(int32_t span);
    Vec2 pick(const World &w, int32_t site);
    void refresh_occupied(const World &w);

    // Per site. What others see of it is the site's position.
    Unhashed<std::vector<Vec2>> home, goal;
    Unhashed<std::vector<int32_t>> rest;  // steps left
    Unhashed<int64_t> counter{1};         // of its own random sequence
    Memo<std::vector<uint8_t>> occupied;  // per cell
    Memo<std::vector<uint8_t>> seen_buildings;
};
