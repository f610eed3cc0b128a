#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/numbers.h"
#include "mapgen/geometry.h"
#include "view/battle/battle_effects.h"
#include "view/battle/effect_colours.h"
#include "view/height_field.h"
#include "view/units/ship_sinking.h"
#include "view/units/unit_deaths.h"

using B = BattleBatches;
using namespace EffectColours;

struct BattleEffects::Burst {
    const Timeline::Blast &blast;
    double age, size, ground, water, seed;
    bool is_wet;
    Vec3 base;

    Vec3 up(double metres) const { return base + Vec3{0, metres, 0}; }
    double power() const { return std::sqrt(size / 2); }
    double own_seed(double more) const { return frac(seed + more); }
};

static Vec3 around(double angle, double reach) { return {std::cos(angle) * reach, 0, std::sin(angle) * reach}; }

void BattleEffects::show(const Timeline::Blast &blast) {
    const double age = age_of(blast.step);
    if (!is_seen(blast.position, TALLEST)) return;
    if (blast.glide != Vec2() && age < 1.0) trail_down(blast, age);
    if (age < 0.0) return;
    const Vec2 at = blast.position;
    const double ground = Height::height_at(*map, at), water_y = Height::surface_at(*map, at);
    const Burst b{blast, age, blast.size, ground, water_y, frac(0.131 * at.x + 0.217 * at.z + 0.071 * double(blast.step)),
        is_wet(at), on_ground(at, water_y + blast.height + (blast.on_deck ? 0.8 : 0.0))};
    if (blast.breaks) break_up(b);
    else if (blast.kind == WeaponWords::ENERGY) energy(b);
    else if (blast.kind == WeaponWords::FLAK) flak(b);
    else if (b.is_wet && (blast.kind == WeaponWords::WATER || (!blast.is_wreck && !blast.on_deck))) water(b);
    else fire(b);
}

// Smoke and fire behind a plane that falls. `age`: since it struck the ground.
void BattleEffects::trail_down(const Timeline::Blast &blast, double age) {
    constexpr int PUFFS = 12;
    for (int k = 0; k < PUFFS; ++k) {
        const double left = double(k) / PUFFS, own = age + UnitDeaths::GLIDE_S * (1.0 - left), u = own / 1.2;  // left there so long ago
        if (own < 0.0 || u >= 1.0) continue;
        const Vec2 spot = blast.position - blast.glide * (1.0 - left);
        const Vec3 at = on_ground(spot, Height::surface_at(*map, spot) + Timeline::FLIGHT_HEIGHT * (1.0 - left) + 0.5 * u);
        put(B::BLAST, at, 0.9 + 1.3 * u, {0.2f, 0.19f, 0.18f, float(0.7 * (1 - u))}, frac(0.31 * k), u);
        if (own < 0.2) put(B::BLAST, at, 1.0, {1.0f, 0.55f, 0.15f, 0.85f}, frac(0.31 * k), 0.3);
    }
}

void BattleEffects::energy(const Burst &b) {
    const Colour tint = energy_colour(b.blast.weapon);
    if (const double u = b.age / 0.35; u < 1.0) put(B::BLAST, b.up(1), b.size * (0.6 + 0.8 * u), tint.with_alpha(float(1 - u)), b.seed, u);
    flash(b.up(1), 0.9 * b.size, FLASH_CORE, b.age, 0.08);
    sparks(b.up(1), b.age, 0.32, 6, 3.0, tint.lightened(0.3f), b.seed, 0.6);
}

void BattleEffects::flak(const Burst &b) {
    flash(b.base, 0.9, FLASH, b.age, 0.12);
    if (const double u = b.age / 1.6; u < 1.0)
        put(B::BLAST, b.up(0.3 * u), b.size * (0.5 + 0.9 * u), {0.2f, 0.2f, 0.2f, float(0.85 * (1 - u))}, b.seed, u);
}

void BattleEffects::water(const Burst &b) {
    if (const double u = b.age / 1.5; u < 1.0)
        for (int k = 0; k < 6; ++k) {
            const double rise = b.size * (1.6 * u - 1.1 * u * u) * (1 - 0.15 * k);
            put(B::BLAST, b.up(0.3 + rise) + around(6.28 * b.seed + 1.6 * k, k ? 0.18 * b.size : 0.0), b.size * (0.45 + 0.35 * u),
                {0.92f, 0.95f, 1.0f, float(0.85 * (1 - u))}, b.own_seed(0.31 * k), u);
        }
    if (const double u = b.age / 2.5; u < 1.0)
        lay(on_ground(b.blast.position, b.water + 0.06), b.size * (0.8 + 0.9 * u), {0.94f, 0.97f, 1.0f, float(0.6 * (1 - u))}, b.seed, u);
    sparks(b.up(0.2), b.age, 0.9, 8, 4.2 * b.power(), {0.85f, 0.92f, 1.0f}, b.seed, 1.4);
}

