/*
 * Makes, decodes, resizes and writes pictures held as plain rows of bytes. Files are decoded to
 * four channels by an unpacker, which takes WebP in steps and PNG or JPEG in one go; decoding at
 * once is the same path with all bytes given. Resizing works on floats, one direction after the
 * other. A picture's byte count must always fit its size and format, and a file that can't be read
 * gives no picture instead of an error.
 */
#include "engine/gfx/image.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/core/check.h"
#include "engine/core/files.h"

#include <webp/decode.h>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

int Image::pixel_bytes(Format format) {
    // Indexed by the format's own value, so the order here must be that of the enum.
    constexpr int BYTES[] = {1, 2, 3, 4, 4, 16, 8};
    return BYTES[int(format)];
}

Image::Image(int width, int height, Format format)
    : Image(width, height, format, std::vector<uint8_t>(size_t(width) * size_t(height) * size_t(pixel_bytes(format)))) {}

Image::Image(int width, int height, Format format, std::vector<uint8_t> given)
    : width(width), height(height), format(format), bytes(std::move(given)) {
    ASSERT(bytes.size() == size_t(width) * size_t(height) * size_t(pixel_bytes(format)), "a picture's bytes fill it");
}

// Copies as many bytes as the picture holds, so `values` must fill width * height pixels of the
// format.
Image Image::of_floats(int width, int height, Format format, const float *values) {
    Image image(width, height, format);
    std::memcpy(image.bytes.data(), values, image.bytes.size());
    return image;
}

// Makes noise that repeats without a seam, then stretches it from black to white. With a side of
// 100 the band is 10 wide: column 0 is wholly noise from column 100, which continues column 99;
// column 3 is 30% its own and 70% from column 103; from column 10 on it is all its own.
Image Image::of_noise(const NoiseField &noise, int side) {
    // What comes behind the last row fades into the first ones.
    const int band = std::max(1, side / 10);
    std::vector<double> values;
    const auto share = [band](int at) { return at < band ? double(at) / band : 1.0; };
    const auto mixed = [](double from, double to, double by) { return from + (to - from) * by; };
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const auto row = [&](int z) { return x < band ? mixed(noise.at(x + side, z), noise.at(x, z), share(x)) : noise.at(x, z); };
            values.push_back(y < band ? mixed(row(y + side), row(y), share(y)) : row(y));
        }
    const auto [low, high] = std::minmax_element(values.begin(), values.end());
    // The lower limit keeps flat noise from dividing by zero; such a picture becomes all 0.
    const double black = *low, range = std::max(*high - black, 1e-9);
    Image image(side, side, Format::R8);
    for (size_t i = 0; i < values.size(); ++i) image.bytes[i] = uint8_t((values[i] - black) / range * 255 + 0.5);
    return image;
}

// Reads no more than the header: the result has its width and height but no pixels yet. WebP is
// tried first, then the other kinds.
std::optional<Image> Image::announced(std::string_view file) {
    const uint8_t *bytes = reinterpret_cast<const uint8_t *>(file.data());
    Image image;
    int channels;
    if (!WebPGetInfo(bytes, file.size(), &image.width, &image.height) &&
        !stbi_info_from_memory(bytes, int(file.size()), &image.width, &image.height, &channels))
        return {};
    return image;
}

std::optional<Image> Image::decoded(std::string_view file) {
    Unpacker unpacker(file);
    unpacker.go_on(file.size());
    return std::move(unpacker.image);
}

Unpacker::Unpacker(std::string_view file, std::vector<uint8_t> room) : image(Image::announced(file)), file(file) {
    if (!image) return;
    // Takes over the caller's old buffer, so its memory can serve again if it is large enough.
    image->bytes = std::move(room);
    image->bytes.resize(size_t(image->width) * size_t(image->height) * 4);
    // The decoder writes straight into the picture's bytes, so they mustn't be resized or moved
    // away before it is done. For other files it isn't made, and go_on decodes them whole.
    if (file.starts_with("RIFF")) decoder = WebPINewRGB(MODE_RGBA, image->bytes.data(), image->bytes.size(), image->width * 4);
}

Unpacker::~Unpacker() { WebPIDelete(decoder); }

// Returns true when there is nothing left to do, which includes failure: then `image` is empty.
// `bytes` says how much more of the file to take in this step.
bool Unpacker::go_on(size_t bytes) {
    if (done || !image) return true;
    done = true;
    const uint8_t *begin = reinterpret_cast<const uint8_t *>(file.data());
    if (decoder) {
        read += std::min(bytes, file.size() - read);
        // WebPIUpdate wants the data from the beginning each time, not the new piece alone, hence
        // the running total.
        const VP8StatusCode status = WebPIUpdate(decoder, begin, read);
        // Still wanting data after the last byte means that the file is cut short, and that falls
        // through to failure.
        if (status == VP8_STATUS_SUSPENDED && read < file.size()) return done = false;
        if (status != VP8_STATUS_OK) image.reset();
        return true;
    }
    int width, height, channels;
    // Can't be done in steps, so the first call decodes everything, whatever `bytes` says. Asking
    // for 4 channels makes the result as long as the room set aside.
    uint8_t *pixels = stbi_load_from_memory(begin, int(file.size()), &width, &height, &channels, 4);
    if (pixels) std::copy_n(pixels, image->bytes.size(), image->bytes.begin());
    else image.reset();
    stbi_image_free(pixels);
    return true;
}

std::optional<Image> Image::from_resource(std::string_view path) {
    const std::string found = resource(path);
    const std::optional<std::string> file = found.empty() ? std::nullopt : read_resource(found);
    return file ? decoded(*file) : std::nullopt;
}

