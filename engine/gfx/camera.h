#pragma once
#include <array>
#include <limits>

#include "engine/gfx/box.h"
#include "engine/gfx/node3d.h"
#include "engine/platform/point.h"

using Matrix = std::array<float, 16>;  // columns, as OpenGL reads them
Matrix operator*(const Matrix &a, const Matrix &b);
Matrix matrix_of(const Transform &t);

// Looks along its -z axis. Places on the screen are in the window's pixels.
class Camera : public Node3D {
public:
    double lens = 45.0;              // degrees from the lower to the upper edge of the picture
    double near = 0.2, far = 1200.0; // metres
    double focus = 0.0;              // metres to what it looks at; nothing is expected much nearer. 0: unknown
    Point picture{1280.0f, 720.0f};  // its size outside a tree
    Point size() const;              // the window's, inside one

    Ray ray(Point screen);           // its direction has length 1
    // Infinite for a place that has none; what lies behind the camera has one all the same.
    Point screen_of(Vec3 place);
    bool is_behind(Vec3 place);
    double depth(Vec3 place);        // metres before the eye, along the look
    std::array<Plane, 6> planes();   // of what it sees; outside is left out

    Matrix screen_from_world();
    Matrix projection();
};
