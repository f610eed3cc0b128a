// What people live on: bushes that stir in the wind, mines, and animals that walk, graze and fall.
#include "tolvar/match/fog"
uniform sampler2D source_albedo;
uniform sampler2D shade_map;     // red: open to the sky
uniform float seconds;
uniform float step_fraction;     // of the step that is drawn
uniform bool animal;
uniform bool leaves;
uniform float picked;            // share of the berries that are gone
uniform float ore_glint;
between vec3 at;
between vec3 facing;
between vec3 in_model;
between vec2 in_picture;
flat between float own;

#ifdef VERTEX
mat2 turn(float a) { return mat2(cos(a), sin(a), -sin(a), cos(a)); }
void main() {
    vec3 p = point, n = normal;
    own = instance_custom.x;
    vec2 back = vec2(0.0);
    if (animal) {  // custom: its own number, how far it has fallen, where it was a step ago; colour: its turn since
        float fall = instance_custom.y, rest = 1.0 - step_fraction, pace = min(length(instance_custom.zw) * 10.0, 2.0);
        back = instance_custom.zw * rest;
        float walks = min(pace * 1.5, 1.0), stride = seconds * (3.0 + 3.5 * pace) + own * 40.0;
        float leg = smoothstep(0.85, 0.1, p.y) * (1.0 - smoothstep(0.35, 0.6, p.z));
        p.z += leg * 0.24 * walks * sin(stride + (p.x * p.z > 0.0 ? 0.0 : 3.14));
        p.y += 0.03 * walks * abs(sin(stride));
        // Now and then it eats, with its head in the grass.
        float grazes = (1.0 - walks) * (1.0 - fall) * smoothstep(-0.1, 0.3, sin(seconds * 0.45 + own * 50.0));
        float head = smoothstep(0.30, 0.62, p.z) * smoothstep(0.75, 1.0, p.y) * grazes;
        vec2 neck = vec2(1.15, 0.42);  // y, z
        p.yz = neck + turn(-1.75 * head) * (p.yz - neck);
        n.yz = turn(-1.75 * head) * n.yz;
        float lies = 1.5 * fall * fall;
        p.xy = turn(lies) * p.xy + vec2(0.0, 0.22 * fall);
        n.xy = turn(lies) * n.xy;
        float missing = -instance_colour.r * rest;
        p.zx = turn(missing) * p.zx;
        n.zx = turn(missing) * n.zx;
    }
    at = placed(p);
    at.xz += back;
    if (leaves) at.xz += vec2(0.05, 0.02) * max(p.y - 0.2, 0.0) * sin(seconds * 1.7 + at.x * 1.3 + at.z * 0.7 + p.y * 2.0);
    facing = turned(n);
    in_model = point;
    in_picture = uv;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#else
bool is_picked() {
    vec3 c = texture(source_albedo, in_picture).rgb, cell = floor(in_model * 3.0);
    return picked > 0.0 && c.r > 1.6 * c.g && fract(sin(dot(cell, vec3(12.9, 78.2, 37.7)) + own * 9.0) * 4375.5) < picked;
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    if (is_picked()) discard;
    vec3 c = texture(source_albedo, in_picture).rgb, n = normalize(facing);
    float shade = texture(shade_map, in_picture).r;
    if (leaves) shade = 0.6 + 0.4 * shade, c *= 1.45;  // light comes through them
    if (animal || leaves) c *= 0.88 + 0.24 * fract(own * 7.3);
    if (!animal && c.r < 1.6 * c.g) c = under_snow(c, n, at, leaves ? 0.75 : 0.9);  // berries show
    float sun = max(dot(n, to_sun.xyz), 0.0);
    if (sun > 0.0) sun *= sunlight(at, n) * (0.5 + 0.5 * shade);
    vec3 light = sun_light.rgb * sun + skylight(n) * open_sky() * (0.2 + 0.8 * shade);
    // Gold winks here and there.
    vec3 grain = floor(in_model * 7.0);
    float wink = fract(sin(dot(grain, vec3(12.9, 78.2, 37.7))) * 4375.5);
    float metal = ore_glint * smoothstep(0.12, 0.3, c.r - c.b);
    c += metal * vec3(1.0, 0.75, 0.3) * (0.12 + 1.6 * pow(max(sin(seconds * (0.6 + wink) + wink * 60.0), 0.0), 40.0) * step(0.6, wink));
    result = vec4(seen(c, light, at), 1.0);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (is_picked()) discard;
}
#endif
