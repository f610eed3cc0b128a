#include "view/units/pose_fold.h"

#include <cstring>

Vec3 Poses::posed(int row, int bone, Vec3 point) const {
    const float *q = turn(row, bone), *t = move(row, bone);
    const double length = std::sqrt(double(q[0]) * q[0] + double(q[1]) * q[1] + double(q[2]) * q[2] + double(q[3]) * q[3]);
    const Vec3 axis = Vec3{q[0], q[1], q[2]} / length;
    return point + 2.0 * axis.cross(axis.cross(point) + point * (q[3] / length)) + Vec3{t[0], t[1], t[2]};
}

PoseFold::Size PoseFold::folded_size(Size size, int limit) {
    if (size.height <= limit) return size;
    const int columns = (size.height + limit - 1) / limit, each = (size.height + columns - 1) / columns;
    return {size.width * columns, (each + Poses::FRAMES - 1) / Poses::FRAMES * Poses::FRAMES};
}

Image PoseFold::fold(const Image &image, int limit) {
    const Size size = folded_size({image.width, image.height}, limit);
    if (size.height == image.height) return image;
    Image folded(size.width, size.height, image.format);
    const size_t row_bytes = size_t(image.width) * size_t(Image::pixel_bytes(image.format));
    for (int row = 0; row < image.height; ++row)
        std::memcpy(folded.pixel(row / size.height * image.width, row % size.height), image.pixel(0, row), row_bytes);
    return folded;
}
