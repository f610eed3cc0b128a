// The picture in the window's size. Enlarged it is soft: `sharpness` gives its edges back, but none brighter or darker than
// what lies beside it.
#include "engine/screen"
uniform sampler2D picture;
uniform float sharpness;  // default 0
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec3 colour = texture(picture, in_screen).rgb;
#ifndef FRUGAL
    if (sharpness > 0.0) {
        vec2 texel = 1.0 / vec2(textureSize(picture, 0));
        vec3 west = texture(picture, in_screen - vec2(texel.x, 0.0)).rgb, east = texture(picture, in_screen + vec2(texel.x, 0.0)).rgb;
        vec3 above = texture(picture, in_screen + vec2(0.0, texel.y)).rgb, below = texture(picture, in_screen - vec2(0.0, texel.y)).rgb;
        // The steps of a slanting edge crawl while it moves, so it is drawn out along its way.
        vec2 along = vec2(above.g - below.g, west.g - east.g);
        float steep = max(abs(along.x), abs(along.y));
        vec2 by = along / max(steep, 0.001) * texel * 0.8;
        vec3 drawn_out = 0.5 * (texture(picture, in_screen + by).rgb + texture(picture, in_screen - by).rgb);
        vec3 darkest = min(colour, min(min(west, east), min(above, below))), brightest = max(colour, max(max(west, east), max(above, below)));
        colour = clamp(colour + sharpness * (colour - 0.25 * (west + east + above + below)), darkest, brightest);
        colour = mix(colour, drawn_out, 0.8 * smoothstep(0.06, 0.25, steep));
    }
#endif
    result = vec4(colour, 1.0);
}
#endif
