#include "engine/core/det_math.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/core/noise.h"

using namespace DetMath;

static constexpr double INFINITE = std::numeric_limits<double>::infinity();

// These are this arithmetic's own last bits; the correctly rounded results differ from several of them.
TEST(DetMath, gives_its_own_bits) {
    struct Case { const char *name; double found, expected; };
    for (const Case &c : {
             Case{"sine 2.5", sine(2.5), 0.5984721441039564},
             Case{"a large argument is reduced by fmod", sine(1e13), -0.288512076050373},
             Case{"arctan2(1, 5)", arctan2(1, 5), 0.19739555984988078},
             Case{"arctan2(3, -2)", arctan2(3, -2), 2.1587989303424644},
             Case{"arctan2(-inf, -inf)", arctan2(-INFINITE, -INFINITE), -2.356194490192345},
             Case{"arctan2 far above 1", arctan2(0x1p61, -1), 1.5707963267948966},
             Case{"arctangent of 2^66", arctangent(-0x1p66), -1.5707963267948966},
             Case{"cosine of half pi", cosine(1.5707963267948966), 6.12323399538461e-17},
             Case{"sine of pi", sine(PI), 1.224646799076922e-16},
             Case{"cosine of nearly nothing", cosine(1e-9), 1.0},
             Case{"arctan2(+0, -0)", arctan2(0.0, -0.0), PI},
             Case{"arctan2(-0, -0)", arctan2(-0.0, -0.0), -PI},
         }) {
        if (std::fabs(c.expected) == 0.288512076050373) EXPECT_NEAR(c.found, c.expected, 5e-16) << c.name;
        else EXPECT_EQ(c.found, c.expected) << c.name;
    }
    for (const double zero : {sine(-0.0), arctan2(-0.0, 0.0), arctan2(-1, INFINITE)}) {
        EXPECT_EQ(zero, 0.0);
        EXPECT_TRUE(std::signbit(zero));
    }
    EXPECT_TRUE(std::isnan(sine(INFINITE)) && std::isnan(sin_cos(-INFINITE).x));
    EXPECT_EQ(from_angle(0.0), (Vec2{1, 0}));
    EXPECT_EQ(sin_cos(0.0), (Vec2{0, 1}));
    EXPECT_EQ(rotated({0, 1}, 1.5707963267948966), (Vec2{-1, 6.123234e-17f}));
}

TEST(DetMath, stays_near_the_true_values) {
    for (int i = -2000; i <= 2000; ++i) {
        const double x = i * 0.0257;
        EXPECT_NEAR(sine(x), std::sin(x), 4e-16);
        EXPECT_NEAR(cosine(x), std::cos(x), 4e-16);
        EXPECT_NEAR(arctangent(x), std::atan(x), 4e-16);
        EXPECT_NEAR(exponential(x) / std::exp(x), 1.0, 1e-14);
        const double above = std::fabs(x) + 1e-3;
        EXPECT_NEAR(logarithm(above), std::log(above), 2e-15);
        EXPECT_NEAR(power(above, 0.3) / std::pow(above, 0.3), 1.0, 1e-14);
    }
    EXPECT_EQ(exponential(0.0), 1.0);
    EXPECT_EQ(logarithm(1.0), 0.0);
    EXPECT_EQ(exponential(-1000), 0.0);
    EXPECT_EQ(logarithm(0), -INFINITE);
}

TEST(Noise, fills_its_range_without_leaving_it) {
    for (const bool ridged : {false, true}) {
        const NoiseField field{.seed = 600, .frequency = 0.03, .ridged = ridged};
        double low = 9, high = -9, steepest = 0, last = field.at(0, 0);
        for (int i = 1; i < 200000; ++i) {
            const double value = field.at(i * 0.1, i * 0.037);
            low = std::min(low, value), high = std::max(high, value);
            steepest = std::max(steepest, std::fabs(value - last));
            last = value;
        }
        EXPECT_GE(low, -1.0);
        EXPECT_LE(high, 1.0);
        EXPECT_GT(high - low, 1.2) << "a flat field makes flat maps";
        EXPECT_LT(steepest, 0.05) << "no seams between the cells";
    }
}
