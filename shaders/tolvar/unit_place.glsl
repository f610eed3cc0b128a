// Where a unit stands at this moment. Its instance is no ordinary matrix: view/units/unit_renderer.h.
uniform float unit_motion_alpha;  // default 1
#ifdef VERTEX
float rest_of_step() { return 1.0 - unit_motion_alpha; }

vec3 heading(vec3 v) {  // turned as the unit is, and as large
    v = vec3(row0.x * v.x + row0.z * v.z, row1.y * v.y, row2.x * v.x + row2.z * v.z);
    float back = -rest_of_step() * row1.z, c = cos(back), s = sin(back);
    return vec3(c * v.x + s * v.z, v.y, c * v.z - s * v.x);
}
vec3 stand() { return vec3(row0.w, row1.w, row2.w) - rest_of_step() * vec3(row0.y, row1.x, row2.y); }

// How far a machine, a hull or an animal has gone, in metres: wheels and legs go by it.
float gone() { return instance_colour.a - rest_of_step() * length(vec2(row0.y, row2.y)); }
vec2 spun_by(vec2 v, float angle) { return vec2(v.x * cos(angle) - v.y * sin(angle), v.x * sin(angle) + v.y * cos(angle)); }

bool is_corpse() { return instance_custom.w > 0.0; }
float seconds_dead() { return max(0.0, instance_custom.w - 1.0 - rest_of_step() * 0.1); }
// Since the last blow that hurt it; large when all is well. The blow lands when the step begins to be drawn.
float seconds_hurt() { return instance_custom.w < 0.0 ? -instance_custom.w - 0.001 + unit_motion_alpha * 0.1 : 1000.0; }
float flash_of_blow() { return 1.0 - smoothstep(0.0, 0.16, seconds_hurt()); }

const float SHOT_SHOWS = 0.1;  // the flash and the shell come so long after a blow began
// Seconds since a blow began, for those without clips of their own. Below 0 before, and when there is none.
float since_blow() {
    return instance_custom.y < 0.0 && int(instance_custom.x) == 2 && !is_corpse() ? -instance_custom.y - 1.0 + unit_motion_alpha * 0.1 : -1.0;
}
#endif
#ifndef VERTEX
// The colour of a machine's picture; where its alpha falls, its owner's.
vec3 painted(vec4 c, vec3 owner) { return mix(owner * dot(c.rgb, vec3(0.3, 0.6, 0.1)) * 1.25, c.rgb, c.a); }
// In the thick of a fight the sky is seen by heads and shoulders alone: there each stands out against the next.
float in_crowd(float high) { return mix(0.62, 1.14, smoothstep(0.1, 2.4, high)); }
vec3 flashing(vec3 light, float by) { return light * (1.0 + 0.7 * by) + 0.03 * by; }  // where a blow has hurt
#endif
