// Ploughed earth. An instance's last custom value: below 1 how far the field is sown, above it 2 less how well it stands.
#include "tolvar/match/fog"
#include "tolvar/match/on_ground"
between vec3 at;
between vec3 in_field;  // x and z, and how much of a ridge this is
between float place;
flat between float state;
#ifdef VERTEX
void main() {
    state = instance_custom.a;
    place = custom.y;
    float ploughed = smoothstep(0.0, 0.06, state - place * 0.9 + 0.02);
    in_field = vec3(point.x, custom.x, point.z);
    at = placed(point);
    at.y = ground(at.xz) + 0.035 + 0.16 * custom.x * ploughed;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
float grain(vec2 p) {
    vec2 i = floor(p), f = smoothstep(0.0, 1.0, fract(p));
    vec4 a = fract(sin(vec4(0.0, 1.0, 57.0, 58.0) + dot(i, vec2(1.0, 57.0))) * 43758.5);
    return mix(mix(a.x, a.y, f.x), mix(a.z, a.w, f.x), f.y);
}
void main() {
    float ploughed = smoothstep(0.0, 0.06, state - place * 0.9 + 0.02), crumbs = grain(at.xz * 7.0) * 0.6 + grain(at.xz * 19.0) * 0.4;
    vec3 earth = mix(vec3(0.155, 0.095, 0.048), vec3(0.30, 0.20, 0.105), in_field.y * 0.75 + crumbs * 0.35);
    vec3 c = mix(vec3(0.34, 0.26, 0.13) * (0.85 + 0.3 * crumbs), earth, ploughed);
    float far = state >= 1.0 ? smoothstep(120.0, 160.0, distance(at, eye.xyz)) : 0.0;  // no wheat is drawn so far away
    if (far > 0.0) {  // tufts of ears with shade between them, here fuller, there thinner
        float ears = smoothstep(0.25, 0.75, 0.3 * in_field.y + 0.9 * grain(at.xz * vec2(2.6, 2.1))), full = grain(at.xz * 0.9);
        c = mix(c, mix(vec3(0.22, 0.11, 0.022), vec3(0.56, 0.305, 0.05), ears) * (0.82 + 0.35 * full) * (1.0 - 0.5 * (state - 1.0)), far);
    }
    float edge = 2.965 - max(abs(in_field.x), abs(in_field.z)) - 0.30 * grain(at.xz * 1.7) + 0.45 * far;  // ears hang over it
    vec3 n = normalize(cross(dFdx(at), dFdy(at)));
    n = normalize(mix(vec3(0.0, 1.0, 0.0), n.y < 0.0 ? -n : n, 0.7));
    c = under_snow(c, n, at, 0.8 * smoothstep(0.3, 0.7, crumbs + 0.3 * in_field.y));
    result = vec4(seen(c, daylight(at, n), at), smoothstep(0.0, 0.35, edge));
}
#endif
