/*
 * Turns places in the world into places on the screen and back, and gives the planes and matrices
 * for what the camera sees. All of it starts from the node's world transform, the lens angle and
 * the picture's size, which are read afresh at each call. The lens fixes the height of the view,
 * and the width follows from the picture's proportions.
 */
#include "engine/gfx/camera.h"

#include "engine/platform/window.h"
#include "engine/scene/tree.h"

Point Camera::size() const { return tree() ? tree()->window.size() : picture; }

static double half_height(double lens) { return std::tan(radians(lens) / 2); }

// The place becomes a point on a plane one unit before the eye. In a picture of 1280 by 720 the
// middle, (640, 360), gives (0, 0, -1), straight ahead; the y axis is turned, as screens count
// downwards.
Ray Camera::ray(Point screen) {
    const Point size = this->size();
    const double up = half_height(lens), right = up * double(size.x) / double(size.y);
    const Transform world = world_transform();
    const Vec3 look{(2.0 * double(screen.x) / double(size.x) - 1.0) * right, (1.0 - 2.0 * double(screen.y) / double(size.y)) * up, -1.0};
    return {world.origin, world.direction(look).normalised()};
}

Point Camera::screen_of(Vec3 place) {
    constexpr float NOWHERE = std::numeric_limits<float>::infinity();
    const Vec3 at = world_transform().inverse().point(place);
    if (at.z == 0.0 || !at.is_finite()) return {NOWHERE, NOWHERE};
    const Point size = this->size();
    // Pixels per metre at that depth: with a lens of 90 degrees and a height of 720, a place 10 m
    // ahead gets 360 / 1 / 10 = 36. Behind the eye the number is negative, which mirrors the
    // place.
    const double pixels = double(size.y) / 2 / half_height(lens) / -at.z;
    return {float(double(size.x) / 2 + at.x * pixels), float(double(size.y) / 2 - at.y * pixels)};
}

// The axis is normalised, so a scale above the camera in the tree doesn't change the metres.
double Camera::depth(Vec3 place) {
    const Transform world = world_transform();
    return -(place - world.origin).dot(world.z.normalised());
}

bool Camera::is_behind(Vec3 place) { return depth(place) < near; }

std::array<Plane, 6> Camera::planes() {
    const Transform world = world_transform();
    const Point size = this->size();
    const double up = half_height(lens), right = up * double(size.x) / double(size.y);
    // A side plane holds the eye, so its distance is that of the eye along the normal. The right
    // edge runs along (right, 0, -1), and (1, 0, right) is perpendicular to it and points out of
    // the view.
    const auto through_eye = [&](Vec3 outward) {
        const Vec3 normal = world.direction(outward).normalised();
        return Plane{normal, normal.dot(world.origin)};
    };
    const Vec3 look = -world.z.normalised();
    return {Plane{-look, -look.dot(world.origin) - near}, Plane{look, look.dot(world.origin) + far},
            through_eye({-1, 0, right}), through_eye({1, 0, right}), through_eye({0, 1, up}), through_eye({0, -1, up})};
}

Matrix Camera::projection() {
    // Nothing comes nearer than a third of the way to what is looked at. With the lens's own 0.2 m the far view had
    // too few steps of depth, and marks on the ground broke into stripes.
    const double n = std::max(near, focus * 0.3), f = 1 / half_height(lens);
    const Point size = this->size();
    // Depth n comes out as -1 and `far` as 1 once divided by w, which is the distance before the
    // eye.
    return {float(f * double(size.y) / double(size.x)), 0, 0, 0, 0, float(f), 0, 0, 0, 0, float((far + n) / (n - far)), -1,
            0, 0, float(2 * far * n / (n - far)), 0};
}

// Matrices lie column by column, and in a * b it is b that acts first.
Matrix operator*(const Matrix &a, const Matrix &b) {
    Matrix m{};
    for (size_t column = 0; column < 4; ++column)
        for (size_t row = 0; row < 4; ++row)
            for (size_t i = 0; i < 4; ++i) m[column * 4 + row] += a[i * 4 + row] * b[column * 4 + i];
    return m;
}

Matrix matrix_of(const Transform &t) {
    return {float(t.x.x), float(t.x.y), float(t.x.z), 0, float(t.y.x),      float(t.y.y),      float(t.y.z),      0,
            float(t.z.x), float(t.z.y), float(t.z.z), 0, float(t.origin.x), float(t.origin.y), float(t.origin.z), 1};
}

Matrix Camera::screen_from_world() { return projection() * matrix_of(world_transform().inverse()); }
