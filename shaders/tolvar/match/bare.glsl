// For what needs nothing of its mesh but the place.
#include "tolvar/match/fog"
between vec3 at;
#ifdef VERTEX
void main() {
    at = placed(point);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
