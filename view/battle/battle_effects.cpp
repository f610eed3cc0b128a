#include "view/battle/battle_effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "view/battle/effect_colours.h"
#include "world/match/height_field.h"

using W = WeaponWords;
using B = BattleBatches;
using namespace EffectColours;

namespace {
struct ShapeLook {
    double trail = 0.0;      // metres
    double flash_seconds = 0.0, flash_size = 0.0;
    double smoke_seconds = 0.0, smoke_size = 0.0;  // of weapons without smoke of their own
    double dust = 1.0;       // where it lands
    int sparks = 0;
    double diameter = 0.0;   // of what is drawn as a ball
};
constexpr ShapeLook LOOKS[W::SHAPES] = {
    /* arrow   */ {.trail = 0.55, .dust = 0.6},
    /* stone   */ {.trail = 0.55, .dust = 1.1},
    /* javelin */ {.trail = 1.1, .dust = 0.8},
    /* ball    */ {.trail = 0.3, .flash_seconds = 0.09, .flash_size = 0.8, .smoke_seconds = 0.4, .smoke_size = 0.45, .dust = 0.6, .sparks = 3, .diameter = 0.12},
    /* shell   */ {.trail = 0.45, .flash_seconds = 0.16, .flash_size = 1.7, .smoke_seconds = 0.7, .smoke_size = 0.85, .dust = 1.6, .diameter = 0.26},
    /* tracer  */ {.trail = 1.4, .flash_seconds = 0.06, .flash_size = 0.7, .dust = 0.7, .sparks = 3},
    /* grenade */ {.smoke_seconds = 0.4, .smoke_size = 0.35, .diameter = 0.1},
    /* bomb    */ {},
    /* torpedo */ {},
    /* charge  */ {.diameter = 0.32},
    /* rocket  */ {.flash_seconds = 0.18, .flash_size = 1.2, .smoke_seconds = 0.9, .smoke_size = 0.9},
    /* bolt    */ {.flash_seconds = 0.07, .flash_size = 0.6},
    /* pulse   */ {.flash_seconds = 0.07, .flash_size = 0.7},
    /* plasma  */ {.flash_seconds = 0.12, .flash_size = 1.1}};

bool is_energy(W::Shape shape) { return shape == W::BOLT || shape == W::PULSE || shape == W::PLASMA; }
Vec3 fallen(Vec3 speed, double age) { return speed * age - Vec3{0, 4.9 * age * age, 0}; }
}  // namespace

void BattleEffects::begin(const MapData &land, double seconds, Camera *camera) {
    map = &land;
    now = seconds;
    eye.reset();
    if (camera) eye = camera->world_position();
}

// ---------- pieces ----------
void BattleEffects::put(B::Id batch, Vec3 at, double size, Colour colour, double seed, double progress) {
    batches[batch].add({{size, 0, 0}, {0, size, 0}, {0, 0, size}, at}, colour, seed, progress);
}

void BattleEffects::lay(Vec3 at, double size, Colour colour, double seed, double progress) {
    batches[B::SCORCH].add({{size, 0, 0}, {0, 1, 0}, {0, 0, size}, at}, colour, seed, progress);
}

void BattleEffects::splinter(Vec3 at, double turn, double age, double size, double about_x, double about_z) {
    Transform where = Transform::turned_y(turn) * Transform::turned_x(about_x * age) * Transform::turned_z(about_z * age) * Transform::scaled({size, size, size});
    where.origin = at;
    batches[B::SPLINTER].add(where);
}

void BattleEffects::sparks(Vec3 at, double age, double life, int count, double speed, Colour tint, double seed, double up) {
    if (age < 0.0 || age >= life) return;
    const double fade = 1.0 - age / life;
    for (int k = 0; k < count; ++k) {
        const double turn = 6.28 * seed + 2.39996 * k, lift = 0.55 + 0.6 * frac(7.31 * seed + 0.377 * k);
        const Vec3 v = Vec3{std::sin(turn), up * lift, std::cos(turn)} * (speed * (0.7 + 0.5 * frac(3.7 * seed + 0.61 * k)));
        Transform where = B::toward(v - Vec3{0, 9.8 * age, 0}) * Transform::scaled({fade, fade, 0.35 + 0.65 * fade});
        where.origin = at + fallen(v, age);
        batches[B::SPARK].add(where, tint.with_alpha(1).mixed({0.9f, 0.3f, 0.1f, 1}, float(1.0 - fade)));
    }
}

