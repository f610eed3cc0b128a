#pragma once
#include "engine/gfx/colour.h"
#include "engine/gfx/mesh.h"
#include "engine/platform/point.h"

// Makes a surface triangle by triangle. A triangle is seen from where its corners run CLOCKWISE: a square of ground is
// (west north, east north, east south). The mesh gets them the other way round, as the graphics card and models have
// them, and normals that point to whoever sees the triangle.
class MeshBuilder {
public:
    // For the vertices to come.
    Colour colour;
    Point uv, uv2;
    float custom[4] = {0, 0, 0, 0};

    uint32_t vertex(Vec3 point);
    void triangle(uint32_t a, uint32_t b, uint32_t c);

    // With vertices of their own, so that the edges stay sharp.
    void triangle(Vec3 a, Vec3 b, Vec3 c) {
        const uint32_t i = vertex(a);
        vertex(b), vertex(c);
        triangle(i, i + 1, i + 2);
    }
    void quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        const uint32_t i = vertex(a);
        vertex(b), vertex(c), vertex(d);
        triangle(i, i + 1, i + 2);
        triangle(i, i + 2, i + 3);
    }
    // Copies of other surfaces. A mirrored transform turns their triangles back to the right side.
    void add(const Surface &surface, const Transform &transform);
    void add(const Mesh &mesh, const Transform &transform = {}) {
        for (const Surface &surface : mesh.surfaces()) add(surface, transform);
    }

    // Every vertex gets the mean of the triangles around it, larger ones counting more. `across_seams`: also of those
    // that only touch at the same place.
    void set_normals(bool across_seams = false);
    bool has_colours = false, has_uvs = false, has_uvs2 = false, has_custom = false;  // streams to keep

    std::shared_ptr<Mesh> mesh(std::shared_ptr<Material> material = nullptr);
    Surface surface;  // so far
};
