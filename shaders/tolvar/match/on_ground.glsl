// How high the drawn ground is, to the last triangle: see view/height_field.h.
#ifdef VERTEX
uniform sampler2D ground_height;  // one number a cell
uniform int ground_width;
float ground_corner(ivec2 k) { return texelFetch(ground_height, clamp(k - 1, ivec2(0), ivec2(ground_width - 1)), 0).r; }
float ground(vec2 at) {
    vec2 p = (at + 1.0) / 2.0, f = fract(p);
    ivec2 k = ivec2(floor(p));
    float a = ground_corner(k), c = ground_corner(k + 1);
    if (f.x >= f.y) return mix(a, ground_corner(k + ivec2(1, 0)), f.x - f.y) + (c - a) * f.y;
    return mix(a, ground_corner(k + ivec2(0, 1)), f.y - f.x) + (c - a) * f.x;
}
// What stands on a slope is level above, but its foot follows the ground. Only in a match: its instances have no alpha.
float lean(vec3 at, float above_foot) {
    if (instance_colour.a > 0.0 || ground_width == 0) return 0.0;
    return (ground(at.xz) - row1.w) * (1.0 - smoothstep(0.2, 1.8, above_foot));
}
#endif
