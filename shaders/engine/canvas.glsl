// The interface: colours are shown as they are.
uniform vec2 window;  // in pixels
uniform sampler2D picture;
between vec2 in_picture;
between vec4 tint;
#ifdef VERTEX
void main() {
    in_picture = uv;
    tint = colour;
    gl_Position = vec4(point.x / window.x * 2.0 - 1.0, 1.0 - point.y / window.y * 2.0, 0.0, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = tint * texture(picture, in_picture); }
#endif
