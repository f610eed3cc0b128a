// Things without a shader of their own: paint, picture, light.
#include "engine/light"
uniform vec4 albedo;         // default 1 1 1 1
uniform sampler2D albedo_map;
uniform vec3 glow;
uniform bool cut_out;        // holes where alpha is below a half
uniform bool unshaded;       // shown in its own colour, whatever the light
between vec3 at;
between vec3 facing;
between vec2 in_picture;
between vec4 paint;
#ifdef VERTEX
void main() {
    at = placed(point);
    facing = turned(normal);
    in_picture = uv;
    paint = colour * vec4(light_of(instance_colour.rgb), instance_colour.a);
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 c = paint * albedo * texture(albedo_map, in_picture);
    if (cut_out && c.a < 0.5) discard;
    if (unshaded) result = vec4(screen_of(c.rgb), c.a);
    else result = vec4(finish(c.rgb * daylight(at, normalize(gl_FrontFacing ? facing : -facing)) + glow, at), c.a);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (cut_out && paint.a * texture(albedo_map, in_picture).a < 0.5) discard;
}
#endif
