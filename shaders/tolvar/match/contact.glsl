// Soft shade where something stands on the ground: multiplies what is there.
uniform float strength;  // default 0.55
between vec2 from_middle;
#ifdef VERTEX
void main() {
    from_middle = uv * 2.0 - 1.0;
    gl_Position = screen_from_world * vec4(placed(point), 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    float dark = max(0.0, 1.0 - length(from_middle));
    result = vec4(vec3(1.0) - dark * dark * strength * vec3(0.92, 0.95, 1.0), 1.0);
}
#endif
