// How the meadow changes over the land: for the ground, and for the feet of what grows in it.
uniform vec4 grass;        // default 0.1441 0.1845 0.0437 1
uniform float dry_share;   // default 0.2
struct Meadow { vec3 greener, green, straw; float dry; };  // the landscape's tint, those of both grasses here, and the share of the dry one

// For the light on it. Hills are low and would look level: it tells more of them than there is.
vec3 relief(vec3 normal) { return normalize(normal * vec3(2.5, 1.0, 2.5)); }

// Lush and dark by woods and water, bleached around bare earth. Three sizes of noise, the cells around, metres to the shore,
// from -1 in hollows to 1 on crests, and what else makes it dry.
Meadow meadow(vec4 region, vec4 wide, vec4 close, vec4 around, float shore, float crest, float drier) {
    Meadow here;
    here.greener = grass.rgb / vec3(0.1441, 0.1845, 0.0437);
    float damp = smoothstep(-11.0, -1.0, shore + (close.g - 0.5) * 7.0), woody = smoothstep(0.03, 0.45, around.r + (close.r - 0.5) * 0.25);
    float lush = clamp(wide.r * 1.7 - 0.35 + (close.b - 0.5) * 0.6 - crest * 0.25 + 0.5 * damp + 0.25 * woody, 0.0, 1.0);
    here.green = here.greener * mix(vec3(1.07, 1.09, 0.96), vec3(0.67, 0.87, 0.71), lush) * mix(vec3(0.90, 1.0, 0.98), vec3(1.12, 1.0, 0.90), region.g);
    here.green *= 1.0 - vec3(0.28, 0.20, 0.24) * woody;
    float thin = smoothstep(0.05, 0.60, around.g + (close.a - 0.5) * 0.5);
    here.dry = smoothstep(0.60 - dry_share, 1.08 - dry_share, wide.g + (close.r - 0.5) * 0.4 + crest * 0.12 + (region.r - 0.5) * 0.3 + drier);
    here.dry = max(here.dry * 0.62, thin * 0.75) * (1.0 - 0.8 * damp) * (1.0 - 0.6 * woody);
    here.straw = mix(vec3(0.72, 0.87, 0.74), vec3(0.98, 0.97, 0.92), smoothstep(0.25, 0.75, wide.b + (close.a - 0.5) * 0.7));
    here.straw *= mix(vec3(1.0), here.greener, 0.5);
    return here;
}
