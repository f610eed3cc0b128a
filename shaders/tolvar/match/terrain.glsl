// The ground: ten painted layers laid over each other by what the cells are, by wear, yards and shore.
#include "tolvar/match/fog"
#include "tolvar/match/shore"
#include "tolvar/match/meadow"
uniform sampler2DArray ground_layers;
uniform sampler2D ground_cells;  // a texel a cell: forest, earth, rock, sand
uniform sampler2D pads, wear;    // a texel a metre: yards of buildings, trodden ground
uniform bool water_enabled, pads_enabled, wear_enabled, has_rock;
// The landscape's colours, as light. A layer is painted in the temperate one's and takes on another by their ratio.
uniform vec4 dirt;         // default 0.3712 0.2384 0.0976 1
uniform vec4 sand;         // default 0.6514 0.4851 0.2542 1
uniform vec4 rock_light;   // default 0.3185 0.2747 0.2232 1
uniform vec4 rock_dark;    // default 0.0976 0.0802 0.0648 1
uniform vec3 crest_tint;   // default 1.04 1.01 0.94
uniform vec3 hollow_tint;  // default 0.92 0.98 0.93
uniform float patchwork;   // 1: open grassland of many patches, as on the steppe
uniform float snow;
between vec3 at;
between vec3 facing;
between vec2 lie;  // on the ground x from -1 in hollows to 1 on crests, and y 0; on rock x its own shade, and y from 0.5 to 1 in clefts
#ifdef VERTEX
void main() {
    at = placed(point);
    facing = turned(normal);
    lie = uv;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
const float MEADOW = 0.0, DRY = 1.0, FOREST = 2.0, EARTH = 3.0, MUD = 4.0, TRODDEN = 5.0, SAND = 6.0, GRAVEL = 7.0, ROCK = 8.0, SNOW = 9.0;
const float TILE = 8.0;  // metres of a painted picture
vec2 dx, dy, first;
float other;

// Two places of one picture, exchanged by noise: no row of tiles can be found. Mostly it is one read. Reads inside
// branches need slopes taken outside. Pictures are never turned: light and blades are painted for our view.
vec4 layer(float index, vec2 place, vec2 dx, vec2 dy) {
#ifdef FRUGAL
    return textureGrad(ground_layers, vec3(other > 0.5 ? place + vec2(0.39, 0.66) : place, index), dx, dy);
#endif
    if (other <= 0.0) return textureGrad(ground_layers, vec3(place, index), dx, dy);
    vec4 b = textureGrad(ground_layers, vec3(place + vec2(0.39, 0.66), index), dx, dy);
    return other >= 1.0 ? b : mix(textureGrad(ground_layers, vec3(place, index), dx, dy), b, other);
}
vec4 layer(float index) { return layer(index, first, dx, dy); }
vec4 layer(float index, vec3 factor) { return layer(index) * vec4(factor, 1.0); }

// Where two layers meet, the higher texel wins: a ragged border instead of a fade, with a thin shade along it. What grows
// into each other has less of that.
void lay(inout vec4 ground, vec4 top, float amount, float ragged) {
    float t = smoothstep(-0.17, 0.17, top.a - ground.a + 1.6 * amount - 0.8);
    ground = mix(ground, top, mix(smoothstep(0.0, 1.0, amount), t, ragged));
    ground.rgb *= 1.0 - 0.7 * ragged * t * (1.0 - t);
}
void lay(inout vec4 ground, vec4 top, float amount) { lay(ground, top, amount, 0.72); }

// Rock is painted upright on the side that it shows: one of eight around, or the top. Where two meet they pass into each other.
vec4 rock_side(vec3 p, float shift, vec3 facing, vec3 across, vec3 upward) {
    float top = smoothstep(0.66, 0.74, facing.y), turn = atan(facing.x, facing.z) * 1.2732, nearest = floor(turn + 0.5);
    float past = turn - nearest, next = 0.5 * smoothstep(0.42, 0.5, abs(past));
    vec4 rock = vec4(0.0);
    if (top > 0.0) rock += top * layer(ROCK, p.xz + shift, across.xz, upward.xz);
    for (int i = 0; i < 2; ++i) {
        float share = (1.0 - top) * (i == 0 ? 1.0 - next : next), a = (nearest + (i == 0 ? 0.0 : sign(past))) * 0.7854;
        if (share <= 0.0) continue;
        vec3 along = vec3(cos(a), 0.0, -sin(a));
        rock += share * layer(ROCK, vec2(dot(p, along) + shift, -p.y), vec2(dot(across, along), across.y), vec2(dot(upward, along), upward.y));
    }
    return rock;
}

void main() {
    vec2 place = at.xz;
    // We look down at a slant: small copies are chosen for the ground's width, not for its depth.
    vec3 across = dFdx(at) / TILE * 0.7, upward = dFdy(at) / TILE * 0.7;
    dx = across.xz;
    dy = upward.xz;
    vec3 normal = normalize(facing);
    bool is_block = lie.y > 0.25;
    vec4 wide = texture(variety, place / 143.0), close = texture(variety, place / 31.0), tiny = texture(variety, place / 7.3);
    first = (place + (wide.xy - 0.5) * 4.0) / TILE;
    other = smoothstep(0.42, 0.58, close.a + (tiny.a - 0.5) * 0.4);
    // Borders between cells are bent, so that no square of 2 m shows.
    vec2 bent = place + (close.xy - 0.5) * 4.5 + (tiny.xy - 0.5) * 2.2;
    vec2 on_picture = on_land(bent);
    vec4 cells = texture(ground_cells, on_picture, 0.8);  // softer than they are: wide borders leave room for a mixture
    vec4 around = textureLod(ground_cells, on_picture, 2.7);  // what lies within some 12 m: ground tells what is near
#ifdef FRUGAL
    const vec4 region = vec4(0.5);
#else
    vec4 region = textureLod(variety, place / 610.0, 0.0);
#endif
    float pad = pads_enabled ? texture(pads, on_picture).r : 0.0, worn = wear_enabled ? texture(wear, on_picture, 1.2).r : 0.0;
    // Metres to the shore and the beach, above 0 in water and on sand.
    float shore = -99.0, beach = -99.0, bare = 0.0;
    if (water_enabled) {
        vec3 edge;
        field_at(place, edge);
        shore = edge.x + (tiny.g - 0.5) * 1.6;  // as in the water's shader
        bare = edge.z;
        beach = edge.y + (close.b - 0.5) * 3.0 + (tiny.b - 0.5) * 1.5;
    }

    // Rock comes through where it is steep, and on rocky ground nearly everywhere. On top of blocks grows moss.
    float rocky = max(cells.b, min(2.0 * lie.y, 1.0)), steep;
    vec3 face = normalize(cross(across, upward));  // of the triangle alone
    if (is_block) steep = 1.0 - smoothstep(0.84, 0.94, normal.y) * smoothstep(0.51, 0.59, 0.5 * wide.g + 0.36 * close.g + 0.14 * tiny.g);
    else {
        steep = smoothstep(0.90, 0.72, mix(normal.y, face.y, max(0.5 * rocky, smoothstep(0.8, 0.65, face.y))) + (tiny.g - 0.5) * 0.25 - rocky * (0.10 + 0.22 * smoothstep(0.4, 0.6, close.g)));
        steep *= max(rocky, smoothstep(-1.0, -5.0, shore));  // banks are of earth
    }

    vec3 browner = sqrt(dirt.rgb / vec3(0.3712, 0.2384, 0.0976));  // half way: the layers have light and shade of their own
    vec3 rockier = mix(rock_dark.rgb / vec3(0.0976, 0.0802, 0.0648), rock_light.rgb / vec3(0.3185, 0.2747, 0.2232), 0.6);
    float path = max(worn, smoothstep(0.2, 0.9, pad) * 0.8);
    vec4 ground = vec4(0.0);
    if (steep < 1.0) {  // under bare rock it needs no paint
        float far = smoothstep(120.0, 280.0, look.w);  // from there patches would be a pattern
        Meadow here = meadow(region, wide, close, around, shore, lie.x, (tiny.b - 0.5) * 0.12);
        ground = layer(MEADOW, here.green);
        if (here.dry > 0.0) lay(ground, layer(DRY, here.straw), here.dry * (1.0 - 0.35 * far), 0.3);
        float soil = 0.0;
        if (patchwork > 0.0) {  // silver feather grass, brown straw, green and bare soil, each in its own places
            vec4 own = vec4(wide.ab, 1.0 - wide.ba) + (close.gbar - 0.5) * 0.6 + (tiny.brga - 0.5) * 0.16 + (ground.a - 0.5) * 0.2;
            vec4 patches = patchwork * smoothstep(vec4(0.52, 0.56, 0.50, 0.76), vec4(0.74, 0.80, 0.74, 0.92), own);
            ground.rgb *= mix(vec3(1.0), vec3(1.14, 1.20, 1.60), patches.x) * mix(vec3(1.0), vec3(0.88, 0.80, 0.64), patches.y) * mix(vec3(1.0), vec3(0.66, 0.86, 0.68), patches.z);
            soil = patches.w;
        }
        ground.rgb *= lie.x > 0.0 ? mix(vec3(1.0), crest_tint, lie.x) : mix(vec3(1.0), hollow_tint, -lie.x);
        // Leaves and moss lie under the trees and some way out of the wood.
        float litter = max(cells.r, 0.75 * smoothstep(0.30, 0.62, around.r + (close.g - 0.5) * 0.5 + (tiny.r - 0.5) * 0.3));
        if (litter > 0.01) lay(ground, layer(FOREST, mix(vec3(1.0), here.greener, 0.4)), litter, 0.5);
        // Earth wears through the grass, most in the middle of bare ground, and leaves green islands.
        float bald = (1.0 - 0.2 * far) * max(cells.g * smoothstep(0.46, 0.80, 0.55 * around.g + 0.40 * close.g + 0.25 * tiny.b), soil);
        if (bald > 0.01) lay(ground, layer(EARTH, browner), bald, 0.5);
        ground.rgb *= 1.0 + (0.8 - 0.65 * far) * (ground.a - 0.5);  // dark between the blades and clods
        // What the plants tell from near, broad patches of scrub and of straw tell from afar.
        if (far > 0.0) ground.rgb *= mix(vec3(1.0), mix(vec3(0.62, 0.77, 0.63), vec3(1.25, 1.10, 0.98), smoothstep(0.36, 0.66, 0.6 * wide.r + 0.4 * close.b)), far * (1.0 - path));
        float bank = smoothstep(-1.6, 0.5, shore + bare + (close.g - 0.5) * 2.5) * 0.9;
        if (bank > 0.0) lay(ground, layer(MUD, mix(vec3(1.35), browner, 0.5)), bank);
        float sandy = smoothstep(0.2, 3.0, beach);
        if (sandy > 0.01) lay(ground, layer(SAND, sand.rgb / vec3(0.6514, 0.4851, 0.2542)), sandy);
        if (path > 0.02) lay(ground, layer(TRODDEN, mix(vec3(1.0), browner, 0.6)), path * (0.75 + 0.5 * close.b));
        if (around.b > 0.01 && !is_block) {  // what broke off lies at the foot of the rock, in tongues
            float scree = 0.85 * smoothstep(0.14, 0.40, around.b + 0.9 * (wide.b - 0.5) + 0.35 * (close.b - 0.5));
            if (scree > 0.01) lay(ground, layer(GRAVEL, rockier), scree);
        }
    }
    if (steep > 0.0) {
        vec4 rock = rock_side(at / TILE, is_block ? 0.37 * lie.x : 0.0, face, across, upward);
        rock.rgb *= rockier * (0.66 + 0.5 * close.a + 0.5 * wide.b) * (1.0 - mix(0.55, 0.3, snow) * max(2.0 * lie.y - 1.0, 0.0)) * (0.68 + 0.32 * min(2.0 * lie.y, 1.0));
        if (is_block)  // they differ, and even in the shade their sides do
            rock.rgb *= (1.0 + vec3(0.16, 0.12, 0.06) * lie.x) * (1.06 + 0.30 * dot(face, vec3(-0.8, 0.3, 0.0)));
        lay(ground, rock, steep);
    }
    if (snow > 0.0) {
        ground.rgb = mix(ground.rgb, dot(ground.rgb, vec3(0.3, 0.5, 0.2)) * vec3(0.92, 0.82, 0.74), 0.5 * snow);  // frost takes the colour
        if (is_block) ground.rgb = mix(ground.rgb, vec3(0.34, 0.37, 0.42), 0.3 * snow);
        // The wind clears crests and bare earth, and fills hollows.
        float lying = snow * (0.86 - 0.85 * path - 0.35 * cells.r - 0.22 * cells.g - 0.9 * smoothstep(0.93, 0.76, normal.y + (tiny.g - 0.5) * 0.2 + (is_block ? 0.25 : 0.0)) - smoothstep(-1.3, 0.1, shore + bare) - (is_block ? 0.45 * smoothstep(0.4, 0.62, tiny.r) : 0.15 * lie.x)) +
                      (close.r - 0.5) * 0.7 + (wide.g - 0.5) * 0.8 + (tiny.b - 0.5) * 0.3;
        // Drifts: their sides that face the sun are bright, the others blue. From afar they would be a pattern.
        vec2 stretched = place * vec2(0.6, 1.0) + place.yx * vec2(0.5, 0.0), to_light = normalize(to_sun.xz);
        float drift = textureLod(variety, (stretched - to_light * 0.7) / 37.0, 0.0).b - textureLod(variety, (stretched + to_light * 0.7) / 37.0, 0.0).b;
        float bright = clamp(0.35 + 0.6 * wide.r + lie.x * 0.4 + drift * mix(3.0, 0.6, smoothstep(70.0, 220.0, look.w)), 0.0, 1.0);
        if (lying > 0.0) lay(ground, layer(SNOW, mix(vec3(0.70, 0.79, 0.92), vec3(1.02), bright)), lying);
    }
    ground.rgb *= 1.0 - 0.2 * smoothstep(-1.1, -0.2, shore);  // wet
    ground.rgb *= 0.86 + 0.28 * close.r;
    ground.rgb *= 1.0 - 0.55 * cells.b * (1.0 - min(2.0 * lie.y, 1.0));  // at the foot of rock, which throws no shadow

    normal = is_block ? normalize(normal + face) : relief(normal);
    float sun = max(dot(normal, to_sun.xyz), 0.0) * sunlight(at, normal), under_trees = 1.0 - 0.3 * cells.r;
    if (has_rock && !is_block) {  // its shadow on the ground isn't in the map of shadows
        vec2 toward_sun = place + (close.xy - 0.5) * 1.5 + to_sun.xz / to_sun.y * 3.6;
        sun *= 1.0 - 0.85 * smoothstep(0.3, 0.75, textureLod(ground_cells, on_land(toward_sun), 1.0).b);
    }
    result = vec4(seen(ground.rgb, sun_light.rgb * sun + skylight(normal) * under_trees * open_sky(), at), 1.0);
}
#endif
