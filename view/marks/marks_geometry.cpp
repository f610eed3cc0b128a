#include "view/marks/marks_geometry.h"

#include <cmath>
#include <numbers>

#include "view/height_field.h"

namespace {
constexpr double TURN = 2 * std::numbers::pi;

Vec2 way(double part) { return {float(std::cos(part * TURN)), float(std::sin(part * TURN))}; }

// Flat bands, every corner of which lies on the ground or the water on its own.
class Ink {
public:
    explicit Ink(const MapData &map) : map(map) { mesh.has_colours = mesh.has_uvs = true; }
    MeshBuilder mesh;
    double lift = 0.09;  // metres above them

    // It is drawn as if it were so many metres nearer.
    void pen(Colour colour, double birth, double nearer = 0.25) {
        mesh.colour = colour;
        mesh.uv = {float(birth), float(nearer)};
    }
    Vec3 at(Vec2 p) const { return on_ground(p, Height::surface_at(map, p) + lift); }
    void quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d) { mesh.quad(at(a), at(b), at(c), at(d)); }
    void patch(Vec2 p, float half) { quad(p + Vec2{-half, -half}, p + Vec2{half, -half}, p + Vec2{half, half}, p + Vec2{-half, half}); }
    void line(Vec2 a, Vec2 b, float width) {
        const Vec2 along = b - a;
        const float length = along.length();
        if (length < 0.001f) return;
        const Vec2 side = Vec2{-along.z, along.x} * (width / 2 / length);
        const int pieces = int(std::ceil(length));  // over hill and dale
        for (int i = 0; i < pieces; ++i) {
            const Vec2 from = a + along * (float(i) / float(pieces)), to = a + along * (float(i + 1) / float(pieces));
            quad(from - side, to - side, to + side, from + side);
        }
    }
    void ring(Vec2 p, double radius, double half = 0.1, int parts = 32) {
        const float inner = float(radius - half), outer = float(radius + half);
        for (int i = 0; i < parts; ++i) {
            const Vec2 a = way(double(i) / parts), b = way(double(i + 1) / parts);
            quad(p + a * inner, p + a * outer, p + b * outer, p + b * inner);
        }
    }
    void square(Vec2 p, Vec2 half) {
        const Vec2 corners[] = {p + Vec2{-half.x, -half.z}, p + Vec2{half.x, -half.z}, p + half, p + Vec2{-half.x, half.z}};
        for (int i = 0; i < 4; ++i) {
            const Vec2 a = corners[i], b = corners[(i + 1) % 4], along = (b - a) * (1.0f / (b - a).length());
            line(a - along * 0.1f, b + along * 0.1f, 0.2f);
        }
    }

private:
    const MapData &map;
};

void flag(Ink &ink, const Mark &mark) {
    ink.ring(mark.position, 0.65);
    const Vec3 foot = ink.at(mark.position);
    ink.pen({0.85f, 0.82f, 0.68f, 1.0f}, -1);
    ink.mesh.quad(foot + Vec3{-0.05, 0, 0}, foot + Vec3{-0.05, 2.4, 0}, foot + Vec3{0.05, 2.4, 0}, foot + Vec3{0.05, 0, 0});
    ink.pen(mark.colour, -1);
    ink.mesh.triangle(foot + Vec3{0, 2.35, 0}, foot + Vec3{1.1, 2.05, 0}, foot + Vec3{0, 1.65, 0});
}

void order(Ink &ink, const Mark &mark) {
    const Vec2 p = mark.position;
    ink.ring(p, 1.15);
    if (is_attack(mark.type)) {
        ink.line(p + Vec2{-0.7f, -0.7f}, p + Vec2{0.7f, 0.7f}, 0.18f);
        ink.line(p + Vec2{-0.7f, 0.7f}, p + Vec2{0.7f, -0.7f}, 0.18f);
    } else if (is_work(mark.type) && mark.type != Action::BUILD) {
        for (int i = 0; i < 4; ++i) ink.line(p + way(i / 4.0) * 0.75f, p + way((i + 1) / 4.0) * 0.75f, 0.18f);
    } else {
        ink.line(p + Vec2{-0.75f, 0}, p + Vec2{0.75f, 0}, 0.16f);
        ink.line(p + Vec2{0, -0.75f}, p + Vec2{0, 0.75f}, 0.16f);
    }
}
}  // namespace

Surface MarksGeometry::marks(const MapData &map, const std::vector<Mark> &plan) {
    Ink ink(map);
    using Kind = Mark::Kind;
    for (const Mark &mark : plan) {
        ink.lift = mark.kind == Kind::DEFENDER_RING ? 0.18 : 0.09;
        ink.pen(mark.colour, mark.birth, mark.in_crop ? 2.5 : 0.25);
        switch (mark.kind) {
        case Kind::CELL:
        case Kind::PLOT_CELL: ink.patch(mark.position, 0.46f * MapData::CELL_METRES); break;
        case Kind::SELECTION:
        case Kind::GRANARY_RING:
            if (mark.half.x > 0 || mark.half.z > 0) ink.square(mark.position, mark.half);
            else ink.ring(mark.position, mark.radius);
            break;
        case Kind::DEFENDER_RING: ink.ring(mark.position, mark.radius, 0.3, 96); break;
        case Kind::WALL_LINE:
        case Kind::RALLY_LINE: ink.line(mark.from, mark.position, 0.16f); break;
        case Kind::PLAN_LINE: ink.line(mark.from, mark.position, 0.09f); break;
        case Kind::PLAN_POINT: ink.ring(mark.position, 0.5); break;
        case Kind::RALLY_FLAG: flag(ink, mark); break;
        case Kind::ORDER: order(ink, mark); break;
        case Kind::GHOST:
        case Kind::KINDS: break;
        }
    }
    return std::move(ink.mesh.surface);
}

Surface MarksGeometry::pulses(const MapData &map, const std::vector<Mark> &plan) {
    Ink ink(map);
    ink.lift = 0.14;
    ink.mesh.has_uvs2 = true;
    for (const Mark &mark : plan) {
        if (mark.kind != Mark::Kind::ORDER) continue;
        const bool attack = is_attack(mark.type);
        double target = 0.0;  // its width in metres
        if (attack && mark.target == TargetRef::Kind::BUILDING) target = 4.2;
        else if (attack && mark.target == TargetRef::Kind::UNIT) target = 1.7;
        ink.mesh.colour = mark.colour.lightened(attack ? 0.1f : 0.3f).with_alpha(float(target / PULSE_METRES));
        ink.mesh.uv = {float(mark.pulse), attack ? 1.0f : is_work(mark.type) ? 2.0f : 0.0f};
        const auto corner = [&](Vec2 offset) {
            ink.mesh.uv2 = {offset.x, offset.z};
            return ink.mesh.vertex(ink.at(mark.position + offset * float(PULSE_METRES)));
        };
        constexpr int PARTS = 24;
        for (int i = 0; i < PARTS; ++i) {
            const Vec2 a = way(double(i) / PARTS), b = way(double(i + 1) / PARTS);
            const uint32_t middle = corner({}), half_a = corner(a * 0.5f), half_b = corner(b * 0.5f), rim_a = corner(a), rim_b = corner(b);
            ink.mesh.triangle(middle, half_a, half_b);
            ink.mesh.triangle(half_a, rim_a, rim_b);
            ink.mesh.triangle(half_a, rim_b, half_b);
        }
    }
    return std::move(ink.mesh.surface);
}
