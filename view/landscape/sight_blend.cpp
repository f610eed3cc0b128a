#include "view/landscape/sight_blend.h"

#include <algorithm>
#include <cmath>

double SightBlend::mix() const {
    const double t = std::clamp(elapsed / DURATION, 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

std::vector<float> SightBlend::displayed() const {
    std::vector<float> shown = target;
    const float share = float(mix());
    for (size_t i = 0; i < shown.size(); ++i) shown[i] = before[i] + (target[i] - before[i]) * share;
    return shown;
}

void SightBlend::refresh(std::vector<float> values) {
    before = values.size() == target.size() ? displayed() : values;
    target = std::move(values);
    elapsed = 0.0;
}

void SightBlend::advance(double seconds) {
    if (std::isfinite(seconds)) elapsed = std::min(DURATION, elapsed + std::max(0.0, seconds));
}
