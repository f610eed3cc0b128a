#pragma once
#include <string>
#include <vector>

#include "engine/ui/control.h"

// A line a side over the time of a match.
class StatsGraph : public Control {
public:
    StatsGraph() { pointer = Pointer::IGNORES; }

    struct Line {
        Colour colour;
        std::vector<float> values;
    };
    void show(std::vector<Line> lines, std::vector<int32_t> at_seconds) { series = std::move(lines), seconds = std::move(at_seconds), redraw(); }

    static double nice_ceiling(double value);       // 1, 2, 2.5 or 5 times a power of ten
    static std::string short_number(double value);  // "830", "1.3k", "25k"

protected:
    void draw(Drawing &to) override;

private:
    std::vector<Line> series;
    std::vector<int32_t> seconds;  // of match time, one a value
};
