#pragma once
#include <algorithm>
#include <string>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/gfx/image.h"

// Pictures of one size, side by side in rows.
class Board {
public:
    Board(int width, int height, int across, int pictures)
        : width(width), height(height), across(across), sheet(width * across, height * ((pictures + across - 1) / across), Image::Format::RGBA8) {}

    void add(const Image &picture) {
        for (int y = 0; y < height; ++y)
            std::copy_n(picture.pixel(0, y), size_t(width) * 4, sheet.pixel(taken % across * width, taken / across * height + y));
        ++taken;
    }
    void write(const std::string &path) const {
        if (!write_file(path, sheet.png())) stop("Can't write " + path);
    }

private:
    int width, height, across, taken = 0;
    Image sheet;
};
