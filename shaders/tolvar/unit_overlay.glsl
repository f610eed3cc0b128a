// Marks at a unit: 0 the ring of a chosen one, 1 its health, 2 the soft dark where it touches the ground, 3 a wake.
#include "engine/light"
#include "tolvar/unit_place"
#include "tolvar/match/on_ground"
uniform int mode;
uniform float half_width;
uniform float bar_width;   // default 1.8125
uniform float bar_height;  // default 0.174
between vec3 at;
between vec2 across_it;    // -1 to 1
between vec3 owner;
between float health;
between float reach;       // half its size in metres
#ifdef VERTEX
void main() {
    vec3 foot = stand();
    across_it = uv * 2.0 - 1.0;
    owner = light_of(instance_colour.rgb);
    health = instance_custom.z;
    float size = length(vec2(row0.x, row2.x));
    if (mode == 1) {  // looks at the camera, with room around it for soft edges
        vec2 wider = vec2(1.1, 2.0);
        across_it *= wider;
        at = foot + (normalize(across.xyz) * point.x * wider.x + normalize(upward.xyz) * point.y * wider.y) * size;
    } else at = foot + heading(point);
    reach = size * half_width;
    if ((mode == 0 || mode == 2) && ground_width > 0) {
        float below = ground(foot.xz);
        if (foot.y - below < 0.6) at.y += ground(at.xz) - below;  // else it lies on water, or under a plane
    }
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
float chance(vec2 cell) {
    vec2 h = fract(cell * vec2(0.1031, 0.1117));
    h += dot(h, h.yx + 33.33);
    return fract((h.x + h.y) * h.x);
}
// How much of this pixel lies within so much of the middle, in both directions. A bar is so thin that its frame would
// flicker as it moves, if each pixel were all one or all the other.
float covered(vec2 within, vec2 pixel) {
    vec2 part = clamp((min(across_it + 0.5 * pixel, within) - max(across_it - 0.5 * pixel, -within)) / pixel, 0.0, 1.0);
    return part.x * part.y;
}
float patches(vec2 p) {
    vec2 cell = floor(p), f = p - cell, s = f * f * (3.0 - 2.0 * f);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), s.x), mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), s.x), s.y);
}

void main() {
    float from_middle = length(across_it), soft = fwidth(from_middle);
    if (mode == 0) {
        // As thick for a man as for a ship, nearly.
        float in_metres = (1.0 - from_middle) * reach, thick = 0.11 + 0.02 * reach, edge = soft * reach;
        float ring = smoothstep(0.03 - edge, 0.03 + edge, in_metres) * (1.0 - smoothstep(thick - edge, thick + edge, in_metres));
        float dark = smoothstep(0.0, 0.03, in_metres) * (1.0 - smoothstep(thick, thick + 0.08, in_metres));
        result = vec4(mix(vec3(0.0), screen_of(mix(owner, vec3(1.0), 0.35)), ring), max(ring * 0.95, dark * 0.4));
    } else if (mode == 1) {
        vec2 edge = vec2(0.035, 0.035 * bar_width / bar_height), pixel = fwidth(across_it);
        vec3 fill = mix(vec3(0.85, 0.16, 0.10), vec3(0.36, 0.80, 0.24), smoothstep(0.25, 0.75, health));
        float full = clamp((health * 2.0 - 1.0 - across_it.x) / pixel.x + 0.5, 0.0, 1.0);
        vec3 inside = mix(vec3(0.14, 0.12, 0.11), fill * (1.08 + 0.25 * clamp(across_it.y, -1.0, 1.0)), full);
        float all = covered(vec2(1.0), pixel);
        result = vec4(mix(screen_of(owner) * 0.55, inside, covered(1.0 - edge, pixel) / max(all, 0.001)), 0.92 * all);
    } else if (mode == 2) {
        float near = reach / half_width;  // smaller marks lie under what flies
        result = vec4(vec3(0.05, 0.05, 0.07), 0.45 * pow(near, 4.0) * (1.0 - smoothstep(0.4 * near - 0.3, 1.0, from_middle)));
    } else {
        // Foam along two lines that part behind the ship, and a troubled strip between them. +z is aft. It stays where it
        // is on the water while the ship goes on.
        float aft = clamp(across_it.y * 0.5 + 0.5, 0.0, 1.0), side = abs(across_it.x);
        float line = 1.0 - smoothstep(0.01, 0.06 + 0.12 * aft, abs(side - mix(0.10, 0.72, aft)));
        float strip = 1.0 - smoothstep(0.03, 0.16 + 0.16 * aft, side);
        float much = max(line, strip) * smoothstep(0.02, 0.14, aft) * (1.0 - aft * aft) * sqrt(health);
        float foam = smoothstep(0.9 - much, 1.5 - much, 0.6 * patches(at.xz * 2.3) + 0.4 * patches(at.xz * 5.9));
        result = vec4(finish(vec3(0.85, 0.9, 0.9) * (sun_light.rgb * to_sun.y + sky_light.rgb), at), foam * 0.9);
    }
}
#endif
