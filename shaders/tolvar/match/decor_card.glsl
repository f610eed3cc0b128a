// Reeds and meadow flowers: crossed pictures from the last row of the trees' sheet, lit as the ground they stand on.
#include "tolvar/match/fog"
uniform sampler2D cards;
uniform float seconds;
uniform bool dry, frost;
between vec3 at;
between vec2 in_picture;
between vec2 rise;  // x: 0 at the foot, 1 at the top; y: how much of that is under water
#ifdef VERTEX
void main() {
    at = placed(point * smoothstep(100.0, 85.0, eye.y));  // left out when the eye is higher: until then it shrinks
    rise = vec2(colour.r, instance_custom.z);
    float own = instance_custom.y * 6.283;
    at.xz += vec2(sin(seconds * 1.4 + own + at.x * 0.08), 0.5 * sin(seconds * 1.1 + own)) * 0.14 * rise.x * rise.x;
    in_picture = vec2((instance_custom.x + 0.01 + 0.98 * uv.x) / 8.0, (3.01 + 0.98 * uv.y) / 4.0);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 blade = texture(cards, in_picture);
    float cover = clamp((blade.a - 0.5) / max(fwidth(blade.a), 0.001) + 0.5, 0.0, 1.0);
    if (cover < 0.2 || rise.x > 0.92 || rise.x < rise.y) discard;  // up there, small copies of the sheet show what stands above in it
    vec3 paint = blade.rgb * (0.85 + 0.2 * rise.x);
    float grey = dot(paint, vec3(0.3, 0.55, 0.15));
    if (dry) paint = mix(paint, grey * vec3(1.9, 1.35, 0.45), 0.85);
    if (frost) paint = mix(paint, grey * vec3(1.5, 1.35, 1.2) + 0.06, 0.75);
    result = vec4(seen(paint, daylight(at, vec3(0.0, 1.0, 0.0)) * (0.85 + 0.15 * rise.x), at), cover);
}
#endif
