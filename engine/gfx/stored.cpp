/*
 * Turns stored bytes into meshes and textures. Both kinds share a head, which begin checks; after
 * it comes a compressed block of surfaces, or a size followed by compressed floats or a packed
 * picture file. Bytes hands out the data from front to back, so calls have to stand in the order
 * of the file. A failed read only clears sound and yields zeros or nothing, and the flag is looked
 * at before a result is given out.
 */
#include "engine/gfx/stored.h"

#include <cstring>

#include "engine/core/check.h"
#include "engine/core/compression.h"
#include "engine/core/files.h"
#include "engine/core/portions.h"

namespace {

enum Kind : uint32_t { PICTURE = 2, MESH = 3 };

// A reader over bytes that it doesn't own: they must outlive it and the views from text and rest.
// Nothing sets sound back to true, so one check after many reads covers them all.
class Bytes {
public:
    explicit Bytes(std::string_view from) : left(from) {}
    bool sound = true;

    // Copied in the processor's own byte order; 0 when fewer than four bytes are left.
    uint32_t word() {
        uint32_t value = 0;
        take(&value, 4);
        return value;
    }
    float real() {
        float value = 0;
        take(&value, 4);
        return value;
    }
    // All low bytes, then all high ones. Asks for the room before it makes any: a broken file may claim anything.
    std::vector<uint16_t> halves(uint64_t count) {
        std::vector<uint16_t> values;
        // Halves what is left instead of doubling count, which could overflow. Three numbers take
        // six bytes, and the first of them is byte 0 plus 256 times byte 3.
        if (count > left.size() / 2) return sound = false, values;
        values.resize(size_t(count));
        const auto *bytes = reinterpret_cast<const uint8_t *>(left.data());
        for (size_t i = 0; i < values.size(); ++i) values[i] = uint16_t(bytes[i] | bytes[values.size() + i] << 8);
        left.remove_prefix(values.size() * 2);
        return values;
    }
    std::string_view text(size_t length) {
        if (length > left.size()) return sound = false, std::string_view();
        const std::string_view taken = left.substr(0, length);
        left.remove_prefix(length);
        return taken;
    }
    std::string_view rest() const { return left; }
    bool is_done() const { return sound && left.empty(); }

private:
    void take(void *to, size_t length) {
        if (length > left.size()) return void(sound = false);
        std::memcpy(to, left.data(), length);
        left.remove_prefix(length);
    }
    std::string_view left;
};

// The kind's number, or nothing for a file of another kind.
std::optional<uint32_t> begin(Bytes &from, uint32_t kind) {
    // After a mismatch the && reads no further, so the number below may come from the wrong place.
    // It is handed out only when all three agreed and the bytes sufficed.
    const bool ours = from.text(4) == "VRES" && from.word() == 2 && from.word() == kind;
    const uint32_t number = from.word();
    return ours && from.sound ? std::optional(number) : std::nullopt;
}

// One component after the other, each number as its step from the vertex before: 0, -1, 1, -2, … stand for 0, 1, 2, 3, …
std::vector<float> stream(Bytes &from, uint64_t vertices, uint64_t width) {
    const float unit = from.real();
    const std::vector<uint16_t> steps = from.halves(vertices * width);
    std::vector<float> values(steps.size());
    const uint16_t *step = steps.data();
    for (size_t c = 0; c < width; ++c) {
        // Each component starts from 0 again. The steps are read straight on, while i hops over
        // the other components.
        uint32_t at = 0;
        for (size_t i = c; i < values.size(); i += width, ++step) {
            // With a unit of 0.5, the steps 4, 1, 2 mean +2, -1, +1, so at becomes 2, 1, 2 and the
            // values 1.0, 0.5, 1.0. Being unsigned, at wraps where a signed sum could overflow.
            at += *step & 1 ? ~(*step / 2u) : *step / 2u;
            values[i] = float(int32_t(at)) * unit;
        }
    }
    return values;
}

// Each as its distance from the first vertex that no triangle has named yet.
std::vector<uint32_t> corners(Bytes &from, uint64_t count, uint64_t vertices) {
    std::vector<uint32_t> indices;
    uint32_t unnamed = 0;
    for (const uint32_t back : from.halves(count)) {
        // The numbers 0, 0, 0, 1, 2, 0 give the corners 0, 1, 2, 2, 1, 3. The first test keeps the
        // subtraction from going below 0, the second keeps the corner among the vertices.
        from.sound = from.sound && back <= unnamed && unnamed - back < vertices;
        indices.push_back(unnamed - back);
        unnamed += back == 0;
    }
    return indices;
}

}  // namespace

