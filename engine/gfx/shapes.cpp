/*
 * Builds triangle meshes for simple bodies. Flat sides go through face, which lays down four
 * corners and two triangles; round bodies first make a profile of radius and height pairs, which
 * skin turns about the y axis. Both write into a MeshBuilder that lives in the calling function
 * and becomes a Mesh at its end. Front sides run clockwise throughout, so a new shape has to keep
 * that order.
 */
#include "engine/gfx/shapes.h"

#include "engine/gfx/mesh_builder.h"

static constexpr double TURN = 2 * 3.14159265358979323846;

// Four corners, clockwise seen from where they are seen, with the picture's upper left corner at the first.
static void face(MeshBuilder &to, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
    const Vec3 corners[] = {a, b, c, d};
    constexpr Point places[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    uint32_t first = 0;
    for (int i = 0; i < 4; ++i) {
        to.uv = places[i];
        const uint32_t made = to.vertex(corners[i]);
        if (i == 0) first = made;
    }
    // The four vertices were made one after the other, so their numbers follow on from first. Both
    // triangles share the diagonal from a to c.
    to.triangle(first, first + 1, first + 2);
    to.triangle(first, first + 2, first + 3);
}

std::shared_ptr<Mesh> Shapes::box(Vec3 size) {
    MeshBuilder to;
    to.has_uvs = true;
    // A size of {2, 4, 6} puts the corners 1, 2 and 3 away from the middle. The sides share no
    // vertices, since each shows the whole picture from corner to corner.
    const double x = size.x / 2, y = size.y / 2, z = size.z / 2;
    face(to, {-x, y, z}, {x, y, z}, {x, -y, z}, {-x, -y, z});
    face(to, {x, y, -z}, {-x, y, -z}, {-x, -y, -z}, {x, -y, -z});
    face(to, {x, y, z}, {x, y, -z}, {x, -y, -z}, {x, -y, z});
    face(to, {-x, y, -z}, {-x, y, z}, {-x, -y, z}, {-x, -y, -z});
    face(to, {-x, y, -z}, {x, y, -z}, {x, y, z}, {-x, y, z});
    face(to, {-x, -y, z}, {x, -y, z}, {x, -y, -z}, {-x, -y, -z});
    return to.mesh();
}

std::shared_ptr<Mesh> Shapes::plane(double width, double depth) {
    MeshBuilder to;
    to.has_uvs = true;
    const double x = width / 2, z = depth / 2;
    face(to, {-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z});
    return to.mesh();
}

std::shared_ptr<Mesh> Shapes::quad(double width, double height) {
    MeshBuilder to;
    to.has_uvs = true;
    const double x = width / 2, y = height / 2;
    face(to, {-x, y, 0}, {x, y, 0}, {x, -y, 0}, {-x, -y, 0});
    return to.mesh();
}

// Rings of points from the top down, joined to a skin.
static void skin(MeshBuilder &to, const std::vector<std::pair<double, double>> &profile, int segments) {
    // The builder may hold vertices already. Needs at least two rings and one segment, because
    // both counts divide below.
    const uint32_t first = uint32_t(to.surface.vertices());
    for (size_t ring = 0; ring < profile.size(); ++ring)
        for (int i = 0; i <= segments; ++i) {
            const double angle = TURN * (i % segments) / segments;  // exactly the same place at both ends of the skin
            // The seam has two columns of vertices, one with u = 0 and one with u = 1; with a
            // shared one the picture would run backwards across the last segment.
            to.uv = {float(i) / float(segments), float(ring) / float(profile.size() - 1)};
            to.vertex({std::sin(angle) * profile[ring].first, profile[ring].second, std::cos(angle) * profile[ring].first});
        }
    const uint32_t row = uint32_t(segments) + 1;
    for (uint32_t ring = 0; ring + 1 < profile.size(); ++ring)
        for (uint32_t i = 0; i < uint32_t(segments); ++i) {
            const uint32_t a = first + ring * row + i, b = a + 1, c = b + row, d = a + row;
            // On a ring of radius 0, the triangle with two corners there would have no area and is
            // left out. The other of the pair closes the tip.
            if (profile[ring].first > 0) to.triangle(a, b, c);
            if (profile[ring + 1].first > 0) to.triangle(a, c, d);
        }
}

std::shared_ptr<Mesh> Shapes::sphere(double radius, double height, int segments, int rings) {
    MeshBuilder to;
    to.has_uvs = true;
    std::vector<std::pair<double, double>> profile;
    for (int i = 0; i <= rings + 1; ++i) {
        const double angle = TURN / 2 * i / (rings + 1);
        // The sine of half a turn comes out slightly above 0 in floating point, and skin tests for
        // exactly 0. One ring gives the profile pole, equator, pole.
        const bool pole = i == 0 || i == rings + 1;
        profile.push_back({pole ? 0.0 : radius * std::sin(angle), height / 2 * std::cos(angle)});
    }
    skin(to, profile, segments);
    to.set_normals(true);
    return to.mesh();
}

std::shared_ptr<Mesh> Shapes::cylinder(double top_radius, double bottom_radius, double height, int segments) {
    MeshBuilder to;
    to.has_uvs = true;
    skin(to, {{top_radius, height / 2}, {bottom_radius, -height / 2}}, segments);
    to.set_normals(true);
    // Kept to be put back once set_normals has run over the whole body, ends included. The skin
    // was made first, so its normals are at the front.
    std::vector<float> sides = to.surface.normals;
    for (const double side : {1.0, -1.0}) {
        const double radius = side > 0 ? top_radius : bottom_radius;
        // A radius of 0 makes a cone, which has no disc at that end.
        if (radius <= 0) continue;
        for (int i = 0; i < segments; ++i) {
            const auto rim = [&](int k) {
                return Vec3{std::sin(TURN * k / segments) * radius, side * height / 2, std::cos(TURN * k / segments) * radius};
            };
            const Vec3 middle{0, side * height / 2, 0};
            // Angles grow anticlockwise seen from above, so the upper disc takes its rim points in
            // reverse to be clockwise from outside.
            side > 0 ? to.triangle(middle, rim(i + 1), rim(i)) : to.triangle(middle, rim(i), rim(i + 1));
        }
    }
    to.set_normals();
    std::copy(sides.begin(), sides.end(), to.surface.normals.begin());  // round sides, sharp rims
    return to.mesh();
}

std::shared_ptr<Mesh> Shapes::screen() {
    Surface surface;
    // Nine zeros are three vertices of three numbers each.
    surface.points.resize(9);
    return std::make_shared<Mesh>(std::move(surface));
}
