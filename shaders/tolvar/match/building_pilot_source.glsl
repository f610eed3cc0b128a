// Buildings: paint with the owner's colour where it is worn, soot as they suffer, and the shapes that a building takes on
// from its foundation to its ruin. An instance's custom values are the owner's colour and a state: how far it has risen,
// how whole it is, or when it fell.
#include "tolvar/match/fog"
#include "tolvar/match/on_ground"
#include "tolvar/match/fire_colours"
uniform sampler2D source_albedo;  // alpha 1 is paint, 0 the owner's colour
uniform sampler2D shade_map;      // red: open to the sky; green: gives light of its own
uniform sampler2D finish_map;     // a grain for whole walls, 4 m wide
uniform bool use_shade;
uniform bool use_finish;
uniform vec2 bounds;              // the model's foot and height in metres
uniform float cut;                // default 1000; metres above which nothing stands
uniform bool rise;
uniform int stage_level;          // 1 and 2: the mesh's colours tell what still stands
uniform bool ruin;
uniform float seconds;
uniform bool varies;              // from house to house: its hues, and the small things around it, numbered in the mesh's colours

between vec3 at;
between vec3 facing;
between vec3 in_model;
between vec3 grain_facing;
between vec2 in_picture;
between vec2 standing;            // above a half it stands; its shade
flat between vec4 state;
flat between vec3 own;            // this house among its neighbours, 0 to 1

