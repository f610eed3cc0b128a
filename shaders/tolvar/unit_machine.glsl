// What stands in for a machine or a rider without a model. Its corners say their colour (alpha 1: the owner's cloth), and
// in custom their part, 1 moving and 2 a wheel, with its pivot. It looks along +z.
#include "engine/light"
#include "tolvar/unit_place"
between vec3 at;
between vec3 facing;
between vec3 paint;
#ifdef VERTEX
void main() {
    vec3 p = point, n = normal;
    float since = since_blow() - SHOT_SHOWS;
    if (custom.x == 1.0 && since >= 0.0) p.z += 0.35 * smoothstep(0.0, 0.12, since) * (1.0 - smoothstep(0.14, 0.8, since));
    if (custom.x == 2.0) {
        float angle = gone() / max(0.34 * row1.y, 0.1);
        p.yz = custom.zw + spun_by(p.yz - custom.zw, angle), n.yz = spun_by(n.yz, angle);
    }
    if (is_corpse()) p.xy = spun_by(p.xy, 0.6 * smoothstep(0.0, 0.7, seconds_dead()));
    at = stand() + heading(p);
    facing = heading(n);
    paint = mix(colour.rgb, colour.rgb * light_of(instance_colour.rgb), colour.a);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(finish(paint * daylight(at, normalize(facing)), at), 1.0); }
#endif
