// One triangle over the whole picture: three corners of any mesh will do.
between vec2 in_screen;
#ifdef VERTEX
void main() {
    in_screen = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(in_screen * 2.0 - 1.0, 0.0, 1.0);
}
#endif
