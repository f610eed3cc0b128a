// Comes before every shader: see README.md.
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DArray;
precision highp sampler2DShadow;

layout(std140) uniform Frame {
    mat4 screen_from_world;
    mat4 sun_from_world;  // to the shadow map: 0 to 1 on all three axes
    vec4 eye;             // xyz: its place; w: seconds, for what moves by itself
    vec4 across;          // xyz: from the middle of the picture to its right edge, 1 m before the eye; w: near
    vec4 upward;          // the same to its upper edge; w: far
    vec4 look;            // xyz: direction; w: metres to the point looked at
    vec4 pixel;           // xy: 1 / picture size; z: the shadow map's texels a side, 0 without; w: metres of a texel
    vec4 to_sun;          // w: 1 in the shadow map, where the sun is the eye: cards turn to it
    vec4 sun_light;
    vec4 sky_light;
    vec4 haze;            // rgb: its light; a: strength
    vec4 haze_reach;      // x: from, y: to, in metres behind the point looked at
    vec4 tone;            // exposure, contrast, saturation; w: 1 with the film curve
};

#ifdef VERTEX
#define between out
invariant gl_Position;  // a second pass over the same triangles has to meet exactly the same depths
layout(location = 0) in vec3 point;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec2 uv2;
layout(location = 4) in vec4 colour;
layout(location = 5) in vec4 bones;
layout(location = 6) in vec4 weights;
layout(location = 7) in vec4 custom;
layout(location = 8) in vec4 row0;  // the instance's transform
layout(location = 9) in vec4 row1;
layout(location = 10) in vec4 row2;
layout(location = 11) in vec4 instance_colour;
layout(location = 12) in vec4 instance_custom;

vec3 placed(vec3 p) { return vec3(dot(row0, vec4(p, 1.0)), dot(row1, vec4(p, 1.0)), dot(row2, vec4(p, 1.0))); }
// Right for things that were stretched, too. The length is not 1.
vec3 turned(vec3 n) {
    vec3 x = vec3(row0.x, row1.x, row2.x), y = vec3(row0.y, row1.y, row2.y), z = vec3(row0.z, row1.z, row2.z);
    return n.x * x / max(dot(x, x), 1e-12) + n.y * y / max(dot(y, y), 1e-12) + n.z * z / max(dot(z, z), 1e-12);
}
#else
#define between in
#endif

vec3 light_of(vec3 screen) {  // sRGB to linear
    return mix(screen / 12.92, pow((screen + 0.055) / 1.055, vec3(2.4)), step(0.04045, screen));
}
vec3 screen_of(vec3 light) {
    light = clamp(light, 0.0, 1.0);
#ifdef FRUGAL
    vec3 a = sqrt(light), b = sqrt(a);  // the same but in the deepest dark, without powers
    return 0.585122 * a + 0.783140 * b - 0.368263 * sqrt(b);
#endif
    return mix(light * 12.92, 1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, light));
}
