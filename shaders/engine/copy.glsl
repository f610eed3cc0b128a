#include "engine/screen"
uniform sampler2D picture;
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(texture(picture, in_screen).rgb, 1.0); }
#endif
