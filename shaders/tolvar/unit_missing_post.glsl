// Stands where a body should: grey, with a band in the owner's colour.
#include "engine/light"
#include "tolvar/unit_place"
between vec3 at;
between vec3 facing;
between vec3 paint;
#ifdef VERTEX
void main() {
    at = stand() + heading(point);
    facing = heading(normal);
    paint = point.y > 0.5 ? light_of(instance_colour.rgb) : vec3(0.15);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(finish(paint * daylight(at, normalize(facing)), at), 1.0); }
#endif
