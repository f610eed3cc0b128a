// A fishing ground: dark backs that circle below, rings on the water, and a fish that leaps.
#include "engine/light"
uniform float seconds;
uniform bool jump;
between vec3 at;
between vec3 facing;
between vec2 place;          // metres from the middle
flat between vec2 school;    // its own number, how many fish
#ifdef VERTEX
void main() {
    school = instance_custom.xy;
    place = point.xz;
    vec3 p = point;
    facing = normal;
    if (jump) {
        float u = fract(seconds / 5.0 + school.x), leap = u / 0.2, turn = floor(seconds / 5.0 + school.x) * 2.4 + school.x * 30.0;
        vec2 way = vec2(cos(turn), sin(turn));
        float slope = 1.9 * (0.5 - leap);
        p = vec3(p.x * cos(slope) - p.y * sin(slope), p.x * sin(slope) + p.y * cos(slope), p.z);
        facing = vec3(facing.x * cos(slope) - facing.y * sin(slope), facing.x * sin(slope) + facing.y * cos(slope), facing.z);
        p.x += 1.8 * (leap - 0.5);
        p.y += 3.4 * leap * (1.0 - leap) - 0.15;
        p = vec3(p.x * way.x - p.z * way.y, p.y, p.x * way.y + p.z * way.x);
        facing = vec3(facing.x * way.x - facing.z * way.y, facing.y, facing.x * way.y + facing.z * way.x);
        if (u > 0.2) p = vec3(0.0, -100.0, 0.0);
    }
    at = placed(p);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    if (jump) {
        vec3 n = normalize(facing);
        vec3 c = mix(vec3(0.62, 0.64, 0.58), vec3(0.16, 0.24, 0.28), smoothstep(-0.2, 0.5, n.y));
        result = vec4(finish(c * daylight(at, n) + 0.25 * pow(max(dot(n, to_sun.xyz), 0.0), 8.0), at), 1.0);
        return;
    }
    float dark = 0.0, foam = 0.0;
    for (int i = 0; i < 7; ++i) {
        if (float(i) >= school.y) break;
        float k = float(i), own = fract(k * 0.618 + school.x), radius = 0.45 + 0.22 * k + 0.15 * own;
        float angle = seconds * 0.9 / (0.6 + 0.3 * k) + k * 2.4 + school.x * 20.0;
        vec2 ahead = vec2(-sin(angle), cos(angle)), p = place - radius * vec2(cos(angle), sin(angle));
        vec2 q = vec2(dot(p, ahead), dot(p, vec2(-ahead.y, ahead.x)));
        q.y += 0.05 * sin(q.x * 7.0 - seconds * 9.0 + k) * smoothstep(0.2, -0.5, q.x);  // the tail beats
        float body = length(q / vec2(0.36, 0.105)), tail = max(abs(q.x + 0.42) / 0.12, abs(q.y) / max(0.02 - (q.x + 0.32) * 0.8, 0.005));
        dark = max(dark, max(smoothstep(1.15, 0.75, body), smoothstep(1.2, 0.8, tail)));
    }
    for (int i = 0; i < 2; ++i) {
        float u = fract(seconds * 0.32 + float(i) * 0.5 + school.x), seed = floor(seconds * 0.32 + float(i) * 0.5 + school.x);
        vec2 middle = 1.1 * vec2(sin(seed * 12.9 + float(i)), cos(seed * 7.7));
        float ring = abs(length(place - middle) - 0.9 * u);
        foam = max(foam, smoothstep(0.055, 0.015, ring) * (1.0 - u) * smoothstep(0.0, 0.1, u));
    }
    vec3 water = finish(vec3(0.02, 0.07, 0.09), at), white = finish(vec3(0.62, 0.72, 0.72), at);
    float a = 0.55 * dark;
    result = vec4(water * a * (1.0 - foam) + white * foam * 0.75, max(a, foam * 0.75));
}
#endif
