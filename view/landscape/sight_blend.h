#pragma once
#include <vector>

// What the player sees of each tile, passing softly from one state to the next.
class SightBlend {
public:
    static constexpr double DURATION = 0.12;  // seconds

    double mix() const;                       // from 0 to 1 on the way from `before` to `target`
    std::vector<float> displayed() const;
    void refresh(std::vector<float> values);  // starts from what is shown at this moment
    void advance(double seconds);

    std::vector<float> before, target;        // 0 never seen, 0.5 remembered, 1 in sight

private:
    double elapsed = DURATION;
};
