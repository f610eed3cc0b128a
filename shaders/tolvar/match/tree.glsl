// Trees, undergrowth and stumps: leaf cards on one shared picture. Vertex colours hold a crown's own shade, and in alpha
// how far the wind moves it.
#include "tolvar/match/foliage"
uniform sampler2D tree_atlas;
uniform float seconds;
uniform float seen_below;   // the eye's height, toward which it shrinks; 0: it is always seen
uniform bool crown_light;   // a tree in a wood: the lower, the more leaves above it
between vec3 at;
between vec3 facing;
between vec3 shade;
between vec2 in_picture;
between float rise;   // metres above the foot, along the trunk
between float leafy;  // 0 for wood
between float hue;    // of this tree, 0 to 1
#ifdef VERTEX
void main() {
    vec3 foot = vec3(row0.w, row1.w, row2.w);
    hue = own_hue(foot);
    bool gone = as_picture(instance_colour.rgb, hue) >= 1.0;
    float size = seen_below == 0.0 ? 1.0 : smoothstep(seen_below, 0.8 * seen_below, eye.y);
    if (to_sun.w > 0.0) size *= shades_picture(foot) ? min(2.0 - 2.0 * card_share(hue), 1.0) : 0.0;  // its shadow goes when the card's has grown
    at = gone ? foot : placed(point * size);
    // Gusts cross the land; each tree nods in its own time.
    float gust = 0.6 + 0.4 * sin(dot(foot.xz, vec2(0.045, 0.03)) - seconds * 0.7), own = dot(foot.xz, vec2(1.7, 2.3));
    vec2 wind = vec2(sin(seconds * 1.5 + own), 0.6 * sin(seconds * 1.1 + own * 1.3)) * 0.16 + vec2(0.10, 0.04);
    vec2 flutter = vec2(sin(seconds * 4.1 + at.x * 3.0 + at.y * 2.0), sin(seconds * 3.7 + at.z * 3.0)) * 0.035;
    at.xz += (wind * colour.a + flutter * smoothstep(0.0, 0.2, colour.a)) * gust * colour.a;
    facing = turned(normal);
    shade = colour.rgb;
    in_picture = uv;
    rise = dot(at - foot, normalize(vec3(row0.y, row1.y, row2.y)));
    leafy = colour.a > 0.0 ? 1.0 : 0.0;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 leaf = texture(tree_atlas, in_picture, -0.35);  // a little sharper than the card would choose
    // Small copies of a picture lose cover, so far leaves would thin out; then the edge is drawn one pixel wide, for
    // alpha to coverage.
    vec2 size = vec2(textureSize(tree_atlas, 0)), dx = dFdx(in_picture) * size, dy = dFdy(in_picture) * size;
    float level = max(0.0, 0.5 * log2(max(dot(dx, dx), dot(dy, dy))));
    float cover = leaf.a * (1.0 + 0.25 * level);
    // A card seen from its edge would be a streak. It shrinks to its middle while it turns there, or it would go in one frame.
    vec3 face = cross(dFdx(at), dFdy(at));
    float open_to_eye = abs(dot(face, normalize(eye.xyz - at))) / max(length(face), 1e-9);
    float cut = clamp(1.5 - 3.6 * open_to_eye, 0.0, 0.5);
    // At a card's border its neighbours in the picture shine through, the more the smaller the copy, and the pixel beyond
    // it makes an edge steeper than any leaf's: both drew dots around the trees.
    vec2 tile = size / vec2(8.0, 4.0), border = (0.5 - cut - abs(fract(in_picture * vec2(8.0, 4.0)) - 0.5)) * tile;
    cover *= mix(1.0, clamp(min(border.x, border.y) / exp2(level), 0.0, 1.0), leafy);
    cover = clamp((cover - 0.5) / clamp(fwidth(cover), 0.001, 1.0) + 0.5, 0.0, 1.0);
    if (cover < 0.2) discard;

    vec3 normal = normalize(facing), paint = foliage_paint(leaf.rgb * shade, at, normal, hue, shade.g);
    vec3 light = foliage_light(at, normal, crown_light ? rise : 6.0, shade.g);
    result = vec4(seen(paint, light, at), cover);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(tree_atlas, in_picture).a < 0.4) discard;
}
#endif