std::shared_ptr<Mesh> Stored::mesh(std::string_view file) {
    constexpr size_t LARGEST = size_t(1) << 28;
    Bytes head(file);
    const std::optional<uint32_t> count = begin(head, MESH);
    const std::optional<std::string> unpacked = count ? decompress(head.rest(), LARGEST) : std::nullopt;
    if (!unpacked) return nullptr;
    Bytes from(*unpacked);
    std::vector<Surface> surfaces;
    // A count that is too high ends early, because the words of the next surface run out and clear
    // sound.
    for (uint32_t i = 0; i < *count && from.sound; ++i) {
        // 64 bits, so that vertices times width can't overflow in stream.
        const uint64_t vertices = from.word(), indices = from.word();
        const uint32_t streams = from.word(), name = from.word();
        Surface s;
        s.name = from.text(name);
        std::vector<float> *const into[] = {&s.points, &s.normals, &s.uvs, &s.uvs2, &s.colours, &s.bones, &s.weights};
        constexpr uint64_t WIDTHS[] = {3, 3, 2, 2, 4, 4, 4};
        // Bit k says whether array k is there: 5 has bits 0 and 2 set, for points and uvs.
        for (size_t k = 0; k < 7; ++k)
            if (streams >> k & 1) *into[k] = stream(from, vertices, WIDTHS[k]);
        s.indices = corners(from, indices, vertices);
        surfaces.push_back(std::move(s));
    }
    // Bytes left over make a file broken just as missing ones do.
    return from.is_done() ? std::make_shared<Mesh>(std::move(surfaces)) : nullptr;
}

std::shared_ptr<Texture> Stored::texture(std::string_view file, Texture::Options options) {
    Bytes head(file);
    const std::optional<uint32_t> format = begin(head, PICTURE);
    const uint32_t width = head.word(), height = head.word();
    if (!format || !head.sound || width == 0 || height == 0 || width > 16384 || height > 16384) return nullptr;
    if (*format == 1) {
        // Four 32-bit floats a texel: 2 by 3 texels must unpack to exactly 96 bytes. The caller's
        // options count only for format 2.
        const size_t size = size_t(width) * height * 16;
        const std::optional<std::string> pixels = decompress(head.rest(), size + 1);
        if (!pixels || pixels->size() != size) return nullptr;
        return std::make_shared<Texture>(Image(int(width), int(height), Image::Format::RGBA32F, {pixels->begin(), pixels->end()}),
                                         Texture::Options{});
    }
    std::shared_ptr<Texture> colours = *format == 2 ? Texture::decoded(head.rest(), options) : nullptr;
    // decoded has taken the size from the picture file without unpacking it, and that size must
    // agree with the head.
    return colours && colours->width() == int(width) && colours->height() == int(height) ? colours : nullptr;
}

template <class T> static std::shared_ptr<T> told(const std::string &path, bool found, std::shared_ptr<T> made) {
    // Says nothing about a path that Portions still has coming; the caller gets null all the same.
    if (!made && !Portions::is_coming(path)) warn((found ? "Broken file: " : "Missing file: ") + path);
    return made;
}

std::shared_ptr<Mesh> Stored::load_mesh(const std::string &path) {
    const std::optional<std::string> file = read_resource(path);
    return told(path, file.has_value(), file ? mesh(*file) : nullptr);
}

std::shared_ptr<Texture> Stored::load_texture(const std::string &path, Texture::Options options) {
    // These bytes end with the function; the Texture keeps its own copy of the packed part.
    const std::optional<std::string> file = read_resource(path);
    return told(path, file.has_value(), file ? texture(*file, options) : nullptr);
}
