#pragma once
#include "engine/gfx/image.h"
#include "engine/gfx/vec3.h"

// Baked poses: a row of pixels for each frame of each clip, two pixels for each bone (how it is turned, how it is
// moved). They act on the points of the resting body, not on other bones. Reads in the image, which has four reals a
// pixel and outlives this.
class Poses {
public:
    static constexpr int FRAMES = 32;  // a clip
    explicit Poses(const Image &image)
        : width(image.width), height(image.height), texels(reinterpret_cast<const float *>(image.bytes.data())) {}

    int bones() const { return width / 2; }
    int rows() const { return height; }
    const float *turn(int row, int bone) const { return texels + (size_t(row) * size_t(width) + size_t(bone) * 2) * 4; }
    const float *move(int row, int bone) const { return turn(row, bone) + 4; }
    Vec3 posed(int row, int bone, Vec3 point) const;

private:
    int width, height;
    const float *texels;
};

// Tall pictures stand on the card in columns side by side, since cards limit their height. A clip's frames stay in one.
namespace PoseFold {
inline constexpr int ROWS = 8192;         // of the stored texture
inline constexpr int CARD_ROWS = 2048;    // every card takes so many
struct Size {
    int width, height;
    bool operator==(const Size &) const = default;
};
Size folded_size(Size size, int limit = ROWS);
Image fold(const Image &image, int limit = ROWS);
}  // namespace PoseFold
