#include "view/battle/battle_effects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/numbers.h"
#include "mapgen/geometry.h"
#include "view/battle/effect_colours.h"
#include "view/height_field.h"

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
    /* ball    */ {.trail = 0.3, .flash_seconds = 0.09, .flash_size = 0.8, .smoke_seconds = 0.4, .smoke_size = 0.45, .dust = 0.6,
                    .sparks = 3, .diameter = 0.12},
    /* shell   */ {.trail = 0.45, .flash_seconds = 0.16, .flash_size = 1.7, .smoke_seconds = 0.7, .smoke_size = 0.85, .dust = 1.6,
                    .diameter = 0.26},
    /* tracer  */ {.trail = 1.4, .flash_seconds = 0.06, .flash_size = 0.7, .dust = 0.7, .sparks = 3},
    /* grenade */ {.smoke_seconds = 0.4, .smoke_size = 0.35, .diameter = 0.1},
    /* bomb    */ {},
    /* torpedo */ {},
    /* charge  */ {.diameter = 0.32},
    /* rocket  */ {.flash_seconds = 0.18, .flash_size = 1.2, .smoke_seconds = 0.9, .smoke_size = 0.9},
    /* bolt    */ {.flash_seconds = 0.07, .flash_size = 0.6},
    /* pulse   */ {.flash_seconds = 0.07, .flash_size = 0.7},
    /* plasma  */ {.flash_seconds = 0.12, .flash_size = 1.1},
    /* rail    */ {.flash_seconds = 0.1, .flash_size = 1.2}};

bool is_energy(W::Shape shape) { return shape == W::BOLT || shape == W::PULSE || shape == W::PLASMA || shape == W::RAIL; }
// A ship's guns don't go off at once.
constexpr double GUNS_APART_S = 0.07;
Vec3 gun_beside(const Timeline::Shot &shot, int gun) { return on_ground(shot.next_gun * (gun - (shot.guns() - 1) / 2.0)); }
Vec3 fallen(Vec3 speed, double age) { return speed * age - Vec3{0, 4.9 * age * age, 0}; }
}  // namespace

void BattleEffects::begin(const MapData &land, double seconds, Camera *camera) {
    map = &land;
    now = seconds;
    eye.reset();
    planes.clear();
    if (!camera) return;
    eye = camera->world_position();
    const std::array<Plane, 6> sides = camera->planes();
    planes.assign(sides.begin(), sides.end());
}

bool BattleEffects::is_seen(Vec2 at, double reach) const {
    const Vec3 middle = on_ground(at, map->height[size_t(map->cell_at(at))]);
    return std::none_of(planes.begin(), planes.end(), [&](const Plane &plane) { return plane.above(middle) > reach; });
}

bool BattleEffects::is_wet(Vec2 at) const { return is_water(*map, map->cell_at(at)); }

// ---------- pieces ----------
void BattleEffects::put(B::Id batch, Vec3 at, double size, Colour colour, double custom_x, double custom_y) {
    batches[batch].add({{size, 0, 0}, {0, size, 0}, {0, 0, size}, at}, colour, custom_x, custom_y);
}

// Sudden, but it doesn't go out like a lamp.
void BattleEffects::flash(Vec3 at, double size, Colour colour, double age, double life) {
    const double u = age / life;
    if (u < 1.0) put(B::FLASH, at, size, colour.with_alpha(float(colour.a * (1 - u * u))));
}

void BattleEffects::lay(Vec3 at, double size, Colour colour, double seed, double progress) {
    batches[B::SCORCH].add({{size, 0, 0}, {0, 1, 0}, {0, 0, size}, at}, colour, seed, progress);
}

