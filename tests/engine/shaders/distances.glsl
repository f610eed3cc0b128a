// Over the whole picture: red grows with the distance of what is seen there.
#include "engine/screen"
uniform sampler2D scene_depth;
#ifdef FRAGMENT
out vec4 result;
void main() {
    float near = across.w, far = upward.w;
    result = vec4(near * far / (far - texture(scene_depth, in_screen).r * (far - near)) / 20.0, 0, 0, 1);
}
#endif
