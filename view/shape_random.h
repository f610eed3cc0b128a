#pragma once
#include <cstdint>

// Numbers for a shape: any will do, as long as they stay the same.
class ShapeRandom {
public:
    explicit ShapeRandom(uint32_t seed) : state(seed) {}
    double between(double low, double high) {
        state = state * 1664525u + 1013904223u;
        return low + (high - low) * double(state >> 8) / double(1 << 24);
    }

private:
    uint32_t state;
};
