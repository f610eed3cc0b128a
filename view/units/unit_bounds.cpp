#include "view/units/unit_bounds.h"

#include <array>

#include "view/landscape/match_lighting.h"
#include "view/units/source_models.h"

namespace UnitBounds {
Box skinned(const Mesh &mesh, int role, const Poses &poses, double floor_y, double scale, std::string_view source_role) {
    // Whatever a bone carries stays within a ball around its head.
    std::array<Vec3, Hints::HINT> heads{};
    std::array<double, Hints::HINT> reach;
    reach.fill(-1.0);
    const std::optional<Hints::Landmarks> own = Hints::landmarks(source_role);
    const Hints::Landmarks marks = own ? *own : SourceModels::landmarks("");
    for (int b = 0; b < Hints::HINT; ++b) {
        const Point at = *marks.joint(Hints::BONES[b].head);
        heads[size_t(b)] = {at.x * Hints::TARGET_HEIGHT, at.y * Hints::TARGET_HEIGHT, 0.0};
    }
    for (const Surface &s : mesh.surfaces())
        for (size_t i = 0; i < s.bones.size(); ++i)
            if (s.weights[i] > 0.0f) {
                const size_t bone = size_t(Hints::hint_bone(int(s.bones[i])));
                reach[bone] = std::max(reach[bone], s.point(i / 4).distance_to(heads[bone]));
            }

    constexpr int CLIPS = 6, DIE = 3, LAST = Poses::FRAMES - 1;
    Box box;
    double pad = 0.0;  // how far a head can swing out between two frames
    for (int clip = 0; clip < CLIPS; ++clip)
        for (int frame = 0; frame < Poses::FRAMES; ++frame)
            for (int b = 0; b < Hints::HINT; ++b) {
                const double r = reach[size_t(b)];
                if (r < 0.0) continue;
                const int first = (role * CLIPS + clip) * Poses::FRAMES;
                box.add(Box{poses.posed(first + frame, b, heads[size_t(b)]), poses.posed(first + frame, b, heads[size_t(b)])}.grown(r));
                const float *q = poses.turn(first + frame, b), *next = poses.turn(first + (frame < LAST ? frame + 1 : clip == DIE ? LAST : 0), b);
                const double dot = double(q[0]) * next[0] + double(q[1]) * next[1] + double(q[2]) * next[2] + double(q[3]) * next[3];
                pad = std::max(pad, 2.0 * heads[size_t(b)].length() * std::sqrt(std::max(0.0, 1.0 - dot * dot)));
            }
    box = box.grown(pad);
    const Vec3 down{0, floor_y, 0};
    return {(box.low - down) * scale, (box.high - down) * scale};
}

Box world_box(const Box &local, Vec3 position, double facing, double draw_scale) {
    const double c = std::cos(facing) * draw_scale, s = std::sin(facing) * draw_scale;
    const Vec3 middle = local.centre(), half = local.size() * 0.5;
    const Vec3 at{position.x + middle.x * c + middle.z * s, position.y + middle.y * draw_scale, position.z - middle.x * s + middle.z * c};
    const Vec3 reach{half.x * std::abs(c) + half.z * std::abs(s), half.y * draw_scale, half.x * std::abs(s) + half.z * std::abs(c)};
    return {at - reach, at + reach};
}

Box with_shadow(const Box &box, double ground_min) {
    constexpr Vec3 RAY = MatchLighting::SUN_DIRECTION;
    const Vec3 way = RAY * (std::max(0.0, box.high.y - ground_min) / std::max(0.01, -RAY.y));
    Box both = box;
    both.add(Box{box.low + way, box.high + way});
    return both.grown(0.75);
}

bool intersects(const Box &box, std::span<const Plane> planes) {
    for (const Plane &plane : planes)
        if (plane.leaves_out(box)) return false;
    return true;
}
}  // namespace UnitBounds
