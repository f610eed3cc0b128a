#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/gfx/texture.h"
#include "engine/platform/point.h"

struct FT_FaceRec_;

// One weight of a font file. Sizes are heights of the em square, in the interface's units; only drawing knows pixels.
class Font {
public:
    // The same object for the same file and weight. A missing file is replaced by a font of the machine; null without one.
    static std::shared_ptr<Font> load(const std::string &path, int weight = 400);
    ~Font();

    // Letters that this font lacks are taken from there.
    std::shared_ptr<Font> fallback;

    float width(std::string_view text, float size) const;
    float ascent(float size) const { return ascent_ * size; }    // from the top of a line to its base line
    float line_height(float size) const { return (ascent_ + descent_) * size; }
    float advance(char32_t letter, float size) const;

    // Where to break a text that shall be no wider: at spaces, and inside a word that is too wide alone. Line feeds
    // always break. The parts have no spaces at their ends.
    std::vector<std::string_view> lines(std::string_view text, float size, float width) const;
    // The text, cut and closed with an ellipsis when it is wider.
    std::string shortened(std::string_view text, float size, float width) const;

    // A letter's picture for exactly this height in pixels, with its outline that much thicker, so many quarters of a pixel
    // further right.
    struct Glyph {
        Point offset;        // from the pen on the base line to the picture's upper left corner
        Point size;          // in pixels
        Point place;         // in the atlas
    };
    const Glyph &glyph(char32_t letter, float pixels, float outline, int quarters);

    // All letters of all fonts are in one picture, beside a white spot for plain shapes. When it is full it starts
    // again from empty, and `age` grows: places from before mean nothing any more.
    struct Atlas {
        std::shared_ptr<Texture> texture;
        int age = 0;
        Point white;
    };
    static const Atlas &atlas();

private:
    Font() = default;
    bool has(char32_t letter) const;

    std::shared_ptr<const std::string> file;  // FreeType reads it as long as the face lives
    FT_FaceRec_ *face = nullptr;
    float ascent_ = 0.0f, descent_ = 0.0f;
    mutable std::map<char32_t, float> advances;
    std::map<std::tuple<char32_t, int, int, int>, Glyph> glyphs;
    int glyphs_age = 0;
};

// Reads one letter of UTF-8 and moves on behind it. A broken byte counts as a replacement mark.
char32_t next_letter(std::string_view text, size_t &at);
