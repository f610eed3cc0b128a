// Tufts, flowers and pebbles, and the soft shade under them. Grass takes the light of the ground it stands on.
#include "tolvar/match/fog"
uniform int cover_kind;   // 0 tuft, 1 flower, 2 pebble, 3 shade
uniform vec4 base_color;
uniform float seconds;
uniform sampler2D pads;      // a texel a metre: yards of buildings, where nothing grows
uniform bool pads_enabled;
between vec3 at;
between vec3 facing;
between vec4 paint;
#ifdef VERTEX
uniform float map_size;
void main() {
    bool on_yard = pads_enabled && textureLod(pads, vec2(row0.w, row2.w) / map_size, 0.0).r > 0.9;
    at = placed(on_yard ? vec3(0.0) : point);
    if (cover_kind < 2) {
        float nod = sin(seconds * 1.8 + instance_custom.x * 6.283 + at.x * 0.1) * 0.25 * point.y;
        at += vec3(nod, -abs(nod) * 0.3, nod * 0.4);
    }
    facing = cover_kind == 2 ? turned(normal) : vec3(0.0, 1.0, 0.0);
    paint = colour * base_color;
    if (cover_kind == 0) paint.rgb *= 0.75 + 0.8 * point.y;  // out of the shade of the meadow
    if (cover_kind == 2) paint.rgb *= 1.3 + instance_custom.x;  // bleached by the sun, each as long as it lies there
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(seen(paint.rgb, daylight(at, normalize(gl_FrontFacing || cover_kind != 2 ? facing : -facing)), at), paint.a); }
#endif