void BattleEffects::clods(Vec3 at, double age, int count, double size, double seed) {
    if (age < 0.0 || age > 0.8) return;
    for (int k = 0; k < count; ++k) {
        const double turn = 6.28 * seed + k * 2 * std::numbers::pi / count;
        const Vec3 way = fallen(Vec3{2.2 * std::sin(turn), 2.6 + 0.6 * (k % 3), 2.2 * std::cos(turn)} * size, age);
        if (way.y >= -0.3) splinter(at + way, turn, age, 2.6 * size, 8, 6);
    }
}

// Smoke of a muzzle grows and rises.
void BattleEffects::puff(Vec3 at, double age, double life, double size, Colour colour) {
    const double u = std::clamp(age / std::max(life, 0.001), 0.0, 1.0);
    put(B::SMOKE, at + Vec3{0, 0.5 * u, 0}, size * (0.6 + 0.8 * u), colour);
}

// ---------- shots ----------
void BattleEffects::show(const Timeline::Shot &shot) {
    const double age = age_of(shot.birth), since = age - shot.duration();
    if (age < 0.0) return;
    const double start_y = Height::height_at(*map, shot.from) + shot.source_height;
    if (since <= 0.0) fly(shot, age, start_y, Height::height_at(*map, shot.to) + shot.target_height);
    else if (since < DUST_SECONDS) land(shot, since);
    muzzle(shot, age, start_y);
    if (shot.weapon->shape == W::GRENADE && since >= 0.0 && since < 0.4)
        puff(Height::on_ground(*map, shot.to) + Vec3{0, 0.1, 0}, since, 0.4, 0.35, SMOKE.with_alpha(float(0.7 * (1 - since / 0.4))));
}

void BattleEffects::fly(const Timeline::Shot &shot, double age, double start_y, double end_y) {
    const W::Shape shape = shot.weapon->shape;
    const auto place = [&](double seconds) { return Timeline::arc(shot, seconds, start_y, end_y); };
    const Vec3 at = place(now);
    const auto placed = [&](Transform way, Vec3 where) { return way.origin = where, way; };
    const Transform way = B::toward(place(now + 0.01) - at);
    const bool is_read = shape == W::ARROW || shape == W::JAVELIN || shape == W::STONE;
    switch (shape) {
        case W::ARROW: batches[B::ARROW].add(placed(B::read_missile(way), at)); break;
        case W::JAVELIN: batches[B::JAVELIN].add(placed(B::read_missile(way), at)); break;
        case W::STONE: put(B::STONE, at, 3); break;
        case W::TRACER: batches[B::TRACER].add(placed(way, at), {1.0f, 0.84f, 0.42f}); break;
        case W::BOLT: batches[B::BOLT].add(placed(way, at), energy_colour(shot.weapon)); break;
        case W::PULSE:
            for (int k = 0; k < 3 && age >= 0.07 * k; ++k)
                batches[B::BOLT].add(placed(way * Transform::scaled({0.7, 0.7, 0.7}), place(now - 0.07 * k)), energy_colour(shot.weapon));
            break;
        case W::PLASMA: put(B::PLASMA, at, 1, PLASMA); break;
        case W::ROCKET:
            batches[B::ROCKET].add(placed(way, at));
            for (int k = 0; k < 5 && age >= 0.06 * (k + 1); ++k)
                put(B::SMOKE, place(now - 0.06 * (k + 1)), 0.55 + 0.2 * k, SMOKE.with_alpha(float(0.9 * (1 - k / 5.0))));
            break;
        case W::BOMB: batches[B::BOMB].add(placed(way, at)); break;
        case W::TORPEDO:
            batches[B::TORPEDO].add(placed(way, {at.x, Height::surface_at(*map, at.ground()) - 0.05, at.z}));
            for (int k = 0; k < 3 && age >= 0.1 * (k + 1); ++k) {
                const Vec2 wake = place(now - 0.1 * (k + 1)).ground();
                put(B::BLAST, on_ground(wake, Height::surface_at(*map, wake) + 0.15), 0.5 + 0.15 * k, FOAM.with_alpha(float(0.7 - 0.2 * k)), 0.37 * k, 0.5);
            }
            break;
        default: put(B::BALL, at, LOOKS[shape].diameter); break;
    }
    if (const double length = LOOKS[shape].trail; length > 0.0) {
        const double fresh = std::clamp(1 - age / std::max(shot.duration(), 0.1), is_read ? 0.6 : 0.2, 1.0);
        batches[B::TRAIL].add(placed(B::read_trail(way, length, is_read), at), Colour{1, 1, 1, float(fresh)});
    }
}

