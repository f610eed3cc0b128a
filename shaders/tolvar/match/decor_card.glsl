// What grows between the woods: upright pictures from the trees' sheet, lit as the ground they stand on. An instance's custom
// values: its picture, its own number, how much of it is under water, and whether its foot is lost in the meadow. In place of
// a colour it has the ground's slope.
#include "tolvar/match/fog"
#include "tolvar/match/meadow"
uniform sampler2D cards;
uniform float seconds;
uniform bool dry, frost;
uniform sampler2D wear;      // a texel a metre: trodden ground
uniform bool wear_enabled;
uniform float seen_below;    // default 100; metres of the eye's height from which on it is left out
between vec3 at;
between vec2 in_picture;
between vec2 rise;           // x: 0 at the foot, 1 at the top; y: how much of that is under water
flat between vec2 own;       // its own number; and 1 for what has its foot in the meadow
between vec3 soil;           // the ground's colour there
flat between vec3 facing;    // as the ground there
const float CLOSER = 0.5;    // metres to the sun that a bush stands for its shadow, which else began some way behind it
#ifdef VERTEX
uniform float map_size, sight_size, sight_mix;
uniform sampler2D sight, variety, ground_cells, hydrology;
// The ground on the whole, without its blades and clods.
vec3 ground_at(vec2 place) {
    vec4 region = textureLod(variety, place / 610.0, 0.0), wide = textureLod(variety, place / 143.0, 0.0), close = textureLod(variety, place / 31.0, 0.0);
    if (frost) return vec3(0.79, 0.86, 0.96) * mix(vec3(0.70, 0.79, 0.92), vec3(1.02), min(0.35 + 0.6 * wide.r, 1.0));
    vec4 around = textureLod(ground_cells, place / map_size, 2.7);
    Meadow here = meadow(region, wide, close, around, (textureLod(hydrology, place / map_size, 0.0).r - 0.5) * 64.0, 0.0, 0.0);
    return mix(grass.rgb / here.greener * here.green, vec3(0.2961, 0.2502, 0.0685) * here.straw, here.dry) * (0.86 + 0.28 * close.r);
}
void main() {
    rise = vec2(colour.r, instance_custom.z);
    own = instance_custom.yw;
    float leaves_at = seen_below * mix(own.y == 0.0 ? 0.65 : 0.82, 1.0, own.x);  // each at its own height: a meadow thins out and doesn't sink
    float stands = smoothstep(leaves_at, 0.8 * leaves_at, eye.y);
    if (wear_enabled) stands *= smoothstep(0.30, 0.06, textureLod(wear, vec2(row0.w, row2.w) / map_size, 1.0).r);
    if (sight_size > 0.0) {  // grey bushes on land never seen would be taken for rocks
        vec2 known = textureLod(sight, vec2(row0.w, row2.w) / sight_size, 0.0).rg;
        stands *= smoothstep(0.1, 0.4, mix(known.g, known.r, sight_mix));
    }
    if (own.y == 0.0) stands *= mix(1.0, colour.g > 0.5 ? 1.45 : 0.0, smoothstep(50.0, 85.0, eye.y));  // from afar one round bush instead of three
    at = placed(point * stands);
    at.z -= clamp((0.82 + look.z) / max(-look.y, 0.3), 0.0, 0.4) * (at.y - row1.w);  // the steeper the look, the more it leans back
    float turn = own.x * 6.283, gust = 0.6 + 0.4 * sin(dot(at.xz, vec2(0.045, 0.03)) - seconds * 0.7);  // as in the trees
    at.xz += vec2(sin(seconds * 1.4 + turn + at.x * 0.08), 0.5 * sin(seconds * 1.1 + turn)) * (0.05 + 0.11 * own.y) * gust * rise.x * rise.x;
    if (own.y == 0.0) at += to_sun.w * CLOSER * to_sun.xyz;
    vec2 cell = vec2(mod(instance_custom.x, 8.0), floor(instance_custom.x / 8.0));
    in_picture = (cell + 0.02 + 0.96 * uv) / vec2(8.0, 4.0);
    soil = ground_at(at.xz);
    facing = relief(vec3(-instance_colour.r * own.y, 1.0, -instance_colour.g * own.y));
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 blade = texture(cards, in_picture, -0.6);
    float cover = clamp((blade.a - 0.42) / max(fwidth(blade.a), 0.001) + 0.5, 0.0, 1.0);
    if (cover < 0.2 || rise.x > 0.94 || rise.x < rise.y) discard;  // up there, small copies of the sheet show what stands above in it
    vec3 paint = blade.rgb * (0.85 + 0.3 * rise.x) * (0.85 + 0.3 * own.x);
    float grey = dot(paint, vec3(0.3, 0.55, 0.15));
    if (dry) {  // blades wither, each plant's in its own way, from red straw to silver feathers; blossoms keep their colour
        float blade = smoothstep(0.30, 0.04, max(paint.r - 1.2 * paint.g, paint.b - 0.7 * paint.g));
        vec3 straw = own.y == 0.0 ? vec3(1.9, 1.35, 0.45) : mix(vec3(1.75, 1.05, 0.42), vec3(2.25, 1.78, 0.85), smoothstep(0.25, 0.75, own.x));
        paint = mix(paint, grey * straw, (0.50 + 0.35 * own.y) * blade);
    }
    if (frost) {
        float white = smoothstep(0.08, 0.26, grey + 0.12 * rise.x);
        paint = mix(mix(paint, vec3(grey), 0.6) * vec3(0.82, 0.74, 0.72), vec3(0.74, 0.80, 0.90), white);
    }
    paint = mix(soil, paint, mix(1.0, smoothstep(0.0, 0.6, rise.x), own.y));
    result = vec4(seen(paint, daylight(at + (own.y == 0.0 ? 2.0 * CLOSER : 0.0) * to_sun.xyz, facing), at), cover);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(cards, in_picture).a < 0.4) discard;
}
#endif
