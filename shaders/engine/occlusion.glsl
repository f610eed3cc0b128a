// How much of the sky things nearby hide, from the depths: 12 reads around each pixel, then blurred by blur.glsl.
#include "engine/screen"
uniform sampler2D scene_depth;
#ifdef FRAGMENT
out vec4 result;
const float REACH = 1.4;  // metres
vec3 seen_at(vec2 p) {  // right, up, forward
    // Exactly where the texel was measured: half a texel beside it, slanted ground would get stripes.
    ivec2 size = textureSize(scene_depth, 0), texel = clamp(ivec2(p * vec2(size)), ivec2(0), size - 1);
    p = (vec2(texel) + 0.5) / vec2(size);
    float near = across.w, far = upward.w;
    float forward = near * far / (far - texelFetch(scene_depth, texel, 0).r * (far - near));
    return vec3((p * 2.0 - 1.0) * vec2(length(across.xyz), length(upward.xyz)) * forward, forward);
}
void main() {
    vec2 texel = 1.0 / vec2(textureSize(scene_depth, 0)), here = in_screen + 0.25 * texel;  // between texels, rounding decides
    vec3 p = seen_at(here);
    vec3 r = seen_at(here + vec2(texel.x, 0)) - p, l = p - seen_at(here - vec2(texel.x, 0));
    vec3 t = seen_at(here + vec2(0, texel.y)) - p, b = p - seen_at(here - vec2(0, texel.y));
    vec3 normal = normalize(cross(abs(t.z) < abs(b.z) ? t : b, abs(r.z) < abs(l.z) ? r : l));
    // A turn that repeats every 4 x 4 pixels; the blur takes exactly that away.
    ivec2 c = ivec2(gl_FragCoord.xy) & 3;
    float turn = float((c.x * 4 + c.y * 7 + (c.x ^ c.y) * 5) & 15) / 16.0 * 6.2832;
    vec2 size = REACH / p.z / vec2(length(across.xyz), length(upward.xyz)) * 0.5;
    float sum = 0.0;
    for (int i = 0; i < 12; ++i) {
        float a = turn + float(i) * 2.39996, far = sqrt((float(i) + 0.5) / 12.0);
        vec3 v = seen_at(here + vec2(cos(a), sin(a)) * far * size) - p;
        float d = length(v);
        sum += max(dot(v, normal) / max(d, 0.01) - 0.12, 0.0) * smoothstep(REACH * 1.6, REACH * 0.5, d);
    }
    result = vec4(vec3(pow(clamp(1.0 - sum / 12.0 * 2.1, 0.0, 1.0), 1.5)), 1.0);
}
#endif