void BattleEffects::land(const Timeline::Shot &shot, double since) {
    const W::Shape shape = shot.weapon->shape;
    if (shape == W::TORPEDO || shape == W::CHARGE || is_energy(shape) || shot.target_height >= 8.0) return;
    const ShapeLook &look = LOOKS[shape];
    const Vec3 ground = Height::on_ground(*map, shot.to) + Vec3{0, 0.1, 0};
    // It is gone before the dust has settled, so it thins in time.
    const double left = std::clamp((double(Timeline::SHOT_KEEP_STEPS) * DT - since) / 0.15, 0.0, 1.0);
    batches[B::DUST].add(Transform::at(ground) * Transform::scaled(Vec3{1, 1, 1} * ((0.45 + 1.15 * since / DUST_SECONDS) * look.dust)), Colour{1, 1, 1, float(left)}, since,
                         double(shot.birth) * 0.017, 0, 1);
    const double seed = frac(0.173 * shot.to.x + 0.291 * shot.to.z + 0.057 * double(shot.birth));
    sparks(ground + Vec3{0, 0.25, 0}, since, 0.224, look.sparks, 3.2, SPARK, seed, 0.8);
    if (shot.target_height < 4.0) clods(ground, since, shot.weapon->clods, shape == W::SHELL ? 1.0 : 1.2, seed);
}

void BattleEffects::muzzle(const Timeline::Shot &shot, double age, double start_y) {
    const W &weapon = *shot.weapon;
    const ShapeLook &look = LOOKS[weapon.shape];
    const Vec3 origin = on_ground(shot.launch, start_y);
    if (age < look.flash_seconds && !shot.from_building) {
        const double size = look.flash_size * weapon.flash * (1 - 0.35 * age / look.flash_seconds);
        const Vec2 way = shot.to - shot.launch;
        const Vec3 at = way.length_squared() > 0.01f ? origin + on_ground(way.normalised()) * (0.3 * size) : origin;
        put(B::FLASH, at, size, is_energy(weapon.shape) ? energy_colour(&weapon) : FLASH);
        put(B::FLASH, at, 0.45 * size, FLASH_CORE);
    }
    // The record ends soon after the shot has landed. Its smoke hurries, so that it has thinned by then.
    const double kept = shot.duration() + double(Timeline::SHOT_KEEP_STEPS) * DT;
    if (const W::Smoke &smoke = weapon.smoke; smoke.puffs > 0) {
        const double life = std::min(smoke.life, kept);
        for (int k = 0; k < smoke.puffs && age < life; ++k) {
            const double own = age - 0.08 * k, u = own / life, turn = 0.7 * double(shot.birth) + 2.1 * k;
            if (own < 0.0) break;
            const Vec3 beside = k ? Vec3{std::cos(turn), 0, std::sin(turn)} * (0.25 * smoke.size) : Vec3{};
            const double left = std::min(1.0, (life - age) / 0.1);  // later puffs, too, are gone in time
            puff(origin + beside + SMOKE_DRIFT * own, own, life, smoke.size * (1 - 0.15 * k),
                 (smoke.is_powder ? POWDER : SMOKE).with_alpha(float(smoke.opacity * (1 - u) * (1 - 0.3 * u) * left)));
        }
    } else if (const double life = std::min(look.smoke_seconds, kept); age < life)
        puff(origin, age, life, look.smoke_size, SMOKE.with_alpha(float(0.7 * (1 - age / life))));
}

