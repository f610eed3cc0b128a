// Trees look alike from near, where they are models, and from afar, where they are pictures.
#include "tolvar/match/fog"
uniform vec3 foliage_tint;  // default 1 1 1
uniform float snow_cover;
uniform float card_shadows;  // how much of the woods' shadow cards throw, not models: 0 near the ground, 1 from high up
float card_share(float hue) { return clamp(3.0 * card_shadows - 2.0 * hue, 0.0, 1.0); }  // the same of one tree
#ifdef VERTEX
uniform float pictures_from;  // metres from the eye to the middle of a block of trees; 0: there are models alone
// 0 while a tree is a model, 1 when its picture has taken its place: each in its own moment, and the picture comes over the
// model before that goes.
float as_picture(vec3 middle, float hue) {
    float from = pictures_from - 7.0 - 8.0 * hue;
    return pictures_from == 0.0 ? 0.0 : clamp((distance(eye.xyz, middle) - from) / 7.0, 0.0, 1.0);
}
// The map of shadows is wider than the picture. A tree that throws none into it needs no leaves there.
bool shades_picture(vec3 foot) {
    const float TALL = 14.0, WIDE = 7.0, LONGEST = 45.0;  // metres; the last of its shadow, down a slope
    for (int i = 0; i < 4; ++i) {
        vec3 side = (i < 2 ? across.xyz : upward.xyz) * (i % 2 == 0 ? 1.0 : -1.0), outward = normalize(side - dot(side, side) * look.xyz);
        if (dot(outward, foot - eye.xyz) + min(TALL * outward.y, 0.0) - LONGEST * max(dot(outward, to_sun.xyz), 0.0) > WIDE) return false;
    }
    return true;
}
float own_hue(vec3 foot) { return fract(sin(dot(foot.xz, vec2(12.9898, 78.233))) * 4375.85); }
#else
// Each tree has its own green; snow and white bark keep their colour. `open` is 0 inside a crown and 1 outside.
vec3 foliage_paint(vec3 leaf, vec3 at, vec3 normal, float hue, float open) {
    vec4 region = texture(variety, at.xz / 143.0);
    vec3 tint = foliage_tint * mix(vec3(0.78, 0.90, 0.86), vec3(1.04, 1.0, 0.86), region.r) * mix(vec3(0.86, 0.92, 1.0), vec3(1.14, 1.06, 0.92), hue);
    vec3 paint = leaf * mix(tint, vec3(0.97), smoothstep(0.18, 0.42, leaf.b));
    float parched = max(1.0 - foliage_tint.b / foliage_tint.r, 0.0);  // dry land: olive leaves
    paint = mix(paint, dot(paint, vec3(0.3, 0.55, 0.15)) * vec3(1.35, 1.08, 0.42), 0.75 * parched);
    if (snow_cover == 0.0) return paint;
    // White loads on dark needles. Plants without snow in their picture get it here, where they look up: on the ends of boughs.
    float up = normal.y + 0.35 * (open - 0.8), green = smoothstep(0.10, 0.05, leaf.b);
    float lies = max(0.92 * smoothstep(0.14, 0.60, leaf.b), mix(0.62 * smoothstep(0.55, 0.95, up), 0.9 * smoothstep(0.74, 0.86, up + 2.5 * (leaf.g - 0.08)), green));
    // The wind has shaken some trees, and whole stands a little: there needles show through.
    float shaken = smoothstep(0.65, 1.15, 0.6 * hue + 0.9 * region.g);
    vec3 needles = paint * mix(vec3(0.42, 0.66, 0.55), vec3(0.06, 0.12, 0.09), smoothstep(0.10, 0.50, leaf.b));
    return mix(needles, vec3(0.80, 0.86, 0.94), lies * (1.0 - 0.6 * shaken) * smoothstep(0.45, 0.80, open));
}

// Leaves let light through: the sun also reaches round the crown. The lower, the more leaves are above.
vec3 foliage_light(vec3 at, vec3 normal, float height, float open) {
    float sun = clamp((dot(normal, to_sun.xyz) + 0.15) / 1.15, 0.0, 1.0) * (0.45 + 0.80 * smoothstep(1.5, 6.5, height));
    float sky = (0.45 + 0.5 * smoothstep(0.2, 6.5, height)) * (0.65 + 0.3 * open + 0.15 * normal.y);
    // From high up cards throw the shadows, and spare their own crown. So does this, the higher the more.
    float spared = (1.0 - card_shadows) * 5.2 * smoothstep(12.0, 38.0, eye.y);
    float through = mix(0.25, 1.0, sunlight(at + to_sun.xyz * spared, normal));  // some light finds its way
    return sun_light.rgb * sun * through + skylight(normal) * sky * open_sky();
}
#endif
