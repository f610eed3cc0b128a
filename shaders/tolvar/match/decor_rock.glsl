// Boulders, rock faces and scree, painted with the ground's own rock from whichever side they show.
#include "tolvar/match/fog"
uniform sampler2DArray ground_layers;
uniform vec4 rock_light;  // default 0.3185 0.2747 0.2232 1
uniform vec4 rock_dark;   // default 0.0976 0.0802 0.0648 1
uniform vec4 grass;       // default 0.1441 0.1845 0.0437 1
uniform float snow;
between vec3 at;
between vec3 facing;
between float shade;   // darker toward the foot
between float own;     // 0 to 1, of each piece
#ifdef VERTEX
void main() {
    float leaves_at = mix(70.0, 100.0, instance_custom.x);  // the eye's height: until then it shrinks
    at = placed(point * smoothstep(leaves_at, 0.8 * leaves_at, eye.y));
    facing = turned(normal);
    shade = colour.r;
    own = instance_custom.x;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    const float ROCK = 8.0, SNOW = 9.0, TILE = 5.0;
    vec3 normal = normalize(facing), side = abs(normal);
    vec2 place = side.y > max(side.x, side.z) ? at.xz : side.x > side.z ? vec2(at.z, -at.y) : vec2(at.x, -at.y);
    vec4 picture = texture(ground_layers, vec3(place / TILE + own * 3.7, ROCK));
    vec3 tint = mix(rock_dark.rgb / vec3(0.0976, 0.0802, 0.0648), rock_light.rgb / vec3(0.3185, 0.2747, 0.2232), 0.6);
    vec3 paint = picture.rgb * tint * (0.86 + 0.3 * own) * shade * (0.85 + 0.25 * normal.y);
    float moss = (1.0 - snow) * smoothstep(0.45, 0.9, normal.y) * smoothstep(0.5, 0.65, texture(variety, at.xz / 7.3).r);
    paint = mix(paint, grass.rgb * vec3(0.90, 0.87, 1.14), moss * 0.6);
    float lying = snow * smoothstep(0.4, 0.75, normal.y + (texture(variety, at.xz / 7.3).r - 0.5) * 0.5);
    paint = mix(paint, vec3(0.72, 0.77, 0.83), lying * 0.9);
    result = vec4(seen(paint, daylight(at, normal), at), 1.0);
}
#endif
