// Marks at a unit: 0 the ring of a chosen one, 1 its health, 2 the soft dark where it touches the ground, 3 a wake.
#include "engine/light"
#include "tolvar/unit_place"
uniform int mode;
uniform float half_width;
uniform sampler2D ground;  // its height at the middle of each cell of 2 m
uniform float bar_width;   // default 1.8125
uniform float bar_height;  // default 0.174
between vec3 at;
between vec2 across_it;    // -1 to 1
between vec3 owner;
between float health;
between float reach;       // half its size in metres
#ifdef VERTEX
float ground_at(vec2 metres) {
    ivec2 last = textureSize(ground, 0) - 1;
    vec2 cells = metres * 0.5 - 0.5, share = fract(cells);
    ivec2 a = clamp(ivec2(floor(cells)), ivec2(0), last), b = min(a + 1, last);
    return mix(mix(texelFetch(ground, a, 0).r, texelFetch(ground, ivec2(b.x, a.y), 0).r, share.x),
               mix(texelFetch(ground, ivec2(a.x, b.y), 0).r, texelFetch(ground, b, 0).r, share.x), share.y);
}

void main() {
    vec3 foot = stand();
    across_it = uv * 2.0 - 1.0;
    owner = light_of(instance_colour.rgb);
    health = instance_custom.z;
    reach = length(vec2(row0.x, row2.x)) * half_width;
    if (mode == 1) at = foot + normalize(across.xyz) * point.x + normalize(upward.xyz) * point.y;  // looks at the camera
    else at = foot + heading(point);
    if (instance_custom.x > 0.5) at.y += ground_at(at.xz) - ground_at(foot.xz);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    float from_middle = length(across_it), soft = fwidth(from_middle);
    if (mode == 0) {
        // As thick for a man as for a ship, nearly.
        float in_metres = (1.0 - from_middle) * reach, thick = 0.11 + 0.02 * reach, edge = soft * reach;
        float ring = smoothstep(0.03 - edge, 0.03 + edge, in_metres) * (1.0 - smoothstep(thick - edge, thick + edge, in_metres));
        float dark = smoothstep(0.0, 0.03, in_metres) * (1.0 - smoothstep(thick, thick + 0.08, in_metres));
        result = vec4(mix(vec3(0.0), screen_of(mix(owner, vec3(1.0), 0.35)), ring), max(ring * 0.95, dark * 0.4));
    } else if (mode == 1) {
        vec2 edge = vec2(0.035, 0.035 * bar_width / bar_height), inner = abs(across_it);
        bool framed = inner.x > 1.0 - edge.x || inner.y > 1.0 - edge.y;
        vec3 fill = mix(vec3(0.85, 0.16, 0.10), vec3(0.36, 0.80, 0.24), smoothstep(0.25, 0.75, health));
        result = vec4(framed ? vec3(0.05) : across_it.x * 0.5 + 0.5 < health ? fill * (1.08 + 0.25 * across_it.y) : vec3(0.14, 0.12, 0.11), 0.92);
    } else if (mode == 2) result = vec4(vec3(0.05, 0.05, 0.07), 0.45 * (1.0 - smoothstep(0.1, 1.0, from_middle)));
    else {
        // Foam along two lines that part behind the ship, and a troubled strip between them. +z is aft.
        float aft = clamp(across_it.y * 0.5 + 0.5, 0.0, 1.0), side = abs(across_it.x);
        float ripple = 0.6 + 0.25 * sin(at.x * 3.1 + at.z * 1.7) + 0.25 * sin(at.z * 4.3 - at.x * 2.2);
        float line = 1.0 - smoothstep(0.02, 0.07 + 0.10 * aft, abs(side - mix(0.10, 0.72, aft)));
        float strip = (1.0 - smoothstep(0.05, 0.16 + 0.14 * aft, side)) * 0.8;
        float fade = smoothstep(0.04, 0.16, aft) * pow(1.0 - aft, 1.6);
        result = vec4(finish(vec3(0.8, 0.86, 0.88) * sun_light.rgb * 0.8, at), clamp((line + strip) * ripple * fade * health * 0.8, 0.0, 0.75));
    }
}
#endif
