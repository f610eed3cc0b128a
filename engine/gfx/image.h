#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/noise.h"

// A picture in memory: rows from the top, without gaps.
struct Image {
    enum class Format : uint8_t { R8, RG8, RGB8, RGBA8, R32F, RGBA32F, RGBA16F };
    int width = 0, height = 0;
    Format format = Format::RGBA8;
    std::vector<uint8_t> bytes;

    static int pixel_bytes(Format format);
    Image() = default;
    Image(int width, int height, Format format);                        // zeros
    Image(int width, int height, Format format, std::vector<uint8_t> bytes);
    // A square from black to white that can be laid side by side without a seam.
    static Image of_noise(const NoiseField &noise, int side);
    static Image of_floats(int width, int height, Format format, const float *values);

    // PNG, JPEG or WebP, as RGBA8. Nothing when it can't be read.
    static std::optional<Image> decoded(std::string_view file);
    // Its width and height, still without pixels.
    static std::optional<Image> announced(std::string_view file);
    static std::optional<Image> from_resource(std::string_view path);
    // Where the picture of this name lies: "a.png" may ship as "a.webp", a fifth of its size. "" when there is none.
    static std::string resource(std::string_view path);
    std::string png() const;  // of the 8-bit formats

    bool is_empty() const { return width == 0 || height == 0; }
    uint8_t *pixel(int x, int y) { return bytes.data() + (size_t(y) * size_t(width) + size_t(x)) * size_t(pixel_bytes(format)); }
    const uint8_t *pixel(int x, int y) const { return const_cast<Image *>(this)->pixel(x, y); }

    // Enlarged or reduced with a smooth (cubic) curve through the pixels. 8-bit formats.
    Image resized(int new_width, int new_height) const;
    void keep_red_green();  // of RGBA8
    // From heights in red to a picture of directions, as shaders read it. Seamless pictures stay so.
    Image normal_map(double strength) const;
};

// Reads a picture file piece by piece, for whoever has little time.
class Unpacker {
public:
    // The file has to stay. The room is used for the pixels.
    explicit Unpacker(std::string_view file, std::vector<uint8_t> room = {});
    ~Unpacker();
    Unpacker(const Unpacker &) = delete;
    Unpacker &operator=(const Unpacker &) = delete;

    // True when it has ended. So many bytes of WebP take a millisecond or two; other kinds come at once.
    bool go_on(size_t bytes = 4096);
    std::optional<Image> image;  // then; nothing when it can't be read

private:
    std::string_view file;
    size_t read = 0;
    bool done = false;
    struct WebPIDecoder *decoder = nullptr;
};
