#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "engine/platform/point.h"

// What the drawn icons look like: shapes in a square of 32 units.
struct Figure {
    enum class Kind : uint8_t { LINE, CLOSED, FILL, ARC, DOT, BOX, ROUNDED };
    enum class Ink : uint8_t { OWN, DARK, SHADE };  // of the icon, cut out, or a shadow on it
    Kind kind;
    std::vector<Point> points;  // of arcs and dots the centre, of boxes the corner and the size
    float width = 0.0f;         // of the stroke; of a dot its radius
    float radius = 0.0f, from = 0.0f, to = 0.0f;  // of an arc, in radians clockwise from the right
    Ink ink = Ink::OWN;
    float strength = 1.0f;      // of a shadow
};

namespace Figures {
std::span<const Figure> of(std::string_view symbol);        // one of Symbols::all()
int level(std::string_view symbol);                         // the dots that tell one technology from the next
std::span<const Figure> mark(std::string_view command_group);
}  // namespace Figures
