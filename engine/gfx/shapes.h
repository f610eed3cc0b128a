#pragma once
#include "engine/gfx/mesh.h"

// Simple bodies around the origin, with normals and places in a picture.
namespace Shapes {
std::shared_ptr<Mesh> box(Vec3 size);
std::shared_ptr<Mesh> sphere(double radius, double height, int segments, int rings);
std::shared_ptr<Mesh> cylinder(double top_radius, double bottom_radius, double height, int segments);
std::shared_ptr<Mesh> plane(double width, double depth);   // lies flat, seen from above
std::shared_ptr<Mesh> quad(double width, double height);   // stands upright, seen from +z
// For a pass over the whole picture: its shader includes engine/screen, which places the corners. Draw it in a batch
// without bounds.
std::shared_ptr<Mesh> screen();
}  // namespace Shapes
