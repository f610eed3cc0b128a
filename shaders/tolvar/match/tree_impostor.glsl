// Trees from afar: two triangles each, with a picture of the tree that was taken from where the camera always looks.
// In the shadow map the card turns to the sun and stands behind its crown: in the middle it would draw a line there.
#include "tolvar/match/fog"
uniform sampler2D impostor_albedo;
uniform sampler2D impostor_normal;  // alpha: height above the foot
uniform sampler2D tile_data;        // of each picture: middle and half size in metres
uniform float tile_columns, tile_rows, height_scale_m;
uniform vec3 foliage_tint;  // default 1 1 1
uniform float snow_cover;
between vec3 at;
between vec2 in_picture;
between float hue;
#ifdef VERTEX
void main() {
    float tile = instance_custom.x;
    vec4 place = texelFetch(tile_data, ivec2(int(tile), 0), 0);
    vec3 foot = vec3(row0.w, row1.w, row2.w), axis = vec3(row0.y, row1.y, row2.y);
    float scale = length(axis);
    vec3 right = normalize(across.xyz), up = normalize(upward.xyz), back = vec3(0.0);
    if (to_sun.w > 0.0) {
        right = normalize(cross(vec3(0.0, 1.0, 0.0), to_sun.xyz));
        up = cross(to_sun.xyz, right);
        back = to_sun.xyz * -1.5 * scale;
    }
    at = foot + axis * (instance_custom.y / max(scale, 0.001)) + back + (right * (place.x + point.x * place.z) + up * (place.y + point.y * place.w)) * scale;
    in_picture = (vec2(mod(tile, tile_columns), floor(tile / tile_columns)) + vec2(0.5 + 0.49 * point.x, 0.5 - 0.49 * point.y)) / vec2(tile_columns, tile_rows);
    hue = fract(sin(dot(foot.xz, vec2(12.9898, 78.233))) * 4375.85) * 2.0 - 1.0;
    gl_Position = screen_from_world * vec4(at, 1.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 leaf = texture(impostor_albedo, in_picture), form = texture(impostor_normal, in_picture);
    float cover = clamp((leaf.a * 1.15 - 0.5) / max(fwidth(leaf.a), 0.001) + 0.5, 0.0, 1.0);
    if (cover < 0.2) discard;
    vec3 normal = normalize(form.xyz - 0.5);
    float rise = form.a * height_scale_m;
    vec4 wide = texture(variety, at.xz / 143.0);
    // Each tree has its own green; snow and white bark keep their colour.
    vec3 tint = foliage_tint * mix(vec3(0.78, 0.90, 0.86), vec3(1.04, 1.0, 0.86), wide.r) * mix(vec3(0.86, 0.92, 1.0), vec3(1.14, 1.06, 0.92), hue * 0.5 + 0.5);
    vec3 paint = leaf.rgb * mix(tint, vec3(0.97), smoothstep(0.18, 0.42, leaf.b));
    paint = mix(paint, vec3(0.72, 0.77, 0.83), snow_cover * smoothstep(0.25, 0.85, normal.y));
    float sun = clamp((dot(normal, to_sun.xyz) + 0.35) / 1.35, 0.0, 1.0) * (0.55 + 0.45 * smoothstep(1.2, 5.2, rise));
    float sky = 0.5 + 0.5 * smoothstep(0.2, 4.5, rise);
    vec3 light = sun_light.rgb * sun * sunlight(at, normal) + skylight(normal) * sky;
    result = vec4(seen(paint, light, at), cover);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(impostor_albedo, in_picture).a < 0.4) discard;
}
#endif
