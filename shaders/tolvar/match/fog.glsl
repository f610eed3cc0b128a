// What the player knows of the land. Materials that stay where the player doesn't look (ground, trees, buildings) end
// with seen() in place of finish(); all its inputs are the same for all of them and are set by the view.
#include "engine/light"
#ifndef VERTEX
uniform sampler2D sight;   // a texel for 4 m, red now and green a moment ago: 0 never seen, 0.5 remembered, 1 in sight
uniform float sight_size;  // the metres it spans; 0: everything is in sight
uniform float sight_mix;   // from a moment ago to now
uniform bool dark_unknown; // land never seen: dark, else a model in its grey primer
uniform float map_size;    // metres a side
uniform vec4 beyond;       // what is outside where the land has faded away
uniform sampler2D variety; // noise without seams, four kinds
uniform float snowed;      // 1 in winter: snow lies on all that stays where it is

#ifdef OUTSIDE  // what runs on outside the map has programs of its own: no pixel inside pays for that
uniform vec4 edge_lean, edge_widening;
uniform float edge_fade_m; // it fades away over so many metres
// Which place of the edge runs on to a place outside, see EdgeWays.
vec2 edge_at(vec2 place) {
    float side_half = 0.5 * map_size;
    vec2 from = place - side_half, past = max(abs(from.yx) - side_half, 0.0);
    vec2 lean = mix(edge_lean.zw, edge_lean.xy, lessThan(from.yx, vec2(0.0))), widening = mix(edge_widening.zw, edge_widening.xy, lessThan(from.yx, vec2(0.0)));
    return side_half + clamp((from - lean * past) / (1.0 + widening * past), -side_half, side_half);
}
// Where the land's pictures show a place. Outside the map its ground goes on as in a mirror, three times as wide.
vec2 on_land(vec2 place) {
    return (edge_at(place) - (place - clamp(place, vec2(0.0), vec2(map_size))) / 3.0) / map_size;
}
vec2 outside(vec2 place) { return abs(place - clamp(place, vec2(0.0), vec2(map_size))); }  // how far, in metres
#else
vec2 on_land(vec2 place) { return place / map_size; }
#endif

float known_at(vec2 place) {
    if (sight_size == 0.0) return 1.0;
    vec2 bent = place;
#ifndef FRUGAL
    bent += (texture(variety, place / 31.0).xy - 0.5) * 5.0;  // no squares of 4 m
#endif
    vec2 states = texture(sight, bent / sight_size).rg;
    return mix(states.g, states.r, sight_mix);
}

// Outside the map, in soft banks. All that fades into it shows it as it lies at height 0 behind, so that no outline stays.
vec3 mist(vec3 at) {
    vec3 down = at - eye.xyz;
    vec2 place = eye.xz + down.xz * (eye.y / max(-down.y, 1.0));
#ifdef FRUGAL
    return screen_of(beyond.rgb);
#else
    float banks = 0.6 * textureLod(variety, place / 530.0, 0.0).r + 0.4 * textureLod(variety, place / 170.0, 0.0).g;
    return screen_of(beyond.rgb) * (0.80 + 0.36 * banks);
#endif
}

// Snow on what looks up, with a torn edge; `most` is less where it is trodden, warm or sheltered.
vec3 under_snow(vec3 paint, vec3 normal, vec3 at, float most) {
    if (snowed == 0.0) return paint;
    float torn = textureLod(variety, at.xz / 5.3, 1.0).b - 0.5;
    return mix(paint, vec3(0.74, 0.80, 0.90), snowed * most * smoothstep(0.38, 0.62, normal.y + 0.45 * torn));
}

// White and grey walls are darker beside snow, or they are lost in it. Colours stay.
vec3 beside_snow(vec3 paint) {
    if (snowed == 0.0) return paint;
    float low = min(paint.r, min(paint.g, paint.b)), high = max(paint.r, max(paint.g, paint.b));
    float pale = smoothstep(0.12, 0.40, low) * smoothstep(0.45, 0.20, (high - low) / max(high, 0.01));
    return paint * mix(vec3(1.0), vec3(0.42, 0.47, 0.55), snowed * pale);
}

// Paint under this light, as shown on the screen. Land never seen keeps its forms and loses most of its paint.
vec3 seen(vec3 paint, vec3 light, vec3 at) {
    float known = known_at(at.xz), shade = smoothstep(0.95, 0.55, known), unknown = smoothstep(0.42, 0.08, known);
    float grey = dot(paint, vec3(0.3, 0.55, 0.15));
    // Darker in winter: as bright as snow it would look like land that was seen before.
    float primer = grey * mix(0.45, 0.12, snowed);
    paint = mix(paint, vec3(0.20, 0.205, 0.21) + primer + 0.5 * (paint - grey), unknown);
    vec3 colour = paint * light;
    colour = mix(colour, vec3(dot(colour, vec3(0.3, 0.55, 0.15))) * vec3(0.92, 1.0, 1.1), 0.35 * shade) * (1.0 - 0.45 * shade);
    if (dark_unknown) colour *= 1.0 - 0.97 * unknown;
    colour = finish(colour, at);
#ifdef OUTSIDE
    float away = length(outside(at.xz));
    // The first thin haze tells where the map ends.
    colour = mix(colour, mist(at), max(0.14 * smoothstep(0.0, 9.0, away), smoothstep(0.0, edge_fade_m, away)));
#endif
    return colour;
}
#endif
