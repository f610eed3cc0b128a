#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/tree.h"
#include "view/units/unit_clips.h"

// Who plays the sounds of tools. The first node of the group "tolvar_audio" is asked to be one.
class HearsStrokes {
public:
    virtual ~HearsStrokes() = default;
    virtual void stroke(std::string_view sound, double distance_m) = 0;
};

// The sounds of workers near the middle of the picture, each when his tool is seen to strike.
class UnitStrokes {
public:
    static constexpr size_t UNITS = 5;
    static constexpr double RANGE_M = 55.0;

    // Candidates of a build: those who work within the range.
    void begin() { candidates.clear(); }
    void offer(double distance, int32_t slot) { candidates.push_back({distance, slot}); }
    void choose(const UnitClips &clips);  // the nearest ones, until the next build

    void sound(const UnitClips &clips, double clock, Tree *tree);

private:
    struct Worker {
        double distance;
        int32_t slot;
        int32_t generation = -1;
        int clip = -1;
        std::string_view sound = {};
        const std::vector<double> *times = nullptr;
    };
    std::vector<Worker> candidates, chosen;
    double last_clock = -1.0;
    Weak<Node> ear;
};
