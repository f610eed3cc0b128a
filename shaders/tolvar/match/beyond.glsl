// Far outside the map, where no land is drawn any more: mist, as the land there fades into it.
#include "tolvar/match/fog"
between vec3 at;
#ifdef VERTEX
void main() {
    at = placed(point);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(mist(at), 1.0); }
#endif
