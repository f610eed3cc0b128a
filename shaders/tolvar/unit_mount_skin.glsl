// Riders and their horses, on the bones of the horse's clips: 0 idle, 1 walk, 2 trot, 3 gallop, 4 attack, 5 die, 6 charge.
#include "engine/light"
#include "tolvar/unit_place"
#include "tolvar/unit_bones"
uniform sampler2D albedo_tex;    // alpha: 1 is paint, 0 the owner's colour
uniform sampler2D motion_tex;
uniform int motion_first;
uniform float clip_seconds[8];
uniform float clip_stride[8];    // metres on the ground in a cycle; 0: the clip goes by time
uniform int clip_once;
uniform float turn_radius;
uniform bool prop;
uniform float prop_team;
uniform bool horse;
between vec3 at;
between vec3 facing;
between vec2 in_picture;
between float polish;
between vec3 owner;
between float flash;
between float high;              // metres above the hooves
flat between vec2 own;           // which of his kind this is, 0 to 1
#ifdef VERTEX
// `time`: a share of the cycle for strides, -(1 + seconds) for blows, else seconds; `steps` since it was told.
Pose gait_pose(int gait, float time, float steps) {
    float length_s = max(0.05, clip_seconds[gait]), share;
    if (gait == 5) share = seconds_dead() / length_s;
    else if (clip_stride[gait] > 0.0) {
        float metres = max(length(vec2(row0.y, row2.y)), abs(row1.z) * turn_radius);
        share = time + steps * min(metres * length_s / clip_stride[gait], 0.15) / length_s;
    } else share = max(0.0, (time < 0.0 ? -time - 1.0 : time) + steps * 0.1) / length_s;
    return pose_at(motion_first + gait * 32, share * 32.0, (clip_once >> gait & 1) == 1);
}

void main() {
    int code = int(instance_custom.x + 0.5), gait = code & 15, blend = code >> 4 & 3, before = code >> 6 & 15;
    int width = textureSize(motion_tex, 0).x;
    vec3 p = point, n = normal;
    carry(motion_tex, width, gait_pose(gait, instance_custom.y, unit_motion_alpha), p, n);
    if (blend > 0) {
        vec3 old = point, old_n = normal;
        float since = float(blend - 1) + unit_motion_alpha, share = smoothstep(0.0, 3.0, since);
        carry(motion_tex, width, gait_pose(before, instance_custom.z, since), old, old_n);
        p = mix(old, p, share), n = mix(old_n, n, share);
    }
    at = stand() + heading(p);
    facing = heading(n);
    in_picture = uv;
    polish = prop ? uv2.x : 0.0;
    owner = light_of(instance_colour.rgb);
    own = fract(instance_colour.a * vec2(0.618034, 0.381966) + vec2(0.0, 0.5 * instance_colour.a));
    flash = flash_of_blow();
    high = at.y - stand().y;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 c = texture(albedo_tex, in_picture);
    float owned = (1.0 - c.a) * (prop ? step(0.01, prop_team) : 1.0);
    if (horse) {  // bays, dark ones, chestnuts and greys
        float grey = dot(c.rgb, vec3(0.3, 0.55, 0.15));
        vec3 coat = own.x < 0.35 ? c.rgb : own.x < 0.6 ? c.rgb * vec3(0.50, 0.46, 0.46) : own.x < 0.85 ? c.rgb * vec3(1.40, 1.12, 0.90) : vec3(0.05 + 2.1 * grey);
        c.rgb = mix(c.rgb, coat, c.a);
    } else if (!prop) c.rgb *= 0.86 + 0.28 * own.y;
    vec3 paint = c.rgb * mix(vec3(1.0), owner * 1.75, owned), n = normalize(facing);
    vec3 light = paint * daylight(at, n), half_way = normalize(to_sun.xyz + normalize(eye.xyz - at));
    light += polish * sun_light.rgb * step(0.0, dot(n, to_sun.xyz)) * pow(max(dot(n, half_way), 0.0), 40.0) * 0.5;
    light *= in_crowd(high);
    result = vec4(finish(flashing(light, flash), at), 1.0);
}
#endif