void BattleEffects::scatter(Vec3 at, int count, double first_turn, double next_turn, const Throw &how, int rounds) {
    const double age = how.age;
    const Transform turned_over = Transform::turned_x(how.about_x * age) * Transform::turned_z(how.about_z * age);
    const Transform tumble = B::stretched(turned_over, {how.size, how.size, how.size});
    for (int k = 0; k < count; ++k) {
        const double turn = first_turn + next_turn * k, s = std::sin(turn), c = std::cos(turn);
        const Vec3 way = fallen({how.speed * s, how.up + how.up_more * (k % rounds), how.speed * c}, age);
        if (way.y < how.floor) continue;
        const auto turned = [&](Vec3 v) { return Vec3{c * v.x + s * v.z, v.y, c * v.z - s * v.x}; };
        batches[B::SPLINTER].add({turned(tumble.x), turned(tumble.y), turned(tumble.z), at + way});
    }
}

void BattleEffects::sparks(Vec3 at, double age, double life, int count, double speed, Colour tint, double seed, double up, double length) {
    if (age < 0.0 || age >= life) return;
    const double fade = 1.0 - age / life;
    for (int k = 0; k < count; ++k) {
        const double turn = 6.28 * seed + 2.39996 * k, lift = 0.55 + 0.6 * frac(7.31 * seed + 0.377 * k);
        const Vec3 v = Vec3{std::sin(turn), up * lift, std::cos(turn)} * (speed * (0.7 + 0.5 * frac(3.7 * seed + 0.61 * k)));
        Transform where = B::stretched(B::toward(v - Vec3{0, 9.8 * age, 0}), Vec3{fade, fade, 0.35 + 0.65 * fade} * length);
        where.origin = at + fallen(v, age);
        batches[B::SPARK].add(where, tint.with_alpha(1).mixed({0.9f, 0.3f, 0.1f, 1}, float(1.0 - fade)));
    }
}

void BattleEffects::clods(Vec3 at, double age, int count, double size, double seed) {
    if (age < 0.0 || age > 0.8 || count == 0) return;
    scatter(at, count, 6.28 * seed, 2 * std::numbers::pi / count, {age, 2.6 * size, 2.2 * size, 2.6 * size, 0.6 * size, -0.3, 8, 6}, 3);
}

// Smoke of a muzzle grows and rises.
void BattleEffects::puff(Vec3 at, double age, double life, double size, Colour colour) {
    const double u = std::clamp(age / std::max(life, 0.001), 0.0, 1.0);
    put(B::SMOKE, at + Vec3{0, 0.5 * u, 0}, size * (0.6 + 0.8 * u), colour);
}

// ---------- shots ----------
void BattleEffects::show(const Timeline::Shot &shot) {
    const double age = age_of(shot.birth), since = age_of(shot.due);
    if (age < 0.0 || !is_seen((shot.from + shot.to) * 0.5, shot.from.distance_to(shot.to) * 0.5 + TALLEST)) return;
    const double start_y = Height::surface_at(*map, shot.from) + shot.source_height;
    const double end_y = Height::surface_at(*map, shot.to) + shot.target_height;
    if (since <= 0.0) fly(shot, age, start_y, end_y);
    else if (since < DUST_SECONDS) land(shot, since);
    if (shot.weapon->shape == W::ROCKET || shot.weapon->shape == W::TORPEDO) leave_wake(shot, age, start_y, end_y);
    muzzle(shot, age, start_y);
    if (shot.weapon->shape == W::GRENADE && since >= 0.0 && since < 0.4)
        puff(on_ground(shot.to, Height::surface_at(*map, shot.to) + 0.1), since, 0.4, 0.35,
            SMOKE.with_alpha(float(0.7 * (1 - since / 0.4))));
}