// Looks for the name as given and then for the same with .webp, so "a/b.png" may be served by
// "a/b.webp". Empty when neither is there.
std::string Image::resource(std::string_view path) {
    const std::string smaller = std::string(path.substr(0, path.rfind('.'))) + ".webp";
    for (const std::string &name : {std::string(path), smaller})
        if (has_resource(name)) return name;
    return "";
}

std::string Image::png() const {
    ASSERT(format <= Format::RGBA8, "only 8-bit pictures become PNG");
    std::string file;
    const auto write = [](void *to, void *data, int size) {
        static_cast<std::string *>(to)->append(static_cast<const char *>(data), size_t(size));
    };
    const int channels = pixel_bytes(format);
    stbi_write_png_to_func(write, &file, width, height, channels, bytes.data(), width * channels);
    return file;
}

// One direction at a time; the weights of the four pixels around each place are the same for a whole row.
static std::vector<float> stretched(const std::vector<float> &from, int lines, int length, int new_length, int channels) {
    std::vector<float> to(size_t(lines) * size_t(new_length) * size_t(channels));
    // When shrinking, the reach grows with the step, so no source pixel is skipped: from 400 to
    // 100 the step is 4, and weights come from 8 pixels to either side. When enlarging, it stays
    // at 2.
    const double step = double(length) / new_length, reach = std::max(1.0, step);
    for (int i = 0; i < new_length; ++i) {
        // Pixels are matched by their middles: from 4 to 2 the first new one lies at 0.5, halfway
        // between the old 0 and 1.
        const double middle = (i + 0.5) * step - 0.5;
        double sum = 0;
        std::vector<std::pair<int, double>> weights;
        for (int at = int(std::ceil(middle - 2 * reach)); at <= int(std::floor(middle + 2 * reach)); ++at) {
            const double d = std::abs(at - middle) / reach;
            // The Catmull-Rom cubic: 1 at the place itself, 0 at distances 1 and 2, and slightly
            // below zero between those two, which keeps edges crisp.
            const double weight = d < 1 ? (1.5 * d - 2.5) * d * d + 1 : d < 2 ? ((-0.5 * d + 2.5) * d - 4) * d + 2 : 0;
            // Beyond the border the outermost pixel is repeated.
            weights.push_back({std::clamp(at, 0, length - 1), weight});
            sum += weight;
        }
        for (int line = 0; line < lines; ++line)
            for (int c = 0; c < channels; ++c) {
                double value = 0;
                for (const std::pair<int, double> &w : weights)
                    value += w.second * double(from[(size_t(line) * size_t(length) + size_t(w.first)) * size_t(channels) + size_t(c)]);
                // Dividing by the sum keeps an even area at its value, as the sampled weights
                // needn't add up to 1.
                to[(size_t(line) * size_t(new_length) + size_t(i)) * size_t(channels) + size_t(c)] = float(value / sum);
            }
    }
    return to;
}

// Swaps rows and columns, so that the same stretching along lines serves for both directions.
static std::vector<float> turned(const std::vector<float> &from, int lines, int length, int channels) {
    std::vector<float> to(from.size());
    for (int line = 0; line < lines; ++line)
        for (int i = 0; i < length; ++i)
            std::copy_n(&from[(size_t(line) * size_t(length) + size_t(i)) * size_t(channels)], channels,
                        &to[(size_t(i) * size_t(lines) + size_t(line)) * size_t(channels)]);
    return to;
}

Image Image::resized(int new_width, int new_height) const {
    ASSERT(format <= Format::RGBA8, "only 8-bit pictures are resized");
    const int channels = pixel_bytes(format);
    std::vector<float> values(bytes.begin(), bytes.end());
    // After this the lines are the new columns, each `height` long; the second pass stretches
    // those and turns the picture upright again.
    values = turned(stretched(values, height, width, new_width, channels), height, new_width, channels);
    values = turned(stretched(values, new_width, height, new_height, channels), new_width, new_height, channels);
    Image result(new_width, new_height, format);
    // The negative weights can push values beyond 0 to 255 next to hard edges; unclamped, they
    // wouldn't fit a byte.
    for (size_t i = 0; i < values.size(); ++i) result.bytes[i] = uint8_t(std::clamp(values[i] + 0.5f, 0.0f, 255.0f));
    return result;
}

void Image::keep_red_green() {
    ASSERT(format == Format::RGBA8, "only of four there can be two");
    // Works in place because writing never overtakes reading: pixel 3 is read from bytes 12 and 13
    // and goes to 6 and 7.
    for (size_t i = 0; i < bytes.size() / 4; ++i) bytes[i * 2] = bytes[i * 4], bytes[i * 2 + 1] = bytes[i * 4 + 1];
    bytes.resize(bytes.size() / 2);
    format = Format::RG8;
}

// Takes the first byte of each pixel as a height and turns the slopes into directions. Neighbours
// wrap around the border, so a picture that tiles gives a map that tiles.
Image Image::normal_map(double strength) const {
    Image result(width, height, Format::RGBA8);
    const auto rise = [&](int x, int y) { return *pixel((x + width) % width, (y + height) % height) / 255.0 * strength; };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Positive where the ground falls towards greater x or y, so the normal leans
            // downhill. Level ground gives the bytes 128, 128, 255.
            const double dx = rise(x - 1, y) - rise(x + 1, y), dy = rise(x, y - 1) - rise(x, y + 1);
            const double length = std::sqrt(dx * dx + dy * dy + 1);
            uint8_t *to = result.pixel(x, y);
            to[0] = uint8_t((dx / length * 0.5 + 0.5) * 255 + 0.5);
            to[1] = uint8_t((dy / length * 0.5 + 0.5) * 255 + 0.5);
            to[2] = uint8_t((1 / length * 0.5 + 0.5) * 255 + 0.5);
            to[3] = 255;
        }
    return result;
}
