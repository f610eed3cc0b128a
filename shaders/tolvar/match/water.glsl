// The water's skin. Depth and shore come from a picture, not from the depths on the screen: the same in the page.
#include "tolvar/match/bare"
#include "tolvar/match/shore"
uniform sampler2D ripples;
uniform sampler2DArray ground_layers;
uniform float seconds;
uniform vec4 bed_colour;      // default 0.5225 0.3013 0.1458 1
uniform vec4 mid_colour;      // default 0.016 0.150 0.180 1
uniform vec4 deep_colour;     // default 0.005 0.050 0.105 1
uniform vec4 ford_bed;        // default 0.36 0.29 0.19 1
uniform float ice;            // 1: banks are frozen
#ifdef FRAGMENT
out vec4 result;

void main() {
    vec3 edge, farther;
    vec4 field = field_at(at.xz, edge);
    vec4 noise = texture(variety, at.xz / 41.0), grain = texture(variety, at.xz / 7.3);
    float shore = edge.x + (grain.g - 0.5) * 1.6, ford = field.a;
    float bars = smoothstep(0.32, 0.62, 0.7 * noise.a + 0.3 * grain.r);  // fords are banks of gravel with deeper water between
    // Light and clear along every bank, however steep its bed: that is what invites.
    float depth = min(field.g * 6.0, 0.15 + max(shore, 0.0) * 0.16) * (1.0 - ford * mix(0.45, 0.95, bars));
    vec2 slope = (texture(ripples, at.xz / 13.0 + seconds * vec2(0.012, 0.018)).xy - 0.5) * 0.30 +
                 (texture(ripples, at.zx / 5.3 - seconds * vec2(0.021, 0.014)).xy - 0.5) * 0.18;
    vec3 normal = normalize(vec3(slope.x, 1.0, slope.y)), to_eye = normalize(eye.xyz - at);

    // The bed through the water: red goes first, then the water's own colour takes over. Beaches are of sand, rivers have
    // muddy banks, and fords show their stones.
    const float GRAVEL = 7.0;
    float surf = smoothstep(1.0, 4.0, edge.y - shore);
    vec3 through = exp(-(depth + 0.1) * vec3(2.6, 0.95, 0.75));
    float nets = pow(clamp(1.0 - 14.0 * abs(slope.x + slope.y * 0.6), 0.0, 1.0), 2.0);  // light gathers in nets on the bed
    vec3 stones = texture(ground_layers, vec3((at.xz + slope * 1.5) / 5.0, GRAVEL)).rgb / vec3(0.25, 0.205, 0.133);
    vec3 bed = mix(bed_colour.rgb * mix(0.45, 1.0, surf), ford_bed.rgb * stones * 0.66, ford);
    vec3 body = mix(mid_colour.rgb, deep_colour.rgb, smoothstep(0.5, 4.5, depth + (noise.r - 0.5) * 1.2));
    body *= 0.75 + 0.5 * texture(variety, at.xz / 190.0).g;
    float sun = sunlight(at, vec3(0.0, 1.0, 0.0));
    vec3 light = sun_light.rgb * to_sun.y * mix(0.3, 1.0, sun) + skylight(vec3(0.0, 1.0, 0.0));
    vec3 colour = bed * (0.85 + 0.6 * nets * sun) * through + body * (1.0 - through);
    colour *= 1.0 + 1.5 * (0.5 * slope.x + slope.y) * smoothstep(0.3, 1.2, depth);  // waves have a bright and a dark side

    // What the skin mirrors: the sky, or the bank where land lies close behind. The camera never turns, so one look at
    // the shore a little to the north decides.
    field_at(at.xz + vec2(slope.x * 9.0, -3.0 + slope.y * 14.0), farther);
    vec3 mirrored = mix(vec3(0.50, 0.64, 0.76), vec3(0.05, 0.075, 0.03), smoothstep(0.3, -1.5, farther.x));
    float mirror = 0.04 + 0.96 * pow(1.0 - max(dot(normal, to_eye), 0.0), 5.0);
    colour = mix(colour, mirrored / light, clamp(mirror * (1.7 - 1.5 * ford), 0.0, 1.0));
    // Small ripples break the sun into many grains. Where they are finer than the picture a grain is wide and faint, not a
    // speck that comes and goes.
    vec2 fine = slope + (texture(ripples, at.xz / 1.9 + seconds * vec2(0.05, -0.04)).xy - 0.5) * 0.42;
    vec2 within = fwidth(fine);
    float wide = 1.0 / (1.0 + 500.0 * dot(within, within));
    float spark = wide * pow(max(dot(normalize(normal + vec3(fine.x, 0.0, fine.y) * 2.0), normalize(to_eye + to_sun.xyz)), 0.0), 900.0 * wide);
    colour += spark * sun * smoothstep(0.45, 0.8, noise.b) * smoothstep(150.0, 80.0, distance(at, eye.xyz)) * 0.16;

    // Foam: a broken line at every bank, and on beaches a second one that rolls in. Fords are ruffled.
    float wave = shore + (noise.g - 0.5) * 2.4 * surf + 0.25 * sin(seconds * 0.8);
    float foam = smoothstep(0.5, 0.0, abs(wave - 0.3)) * mix(0.22, 0.9, surf) + smoothstep(0.5, 0.0, abs(wave - 2.6)) * 0.5 * surf;
    foam = foam * smoothstep(0.35, 0.6, noise.b + slope.x * 2.5 + 0.1) + ford * 0.2 * smoothstep(0.12, 0.19, slope.x + slope.y * 0.5) * smoothstep(0.45, 0.65, noise.b);
    foam *= 0.55 + 0.9 * smoothstep(-0.10, 0.14, fine.x + fine.y);  // bubbles
    colour = mix(colour, vec3(0.58, 0.61, 0.61), clamp(foam, 0.0, 1.0));
    if (ice > 0.0) {  // Grey plates with snow on them reach out from the bank; where they end they are thin and broken.
        vec4 plates = texture(variety, at.xz / 17.0);
        float reach = 2.6 * noise.r * (1.0 - ford) - shore + (plates.g - 0.5) * 1.8;
        float crack = smoothstep(0.0, 0.045, abs(plates.r - 0.5)) * smoothstep(0.0, 0.04, abs(plates.b - 0.46));
        vec3 frozen = mix(vec3(0.34, 0.47, 0.55), vec3(0.72, 0.79, 0.88), smoothstep(0.35, 0.65, plates.a + 0.12 * reach));
        colour = mix(colour, frozen * mix(0.72, 1.0, crack), ice * smoothstep(0.0, 0.25, reach) * mix(0.75, 1.0, smoothstep(0.2, 1.2, reach)));
    }
    result = vec4(seen(colour, light, at), smoothstep(-0.1, 0.35, shore));
}
#endif
