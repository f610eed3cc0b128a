#include "sim/combat/combat_blows.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/det_math.h"
#include "sim/world.h"

namespace Blows {

Vec2 velocity(const World &w, int32_t unit) {
    const MovementState &motion = w.movement.motion;
    if (unit < 0 || unit >= int32_t(motion.motion_step.size()) || motion.motion_step[unit] < w.step_index - 1)
        return {};
    const float speed = motion.speed_now[unit];
    return speed > 0.0f ? DetMath::sin_cos(w.facing[unit]) * speed : Vec2{};
}

Vec2 aim(const World &w, int32_t shooter, TargetCode target, Vec2 at) {
    const double lead = w.combat_tables.blow_lead;
    if (target < 0 || !(lead > 0.0)) return at;
    return at + velocity(w, target) * (flight_steps(w, shooter, at) * DT) * lead;
}

int32_t flight_steps(const World &w, int32_t shooter, Vec2 to) {
    const double distance = w.position(shooter).distance_to(to);
    return std::max(1, int32_t(std::ceil(distance / w.combat_tables.shot_speed[w.type[shooter]] / DT)));
}

int32_t landing_victim(const World &w, Vec2 spot, int32_t target, int32_t generation, int32_t owner, int32_t kind) {
    const CombatTables &tables = w.combat_tables;
    const auto covers = [&](int32_t unit) {
        const double body = double(tables.body[w.type[unit]]) + tables.hit_slack;
        return double(w.position(unit).distance_squared_to(spot)) <= body * body;
    };
    if (MatchApi::valid_ref(w, {target, generation}) && w.owner[target] != owner && covers(target)) return target;

    static thread_local std::vector<int32_t> near;
    w.grid.query(spot.x, spot.z, std::max(1.0, *w.movement.body_max_land) + tables.hit_slack, near);
    int32_t victim = -1;
    float best = std::numeric_limits<float>::infinity();
    for (const int32_t unit : near) {
        if (unit == target || !w.alive[unit] || !w.hostile(owner, w.owner[unit])) continue;
        if (w.structures.tasks.sheltered(w, unit)) continue;  // nor does he shield those outside
        if (!(tables.body[w.type[unit]] > 0.0f) || !(tables.amount(kind, w.type[unit]) > 0.0) || !covers(unit))
            continue;
        const float distance = w.position(unit).distance_squared_to(spot);
        if (distance < best) victim = unit, best = distance;
    }
    return victim;
}

int32_t draw(const World &w, int32_t attacker, TargetCode target) {
    // Products wrap, shifts keep the sign.
    const auto product = [](int64_t a, int64_t b) { return int64_t(uint64_t(a) * uint64_t(b)); };
    int64_t h = product(attacker, 73856093) ^ product(w.generation[attacker], 19349663) ^ product(target, 83492791) ^
                product(w.step_index, 2654435761);
    h = product(h ^ h >> 13, 1274126177);
    h ^= h >> 16;
    return int32_t((h < 0 ? 0 - uint64_t(h) : uint64_t(h)) & 65535);
}

bool gun_misses(const World &w, TargetCode target, int32_t roll) {
    const double share = w.combat_tables.gun_miss;
    if (target < 0 || !(share > 0.0)) return false;
    const double speed = velocity(w, target).length();
    if (!(speed > 0.0)) return false;
    const double top = std::max(0.1, double(w.combat_tables.speed[w.type[target]]));
    return roll < 65536.0 * share * std::min(1.0, speed / top);
}

Vec2 beside(const World &w, int32_t shooter, int32_t target, int32_t roll) {
    const Vec2 at = w.position(target);
    const Vec2 line = (at - w.position(shooter)).normalised();
    const Vec2 across = (roll & 1) == 0 ? Vec2{-line.z, line.x} : Vec2{line.z, -line.x};
    const double off =
        double(w.combat_tables.body[w.type[target]]) + w.combat_tables.hit_slack + 0.1 + ((roll >> 1) & 7) * 0.12;
    const double along = ((roll >> 4) % 10) * 0.15;
    return at + across * off + line * along;
}

double falloff(const World &w, double distance, double radius) {
    const double inner = radius * w.combat_tables.splash_full, edge = w.combat_tables.splash_edge;
    if (distance <= inner) return 1.0;
    if (distance >= radius) return edge;
    return 1.0 + (edge - 1.0) * ((distance - inner) / std::max(0.001, radius - inner));
}

static const char *ground_of(const World &w, Vec2 spot) {
    return w.on_map(spot) && w.topology.sails(w, w.cell_at(spot)) ? "water" : "ground";
}

void missed(World &w, int32_t slot, TargetCode target, Vec2 spot, int32_t kind) {
    w.emit({.kind = EventKind::MISS, .slot = slot, .target = target, .position = spot,
            .id = w.combat_tables.weapon_id[kind], .reason = ground_of(w, spot)});
}

void splashed(World &w, int32_t slot, Vec2 spot, double radius, int32_t kind, int32_t victims, int32_t kills) {
    w.emit({.kind = EventKind::SPLASH, .slot = slot, .position = spot, .id = w.combat_tables.weapon_id[kind],
            .reason = ground_of(w, spot), .amount = radius, .victims = victims, .kills = kills});
}

}  // namespace Blows
