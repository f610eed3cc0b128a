// The player's own people where something hides them.
#include "tolvar/unit_pose"
uniform vec3 xray_owner;  // his colour, as on the units
between vec3 owner;
#ifdef VERTEX
void main() {
    owner = light_of(instance_colour.rgb);
    gl_Position = vec4(0.0, 0.0, -2.0, 1.0);  // out of the picture
    if (is_corpse() || distance(instance_colour.rgb, xray_owner) > 0.01) return;
    vec3 at, facing;
    pose_body(at, facing);
    gl_Position = screen_from_world * vec4(at, 1.0);
    // Compared as a whole, and as if it stood nearer: the grass before it doesn't count as hiding it.
    vec4 nearer = screen_from_world * vec4(stand() + vec3(0.0, 1.3, 0.0) - look.xyz * 3.4, 1.0);
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(screen_of(owner), 0.36); }
#endif
