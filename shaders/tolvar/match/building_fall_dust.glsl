// The cloud of a building that falls: it bursts outwards, stands, and thins from its edges.
#include "tolvar/match/puff"
uniform float seconds;
between vec3 at;
between vec2 place;
flat between vec3 life;  // phase, progress, sun
#ifdef VERTEX
void main() {
    vec3 middle = vec3(row0.w, row1.w, row2.w);
    float age = seconds - instance_custom.x, u = clamp(age / 3.4, 0.0, 1.0), size = row0.x;
    place = point.xy * 2.0;
    life = vec3(instance_custom.y, age < 0.0 ? 1.0 : u, sun_at(middle + vec3(0.0, 2.0, 0.0)));
    float grown = size * (0.30 + 0.62 * sqrt(u));
    vec2 corner = place * vec2(grown, grown * 0.85);
    at = card(middle + vec3(0.5 * u, grown * 0.42 + 0.5 * u, 0.2 * u), corner, grown);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 v = puff(place, life.x, life.y * 0.95);
    float cover = v.a * smoothstep(1.0, 0.35, life.y) * 0.95;
    result = vec4(smoke(vec3(0.37, 0.29, 0.205), v, life.z, at) * cover, cover);
}
#endif
