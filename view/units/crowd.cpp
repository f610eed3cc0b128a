#include "view/units/crowd.h"

#include <algorithm>
#include <cmath>

#include "engine/core/row_of.h"

namespace {
struct Reach {
    std::string_view id;
    float metres;
};
constexpr Reach REACHES[] = {{"tool", 1.3f}, {"knife", 1.3f}, {"club", 1.5f}, {"axe", 1.5f}, {"blade", 1.6f}, {"spear", 2.15f},
                             {"halberd", 2.3f}, {"pike", 3.0f}, {"light_charge", 1.9f}, {"charge", 2.1f}, {"bite", 1.45f}};
constexpr float SLANT = 0.7f;  // how deep a metre behind a horse looks beside one across
bool horse_and_man(const Crowd::Body &a, const Crowd::Body &b) { return (a.length == 0.0f) != (b.length == 0.0f); }
}  // namespace

float Crowd::reach_of(std::string_view weapon) {
    const Reach *row = row_of(REACHES, weapon);
    return row ? row->metres : 0.0f;
}

int32_t Crowd::tile(float metres) const { return int32_t(std::floor(metres / tile_size)) & (TILES - 1); }

void Crowd::begin(int32_t slots) {
    bodies.clear();
    body_of.assign(size_t(slots), -1);
}

void Crowd::add(const Body &body) {
    body_of[size_t(body.slot)] = int32_t(bodies.size());
    bodies.push_back(body);
}

void Crowd::come_apart() {
    constexpr int ROUNDS = 4, ON_FOOT = 2;  // a horse that makes room touches more neighbours than a man
    sort_by_tile();
    find_neighbours();
    for (int round = 0; round < ROUNDS; ++round) {
        for (Body &body : bodies)
            if (body.foe >= 0 && body.reach > 0.0f) face_foe(body);
        if (round == ON_FOOT)
            std::erase_if(neighbours, [&](const Pair &pair) { return bodies[size_t(pair.a)].length + bodies[size_t(pair.b)].length == 0.0f; });
        for (const Pair &pair : neighbours) {
            Body &a = bodies[size_t(pair.a)], &b = bodies[size_t(pair.b)];
            part(a, b, a.radius + b.radius);
        }
    }
}

void Crowd::sort_by_tile() {
    first.assign(size_t(TILES) * TILES, -1);
    next.resize(bodies.size());
    for (size_t i = 0; i < bodies.size(); ++i) {
        int32_t &head = first[size_t(tile(bodies[i].at.z) * TILES + tile(bodies[i].at.x))];
        next[i] = head, head = int32_t(i);
    }
}

// Two that strike each other meet between what their weapons would like, nearer to the longer one: a pike shows behind a horse.
void Crowd::face_foe(Body &body) {
    constexpr float CLOSE_M = 3.5f;
    const int32_t found = body_of[size_t(body.foe)];
    if (found < 0) return;
    Body &foe = bodies[size_t(found)];
    if (body.at.distance_squared_to(foe.at) > CLOSE_M * CLOSE_M) return;
    const bool both = foe.foe == body.slot && foe.reach > 0.0f;
    part(body, foe, both ? 0.65f * std::max(body.reach, foe.reach) + 0.35f * std::min(body.reach, foe.reach) : body.reach);
}

void Crowd::find_neighbours() {
    constexpr float SOON_M = 0.3f;
    neighbours.clear();
    for (int32_t i = 0; i < int32_t(bodies.size()); ++i) {
        const Body &body = bodies[size_t(i)];
        const int32_t x = tile(body.at.x), z = tile(body.at.z);
        for (int32_t dz = -1; dz <= 1; ++dz)
            for (int32_t dx = -1; dx <= 1; ++dx)
                for (int32_t k = first[size_t(((z + dz) & (TILES - 1)) * TILES + ((x + dx) & (TILES - 1)))]; k > i; k = next[size_t(k)]) {
                    const Body &other = bodies[size_t(k)];
                    const float depth = horse_and_man(body, other) ? SLANT : 1.0f;
                    const float near = (body.radius + body.length + other.radius + other.length) / depth + SOON_M;
                    if (body.at.distance_squared_to(other.at) < near * near && body.foe != other.slot && other.foe != body.slot)
                        neighbours.push_back({i, k});
                }
    }
}

// From the nearest place of one to that of the other: a horse has its head, its middle and its croup. We look at a slant, so
// that a horse hides a man close behind it: there they keep further apart.
void Crowd::part(Body &a, Body &b, float wanted) {
    const float depth = horse_and_man(a, b) ? SLANT : 1.0f;
    const auto looked_at = [&](Vec2 way) { return Vec2{way.x, way.z * depth}; };
    const Vec2 between = looked_at(b.at - a.at);
    const float most = wanted + a.length + b.length;
    if (between.length_squared() >= most * most) return;
    Vec2 way = between;
    if (a.length + b.length > 0.0f)
        for (const float of_a : {-1.0f, 0.0f, 1.0f})
            for (const float of_b : {-1.0f, 0.0f, 1.0f}) {
                const Vec2 other = between + looked_at(b.along * of_b - a.along * of_a);
                if (other.length_squared() < way.length_squared()) way = other;
            }
    const float far = way.length();
    if (far >= wanted) return;
    if (far < 0.05f) {  // on one spot: each pair in a direction of its own
        const double turn = 2.39996 * (a.slot + b.slot);
        way = {float(std::sin(turn)), float(std::cos(turn))};
    } else way = way / far;
    Vec2 push = way * ((wanted - far) / (a.yields + b.yields));
    push.z /= depth;
    a.at -= push * a.yields, b.at += push * b.yields;
}