void BattleEffects::fly(const Timeline::Shot &shot, double age, double start_y, double end_y) {
    const W::Shape shape = shot.weapon->shape;
    const auto place = [&](double seconds) { return Timeline::arc(shot, seconds, start_y, end_y); };
    const Vec3 at = place(now);
    const auto placed = [&](Transform way, Vec3 where) { return way.origin = where, way; };
    const double soon = std::min(now, double(shot.due) * DT - 0.01);  // where it lands it still points ahead
    const Transform way = B::toward(place(soon + 0.01) - place(soon));
    const bool is_read = shape == W::ARROW || shape == W::JAVELIN || shape == W::STONE;
    switch (shape) {
        case W::ARROW: batches[B::ARROW].add(placed(B::read_missile(way), at)); break;
        case W::JAVELIN: batches[B::JAVELIN].add(placed(B::read_missile(way), at)); break;
        case W::STONE: put(B::STONE, at, 3); break;
        case W::TRACER: batches[B::TRACER].add(placed(way, at), {1.0f, 0.84f, 0.42f}); break;
        case W::BOLT: batches[B::BOLT].add(placed(way, at), energy_colour(shot.weapon)); break;
        case W::PULSE:
            for (int k = 0; k < 3 && age >= 0.07 * k; ++k)
                batches[B::BOLT].add(placed(B::stretched(way, {0.7, 0.7, 0.7}), place(now - 0.07 * k)), energy_colour(shot.weapon));
            break;
        case W::PLASMA: put(B::PLASMA, at, 1, PLASMA); break;
        case W::ROCKET: batches[B::ROCKET].add(placed(way, at)); break;
        case W::BOMB: batches[B::BOMB].add(placed(way, at)); break;
        case W::TORPEDO:
            if (is_wet(at.ground())) batches[B::TORPEDO].add(placed(way, {at.x, Height::surface_at(*map, at.ground()) - 0.05, at.z}));
            break;
        case W::RAIL: batches[B::BOLT].add(placed(B::stretched(way, {0.7, 0.7, 3.0}), at), energy_colour(shot.weapon)); break;
        case W::SHELL: fly_shells(shot, start_y, end_y); break;
        default: put(B::BALL, at, LOOKS[shape].diameter); break;
    }
    // Not longer than the way it has come: no archer is run through by his own arrow's trail.
    const double shown = is_read ? 6.5 : 2.6;  // metres that a trail of 1 is long in the end
    if (const double length = std::min(LOOKS[shape].trail, at.distance_to(place(0.0)) / shown); length > 0.01) {
        const double fresh = std::clamp(1 - age / std::max(shot.duration(), 0.1), is_read ? 0.6 : 0.2, 1.0);
        batches[B::TRAIL].add(placed(B::read_trail(way, length, is_read), at), Colour{1, 1, 1, float(fresh)});
    }
}

// Iron balls at first; shells that burst are too quick to be seen but for their glow.
void BattleEffects::fly_shells(const Timeline::Shot &shot, double start_y, double end_y) {
    const bool glows = shot.weapon->blast_size > 0.0;
    for (int gun = 0; gun < shot.guns(); ++gun) {
        const double seconds = now - GUNS_APART_S * gun;
        if (seconds < double(shot.birth) * DT) break;
        const Vec3 beside = gun_beside(shot, gun), at = Timeline::arc(shot, seconds, start_y, end_y);
        if (!glows) {
            put(B::BALL, at + beside, LOOKS[W::SHELL].diameter);
            continue;
        }
        Transform way = B::stretched(B::toward(at - Timeline::arc(shot, seconds - 0.02, start_y, end_y)), {1.2, 1.2, 0.7});
        way.origin = at + beside;
        batches[B::TRACER].add(way, SHELL);
    }
}

