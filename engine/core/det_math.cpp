/*
 * Computes trigonometric functions, exponentials and logarithms from plain double arithmetic and
 * simple helpers such as floor and fmod, without the library's own sin or exp. sine(), cosine()
 * and sin_cos() fold the angle with reduced() and pass the remainder to two polynomial kernels,
 * chosen by quadrant. arctan2() builds on arctangent(), and power() on logarithm() and
 * exponential(). The vector functions work in double and round to float at the end.
 */
#include "engine/core/det_math.h"

#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>

// The operations below stand in an order that decides the last bit. Don't regroup them.
namespace DetMath {
namespace {

constexpr double NOT_A_NUMBER = std::numeric_limits<double>::quiet_NaN();

constexpr double INV_PIO2 = 0x1.45f306dc9c883p-1;
constexpr double PIO2_1 = 0x1.921fb544p+0;  // the first 33 bits of half pi
constexpr double PIO2_1T = 0x1.0b4611a626331p-34;
constexpr double PIO4 = 0x1.921fb54442d18p-1;
constexpr double PIO2_HI = 0x1.921fb54442d18p+0;
constexpr double PI_HI = 0x1.921fb54442d18p+1;
constexpr double PI_LO = 0x1.1a62633145c07p-53;
constexpr double TINY = 0x1p-27;
constexpr double LARGE = 1e12;

constexpr double S1 = -0x1.5555555555549p-3;
constexpr double S2 = 0x1.111111110f8a6p-7;
constexpr double S3 = -0x1.a01a019c161d5p-13;
constexpr double S4 = 0x1.71de357b1fe7dp-19;
constexpr double S5 = -0x1.ae5e68a2b9cebp-26;
constexpr double S6 = 0x1.5d93a5acfd57cp-33;

constexpr double C1 = 0x1.555555555554cp-5;
constexpr double C2 = -0x1.6c16c16c15177p-10;
constexpr double C3 = 0x1.a01a019cb159p-16;
constexpr double C4 = -0x1.27e4f809c52adp-22;
constexpr double C5 = 0x1.1ee9ebdb4b1c4p-29;
constexpr double C6 = -0x1.8fae9be8838d4p-37;

// Arctangents of 0.5, 1, 1.5 and infinity, each with the part that a double can't hold in ATANLO.
constexpr double ATANHI[] = {0x1.dac670561bb4fp-2, 0x1.921fb54442d18p-1, 0x1.f730bd281f69bp-1, 0x1.921fb54442d18p+0};
constexpr double ATANLO[] = {0x1.a2b7f222f65e2p-56, 0x1.1a62633145c07p-55, 0x1.007887af0cbbdp-56, 0x1.1a62633145c07p-54};
constexpr double AT[] = {0x1.555555555550dp-2,  -0x1.999999998ebc4p-3, 0x1.24924920083ffp-3,  -0x1.c71c6fe231671p-4,
                         0x1.745cdc54c206ep-4,  -0x1.3b0f2af749a6dp-4, 0x1.10d66a0d03d51p-4,  -0x1.dde2d52defd9ap-5,
                         0x1.97b4b24760debp-5,  -0x1.2b4442c6a6c2fp-5, 0x1.0ad3ae322da11p-6};

// The angle is `quadrant` times half pi, plus y0 + y1, apart from full turns. y1 is the small tail
// that y0 lost in rounding.
struct Reduced {
    double y0, y1;
    int quadrant;
};

Reduced reduced(double x) {
    const double ax = std::fabs(x);
    if (!(ax > PIO4)) return {x, 0.0, 0};
    if (ax > LARGE) x = std::fmod(x, TAU);
    const double n = std::floor(x * INV_PIO2 + 0.5);
    // PIO2_1 has 33 bits, so the product is exact while n fits in 20, and the subtraction then
    // cancels without loss.
    const double r = x - n * PIO2_1;
    const double t = n * PIO2_1T;
    const double y0 = r - t;
    const double y1 = (r - y0) - t;
    // The mask also folds negative n: for x = -1, n is -1 and the quadrant 3, with y0 = 0.5708.
    // sine() then takes the cosine of that and negates it, -0.8415.
    return {y0, y1, int(int64_t(n) & 3)};
}

double sine_kernel(double x, double y) {
    const double z = x * x;
    const double w = z * z;
    const double r = S2 + z * (S3 + z * S4) + z * w * (S5 + z * S6);
    const double v = z * x;
    if (y == 0.0) return x + v * (S1 + z * r);
    return x - ((z * (0.5 * y - v * r) - y) - v * S1);
}

double cosine_kernel(double x, double y) {
    const double z = x * x;
    const double w = z * z;
    const double r = z * (C1 + z * (C2 + z * C3)) + w * w * (C4 + z * (C5 + z * C6));
    const double hz = 0.5 * z;
    const double u = 1.0 - hz;
    // (1.0 - u) - hz is what rounding lost in u; adding it back saves the last bits.
    return u + (((1.0 - u) - hz) + (z * r - x * y));
}

// Minus zero counts as negative, which arctan2() needs to choose between pi and minus pi.
bool negative(double x) { return std::signbit(x) && !std::isnan(x); }

}  // namespace

double sine(double x) {
    if (!std::isfinite(x)) return NOT_A_NUMBER;
    // Here the cubic term is too small to change the last bit. Returning x also keeps the sign of
    // zero.
    if (std::fabs(x) < TINY) return x;
    const Reduced r = reduced(x);
    const double result = r.quadrant & 1 ? cosine_kernel(r.y0, r.y1) : sine_kernel(r.y0, r.y1);
    return r.quadrant & 2 ? -result : result;
}

double cosine(double x) {
    if (!std::isfinite(x)) return NOT_A_NUMBER;
    if (std::fabs(x) < TINY) return 1.0;
    const Reduced r = reduced(x);
    const double result = r.quadrant & 1 ? sine_kernel(r.y0, r.y1) : cosine_kernel(r.y0, r.y1);
    return r.quadrant == 1 || r.quadrant == 2 ? -result : result;
}

// Sine in x and cosine in z, from a single reduction.
Vec2 sin_cos(double a) {
    if (!std::isfinite(a)) return {float(NOT_A_NUMBER), float(NOT_A_NUMBER)};
    if (std::fabs(a) < TINY) return {float(a), 1.0f};
    const Reduced r = reduced(a);
    const double s = sine_kernel(r.y0, r.y1);
    const double c = cosine_kernel(r.y0, r.y1);
    switch (r.quadrant) {
        case 0: return {float(s), float(c)};
        case 1: return {float(c), float(-s)};
        case 2: return {float(-s), float(-c)};
        default: return {float(-c), float(s)};
    }
}

double arctangent(double x) {
    if (std::isnan(x)) return NOT_A_NUMBER;
    const double ax = std::fabs(x);
    if (ax >= 0x1p66) return x < 0.0 ? -(PIO2_HI + 0.5 * PI_LO) : PIO2_HI + 0.5 * PI_LO;
    // `id` picks a known point c near |x|, and t = (|x| - c) / (1 + c|x|) is the small rest. For x
    // = 2, c is 1.5 and t is 0.125, so the result is 0.9828 + 0.1244 = 1.1071. Below 0.4375 the
    // series takes x itself, sign included.
    int id = -1;
    double t = x;
    if (ax < 0.4375) {
        if (ax < TINY) return x;
    } else if (ax < 1.1875) {
        if (ax < 0.6875) id = 0, t = (2.0 * ax - 1.0) / (2.0 + ax);
        else id = 1, t = (ax - 1.0) / (ax + 1.0);
    } else if (ax < 2.4375) {
        id = 2, t = (ax - 1.5) / (1.0 + 1.5 * ax);
    } else {
        // The limit of the same formula as c goes to infinity.
        id = 3, t = -1.0 / ax;
    }
    const double z = t * t;
    const double w = z * z;
    const double s1 = z * (AT[0] + w * (AT[2] + w * (AT[4] + w * (AT[6] + w * (AT[8] + w * AT[10])))));
    const double s2 = w * (AT[1] + w * (AT[3] + w * (AT[5] + w * (AT[7] + w * AT[9]))));
    if (id < 0) return t - t * (s1 + s2);
    const double result = ATANHI[id] - ((t * (s1 + s2) - ATANLO[id]) - t);
    return x < 0.0 ? -result : result;
}

double arctan2(double y, double x) {
    if (std::isnan(x) || std::isnan(y)) return NOT_A_NUMBER;
    if (x == 1.0) return arctangent(y);
    const bool y_negative = negative(y);
    bool x_negative = negative(x);
    // The sign of a zero y decides the side: -0.0 with a negative x gives minus pi, 0.0 gives pi.
    if (y == 0.0) return !x_negative ? y : y_negative ? -PI_HI : PI_HI;
    if (x == 0.0) return y_negative ? -PIO2_HI : PIO2_HI;
    if (std::isinf(x)) {
        const double end = std::isinf(y) ? (x_negative ? 3.0 * PIO4 : PIO4) : (x_negative ? PI_HI : 0.0);
        return y_negative ? -end : end;
    }
    if (std::isinf(y)) return y_negative ? -PIO2_HI : PIO2_HI;
    const double ratio = std::fabs(y / x);
    double z;
    if (ratio > 0x1p60) {
        z = PIO2_HI + 0.5 * PI_LO;
        // So steep a ratio is half pi on either side, so the correction for negative x must not be
        // applied.
        x_negative = false;
    } else if (x_negative && ratio < 0x1p-60) {
        z = 0.0;
    } else {
        z = arctangent(ratio);
    }
    if (!x_negative) return y_negative ? -z : z;
    // Mirrors the angle to the left half: y = 1, x = -1 gives z = 0.7854 and pi - z = 2.3562.
    return y_negative ? (z - PI_LO) - PI_HI : PI_HI - (z - PI_LO);
}

Vec2 from_angle(double a) {
    const Vec2 heading = sin_cos(a);
    // Swapped, so that angle 0 points along x and angle() gives the angle back.
    return {heading.z, heading.x};
}

Vec2 rotated(Vec2 v, double a) {
    const double s = sine(a);
    const double c = cosine(a);
    const double x = v.x, z = v.z;
    return {float(x * c - z * s), float(x * s + z * c)};
}

double angle(Vec2 v) { return arctan2(v.z, v.x); }

double angle_to(Vec2 a, Vec2 b) {
    const double ax = a.x, az = a.z, bx = b.x, bz = b.z;
    // Cross and dot product share the factor of both lengths, so neither vector needs length 1.
    // From (1, 0) to (0, 1) is plus half pi.
    return arctan2(ax * bz - az * bx, ax * bx + az * bz);
}

// 2 to the power of a whole n, by its exponent bits.
static double two_to(int64_t n) {
    const uint64_t bits = uint64_t(n + 1023) << 52;
    double result;
    std::memcpy(&result, &bits, 8);
    return result;
}

// e^x = 2^n * e^r with |r| below 0.35, where thirteen terms of the series reach the last bit but one.
double exponential(double x) {
    if (std::isnan(x)) return NOT_A_NUMBER;
    // These limits keep n between -1021 and 1023, where two_to() can build a normal exponent.
    if (x > 709.0) return std::numeric_limits<double>::infinity();
    if (x < -708.0) return 0.0;
    constexpr double LN2_HI = 0x1.62e42feep-1, LN2_LO = 0x1.a39ef35793c76p-33, INV_LN2 = 0x1.71547652b82fep+0;
    const double n = std::floor(x * INV_LN2 + 0.5);
    // LN2_HI ends in zero bits, so n * LN2_HI is exact; LN2_LO then brings in the rest.
    const double r = (x - n * LN2_HI) - n * LN2_LO;
    double sum = 1.0;
    // Runs from the innermost term outwards: 1 + r(1 + r/2(1 + r/3(...))).
    for (int term = 14; term > 0; --term) sum = 1.0 + sum * r / double(term);
    return sum * two_to(int64_t(n));
}

// x = 2^n * m with m round 1, and log m as a series of s = (m - 1) / (m + 1).
double logarithm(double x) {
    if (std::isnan(x) || x < 0.0) return NOT_A_NUMBER;
    if (x == 0.0) return -std::numeric_limits<double>::infinity();
    if (std::isinf(x)) return x;
    int64_t n = 0;
    // Subnormal numbers have no exponent to read, so they are scaled up by 2^54 and n makes up for
    // it.
    if (x < 0x1p-1022) x *= 0x1p54, n = -54;
    uint64_t bits;
    std::memcpy(&bits, &x, 8);
    n += int64_t(bits >> 52) - 1023;
    bits = (bits & 0xFFFFFFFFFFFFFull) | 0x3FF0000000000000ull;
    double m;
    std::memcpy(&m, &bits, 8);
    // Keeps m between 0.707 and 1.414, so |s| stays below 0.172 and the series is short. For x =
    // 6, m goes from 1.5 to 0.75 and n from 2 to 3.
    if (m > 1.4142135623730951) m *= 0.5, ++n;
    const double s = (m - 1.0) / (m + 1.0);
    const double z = s * s;
    double sum = 0.0;
    for (int odd = 23; odd > 0; odd -= 2) sum = 1.0 / double(odd) + z * sum;
    return double(n) * 0.6931471805599453 + 2.0 * s * sum;
}

// A negative base gives not-a-number, even with a whole exponent. Zero to a positive power passes
// through minus infinity and gives 0.
double power(double base, double exponent) { return exponential(exponent * logarithm(base)); }

}  // namespace DetMath
