// Trees from afar: two triangles each, with a picture of the tree that was taken from where the camera always looks.
// In the shadow map the card turns to the sun and stands behind its crown: in the middle it would draw a line there.
#include "tolvar/match/foliage"
uniform sampler2D impostor_albedo;
uniform sampler2D impostor_normal;  // alpha: height above the foot
uniform sampler2D tile_data;        // of each picture: middle and half size in metres; below, the same of what it fills, of 1
uniform float tile_columns, tile_rows, height_scale_m;
between vec3 at;
between vec2 in_picture;
between float hue;
flat between float shown;    // 0 while its model stands there, 1 when that is gone
#ifdef VERTEX
void main() {
    float tile = instance_custom.x;
    vec4 place = texelFetch(tile_data, ivec2(int(tile), 0), 0), filled = texelFetch(tile_data, ivec2(int(tile), 1), 0);
    vec2 corner = filled.xy + point.xy * filled.zw;
    vec3 foot = vec3(row0.w, row1.w, row2.w), axis = vec3(row0.y, row1.y, row2.y);
    float scale = length(axis);
    hue = own_hue(foot);
    vec3 to_eye = normalize(eye.xyz - foot), right = normalize(cross(vec3(0.0, 1.0, 0.0), to_eye)), up = cross(to_eye, right), back = vec3(0.0);
    if (to_sun.w > 0.0) {
        float grown = shades_picture(foot) ? min(2.0 * card_share(hue), 1.0) : 0.0;
        right = normalize(cross(axis, to_sun.xyz));
        up = cross(to_sun.xyz, right) * grown;
        right *= grown;
        back = to_sun.xyz * -2.6 * scale;
    }
    at = foot + axis * (instance_custom.y / max(scale, 0.001)) + back + (right * (place.x + corner.x * place.z) + up * (place.y + corner.y * place.w)) * scale;
    if (to_sun.w <= 0.0) {
        // Upright before the crown, where it looks the same. Leaning, it would show its foot through crowns in front of it.
        vec3 ahead = normalize(vec3(look.x, 0.0, look.z)), from_eye = at - eye.xyz;
        at = eye.xyz + from_eye * (dot(foot - eye.xyz, ahead) - 0.8 * place.z * scale) / dot(from_eye, ahead);
    }
    in_picture = (vec2(mod(tile, tile_columns), floor(tile / tile_columns)) + vec2(0.5 + 0.49 * corner.x, 0.5 - 0.49 * corner.y)) / vec2(tile_columns, tile_rows);
    shown = as_picture(instance_colour.rgb, hue);
    gl_Position = shown > 0.0 || to_sun.w > 0.0 ? screen_from_world * vec4(at, 1.0) : vec4(0.0);
}
#endif
#ifdef FRAGMENT
out vec4 result;
void main() {
    vec4 leaf = texture(impostor_albedo, in_picture), form = texture(impostor_normal, in_picture);
    float cover = clamp((leaf.a * 1.15 - 0.5) / max(fwidth(leaf.a), 0.001) + 0.5, 0.0, 1.0);
    if (shown < 1.0) cover *= clamp(5.0 * shown + 2.0 - 8.0 * texture(variety, (at.xz + at.y) / 5.0).g, 0.0, 1.0);  // tuft by tuft
    if (cover < 0.2) discard;
    vec3 normal = normalize(form.xyz - 0.5);
    const float OPEN = 0.8;  // their pictures hold the shade inside a crown
    leaf.rgb *= min(0.60 + 1.3 * leaf.g, 1.0);  // as dark as models, whose leaves shade each other
    vec3 paint = foliage_paint(leaf.rgb, at, normal, hue, OPEN);
    result = vec4(seen(paint, foliage_light(at, normal, form.a * height_scale_m, OPEN), at), cover);
}
#endif
#ifdef SHADOW_PASS
void main() {
    if (texture(impostor_albedo, in_picture).a < 0.4) discard;
}
#endif