// Smoke and foam stay where they were left, and are seen a little longer than what left them.
void BattleEffects::leave_wake(const Timeline::Shot &shot, double age, double start_y, double end_y) {
    const bool is_rocket = shot.weapon->shape == W::ROCKET;
    const double apart = is_rocket ? 0.06 : 0.1, puffs = is_rocket ? 5.0 : 3.5, birth = double(shot.birth) * DT;
    for (int k = std::max(0, int(age / apart - puffs)); k * apart <= std::min(age - apart, shot.duration()); ++k) {
        const double left = age / apart - k - 1.0;  // 0 for a new one
        if (left >= puffs) continue;
        const Vec3 at = Timeline::arc(shot, birth + k * apart, start_y, end_y);
        if (is_rocket) {
            const double size = 0.55 + 0.2 * left;
            const Vec3 next = Timeline::arc(shot, birth + (k + 1) * apart, start_y, end_y);
            // The third axis of a card is free: along it the shader draws the puff out until it meets the next one.
            batches[B::SMOKE].add({{size, 0, 0}, {0, size, 0}, next - at, (at + next) * 0.5},
                SMOKE.with_alpha(float(0.9 * (1 - left / puffs))));
        } else if (is_wet(at.ground())) {
            const Vec3 foam = on_ground(at.ground(), Height::surface_at(*map, at.ground()) + 0.15);
            put(B::BLAST, foam, 0.5 + 0.15 * left, FOAM.with_alpha(float(0.7 - 0.2 * left)), frac(0.37 * k), 0.5);
        }
    }
}

void BattleEffects::land(const Timeline::Shot &shot, double since) {
    const W::Shape shape = shot.weapon->shape;
    if (shape == W::TORPEDO || shape == W::CHARGE || is_energy(shape) || shot.target_height >= 8.0) return;
    const ShapeLook &look = LOOKS[shape];
    const Vec3 ground = on_ground(shot.to, Height::surface_at(*map, shot.to) + 0.1);
    const bool is_dry = !is_wet(shot.to);
    // The shot's record is dropped before its dust would have settled: until then the dust fades.
    const double left = std::clamp((double(Timeline::SHOT_KEEP_STEPS) * DT - since) / 0.15, 0.0, 1.0);
    const double size = (0.45 + 1.15 * since / DUST_SECONDS) * look.dust;
    if (is_dry) put(B::DUST, ground, size, {1, 1, 1, float(left)}, since, double(shot.birth) * 0.017);
    const double seed = frac(0.173 * shot.to.x + 0.291 * shot.to.z + 0.057 * double(shot.birth));
    sparks(ground + Vec3{0, 0.25, 0}, since, 0.224, look.sparks, 3.2, SPARK, seed, 0.8);
    if (shot.target_height < 4.0 && is_dry) clods(ground, since, shot.weapon->clods, shape == W::SHELL ? 1.0 : 1.2, seed);
}

void BattleEffects::muzzle(const Timeline::Shot &shot, double age, double start_y) {
    const Vec2 way = shot.to - shot.launch;
    const Vec3 ahead = way.length_squared() > 0.01f ? on_ground(way.normalised()) : Vec3{};
    const Vec3 muzzle = on_ground(shot.launch, start_y) + ahead * shot.wall;
    for (int gun = 0; gun < shot.guns(); ++gun)
        if (const double own = age - GUNS_APART_S * gun; own >= 0.0) fire_gun(shot, own, muzzle + gun_beside(shot, gun), ahead);
}

