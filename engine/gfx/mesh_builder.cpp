/*
 * Collects vertices and triangles in one surface and hands it over as a mesh. Each new vertex
 * takes the current colour, uvs and custom numbers for the streams whose flags are set, so the
 * flags must be set before the first vertex and stay unchanged until the mesh is made. Normals are
 * either copied along with other surfaces or worked out from the triangles at the end.
 */
#include "engine/gfx/mesh_builder.h"

#include <map>

uint32_t MeshBuilder::vertex(Vec3 p) {
    Surface &s = surface;
    s.points.insert(s.points.end(), {float(p.x), float(p.y), float(p.z)});
    const Colour light = colour.linear();
    if (has_colours) s.colours.insert(s.colours.end(), {light.r, light.g, light.b, light.a});
    if (has_uvs) s.uvs.insert(s.uvs.end(), {uv.x, uv.y});
    if (has_uvs2) s.uvs2.insert(s.uvs2.end(), {uv2.x, uv2.y});
    if (has_custom) s.custom.insert(s.custom.end(), custom, custom + 4);
    return uint32_t(s.vertices() - 1);
}

void MeshBuilder::triangle(uint32_t a, uint32_t b, uint32_t c) { surface.indices.insert(surface.indices.end(), {a, c, b}); }

void MeshBuilder::add(const Surface &from, const Transform &t) {
    const uint32_t first = uint32_t(surface.vertices());
    const bool mirrored = t.x.cross(t.y).dot(t.z) < 0;
    const Transform inverse = t.inverse();
    // Normals are taken over only while every vertex so far has one. Otherwise the counts no
    // longer agree, and mesh works all of them out anew.
    const bool with_normals = !from.normals.empty() && surface.normals.size() == surface.points.size();
    for (size_t i = 0; i < from.vertices(); ++i) {
        if (!from.uvs.empty()) uv = {from.uvs[i * 2], from.uvs[i * 2 + 1]};
        if (!from.uvs2.empty()) uv2 = {from.uvs2[i * 2], from.uvs2[i * 2 + 1]};
        if (!from.custom.empty()) std::copy_n(&from.custom[i * 4], 4, custom);
        vertex(t.point(from.point(i)));
        // vertex has just written the builder's own colour. The copied one is light already and
        // must not go through linear again.
        if (has_colours && !from.colours.empty()) std::copy_n(&from.colours[i * 4], 4, surface.colours.end() - 4);
        if (!with_normals) continue;
        const Vec3 n{from.normals[i * 3], from.normals[i * 3 + 1], from.normals[i * 3 + 2]};
        // Multiplies by the transposed inverse, which keeps normals upright on unevenly scaled
        // surfaces: doubling x turns (1, 1, 0) into (0.5, 1, 0) before the length is made 1.
        const Vec3 turned = Vec3{inverse.x.dot(n), inverse.y.dot(n), inverse.z.dot(n)}.normalised();
        surface.normals.insert(surface.normals.end(), {float(turned.x), float(turned.y), float(turned.z)});
    }
    for (size_t i = 0; i < from.triangles(); ++i) {
        const auto [a, b, c] = from.triangle(i);
        const uint32_t second = uint32_t(mirrored ? c : b), third = uint32_t(mirrored ? b : c);
        surface.indices.insert(surface.indices.end(), {first + uint32_t(a), first + second, first + third});
    }
}

void MeshBuilder::set_normals(bool across_seams) {
    std::vector<size_t> place(surface.vertices());
    std::map<std::array<float, 3>, size_t> known;
    for (size_t i = 0; i < place.size(); ++i) {
        const std::array<float, 3> at{surface.points[i * 3], surface.points[i * 3 + 1], surface.points[i * 3 + 2]};
        // With across_seams, vertices at the same place share the sum of the first one found
        // there; otherwise each has its own.
        place[i] = across_seams ? known.emplace(at, i).first->second : i;
    }
    std::vector<Vec3> sums(surface.vertices());
    for (size_t i = 0; i < surface.triangles(); ++i) {
        const auto [a, b, c] = surface.triangle(i);
        // Not normalised: its length is twice the triangle's area, which gives larger triangles
        // their weight.
        const Vec3 from = surface.point(a), normal = (surface.point(b) - from).cross(surface.point(c) - from);
        for (const size_t corner : {a, b, c}) sums[place[corner]] += normal;
    }
    surface.normals.resize(surface.points.size());
    for (size_t i = 0; i < place.size(); ++i) {
        const Vec3 n = sums[place[i]].normalised();
        surface.normals[i * 3] = float(n.x), surface.normals[i * 3 + 1] = float(n.y), surface.normals[i * 3 + 2] = float(n.z);
    }
}

std::shared_ptr<Mesh> MeshBuilder::mesh(std::shared_ptr<Material> material) {
    surface.material = std::move(material);
    if (surface.normals.size() != surface.points.size()) set_normals();
    auto made = std::make_shared<Mesh>(std::move(surface));
    // Ready for the next mesh; the flags and current values stay as they were.
    surface = {};
    return made;
}
