// Rubble: it piles up while the building falls, and sinks into the ground in the end. The instance's last custom value is
// when that began.
#include "tolvar/match/fog"
#include "tolvar/match/on_ground"
uniform float seconds;
between vec3 at;
between vec3 facing;
between vec3 paint;
#ifdef VERTEX
void main() {
    float age = seconds - instance_custom.a;
    vec3 p = point;
    p.y = p.y * smoothstep(0.2, 1.6, age) - 0.06 - 1.3 * smoothstep(14.0, 20.0, age);
    at = placed(p);
    at.y += lean(at, 0.0);
    facing = turned(normal);
    paint = colour.rgb;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(seen(paint, daylight(at, normalize(facing)), at), 1.0); }
#endif
