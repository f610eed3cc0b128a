#include "view/units/facing_ease.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// Whom a fighter looks at: whom his blow is about to hit, the one he hit last, or whom he is told to fight.
static std::optional<Vec2> fought(const UnitsScene &scene, int32_t slot, int32_t generation) {
    const Snapshot &s = *scene.current;
    if (const auto next = scene.blows.landing(slot, generation, s.step); next.step >= 0)
        if (const auto at = next.foe.position(s)) return at;
    if (const auto at = scene.blows.aim(s, slot, generation)) return at;
    const UnitOrder order = s.unit_order[size_t(slot)];
    return is_fight(order) ? target_position(s, s.target[size_t(slot)]) : std::nullopt;
}

FacingEase::Record &FacingEase::record_of(const UnitsScene &scene, const DrawnUnit &unit) {
    const size_t slots = size_t(scene.current->unit_count());
    if (records.size() < slots) records.resize(slots);
    Record &record = records[size_t(unit.slot)];
    if (record.generation != unit.generation) record = {unit.generation, scene.current->step - 1, {unit.facing_before, unit.facing_before}};
    return record;
}

FacingEase::Facing FacingEase::follow(const UnitsScene &scene, const DrawnUnit &unit) {
    Record &record = record_of(scene, unit);
    const int64_t step = scene.current->step;
    if (record.step == step) return record.facing;
    const double before = record.step == step - 1 ? record.facing.now : unit.facing_before;  // who was out of sight has no way to go on
    record = {unit.generation, step, {bent(before, unit.facing), before}};
    return record.facing;
}

FacingEase::Facing FacingEase::fly(const UnitsScene &scene, const DrawnUnit &unit, double rate) {
    Record &record = record_of(scene, unit);
    const int64_t step = scene.current->step;
    if (record.step == step) return record.facing;
    const Vec2 way = unit.at - unit.before;
    const double old = record.facing.now, want = way.length_squared() > 0.01f ? std::atan2(double(way.x), double(way.z)) : old;
    const double turn = std::clamp(wrapped(want - old), -rate, rate);
    record.facing = {wrapped(old + turn), old}, record.step = step;
    return record.facing;
}

FacingEase::Facing FacingEase::ease(const UnitsScene &scene, const DrawnUnit &unit, double rate, Manner manner) {
    const Snapshot &s = *scene.current;
    const size_t i = size_t(unit.slot);
    Record &record = record_of(scene, unit);
    if (record.step == s.step) return record.facing;

    const bool moved = unit.at.distance_squared_to(unit.before) > 0.0001f;
    const double old = record.facing.now;
    double want = unit.facing;
    if (s.animation[i] == Anim::ATTACK) {
        const std::optional<Vec2> target = fought(scene, unit.slot, unit.generation);
        const Vec2 way = target ? *target - s.position(unit.slot) : Vec2();
        if (way.length_squared() > 0.04f) {
            want = std::atan2(double(way.x), double(way.z));
            if (manner == BROADSIDE && s.motion_speed[i] != 0.0f) want = unit.facing;
            else if (manner == BROADSIDE) want += std::copysign(std::numbers::pi / 2, wrapped(old - want));
            if (manner == STANCE && (way.length() < STANCE_REACH_M || !moved)) want += STANCE_RAD;  // the middle of a house is farther away
        } else if (!moved) want = old;
    } else if (moved) want = bent(old, want);
    else if (std::abs(wrapped(unit.facing - unit.facing_before)) < 0.001) want = old;

    const int64_t steps = std::clamp<int64_t>(s.step - record.step, 1, 20);
    double limit = rate * double(steps);
    // On its way it keeps up with the match, else it would drive sideways.
    const bool keeps_up = manner == AIMS || manner == BROADSIDE;
    if (keeps_up && moved && s.animation[i] != Anim::ATTACK) limit += std::abs(wrapped(unit.facing - unit.facing_before));
    const bool shoots_soon = manner == AIMS && s.animation[i] == Anim::ATTACK;  // a shot that was called off hurries nobody
    if (const int64_t shoots = shoots_soon ? scene.blows.landing(unit.slot, unit.generation, s.step).step : -1; shoots >= s.step)
        limit = std::max(limit, std::abs(wrapped(want - old)) / double(shoots - s.step + 1));
    const double now = wrapped(old + std::clamp(wrapped(want - old), -limit, limit));
    record.facing = {now, steps == 1 ? old : wrapped(now - std::clamp(wrapped(now - old), -rate, rate))};
    record.step = s.step;
    return record.facing;
}
