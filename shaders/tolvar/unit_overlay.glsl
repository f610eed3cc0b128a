// Marks at a unit: 0 the ring of a chosen one, 1 its health, 2 the soft dark where it touches the ground, 3 a wake.
#include "engine/light"
#include "tolvar/unit_place"
uniform int mode;
uniform float bar_width;   // default 1.8125
uniform float bar_height;  // default 0.174
between vec3 at;
between vec2 across_it;    // -1 to 1
between vec3 owner;
between float health;
#ifdef VERTEX
void main() {
    vec3 foot = stand();
    across_it = uv * 2.0 - 1.0;
    owner = light_of(instance_colour.rgb);
    health = instance_custom.z;
    if (mode == 1) at = foot + normalize(across.xyz) * point.x + normalize(upward.xyz) * point.y;  // looks at the camera
    else at = foot + heading(point);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    float from_middle = length(across_it), soft = fwidth(from_middle);
    if (mode == 0) {
        float ring = smoothstep(0.80 - soft, 0.80 + soft, from_middle) * (1.0 - smoothstep(0.96 - soft, 0.96 + soft, from_middle));
        float dark = smoothstep(0.70, 0.80, from_middle) * (1.0 - smoothstep(0.96, 1.0, from_middle));
        result = vec4(mix(vec3(0.0), screen_of(mix(owner, vec3(1.0), 0.35)), ring), max(ring * 0.95, dark * 0.4));
    } else if (mode == 1) {
        vec2 edge = vec2(0.035, 0.035 * bar_width / bar_height), inner = abs(across_it);
        bool framed = inner.x > 1.0 - edge.x || inner.y > 1.0 - edge.y;
        vec3 fill = mix(vec3(0.85, 0.16, 0.10), vec3(0.36, 0.80, 0.24), smoothstep(0.25, 0.75, health));
        result = vec4(framed ? vec3(0.05) : across_it.x * 0.5 + 0.5 < health ? fill * (1.08 + 0.25 * across_it.y) : vec3(0.14, 0.12, 0.11), 0.92);
    } else if (mode == 2) result = vec4(vec3(0.05, 0.05, 0.07), 0.34 * (1.0 - smoothstep(0.1, 1.0, from_middle)));
    else {
        // Foam along two lines that part behind the ship. +z is aft.
        float aft = across_it.y * 0.5 + 0.5, line = abs(abs(across_it.x) - mix(0.08, 0.8, aft));
        float foam = (1.0 - smoothstep(0.0, 0.10 + 0.14 * aft, line)) + 0.5 * (1.0 - smoothstep(0.0, 0.3, abs(across_it.x))) * (1.0 - aft);
        result = vec4(finish(vec3(0.85, 0.9, 0.92) * sun_light.rgb, at), clamp(foam * (1.0 - aft) * health * 0.7, 0.0, 0.8));
    }
}
#endif
