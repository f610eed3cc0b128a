#pragma once
#include <array>

#include "engine/scene/node.h"
#include "mapgen/map_data.h"

class SoundPlayer;

// What is always to be heard: wind over open land, a forest, a shore, mixed by what lies around the middle of the picture.
class Ambience : public Node {
public:
    enum Bed : size_t { LAND, FOREST, SHORE, BEDS };
    static constexpr const char *LOOPS[BEDS] = {"amb-land", "amb-forest", "amb-shore"};
    static constexpr double BED_DB = -17.0, SAMPLE_RADIUS = 40.0, SAMPLE_STEP = 8.0, UPDATE_SECONDS = 0.75, FADE_PER_SECOND = 0.5;
    using Shares = std::array<double, BEDS>;

    Ambience();
    static Shares mix_at(const MapData &map, Vec2 focus);
    void advance(double seconds, const MapData &map, Vec2 focus);  // once a frame

    double level = 1.0;  // 0 to 1
    const Shares &weights() const { return wanted; }
    const std::array<SoundPlayer *, BEDS> &players() const { return beds; }  // null for one without a sound

private:
    std::array<SoundPlayer *, BEDS> beds{};
    Shares wanted{1.0, 0.0, 0.0}, current{};
    double since_sampling = 0.0;
};
