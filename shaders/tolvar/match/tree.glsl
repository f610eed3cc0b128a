// Trees, undergrowth and stumps: leaf cards on one shared picture. Vertex colours hold a crown's own shade, and in alpha
// how far the wind moves it.
#include "tolvar/match/fog"
uniform sampler2D tree_atlas;
uniform vec3 foliage_tint;  // default 1 1 1
uniform float snow_cover;
uniform float seconds;
uniform bool crown_light;   // a tree in a wood: the lower, the more leaves above it
between vec3 at;
between vec3 facing;
between vec3 shade;
between vec2 in_picture;
between float rise;   // metres above the foot
between float hue;    // of this tree, -1 to 1
#ifdef VERTEX
void main() {
    at = placed(point);
    vec3 foot = vec3(row0.w, row1.w, row2.w);
    // Gusts cross the land; each tree nods in its own time.
    float gust = 0.6 + 0.4 * sin(dot(foot.xz, vec2(0.045, 0.03)) - seconds * 0.7), own = dot(foot.xz, vec2(1.7, 2.3));
    vec2 wind = vec2(sin(seconds * 1.5 + own), 0.6 * sin(seconds * 1.1 + own * 1.3)) * 0.16 + vec2(0.10, 0.04);
    vec2 flutter = vec2(sin(seconds * 4.1 + at.x * 3.0 + at.y * 2.0), sin(seconds * 3.7 + at.z * 3.0)) * 0.035;
    at.xz += (wind * colour.a + flutter * smoothstep(0.0, 0.2, colour.a)) * gust * colour.a;
    facing = turned(normal);
    shade = colour.rgb;
    in_picture = uv;
    rise = at.y - foot.y;
    hue = fract(sin(dot(foot.xz, vec2(12.9898, 78.233))) * 4375.85) * 2.0 - 1.0;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 leaf = texture(tree_atlas, in_picture);
    // Small copies of a picture lose cover, so far leaves would thin out; then the edge is drawn one pixel wide, for
    // alpha to coverage.
    vec2 size = vec2(textureSize(tree_atlas, 0)), dx = dFdx(in_picture) * size, dy = dFdy(in_picture) * size;
    float level = max(0.0, 0.5 * log2(max(dot(dx, dx), dot(dy, dy))));
    float cover = leaf.a * (1.0 + 0.25 * level);
    cover = clamp((cover - 0.5) / max(fwidth(cover), 0.001) + 0.5, 0.0, 1.0);
    if (cover < 0.2) discard;

    vec3 normal = normalize(facing);
    vec4 wide = texture(variety, at.xz / 143.0);
    // Each tree has its own green; snow and white bark keep their colour.
    vec3 tint = foliage_tint * mix(vec3(0.78, 0.90, 0.86), vec3(1.04, 1.0, 0.86), wide.r) * mix(vec3(0.86, 0.92, 1.0), vec3(1.14, 1.06, 0.92), hue * 0.5 + 0.5);
    vec3 paint = leaf.rgb * shade * mix(tint, vec3(0.97), smoothstep(0.18, 0.42, leaf.b));
    float lying = snow_cover * smoothstep(0.25, 0.85, normal.y) * smoothstep(0.5, 1.0, shade.g);
    paint = mix(paint, vec3(0.72, 0.77, 0.83), lying);

    // Leaves let light through: the sun also reaches round the crown.
    float height = crown_light ? rise : 6.0;
    float sun = clamp((dot(normal, to_sun.xyz) + 0.25) / 1.25, 0.0, 1.0) * (0.5 + 0.5 * smoothstep(1.2, 5.2, height)) * 1.2;
    float sky = (0.35 + 0.65 * smoothstep(0.2, 5.5, height)) * (0.45 + 0.4 * shade.g + 0.15 * normal.y);
    vec3 light = sun_light.rgb * sun * sunlight(at, normal) + skylight(normal) * sky * open_sky();
    result = vec4(seen(paint, light, at), cover);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(tree_atlas, in_picture).a < 0.4) discard;
}
#endif
