#include "engine/core/noise.h"

#include <cmath>

namespace {

// Neighbours must not be related: a step along one axis that always turned the slope by the same angle would stretch
// every hill along the other.
uint32_t hash_of(int32_t seed, int64_t x, int64_t z) {
    uint64_t h = uint64_t(uint32_t(seed)) * 0x9E3779B97F4A7C15ull;
    h ^= uint64_t(x) * 0xC2B2AE3D27D4EB4Full ^ uint64_t(z) * 0x165667B19E3779F9ull;
    h = (h ^ h >> 32) * 0xBF58476D1CE4E5B9ull;
    h = (h ^ h >> 29) * 0x94D049BB133111EBull;
    return uint32_t(h >> 40);
}

// Sixteen directions all round. Eight would show the grid in long slopes.
constexpr double C = 0.9238795325112867, S = 0.3826834323650898, D = 0.7071067811865476;
constexpr double SLOPES[16][2] = {{1, 0}, {C, S},   {D, D},   {S, C},   {0, 1},  {-S, C},  {-D, D},  {-C, S},
                                  {-1, 0}, {-C, -S}, {-D, -D}, {-S, -C}, {0, -1}, {S, -C}, {D, -D}, {C, -S}};

double corner(int32_t seed, int64_t x, int64_t z, double dx, double dz) {
    const double *slope = SLOPES[hash_of(seed, x, z) & 15];
    return slope[0] * dx + slope[1] * dz;
}

// std::floor is a call into the system's library.
int64_t floored(double x) {
    const int64_t cut = int64_t(x);
    return double(cut) > x ? cut - 1 : cut;
}
double eased(double t) { return t * t * t * (t * (t * 6.0 - 15.0) + 10.0); }
double between(double a, double b, double t) { return a + (b - a) * t; }

// Turns by the angle of the 3-4-5 triangle.
void turn(double &x, double &z) {
    const double tx = 0.8 * x - 0.6 * z;
    z = 0.6 * x + 0.8 * z;
    x = tx;
}

// The lattice lies askew and off the origin. Straight, it shows: woods run along the edges of the map, and a walk
// along z = 0 meets nothing but zeros at every corner.
double octave(int32_t seed, double x, double z) {
    turn(x, z);
    x += 0.37, z += 0.43;
    const int64_t ix = floored(x), iz = floored(z);
    const double dx = x - double(ix), dz = z - double(iz);
    const double u = eased(dx), v = eased(dz);
    const double near = between(corner(seed, ix, iz, dx, dz), corner(seed, ix + 1, iz, dx - 1.0, dz), u);
    const double far = between(corner(seed, ix, iz + 1, dx, dz - 1.0), corner(seed, ix + 1, iz + 1, dx - 1.0, dz - 1.0), u);
    return between(near, far, v) * 1.4142135623730951;
}

}  // namespace

double NoiseField::at(double x, double z) const {
    x *= frequency, z *= frequency;
    double sum = 0.0, strength = 1.0, total = 0.0;
    for (int32_t i = 0; i < octaves; ++i) {
        const double raw = octave(int32_t(uint32_t(seed) + uint32_t(i)), x, z);
        sum += (ridged ? 1.0 - 2.0 * std::fabs(raw) : raw) * strength;
        total += strength;
        strength *= gain;
        x *= lacunarity, z *= lacunarity;
        turn(x, z);
    }
    return sum / total;
}

void NoiseWarp::bend(double &x, double &z) const {
    const double fx = x * frequency, fz = z * frequency;
    const double dx = octave(seed, fx, fz);
    const double dz = octave(int32_t(uint32_t(seed) + 1), fx, fz);
    x += dx * amplitude;
    z += dz * amplitude;
}
