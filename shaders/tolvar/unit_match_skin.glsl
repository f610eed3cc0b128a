// People, and what they hold.
#include "engine/light"
#include "tolvar/unit_pose"
uniform sampler2D albedo_tex;    // alpha: 1 is paint, 0.965 skin, 0.93 hair; from 0.91 down to 0 the owner's colour grows
uniform bool prop;
uniform bool prop_textured;      // its picture is the kit's atlas
uniform sampler2D prop_atlas;
uniform vec4 prop_colour;        // default 1 1 1 1
uniform vec4 prop_metal;         // default 1 1 1 1
uniform float prop_team;         // share of the owner's colour
between vec3 at;
between vec3 facing;
between vec2 in_picture;
between vec2 polish;
between vec3 owner;
between vec3 person;
between float flash;
between float high;              // metres above his feet
#ifdef VERTEX
void main() {
    pose_body(at, facing);
    in_picture = uv;
    polish = uv2;
    owner = light_of(instance_colour.rgb);
    person = himself();
    flash = flash_of_blow();
    high = at.y - stand().y;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec3 n = normalize(facing), paint;
    float gloss = 0.0;
    if (prop) {
        vec4 c = prop_textured ? texture(prop_atlas, in_picture) : vec4(mix(prop_colour.rgb, prop_metal.rgb, polish.x), 1.0);
        paint = c.rgb * mix(vec3(1.0), owner * 1.75, (1.0 - c.a) * step(0.01, prop_team));
        gloss = polish.x;
    } else {
        vec4 c = texture(albedo_tex, in_picture);
        float mark = 1.0 - c.a;
        vec2 bare = clamp(1.5 - abs(mark - vec2(0.035, 0.07)) * 57.0, 0.0, 1.0);  // skin, hair
        bare.y *= clamp(3.0 - 16.0 * c.g, 0.0, 1.0);  // hair is dark: not where skin and a coat meet
        vec3 tan = 1.0 + person.y * vec3(0.16, 0.20, 0.24), grown = 0.6 + (person.z + 1.0) * (person.z + 1.0) * vec3(0.50, 0.46, 0.40);
        paint = c.rgb * mix(mix(vec3(1.0 + 0.07 * person.x), tan, bare.x), grown, bare.y);
        paint = mix(paint, c.rgb * owner * 1.75, max(mark * 1.1 - 0.1, 0.0));
    }
    float sun = max(dot(n, to_sun.xyz), 0.0);
    if (sun > 0.0) sun *= sunlight(at, n);
    vec3 light = paint * (sun_light.rgb * sun + skylight(n) * open_sky());
    vec3 half_way = normalize(to_sun.xyz + normalize(eye.xyz - at));
    light += gloss * sun_light.rgb * min(sun * 4.0, 1.0) * pow(max(dot(n, half_way), 0.0), 40.0) * 0.6;
    light *= in_crowd(high);
    result = vec4(finish(flashing(light, flash), at), 1.0);
}
#endif
