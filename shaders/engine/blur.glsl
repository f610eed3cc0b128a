// The mean of 4 x 4 pixels, read between texels: exactly the pattern of occlusion.glsl.
#include "engine/screen"
uniform sampler2D picture;
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec2 texel = 1.0 / vec2(textureSize(picture, 0));
    result = 0.25 * (texture(picture, in_screen + texel * vec2(-1.5, -1.5)) + texture(picture, in_screen + texel * vec2(0.5, -1.5)) +
                     texture(picture, in_screen + texel * vec2(-1.5, 0.5)) + texture(picture, in_screen + texel * vec2(0.5, 0.5)));
}
#endif
