// Ships, vehicles and planes. uv2.x says which part of the model a corner belongs to: 0 fixed, 1 barrel or propeller,
// 2 turret, 3 wheel or fan, 4 leg. Models look along +x, or -x where hull_forward is -1.
#include "engine/light"
#include "tolvar/unit_place"
uniform sampler2D albedo_tex;    // alpha: 1 is paint, 0 the owner's colour
uniform int lift;                // 0 vehicle, 1 plane, 2 ship
uniform float hull_forward;      // default 1
uniform vec2 hull_half;          // half its length and width
uniform vec4 turret;             // pivot; w: whether it turns
uniform vec4 barrel_kick;        // w: whether it kicks
uniform vec3 recoil;             // of the whole hull
uniform int spin_kind;           // 1 wheels, 2 propellers, 3 fans
uniform int spin_part;
uniform int spin_count;
uniform float spin_speed;
uniform vec4 spin_hubs[10];      // w: radius of a wheel
uniform float leg_hip;           // height
uniform vec3 leg_stride;         // strides a metre, swing in radians, lift
uniform float game_time;
between vec3 at;
between vec3 facing;
between vec2 in_picture;
between vec3 owner;
between vec2 harm;               // x: flash of a hit, y: burnt
#ifdef VERTEX
float angle_now(float packed_pair) {  // two angles in one number: a step ago and now
    float high = floor(packed_pair / 4096.0), low = packed_pair - high * 4096.0;
    return mix(high, low, unit_motion_alpha) / 4095.0 * 1.6 - 0.8;
}

// 1 at the shot, and back within half a second.
float kick() {
    float since = since_blow() - SHOT_SHOWS;
    return since < 0.0 ? 0.0 : smoothstep(0.0, 0.04, since) * (1.0 - smoothstep(0.06, 0.5, since));
}

void spin(inout vec3 p, inout vec3 n) {
    vec4 hub = spin_hubs[0];
    float nearest = 1e9;
    for (int i = 0; i < spin_count; ++i) {
        vec3 away = p - spin_hubs[i].xyz;
        float far = spin_kind == 1 ? length(away.xy) - spin_hubs[i].w : spin_kind == 2 ? length(away.yz) : length(away.xz);
        if (far < nearest) nearest = far, hub = spin_hubs[i];
    }
    vec3 q = p - hub.xyz;
    if (spin_kind == 1) {
        float angle = -gone() * hull_forward / max(hub.w * row1.y, 0.02);
        q.xy = spun_by(q.xy, angle), n.xy = spun_by(n.xy, angle);
    } else if (!is_corpse()) {
        float angle = game_time * spin_speed;
        if (spin_kind == 2) q.yz = spun_by(q.yz, angle), n.yz = spun_by(n.yz, angle);
        else q.xz = spun_by(q.xz, angle), n.xz = spun_by(n.xz, angle);
    }
    p = hub.xyz + q;
}

void main() {
    vec3 p = point, n = normal;
    int part = int(uv2.x + 0.5);
    float kicked = kick(), dead = is_corpse() ? seconds_dead() : 0.0;
    if (spin_kind > 0 && part == spin_part) spin(p, n);
    if (part == 1 && barrel_kick.w > 0.0) p += barrel_kick.xyz * kicked;
    if (turret.w > 0.0 && (part == 1 || part == 2)) {
        float turned_in_step = ((fract(instance_custom.x) - 0.05) / 0.9 * 2.0 - 1.0) * 3.14159265;
        float angle = -(instance_custom.z - rest_of_step() * turned_in_step);
        p.xz = turret.xz + spun_by(p.xz - turret.xz, angle);
        n.xz = spun_by(n.xz, angle);
    }
    if (part == 4 && leg_hip > 0.0) {
        float phase = gone() * hull_forward * leg_stride.x + (p.z > 0.0 ? 3.1416 : 0.0);
        float swing = leg_stride.y * clamp(length(vec2(row0.y, row2.y)) * 12.0, 0.0, 1.0);
        p.x += sin(sin(phase) * swing) * (leg_hip - p.y);
        p.y += leg_stride.z * max(0.0, cos(phase)) * swing / max(leg_stride.y, 0.01);
    }
    p += recoil * kicked;

    // The hull's own lie, seen along its way.
    float pitch = angle_now(row2.x), roll = angle_now(row2.z), low = 0.0;
    if (lift == 2) {
        float swell = game_time + stand().x * 0.21 + stand().z * 0.17;  // one that sinks is told its lie
        pitch += 0.018 * sin(swell * 1.1), roll += 0.03 * sin(swell * 0.83);
    } else if (lift == 1 && is_corpse()) pitch -= 0.7 * smoothstep(0.0, 0.8, dead), roll += 1.1 * smoothstep(0.0, 1.5, dead);
    else if (lift == 0 && is_corpse()) {
        roll += 0.16 * smoothstep(0.0, 0.35, dead);
        low = sin(abs(roll)) * hull_half.y;  // it rests on the edge of its tracks
    }
    p.xz *= hull_forward, n.xz *= hull_forward;
    p.xy = spun_by(p.xy, pitch), n.xy = spun_by(n.xy, pitch);
    p.yz = spun_by(p.yz, roll), n.yz = spun_by(n.yz, roll);
    p.xz *= hull_forward, n.xz *= hull_forward;
    p.y += low;

    // Of the turn only the first row is left; the third holds the lean.
    float back = -rest_of_step() * row1.z, c = cos(back), s = sin(back);
    vec2 turn = vec2(c * row0.x - s * row0.z, c * row0.z + s * row0.x);
    at = stand() + vec3(turn.x * p.x + turn.y * p.z, row1.y * p.y, turn.x * p.z - turn.y * p.x);
    facing = vec3(turn.x * n.x + turn.y * n.z, row1.y * n.y, turn.x * n.z - turn.y * n.x);
    in_picture = uv;
    owner = light_of(instance_colour.rgb);
    harm = vec2(flash_of_blow(), is_corpse() ? lift == 2 ? 0.8 * smoothstep(0.0, 3.0, dead) : smoothstep(0.0, 0.5, dead) : 0.0);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 c = texture(albedo_tex, in_picture);
    vec3 paint = painted(c, owner);
    paint = mix(paint, vec3(0.018, 0.016, 0.015) + paint * 0.12, harm.y);
    vec3 n = normalize(facing), light = paint * daylight(at, n);
    // Painted like the land below, planes would be lost over it: the sky shines on their upper sides, most along the edges.
    if (lift == 1) light += skylight(n) * max(n.y, 0.0) * (0.05 + 0.45 * pow(1.0 - abs(dot(n, normalize(eye.xyz - at))), 3.0)) * (1.0 - harm.y);
    result = vec4(finish(flashing(light, harm.x), at), 1.0);
}
#endif