void BattleEffects::fire_gun(const Timeline::Shot &shot, double age, Vec3 origin, Vec3 ahead) {
    const W &weapon = *shot.weapon;
    const ShapeLook &look = LOOKS[weapon.shape];
    if (age < look.flash_seconds && !shot.from_building) {
        const double size = look.flash_size * weapon.flash * (1 - 0.35 * age / look.flash_seconds);
        const Vec3 at = origin + ahead * (0.3 * size);
        flash(at, size, is_energy(weapon.shape) ? energy_colour(&weapon) : FLASH, age, look.flash_seconds);
        flash(at, 0.45 * size, FLASH_CORE, age, look.flash_seconds);
    }
    // Likewise the smoke: it lives no longer than the shot's record.
    const double kept = shot.kept() - GUNS_APART_S * (shot.guns() - 1);
    if (const W::Smoke &smoke = weapon.smoke; smoke.puffs > 0) {
        const double life = std::min(smoke.life, kept);
        for (int k = 0; k < smoke.puffs && age < life; ++k) {
            const double own = age - 0.08 * k, u = own / life, turn = 0.7 * double(shot.birth) + 2.1 * k;
            if (own < 0.0) break;
            const Vec3 beside = k ? Vec3{std::cos(turn), 0, std::sin(turn)} * (0.25 * smoke.size) : Vec3{};
            const double left = std::min(1.0, (life - age) / 0.1);  // later puffs, too, are gone in time
            puff(origin + beside + SMOKE_DRIFT * own + ahead * (0.5 * smoke.size * (1 - std::exp(-5 * own))), own, life, smoke.size * (1 - 0.15 * k),
                 (smoke.is_powder ? POWDER : SMOKE).with_alpha(float(smoke.opacity * (1 - u) * (1 - 0.3 * u) * left)));
        }
    } else if (const double life = std::min(look.smoke_seconds, kept); age < life)
        puff(origin, age, life, look.smoke_size, SMOKE.with_alpha(float(0.7 * (1 - age / life))));
}

// ---------- hits and blows ----------
void BattleEffects::show(const Timeline::Hit &hit) {
    const double age = age_of(hit.step);
    if (age < 0.0 || age > DUST_SECONDS || !is_seen(hit.position, TALLEST)) return;
    const Vec3 at = on_ground(hit.position, Height::surface_at(*map, hit.position) + hit.height);
    const double seed = 0.618 * double(hit.step) + 0.017 * hit.position.x + 0.031 * hit.position.z;
    if (hit.height >= Timeline::FLIGHT_HEIGHT) {  // there is no dust up there
        puff(at, age, DUST_SECONDS, 1.1, SMOKE.with_alpha(float(0.7 * (1 - age / DUST_SECONDS))));
        return sparks(at, age, 0.32, 6, 3.0, SPARK, frac(seed), 0.6);
    }
    put(B::DUST, at, 0.5 + 1.6 * age, {}, age, double(hit.step) * 0.031);
    scatter(at, 3, seed, 2.39, {age, std::max(0.05, 1 - age / DUST_SECONDS), 1.8, 1.4, 0.4});
}

void BattleEffects::show(const Timeline::Blow &blow) {
    constexpr double SECONDS = 0.4, GLINT_SECONDS = 0.08;
    const double age = age_of(blow.step);
    if (age < 0.0 || age > SECONDS || !is_seen(blow.at, TALLEST)) return;
    const Vec3 at = on_ground(blow.at, Height::surface_at(*map, blow.at) + blow.height);
    const Vec3 near = eye && at.distance_to(*eye) > 1.2 ? at + (*eye - at).normalised() * 0.6 : at;  // before the bodies
    const double seed = frac(0.618 * double(blow.step) + 0.017 * blow.at.x + 0.031 * blow.at.z);
    const double glint = (blow.is_spark ? 0.35 : 0.22) * (1 - 0.4 * age / GLINT_SECONDS);
    flash(near, glint, blow.is_spark ? FLASH_CORE : CLOTH_FLASH, age, GLINT_SECONDS);
    if (blow.is_spark) return sparks(near, age, 0.32, 7, 3.0, SPARK, seed, 0.6, 0.4);
    put(B::DUST, at, 0.4 + 1.2 * age, {}, age, seed);
    scatter(at, 3, 6.28 * seed, 2.39, {age, std::max(0.05, 1 - age / SECONDS), 1.5, 1.2, 0.35});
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
        words[name] = Value::Dict{{"batch", "ball"}, {"diameter", look.diameter}, {"flash_seconds", look.flash_seconds},
                                  {"smoke_seconds", look.smoke_seconds}, {"trail", look.trail}};
    }
    return {{"trail_lengths", trails}, {"shot_vocabulary", words}, {"ball_diameters", balls}, {"flash_seconds", flashes},
        {"smoke_seconds", smokes}};
}
