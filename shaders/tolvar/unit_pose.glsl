// People on their bones.
#include "tolvar/unit_place"
#include "tolvar/unit_bones"
#ifdef VERTEX
uniform sampler2D animation_tex;  // six clips for everybody
uniform int role;
uniform float body_floor;
uniform float body_scale;         // default 1
uniform sampler2D motion_tex;     // up to sixteen of the role's own
uniform float motion_width;       // texels of a row; 0: the role has none
uniform int motion_first;
uniform float clip_seconds[16];
uniform float clip_speed[16];     // metres a second on the ground; 0: the clip goes by time
uniform int clip_once;            // a bit for each clip that stays at its end
uniform float game_time;

const float COMMON_SECONDS[6] = float[6](2.0, 0.8, 1.0, 1.2, 1.0, 0.8);

Pose own_pose(int clip, float seconds) {
    float share = seconds / max(0.05, clip_seconds[clip]);
    if (clip == 0) {
        // Who waits stands in one of two ways, breathing: half of the clip holds each. When he began tells which.
        int began = int(floor((game_time - seconds) * 10.0 + 0.5));
        return pose_at(motion_first + (began >> 2 & 1) * 16, 6.5 - 6.5 * cos(6.2832 * share), true);
    }
    return pose_at(motion_first + clip * 32, share * 32.0, (clip_once >> clip & 1) == 1);
}

// Build, skin and hair tell him from others of his kind, each from -1 to 1. He has a number from 2 on; 1 and less is nobody.
vec3 himself() { return sin(max(instance_colour.a - 1.0, 0.0) * vec3(2.4, 3.9, 5.3)); }

// The body as it stands at this moment, in the world.
void pose_body(out vec3 at, out vec3 facing) {
    at = point, facing = normal;
    int code = int(instance_custom.x + 0.5);
    if (motion_width <= 0.0) {
        int clip = min(code, 5);
        float since = is_corpse() ? seconds_dead() : game_time - instance_custom.y;
        carry(animation_tex, 26, pose_at((role * 6 + clip) * 32, since / COMMON_SECONDS[clip] * 32.0, clip == 3), at, facing);
    } else {
        int clip = code & 15, blend = code >> 4 & 3, before = code >> 6 & 15;
        float passed = unit_motion_alpha * 0.1, speed = clip_speed[clip];
        // Feet go as far as the body does.
        if (speed > 0.0 && (code & 1024) == 0) passed = unit_motion_alpha * min(length(vec2(row0.y, row2.y)) / speed, 0.15);
        float since = float(blend - 1) + unit_motion_alpha;  // steps
        vec3 was = at, was_facing = facing;
        for (int i = blend > 0 ? 0 : 1; i < 2; ++i) {
            vec3 p = point, n = normal;
            bool old = i == 0;
            carry(motion_tex, int(motion_width), own_pose(old ? before : clip, old ? instance_custom.z + since * 0.1 : is_corpse() ? seconds_dead() : instance_custom.y + passed), p, n);
            float share = i == 0 || blend == 0 ? 1.0 : smoothstep(0.0, 3.0, since);
            at = mix(at, p, share), facing = mix(facing, n, share);
        }
    }
    at = vec3(at.x, at.y - body_floor, at.z) * body_scale;
    at.xy *= 1.0 + himself().xy * vec2(0.05, 0.04);  // not the length of his stride
    float hurt = seconds_hurt();
    if (hurt < 0.26) at.z -= 0.025 * sin(3.1416 * hurt / 0.26) * clamp(at.y, 0.0, 1.8);  // a flinch
    at = stand() + heading(at);
    facing = heading(facing);
}
#endif