// ---------- hits and blows ----------
void BattleEffects::show(const Timeline::Hit &hit) {
    const double age = age_of(hit.step);
    if (age < 0.0 || age > DUST_SECONDS) return;
    const Vec3 at = Height::on_ground(*map, hit.position) + Vec3{0, 1.25, 0};
    batches[B::DUST].add(Transform::at(at) * Transform::scaled(Vec3{1, 1, 1} * ((0.45 + 1.7 * age) * 1.3)), {}, age, double(hit.step) * 0.031, 0, 1);
    const double seed = 0.618 * double(hit.step) + 0.017 * hit.position.x + 0.031 * hit.position.z;
    for (int k = 0; k < 3; ++k) {
        const double turn = seed + 2.39 * k;
        splinter(at + fallen({1.8 * std::sin(turn), 1.4 + 0.4 * k, 1.8 * std::cos(turn)}, age), turn, age, std::max(0.05, 1 - age / DUST_SECONDS));
    }
}

void BattleEffects::show(const Timeline::Blow &blow) {
    constexpr double SECONDS = 0.4, GLINT_SECONDS = 0.08;
    const double age = age_of(blow.step);
    if (age < 0.0 || age > SECONDS) return;
    const Vec3 at = Height::on_ground(*map, blow.at) + Vec3{0, blow.height, 0};
    const Vec3 near = eye && at.distance_to(*eye) > 1.2 ? at + (*eye - at).normalised() * 0.6 : at;  // before the bodies
    const double seed = frac(0.618 * double(blow.step) + 0.017 * blow.at.x + 0.031 * blow.at.z);
    if (age < GLINT_SECONDS) put(B::FLASH, near, (blow.is_spark ? 0.6 : 0.5) * (1 - 0.4 * age / GLINT_SECONDS), blow.is_spark ? FLASH_CORE : CLOTH_FLASH);
    if (blow.is_spark) return sparks(near, age, 0.32, 9, 3.0, SPARK, seed, 0.6);
    batches[B::DUST].add(Transform::at(at) * Transform::scaled(Vec3{1, 1, 1} * ((0.45 + 1.8 * age) * 1.3)), {}, age, seed, 0, 1);
    for (int k = 0; k < 3; ++k) {
        const double turn = 6.28 * seed + 2.39 * k;
        splinter(at + fallen({1.5 * std::sin(turn), 1.2 + 0.35 * k, 1.5 * std::cos(turn)}, age), turn, age, std::max(0.05, 1 - age / SECONDS));
    }
}

Value::Dict BattleEffects::tables() {
    Value::Dict trails, balls, flashes, smokes, words;
    for (int shape = 0; shape < W::SHAPES; ++shape) {
        const ShapeLook &look = LOOKS[shape];
        const std::string name(W::SHAPE_NAMES[shape]);
        if (look.trail > 0.0 && shape != W::STONE) trails[name] = look.trail;
        if (look.flash_seconds > 0.0) flashes[name] = look.flash_seconds;
        if (look.smoke_seconds > 0.0) smokes[name] = look.smoke_seconds;
        if (shape != W::BALL && shape != W::SHELL && shape != W::GRENADE) continue;
        balls[name] = look.diameter;
        words[name] = Value::Dict{{"batch", "ball"}, {"diameter", look.diameter}, {"flash_seconds", look.flash_seconds}, {"smoke_seconds", look.smoke_seconds}, {"trail", look.trail}};
    }
    return {{"trail_lengths", trails}, {"shot_vocabulary", words}, {"ball_diameters", balls}, {"flash_seconds", flashes}, {"smoke_seconds", smokes}};
}
