#include "view/landscape/map_edge_skirt.h"

#include "engine/gfx/mesh_builder.h"
#include "view/landscape/water.h"
#include "world/match/height_field.h"

// Seen from above, whichever way its corners run.
static void lay(MeshBuilder &to, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    if ((b - a).cross(c - a).y > 0) to.quad(a, d, c, b);
    else to.quad(a, b, c, d);
}

static std::shared_ptr<Mesh> finished(MeshBuilder &to) {
    if (to.surface.indices.empty()) return nullptr;
    to.surface.normals.resize(to.surface.points.size());
    for (size_t i = 1; i < to.surface.normals.size(); i += 3) to.surface.normals[i] = 1;
    to.surface.uvs.assign(to.surface.vertices() * 2, 0.0f);
    return to.mesh();
}

std::shared_ptr<Mesh> MapEdgeSkirt::ground(const MapData &map) {
    MeshBuilder to;
    const int32_t last = map.width + 1;
    const auto outward = [&](Vec3 a, Vec3 b, Vec3 out) { lay(to, a, b, b + out, a + out); };
    const auto vertex = [&](int32_t x, int32_t z) { return Height::vertex(map, x, z); };
    for (int32_t i = 0; i < last; ++i) {
        outward(vertex(i, 0), vertex(i + 1, 0), {0, 0, -EXTENT_M});
        outward(vertex(i, last), vertex(i + 1, last), {0, 0, EXTENT_M});
        outward(vertex(0, i), vertex(0, i + 1), {-EXTENT_M, 0, 0});
        outward(vertex(last, i), vertex(last, i + 1), {EXTENT_M, 0, 0});
    }
    for (const int32_t x : {0, last})
        for (const int32_t z : {0, last}) {
            const Vec3 corner = vertex(x, z), across{x ? EXTENT_M : -EXTENT_M, 0, 0};
            outward(corner, corner + across, {0, 0, z ? EXTENT_M : -EXTENT_M});
        }
    return finished(to);
}

std::shared_ptr<Mesh> MapEdgeSkirt::sea(const MapData &map) {
    MeshBuilder to;
    const int32_t last = map.width - 1;
    const double size = map.size_m;
    const auto strip = [&](int32_t x, int32_t z, Vec3 from, Vec3 along, Vec3 out) {
        const int32_t cell = map.cell({x, z});
        if (!Water::is_wet(map, cell)) return;
        from.y = Water::level(map, cell);
        lay(to, from, from + along, from + along + out, from + out);
    };
    for (int32_t i = 0; i <= last; ++i) {
        const double low = 2.0 * i;
        strip(i, 0, {low, 0, 0}, {2, 0, 0}, {0, 0, -EXTENT_M});
        strip(i, last, {low, 0, size}, {2, 0, 0}, {0, 0, EXTENT_M});
        strip(0, i, {0, 0, low}, {0, 0, 2}, {-EXTENT_M, 0, 0});
        strip(last, i, {size, 0, low}, {0, 0, 2}, {EXTENT_M, 0, 0});
    }
    for (const int32_t x : {0, last})
        for (const int32_t z : {0, last})
            strip(x, z, {x ? size : 0, 0, z ? size : 0}, {x ? EXTENT_M : -EXTENT_M, 0, 0}, {0, 0, z ? EXTENT_M : -EXTENT_M});
    return finished(to);
}

std::shared_ptr<Material> MapEdgeSkirt::faded(const Material &material) {
    auto made = std::make_shared<Material>(material);
    made->set("edge_fade_m", FADE_M);
    return made;
}
