#pragma once
#include <cstdint>

// Smooth noise over the plane, about -1 to 1, the same to the bit on every machine. Octaves of gradient noise, each
// twice as fine and `gain` times as strong as the one before; `ridged` folds each octave into crests.
//
//     NoiseField hills{.seed = 7, .frequency = 1.0 / 60.0};
//     const double height = 4.0 * hills.at(x, z);
struct NoiseField {
    int32_t seed = 0;
    double frequency = 0.01;
    int32_t octaves = 3;
    double gain = 0.5;
    double lacunarity = 2.0;
    bool ridged = false;

    double at(double x, double z) const;
};

// Shifts points before they are looked up, so that coasts and crests bend: first warp, then ask the field.
struct NoiseWarp {
    int32_t seed = 0;
    double frequency = 0.01;
    double amplitude = 30.0;

    void bend(double &x, double &z) const;
};
