// A flag in the owner's colour, with the pole in red 0 of the mesh's colours.
#include "tolvar/match/fog"
uniform float seconds;
between vec3 at;
between vec3 facing;
between vec3 c;
#ifdef VERTEX
void main() {
    vec3 p = point, n = normal;
    if (colour.r > 0.5) {  // the free edge swings widest
        float phase = p.x * 4.2 - seconds * 6.5 + row0.w * 0.7 + row2.w * 0.4, loose = uv.x;
        p.z += (0.20 * sin(phase) + 0.07 * sin(phase * 2.3 + p.y * 3.0)) * loose;
        p.y -= 0.16 * loose * loose;
        n = normalize(vec3(-0.8 * cos(phase) * (0.3 + loose), 0.15, 1.0));
    }
    // It flies with the wind, however the building is turned.
    at = vec3(row0.w, row1.w, row2.w) + p * length(vec3(row0.y, row1.y, row2.y));
    facing = n;
    vec3 owner = light_of(instance_colour.rgb);
    c = colour.r > 0.5 ? owner * (uv.y > 0.82 || uv.y < 0.18 ? 0.62 : 1.0) : vec3(0.12, 0.075, 0.04);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec3 n = normalize(gl_FrontFacing ? facing : -facing);
    vec3 light = daylight(at, n) + sun_light.rgb * 0.35 * max(-dot(n, to_sun.xyz), 0.0);  // cloth lets some through
    result = vec4(seen(c, light, at), 1.0);
}
#endif