#ifdef VERTEX
void main() {
    state = vec4(light_of(instance_custom.rgb), instance_custom.a);
    vec3 p = point;
    own = varies ? fract(sin(floor(row0.w) * vec3(12.9, 39.3, 73.2) + floor(row2.w) * vec3(78.2, 11.1, 52.2)) * 437.58) : vec3(0.5);
    if (varies && colour.r > 0.0 && fract(own.x * 7.0 + own.y + colour.r * 2.4) < 0.45) p = vec3(0.0, bounds.x, 0.0);  // not at this one
    if (ruin) {  // what is left sags and sinks into the ground at last
        state.a = seconds - state.a;
        float fallen = smoothstep(0.0, 1.7, state.a), high = max(p.y - bounds.x, 0.0);
        p.y -= high * 0.25 * fallen + 1.6 * smoothstep(14.0, 20.0, state.a);
        p.xz *= 1.0 + 0.05 * fallen * high / bounds.y;
    }
    at = placed(p);
    at.y += lean(at, p.y);
    facing = turned(normal);
    in_model = point;
    grain_facing = abs(normal);
    in_picture = uv;
    standing = stage_level == 1 ? colour.br : stage_level == 2 ? colour.ag : vec2(1.0);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#else
float rough(vec3 p) {  // 0 to 1, in lumps of a metre
    vec3 i = floor(p), f = smoothstep(0.0, 1.0, fract(p));
    vec4 low = vec4(0.0, 1.0, 57.0, 58.0) + dot(i, vec3(1.0, 57.0, 113.0));
    vec4 a = fract(sin(low) * 43758.5), b = fract(sin(low + 113.0) * 43758.5);
    vec4 c = mix(a, b, f.z);
    return mix(mix(c.x, c.y, f.x), mix(c.z, c.w, f.x), f.y);
}
bool is_gone() {
    if (in_model.y > cut || standing.x < 0.5) return true;
    float high = (in_model.y - bounds.x) / bounds.y;
    if (rise) return high > state.a + 0.02 * (rough(in_model * 3.0) - 0.5);
    if (!ruin) return false;
    // Walls break along their stones.
    vec3 stone = floor(vec3(in_model.x * 2.2, in_model.y * 4.0, in_model.z * 2.2) + 0.5);
    float stump = 0.07 + 0.40 * rough(vec3(in_model.xz * 0.9, 3.0)) * rough(vec3(in_model.xz * 2.3, 9.0) + 0.5);
    stump += 0.35 / bounds.y * (fract(sin(dot(stone, vec3(12.9, 78.2, 37.7))) * 4375.5) - 0.5);
    return high > mix(1.02, stump, smoothstep(0.0, 1.7, state.a + 0.5 * (rough(in_model * 1.7) - 0.5)));
}
#endif

#ifdef FRAGMENT
out vec4 result;
void main() {
    if (is_gone()) discard;
    vec4 paint = texture(source_albedo, in_picture);
    vec2 shade = use_shade ? texture(shade_map, in_picture).rg : vec2(1.0, 0.0);
    if (varies) {  // roofs weather, walls are whitewashed anew, shutters are painted at another time
        float roof = smoothstep(0.3, 0.5, grain_facing.y), tone = own.x - 0.5;
        paint.rgb = mix(paint.rgb, vec3(dot(paint.rgb, vec3(0.3, 0.55, 0.15))), 0.28 * own.z * roof);
        paint.rgb *= (1.0 + (own.y - 0.5) * mix(0.14, 0.30, roof)) * vec3(1.0 + 0.10 * tone, 1.0, 1.0 - 0.16 * tone) * mix(0.72 + 0.4 * own.z, 1.0, paint.a);
    }
    vec3 c = mix(state.rgb * dot(paint.rgb, vec3(0.3, 0.55, 0.15)) * 1.25, beside_snow(paint.rgb), paint.a);
    if (use_finish) {
        vec2 grain = grain_facing.y > 0.7 ? in_model.xz : grain_facing.x > grain_facing.z ? in_model.zy : in_model.xy;
        c *= 2.0 * texture(finish_map, grain / 4.0).rgb;
    }
    vec3 n = normalize(facing);
    // Torches and hearths are cones of bright orange paint with light of its own: tongues climb over them and tear their rims.
    bool burns = shade.g > 0.4 && paint.r > 0.6 && paint.g < 0.75 * paint.r && paint.b < 0.3 * paint.r && !ruin;
    float heat = 0.0;
    if (burns) {
        vec3 climbs = vec3(in_model.x * 10.0, in_model.y * 5.5 - seconds * 5.5, in_model.z * 10.0);
        float tongue = 0.7 * rough(climbs) + 0.3 * rough(climbs * 2.3 + 7.0) - 0.5;
        float inner = max(-dot(n, normalize(look.xyz)), 0.0);
        if (0.4 * inner + tongue * 1.6 < -0.16) discard;
        heat = clamp(0.42 + 0.25 * inner + 1.7 * tongue, 0.0, 1.0);
    }
    vec3 lit = at;
    if (!gl_FrontFacing) {  // the raw inside of walls that are cut open
        n = -n;
        c = mix(c, vec3(0.16, 0.115, 0.08), 0.75);
        shade = vec2(shade.r * 0.6, 0.0);
        // Where they rise, one looks at fresh stone and wood along their upper edge.
        float below = bounds.x + bounds.y * state.a - in_model.y, edge = rise ? 1.0 - smoothstep(0.25, 0.7, below) : 0.0;
        if (edge > 0.0) {
            c = mix(c, vec3(0.40, 0.30, 0.19), edge);
            n = normalize(mix(n, vec3(0.0, 1.0, 0.0), edge));
            shade.r = mix(shade.r, 1.0, edge);
            lit.y += below + 0.1;
        }
    }
    if (gl_FrontFacing && !burns)  // under it the owner's colour shows
        c = under_snow(c, n, at, 0.92 * smoothstep(0.15, 0.5, shade.r) * (1.0 - step(0.3, shade.g)) * (0.35 + 0.65 * paint.a));
    float unburnt = standing.y;
    if (ruin) {
        unburnt *= 1.0 - 0.55 * smoothstep(0.0, 1.7, state.a);
        shade.g = 0.0;
    } else if (!rise) {  // soot, first under the eaves
        float worn = 1.0 - state.a, high = clamp((in_model.y - bounds.x) / bounds.y, 0.0, 1.0);
        float soot = smoothstep(0.75, 1.5, worn + 0.55 * rough(in_model * 1.3) + 0.35 * high);
        unburnt *= 1.0 - 0.72 * soot * step(0.02, worn);
        shade.g *= 1.0 - 0.5 * worn;
    }
    c = c * unburnt + vec3(0.13, 0.11, 0.09) * (1.0 - unburnt) * (1.0 - unburnt);  // char: dark, never a hole
    float sun = max(dot(n, to_sun.xyz), 0.0);
    if (sun > 0.0) sun *= sunlight(lit, n) * (0.5 + 0.5 * shade.r);
    vec3 light = sun_light.rgb * sun + skylight(n) * open_sky() * (0.2 + 0.8 * shade.r);
    result = vec4(seen(c, light + shade.g * 1.3, at), 1.0);
    if (burns) result.rgb = mix(result.rgb, fire(heat), smoothstep(0.6, 0.95, known_at(at.xz)));
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (is_gone()) discard;
}
#endif
