#include "view/age_celebration.h"

#include <cmath>

#include "engine/gfx/shapes.h"

AgeCelebration::AgeCelebration(std::vector<Vec3> places) : towns(std::move(places)) {
    name = "age_celebration";
    const auto glow = std::make_shared<Material>("shaders/tolvar/match/glow");
    glow->blend = Material::Blend::LAID;
    glow->two_sided = true;
    sparks = &make<Batch>(Shapes::box({0.13, 0.13, 1.1}), glow);
    sparks->shadow = Batch::Shadow::NONE;
}

std::optional<AgeCelebration::Spark> AgeCelebration::spark(int number, double seconds) {
    constexpr double GRAVITY = 7.5, CONE = 75, SLOWEST = 11, FASTEST = 19, GOLDEN = 2.399963;
    const double share = (number + 0.5) / SPARKS, own = std::fmod(number * 0.754878, 1.0);
    const double t = seconds - own * 0.08 * LIFETIME;  // nearly all at once
    if (t < 0 || t >= LIFETIME) return {};
    // Evenly over a cone that opens upwards; the air slows them down.
    const double up = 1 - share * (1 - std::cos(radians(CONE))), flat = std::sqrt(1 - up * up), turn = number * GOLDEN;
    const Vec3 out{flat * std::cos(turn), up, flat * std::sin(turn)};
    const double speed = SLOWEST + (FASTEST - SLOWEST) * own, drag = 1.5 + own;
    const Vec3 flight = out * (speed - drag * t) - Vec3{0, GRAVITY * t, 0};
    return Spark{out * (speed * t - drag * t * t / 2) - Vec3{0, GRAVITY * t * t / 2, 0}, flight.normalised(), t / LIFETIME};
}

void AgeCelebration::frame(double seconds) {
    age += seconds;
    if (age >= LIFETIME + 1.2) return free();
    sparks->stream->rewrite();
    for (const Vec3 town : towns)
        for (const Burst &burst : BURSTS)
            for (int i = 0; i < SPARKS; ++i) {
                const std::optional<Spark> now = spark(i, age - burst.delay);
                if (!now) continue;
                const Vec3 side = now->flight.cross({0.3, 0.2, 1}).normalised();
                const double size = 0.5 + 0.5 * i / SPARKS;
                const Transform place{side * size, now->flight.cross(side) * size, -now->flight * size, town + Vec3{0, HEIGHT_M, 0} + now->place};
                const float fading = float(now->age);
                const Colour c = burst.colour;
                sparks->stream->add(place, {c.r, c.g * (1 - 0.3f * fading), c.b * (1 - 0.6f * fading), 1 - fading});
            }
}