// What is listed later lies over what came before.
void BattleEffects::fire(const Burst &b) {
    const bool is_wreck = b.blast.is_wreck, on_land = !b.is_wet && b.blast.height <= 0.0;
    const double age = b.age, size = b.size;
    if (is_wreck && b.is_wet) sinking(b);
    smoke(b);
    flash(b.up(0.6), 1.1 * size, FLASH, age, 0.14), flash(b.up(0.6), 0.5 * size, FLASH_CORE, age, 0.14);
    sparks(b.up(0.4), age, 0.7, 9, 5.0 * b.power(), SPARK, b.seed, 1.2);
    if (const double u = age / 1.4; u < 1.0 && on_land)  // earth thrown round it
        for (int k = 0; k < 6; ++k) {
            const Vec3 out = around(6.28 * b.seed + k * std::numbers::pi / 3, size * (0.3 + 1.1 * std::sqrt(u)));
            put(B::BLAST, on_ground(b.blast.position, b.ground + 0.25 + 0.3 * u) + out, size * (0.35 + 0.45 * u),
                {0.62f, 0.55f, 0.44f, float(0.55 * (1 - u))}, b.own_seed(0.17 * k), u);
        }
    if (is_wreck)
        for (const double pop : {0.7, 1.6}) {  // its stores go off
            const double u = (age - pop) / 0.35;
            if (u >= 0.0 && u < 1.0)
                put(B::BLAST, b.up(0.7 + 0.4 * u), size * (0.25 + 0.35 * u), {1.0f, 0.72f, 0.3f, float(1 - u)}, b.own_seed(pop), u);
            sparks(b.up(0.7), age - pop, 0.45, 4, 3.5, SPARK, b.own_seed(0.3 * pop), 1.3);
        }
    if (const double u = age / (0.55 + 0.12 * size); u < 1.0)
        put(B::BLAST, b.up(0.35 * size * u + 0.4), size * (0.5 + 0.8 * std::sqrt(u)),
            Colour{1.0f, 0.8f, 0.34f}.mixed({0.7f, 0.26f, 0.08f}, float(u)).with_alpha(float(1 - u * u)), b.seed, u);
    if (is_wreck && age < 7.0) burn(b);
    if (b.blast.lies) smoulder(b);
    const double span = b.blast.lies ? 29.0 : is_wreck ? 15.0 : 8.0;
    if (on_land && age < span)
        lay(on_ground(b.blast.position, b.ground + 0.05), 1.25 * size,
            SCORCHED.with_alpha(float(0.62 * std::clamp((span - age) / 4, 0.0, 1.0))), b.seed, 0.0);
    if (age < 0.8) scatter(b.base, 8, 6.28 * b.seed, 0.785, {age, 2.2, 2.6 * b.power(), 3.2 * b.power(), 0.5 * b.power(), -0.4});
}

void BattleEffects::break_up(const Burst &b) {
    if (const double u = b.age / 1.6; u < 1.0)
        for (int k = 0; k < 6; ++k)
            put(B::BLAST, b.up(0.3 + 0.5 * u) + around(6.28 * b.seed + k * std::numbers::pi / 3, b.size * (0.2 + 0.35 * std::sqrt(u))),
                b.size * (0.3 + 0.35 * u), {0.8f, 0.73f, 0.6f, float(0.6 * (1 - u))}, b.own_seed(0.17 * k), u);
    if (b.age < 0.9) scatter(b.up(0.6), 14, 6.28 * b.seed, 2.39, {b.age, 3.0, 2.6, 2.4, 0.15, -0.6}, 5);
}

