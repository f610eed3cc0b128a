// Heights from a picture of 32-bit floats lift the corners; the colour is the last of a list.
uniform sampler2D heights;
uniform vec4 paints[16];
uniform float gain;  // default 0.5
#ifdef VERTEX
void main() {
    vec3 at = placed(point) + vec3(0, texelFetch(heights, ivec2(uv + 0.5), 0).r, 0);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(paints[15].rgb * gain, 1.0); }
#endif
