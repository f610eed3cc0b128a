// For fragment stages: sunlight with shadows, light from the sky, haze and the tone curve. Colours are light (linear)
// until finish(), which every lit material calls last.
#ifndef VERTEX
uniform sampler2DShadow shadow_map;
uniform sampler2D occlusion_map;
uniform float soft_shadows;  // default 1 (0 hard, 2 softer)

#ifndef FRUGAL
// Thirty-six reads, each the mean of four texels, cover 12 x 12: more than two pixels of the picture, which is seen. Texels
// weigh less the farther off they are.
float softest(vec3 p) {
    vec2 from_centre = p.xy * pixel.z - 0.5, base = floor(from_centre), f = from_centre - base;
    float sum = 0.0;
    for (int j = -5; j < 7; j += 2)
        for (int i = -5; i < 7; i += 2) {
            vec2 near = 6.0 - abs(vec2(i, j) - f), next = 6.0 - abs(vec2(i + 1, j + 1) - f), both = near + next;
            sum += both.x * both.y * texture(shadow_map, vec3((base + vec2(i, j) + 0.5 + next / both) / pixel.z, p.z));
        }
    return sum / 1296.0;
}
#endif

// Sunlight that gets here, 0 to 1. Nine reads cover 5 x 5 texels, each read being the card's own mean of four.
// The pattern is fixed and the map moves in whole texels: nothing crawls, nothing is grainy.
float sunlight(vec3 at, vec3 normal) {
    if (pixel.z == 0.0) return 1.0;
    vec3 p = (sun_from_world * vec4(at + normal * pixel.w * 1.6, 1.0)).xyz;
    if (any(lessThan(p, vec3(0.0))) || any(greaterThan(p, vec3(1.0)))) return 1.0;
#ifdef FRUGAL
    return texture(shadow_map, p);
#else
    if (soft_shadows == 0.0) return texture(shadow_map, p);
    if (soft_shadows > 1.0) return softest(p);
    vec2 texel = p.xy * pixel.z, base = floor(texel + 0.5), f = texel + 0.5 - base;
    base = (base - 0.5) / pixel.z;
    vec3 wx = vec3(4.0 - 3.0 * f.x, 7.0, 1.0 + 3.0 * f.x), wy = vec3(4.0 - 3.0 * f.y, 7.0, 1.0 + 3.0 * f.y);
    vec3 x = (vec3(3.0 - 2.0 * f.x, 3.0 + f.x, f.x) / wx + vec3(-2.0, 0.0, 2.0)) / pixel.z;
    vec3 y = (vec3(3.0 - 2.0 * f.y, 3.0 + f.y, f.y) / wy + vec3(-2.0, 0.0, 2.0)) / pixel.z;
    float sum = 0.0;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) sum += wx[i] * wy[j] * texture(shadow_map, vec3(base + vec2(x[i], y[j]), p.z));
    return sum / 144.0;
#endif
}

// Cool from above, warm from the sunlit ground, a little more from the south, where the open land lies that we look
// from. The mean over all directions is the environment's ambient light.
vec3 skylight(vec3 normal) {
    float strength = dot(sky_light.rgb, vec3(0.3333)) / 0.36;
    return sky_light.rgb + strength * (normal.y * vec3(-0.030, 0.022, 0.085) + normal.z * vec3(0.050, 0.040, 0.022));
}

float open_sky() {
#ifdef FRUGAL
    return 1.0;  // nobody has measured it there
#else
    return texture(occlusion_map, gl_FragCoord.xy * pixel.xy).r;
#endif
}

// All light on a dull surface.
vec3 daylight(vec3 at, vec3 normal) {
    float sun = max(dot(normal, to_sun.xyz), 0.0);
    if (sun > 0.0) sun *= sunlight(at, normal);
    return sun_light.rgb * sun + skylight(normal) * open_sky();
}

vec3 film(vec3 light) {  // AgX, then contrast and saturation; the result is shown as it is
    light = mat3(0.842479, 0.0423282, 0.0423757, 0.0784336, 0.8784686, 0.0784336, 0.0792237, 0.0791661, 0.879143) * light;
    vec3 x = clamp((log2(max(light, 1e-10)) + 12.47393) / 16.5, 0.0, 1.0), x2 = x * x, x4 = x2 * x2;
    x = 15.5 * x4 * x2 - 40.14 * x4 * x + 31.96 * x4 - 6.868 * x2 * x + 0.4298 * x2 + 0.1191 * x - 0.00232;
    return clamp(mat3(1.196879, -0.0528969, -0.0529716, -0.0980209, 1.1519031, -0.0980435, -0.0990297, -0.0989612, 1.1510737) * x, 0.0, 1.0);
}

vec3 finish(vec3 light, vec3 at) {
    float away = distance(at, eye.xyz) - look.w;
    light = mix(light, haze.rgb, haze.a * smoothstep(haze_reach.x, haze_reach.y, away));
    light *= tone.x;
    vec3 shown = tone.w > 0.0 ? film(light) : screen_of(light);
    shown = (shown - 0.5) * tone.y + 0.5;
    return mix(vec3(dot(shown, vec3(0.3333))), shown, tone.z);
}
#endif
