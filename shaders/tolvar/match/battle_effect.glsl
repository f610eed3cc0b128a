// Trails of missiles (mode 0), and the puffs of earth and cloth where something strikes (mode 1).
#include "tolvar/match/puff"
uniform int mode;
uniform float dust_life;  // default 0.5
between vec3 at;
between vec2 place;
between vec4 tint;
flat between vec4 life;  // seed, progress, -, sun

#ifdef VERTEX
void main() {
    life = vec4(fract(instance_custom.y), clamp(instance_custom.x / max(dust_life, 0.01), 0.0, 1.0), 0.0, 1.0);
    tint = vec4(1.0, 1.0, 1.0, colour.a * instance_colour.a);
    place = point.xy * 2.0;
    if (mode == 0) {
        at = placed(point * vec3(1.0, 1.0, 2.6));  // the missile itself hides the first metre
        gl_Position = screen_from_world * vec4(at, 1.0);
    } else {
        vec3 middle = vec3(row0.w, row1.w, row2.w);
        float size = row0.x * 0.70;
        life.w = sun_at(middle);
        at = card(middle + vec3(0.0, 0.25 * size, 0.0), place * size, size);
    }
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    if (mode == 0) {  // air that shimmers behind the missile: pale, never as bright as the missile
        float a = tint.a * (0.35 + 0.65 * tint.a) * 0.72;
        result = vec4(vec3(0.97, 0.94, 0.84) * a, a);
        return;
    }
    vec4 v = puff(place, life.x, 0.45 + 0.55 * life.y);
    float a = 1.0 - life.y * life.y, cover = clamp((v.a - 0.35 * life.y) / (1.0 - 0.35 * life.y), 0.0, 1.0) * a * 0.68;
    result = vec4(smoke(vec3(0.36, 0.25, 0.15), v, life.w, at) * cover, cover) * tint.a;
}
#endif
