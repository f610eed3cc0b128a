// Wheat: it comes up row by row behind the sower, and stands golden when the field is ready.
#include "tolvar/match/fog"
#include "tolvar/match/on_ground"
uniform sampler2D cards;   // four clumps side by side
uniform float seconds;
between vec3 at;
between vec2 in_picture;
between float top;
flat between vec3 kind;    // how ripe, how worn, its own number
#ifdef VERTEX
void main() {
    float state = instance_custom.a, grown = state >= 1.0 ? 1.0 : clamp((state - custom.z * 0.9) * 2.0, 0.0, 0.45);
    float worn = max(state - 1.0, 0.0);
    kind = vec3(state >= 1.0 ? 1.0 : 0.0, worn, custom.y);
    if (custom.y < worn * 0.8 - 0.1) grown *= 0.25;  // trodden down
    vec3 foot = placed(vec3(uv2.x, 0.0, uv2.y));
    float leaves_at = mix(140.0, 168.0, custom.y);  // metres from the eye: one after the other, before the whole field is left out
    grown *= smoothstep(leaves_at, leaves_at - 18.0, distance(foot, eye.xyz));
    top = custom.x;
    vec3 p = vec3(uv2.x, 0.0, uv2.y) + (point - vec3(uv2.x, 0.0, uv2.y)) * vec3(0.35 + 0.65 * grown, grown, 0.35 + 0.65 * grown);
    at = placed(p);
    float wave = sin(at.x * 0.55 + at.z * 0.3 - seconds * 1.6) + 0.4 * sin(at.x * 1.7 - seconds * 3.1 + custom.y * 6.0);
    at.xz += vec2(0.075, 0.03) * wave * top * grown;
    at.y = ground(foot.xz) + 0.12 + p.y;
    in_picture = uv;
    gl_Position = screen_from_world * vec4(grown > 0.0 ? at : foot - vec3(0.0, 50.0, 0.0), 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 c = texture(cards, in_picture);
    c.a = clamp((c.a - 0.45) / max(fwidth(c.a), 0.001) + 0.5, 0.0, 1.0);
    if (c.a < 0.02) discard;
    float bright = dot(c.rgb, vec3(0.3, 0.55, 0.15));
    c.rgb = mix(vec3(0.42, 0.62, 0.16) * bright * 1.5, c.rgb * vec3(1.07, 0.93, 0.75), kind.x) * (0.88 + 0.24 * kind.z);
    c.rgb *= mix(0.5, 1.08, top) * (1.0 - 0.35 * kind.y);
    c.rgb = under_snow(c.rgb, vec3(0.0, 0.30 + 0.35 * top, 0.0), at, 0.7);
    result = vec4(seen(c.rgb, daylight(at, normalize(vec3(-0.15, 0.9, 0.35))), at), c.a);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(cards, in_picture).a < 0.45) discard;
}
#endif
