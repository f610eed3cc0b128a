// Smoke over burning buildings (effect 0) and dust of building work (effect 2). A plume is one card: its puffs are laid over
// each other here, which costs reads but no blending, and never shows an edge between them.
#include "tolvar/match/puff"
uniform int effect;
uniform float seconds;
between vec3 at;
between vec2 place;
flat between vec4 life;  // phase, age, size, sun
#ifdef VERTEX
void main() {
    vec3 middle = vec3(row0.w, row1.w, row2.w);
    float size = length(vec3(row0.x, row1.x, row2.x));
    place = point.xy * 2.0;
    life = vec4(instance_custom.y, seconds - instance_custom.x, size, sun_at(middle + vec3(0.0, 3.0, 0.0)));
    if (effect == 0) at = card(middle + vec3(size * 1.1, size * 4.1, 0.0), place * size * vec2(2.9, 4.7), size * 1.2);
    else at = card(middle + vec3(0.0, 0.3 * size + 0.5 * max(life.y, 0.0), 0.0), place * size * (1.0 + 0.5 * clamp(life.y, 0.0, 2.0)), size * 2.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    if (effect != 0) {
        float u = life.y / 1.2;  // below 0 it rises, when it was known beforehand
        vec4 v = puff(place, life.x, max(u, 0.0));
        float cover = v.a * smoothstep(1.0, 0.25, u) * smoothstep(-0.17, 0.0, u) * 0.9;
        result = vec4(smoke(vec3(0.40, 0.30, 0.20), v, life.w, at) * cover, cover);
        return;
    }
    vec3 sum = vec3(0.0);
    float clear = 1.0;
    vec2 p = place * vec2(2.9, 4.7);  // in sizes
    float turn = floor(seconds / 5.0 * 7.0 + life.x * 7.0), rest = fract(seconds / 5.0 * 7.0 + life.x * 7.0);
    for (int i = 0; i < 7; ++i) {  // the youngest lies before the older ones
        float u = (float(i) + rest) / 7.0, seed = fract((turn - float(i)) * 0.618 + life.x);
        float radius = 0.55 + 1.5 * pow(u, 0.8);
        vec2 middle = vec2(-1.3 + 2.5 * u * u + (seed - 0.5) * 0.8 * u, -4.1 + 6.9 * pow(u, 0.85));  // up, then with the wind
        vec4 v = puff((p - middle) / radius, seed, 0.15 + 0.85 * u);
        float cover = v.a * smoothstep(0.0, 0.12, u) * smoothstep(1.0, 0.45, u) * 0.88;
        vec3 albedo = mix(vec3(0.035, 0.031, 0.028), vec3(0.11, 0.10, 0.09), u);
        vec3 c = smoke(albedo, v, life.w, at) + vec3(0.55, 0.20, 0.04) * v.b * max(0.45 - u * 2.2, 0.0);  // lit from below by the fire
        sum += c * cover * clear;
        clear *= 1.0 - cover;
    }
    result = vec4(sum, 1.0 - clear);
}
#endif
