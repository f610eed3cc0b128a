// Carries places and normals by baked poses. They lie in a texture: a row for each of the 32 frames of a clip, two texels
// for each bone. Tall ones are folded into columns.
#ifdef VERTEX
const int HINT[19] = int[19](0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1, 2, 1, 1, 8, 10);

struct Pose {
    int first, next;  // rows
    float share;
};
Pose pose_at(int first_row, float frames, bool once) {
    if (once) frames = max(frames, 0.0);
    float whole = floor(frames);
    int frame = int(whole);
    if (once) frame = min(frame, 31);
    else frame = frame - 32 * int(floor(whole / 32.0));
    int next = once ? min(frame + 1, 31) : (frame + 1) % 32;
    return Pose(first_row + frame, first_row + next, frames - whole);
}

vec3 spun(vec4 q, vec3 v) { return v + 2.0 * cross(q.xyz, cross(q.xyz, v) + q.w * v); }

// Where the bones carry a place and a normal. Each bone's two poses are mixed, then the bones by their weights.
void carry(sampler2D poses, int width, Pose pose, inout vec3 at, inout vec3 facing) {
    int per_column = textureSize(poses, 0).y;
    ivec2 a = ivec2(pose.first / per_column * width, pose.first % per_column);
    ivec2 b = ivec2(pose.next / per_column * width, pose.next % per_column);
    vec3 to = vec3(0.0), normal_to = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        float weight = weights[i];
        if (weight <= 0.0) continue;
        int bone = int(bones[i] + 0.5);
        ivec2 x = ivec2(2 * (bone * 2 < width ? bone : HINT[bone]), 0);
        vec4 q = texelFetch(poses, a + x, 0), r = texelFetch(poses, b + x, 0);
        vec3 t = mix(texelFetch(poses, a + x + ivec2(1, 0), 0).xyz, texelFetch(poses, b + x + ivec2(1, 0), 0).xyz, pose.share);
        q = normalize(mix(q, dot(q, r) < 0.0 ? -r : r, pose.share));
        to += weight * (spun(q, at) + t);
        normal_to += weight * spun(q, facing);
    }
    at = to;
    facing = normal_to;
}
#endif