// A ship burns from bow to stern until the water takes it.
void BattleEffects::burn(const Burst &b) {
    const bool sinks = b.blast.bow != Vec2();
    const double ends = sinks ? 4.6 : 7.0, left = std::clamp((ends - b.age) / 1.5, 0.0, 1.0);
    for (int k = 0; k < (sinks ? 3 : 1) && left > 0.0; ++k) {
        const double size = b.size * (k ? 0.34 : 0.45) * (0.75 + 0.25 * std::sin((11 + k) * b.age + 20 * b.seed + 2 * k));
        const Vec3 spot = on_ground(b.blast.bow * (k == 0 ? 0.0 : k == 1 ? 0.55 : -0.5));
        put(B::BLAST, b.up(0.5 + (sinks ? 0.5 - 1.6 * ShipSinking::under(b.age) : 0.0)) + spot, size, {1.0f, 0.55f, 0.15f, float(0.85 * left)},
            b.own_seed(0.19 * k), 0.3);
    }
}

void BattleEffects::sinking(const Burst &b) {
    constexpr double FROM = 1.5, SECONDS = 9.0;
    if (b.age < FROM || b.age >= SECONDS) return;
    const double left = std::clamp((b.age - FROM) / 1.5, 0.0, 1.0) * std::clamp((SECONDS - b.age) / 2.0, 0.0, 1.0);
    const double u = (b.age - FROM) / (SECONDS - FROM);
    for (int k = 0; k < 6; ++k) {  // bubbles
        const double cycle = frac(1.4 * b.age + 0.17 * k);
        const Vec3 spot = around(6.28 * b.seed + 1.9 * k, 0.35 * b.size * frac(3.1 * b.seed + 0.43 * k)) + on_ground(b.blast.bow * (0.3 * k - 0.75));
        put(B::BLAST, on_ground(b.blast.position, b.water + 0.1 + 0.5 * cycle) + spot, b.size * (0.12 + 0.18 * cycle),
            {0.92f, 0.96f, 1.0f, float(0.8 * (1 - cycle) * left)}, b.own_seed(0.13 * k), cycle);
    }
    lay(on_ground(b.blast.position, b.water + 0.07), b.size * (0.8 + 1.6 * u), {0.94f, 0.97f, 1.0f, float(0.55 * (1 - u) * left)}, b.seed, u);
}

void BattleEffects::smoke(const Burst &b) {
    constexpr double RISES = 2.4, BURNS = 7.0;  // seconds
    const bool is_wreck = b.blast.is_wreck;
    const double left = is_wreck ? std::clamp(BURNS - b.age, 0.0, 1.0) : 1.0;
    if (left <= 0.0) return;
    for (int k = 0, puffs = is_wreck || b.size >= 2.5 ? 5 : 3; k < puffs; ++k) {
        const double own = b.age - 0.15 - k * (is_wreck ? 0.9 : 0.12), cycle = is_wreck ? std::fmod(own, RISES) : own;
        if (own < 0.0 || cycle > RISES) continue;
        const double u = cycle / RISES;
        const Vec3 spot = around(6.28 * b.seed + 2.1 * k, 0.25 * b.size * u) + on_ground(b.blast.bow * (0.3 * k - 0.6));
        put(B::BLAST, b.up(0.5 + 1.3 * b.size * u) + spot, b.size * (0.55 + 0.9 * u),
            {0.27f, 0.25f, 0.23f, float(0.62 * (1 - u) * left)}, b.own_seed(0.23 * k), u);
    }
}

// A wreck that stays goes cold: thin smoke, and a glow that dies.
void BattleEffects::smoulder(const Burst &b) {
    constexpr double FROM = 5.5, TO = 28.0, WINDOW = 3.2;
    if (b.age < FROM || b.age > TO) return;
    const double strength = smoothstep(FROM, 7, b.age) * std::clamp((TO - b.age) / 3, 0.0, 1.0);
    for (int k = 0; k < 2; ++k) {
        const double u = std::fmod(b.age - FROM + k * 1.6, WINDOW) / WINDOW;
        put(B::BLAST, b.up(0.55 + 0.85 * b.size * u) + around(6.28 * b.seed + 2.6 * k, 0.2 + 0.18 * b.size * u), b.size * (0.22 + 0.4 * u),
            {0.21f, 0.2f, 0.19f, float(0.45 * (1 - u) * strength)}, b.own_seed(0.37 * k), u);
    }
    const double glow = (0.6 + 0.4 * std::sin(3.3 * b.age + 17 * b.seed)) * (1 - smoothstep(7, 16, b.age));
    if (glow > 0.01) put(B::BLAST, b.up(0.3), 0.2 * b.size, {1.0f, 0.4f, 0.1f, float(0.4 * glow * strength)}, b.seed, 0.25);
}
