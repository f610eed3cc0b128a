// Siege machines, carts and wild animals. They look along +x. uv2.x says which part of the model a corner belongs to:
// 0 fixed, 1 barrel, ram or an arm's stone, 3 wheel, 4 leg.
#include "engine/light"
#include "tolvar/unit_place"
uniform sampler2D albedo_tex;    // alpha: 1 is paint, 0 the owner's colour
uniform int part_role;           // 0 a machine, 1 and 2 the early ram's log and wheels, 3 an animal, 4 a stiff rider, 5 a throwing arm
uniform vec3 pivot;              // of the arm, or of what a rider holds
uniform float prop_couch;        // radians by which he lowers it to strike
uniform float arm_swing;         // radians
uniform vec4 barrel_kick;
uniform float ram_strike;        // metres ahead
uniform vec4 wheel_axles[6];     // x, height, radius
uniform int wheel_count;
uniform vec4 legs;               // height of the hips, x of the front and of the hind ones
uniform vec3 leg_stride;         // strides: how quick, how wide
uniform float gait_scale;        // default 1
between vec3 at;
between vec3 facing;
between vec2 in_picture;
between vec3 owner;
between vec2 harm;               // x: flash of a hit, y: burnt
#ifdef VERTEX
void swing_leg(inout vec3 p, inout vec3 n, float hip, float front, float hind, float strides, float reach) {
    bool is_front = abs(p.x - front) < abs(p.x - hind);
    float phase = gone() * strides + (is_front == (p.z > 0.0) ? 3.1416 : 0.0);
    float angle = sin(phase) * reach * clamp(length(vec2(row0.y, row2.y)) * 12.0, 0.0, 1.0);
    vec2 joint = vec2(is_front ? front : hind, hip);
    p.xy = joint + spun_by(p.xy - joint, angle);
    n.xy = spun_by(n.xy, angle);
}

void main() {
    vec3 p = point, n = normal;
    int part = part_role == 1 ? 1 : part_role == 2 ? 3 : int(uv2.x + 0.5);
    float since = since_blow(), dead = is_corpse() ? seconds_dead() : 0.0;
    if (part == 3 && wheel_count > 0) {
        vec4 axle = wheel_axles[0];
        for (int i = 1; i < wheel_count; ++i)
            if (abs(p.x - wheel_axles[i].x) < abs(p.x - axle.x)) axle = wheel_axles[i];
        float angle = -gone() / max(axle.z * row1.y, 0.02);
        p.xy = axle.xy + spun_by(p.xy - axle.xy, angle), n.xy = spun_by(n.xy, angle);
    }
    if (part == 4 && legs.x > 0.0) swing_leg(p, n, legs.x, legs.y, legs.z, leg_stride.x * 0.5, leg_stride.y);
    if (part_role == 3) {
        // A wolf: its legs, a bound in its back, and a snap of the head when it bites.
        float hip = 0.45, run = gone() * 3.2 / gait_scale, moves = clamp(length(vec2(row0.y, row2.y)) * 12.0, 0.0, 1.0);
        if (part == 4) swing_leg(p, n, hip, 0.28, -0.28, 3.2 / gait_scale, 0.6);
        else p.y += 0.03 * moves * sin(run * 2.0 + p.x * 2.0);
        p.x += 0.16 * smoothstep(0.1, 0.5, p.x) * sin(clamp((since - 0.2) / 0.5, 0.0, 1.0) * 3.1416);  // the blow lands at 0.45
    }
    if (part_role == 4) {
        float lowered = smoothstep(0.0, 0.4, since) * (1.0 - smoothstep(0.7, 1.2, since));
        p.xy = pivot.xy + spun_by(p.xy - pivot.xy, -prop_couch * lowered), n.xy = spun_by(n.xy, -prop_couch * lowered);
        p.y += 0.05 * clamp(length(vec2(row0.y, row2.y)) * 6.0, 0.0, 1.0) * abs(sin(gone() * 1.5));  // each stride lifts both
    }
    if (part_role == 5) {
        // Up at once, and slowly back. The stone flies when the arm is up, and a new one is laid in at the end.
        float up = smoothstep(0.0, 0.32, since) * (1.0 - smoothstep(0.6, 2.6, since));
        if (part == 1 && since > 0.32 && since < 2.6) p = pivot;
        p.xy = pivot.xy + spun_by(p.xy - pivot.xy, arm_swing * up), n.xy = spun_by(n.xy, arm_swing * up);
    }
    if (part == 1) {
        p += barrel_kick.xyz * smoothstep(0.0, 0.04, since - SHOT_SHOWS) * (1.0 - smoothstep(0.06, 0.7, since - SHOT_SHOWS));
        float hits = smoothstep(-0.14, 0.0, since);  // the ram is drawn back before its blow lands
        p.x += ram_strike * (hits * (1.0 - smoothstep(0.06, 0.8, since)) - smoothstep(-0.6, -0.2, since) * (1.0 - hits));
    }
    if (is_corpse()) {  // over on its side
        bool is_alive = part_role == 3 || part_role == 4;  // was, that is
        bool is_drawn = legs.x > 0.0;                      // by horses: nothing of it burns
        bool is_pair = legs.y < 0.9, is_pole = is_pair && abs(p.z) < 0.05;
        bool is_horse = is_drawn && p.x > legs.z - 0.35 && !is_pole;
        float side = is_drawn && heading(vec3(0.0, 0.0, 1.0)).z < 0.0 ? -1.0 : 1.0;  // with the back to the camera: else they seem to stand
        float own = is_horse && is_pair ? sign(p.z) : 0.0;  // a pair needs room to lie
        vec2 foot = vec2(0.0, own * 0.3);
        float low = is_horse ? 0.2 : 0.6 * (is_drawn ? 1.0 - smoothstep(legs.z - 0.3, legs.y, p.x) : 1.0);
        float roll = (is_alive || is_horse ? 1.45 : is_drawn ? 1.25 : 0.5) * smoothstep(0.0, 0.7, dead);
        p.yz = foot + spun_by(p.yz - foot, side * roll), n.yz = spun_by(n.yz, side * roll);
        p.y += is_alive ? 0.1 * smoothstep(0.3, 0.7, dead) : sin(roll) * low;
        p.z += own * 0.5 * smoothstep(0.0, 0.7, dead);
    }
    at = stand() + heading(p);
    facing = heading(n);
    in_picture = uv;
    owner = light_of(instance_colour.rgb);
    harm = vec2(flash_of_blow(), part_role == 3 || part_role == 4 || legs.x > 0.0 ? 0.0 : smoothstep(0.2, 1.5, dead));
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 c = texture(albedo_tex, in_picture);
    vec3 paint = painted(c, owner);
    paint = mix(paint, vec3(0.02) + paint * 0.15, harm.y);
    result = vec4(finish(flashing(paint * daylight(at, normalize(facing)), harm.x), at), 1.0);
}
#endif
