/*
 * Loads fonts through FreeType, measures and breaks UTF-8 text, and renders letters on demand into
 * one atlas texture that all fonts share. Measuring works in fractions of the em, so layout
 * doesn't depend on the scale, while glyph() works in pixels. Font bytes and loaded fonts are kept
 * in static maps. The atlas's age ties the glyph caches to its content: a full atlas is wiped and
 * ages, and a font whose cache has another age empties it before looking anything up.
 */
#include "engine/canvas/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_GLYPH_H
#include FT_MULTIPLE_MASTERS_H
#include FT_STROKER_H

#include <cstring>
#include <filesystem>

#include "engine/core/check.h"
#include "engine/core/files.h"

static FT_Library library() {
    static FT_Library made = [] {
        FT_Library l;
        if (FT_Init_FreeType(&l)) stop("The font library doesn't start");
        return l;
    }();
    return made;
}

char32_t next_letter(std::string_view text, size_t &at) {
    const auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : uint8_t(0); };
    const uint8_t first = byte(at++);
    // The top bits of the first byte tell how many follow: 0xE2 >> 4 is 14, so two. A stray
    // continuation byte fits no case and is skipped alone.
    const int more = first < 0x80 ? 0 : first >> 5 == 6 ? 1 : first >> 4 == 14 ? 2 : first >> 3 == 30 ? 3 : -1;
    if (more < 0) return 0xFFFD;
    // The mask drops the length bits. For E2 80 A6 it leaves 2, and the two steps below make 0x80,
    // then 0x2026.
    char32_t letter = more == 0 ? first : first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The offending byte isn't consumed, so the next call reads it as a start. Text cut short
        // ends here too, since byte() gives 0 past the end.
        if (byte(at) >> 6 != 2) return 0xFFFD;
        letter = letter << 6 | (byte(at++) & 0x3F);
    }
    return letter;
}

static void set_weight(FT_Face face, int weight) {
    FT_MM_Var *axes;
    if (FT_Get_MM_Var(face, &axes)) return;  // a font of one weight
    std::vector<FT_Fixed> at(axes->num_axis);
    for (FT_UInt i = 0; i < axes->num_axis; ++i) {
        const FT_Var_Axis &axis = axes->axis[i];
        // Axis values are 16.16 fixed point, hence 65536. A weight outside the font's range goes
        // to the nearest end, and the other axes keep their defaults.
        at[i] = axis.tag == FT_MAKE_TAG('w', 'g', 'h', 't') ? std::clamp(FT_Fixed(weight) * 65536, axis.minimum, axis.maximum) : axis.def;
    }
    FT_Set_Var_Design_Coordinates(face, axes->num_axis, at.data());
    FT_Done_MM_Var(library(), axes);
}

// Plain letters that most machines have.
static std::string machine_font() {
    namespace fs = std::filesystem;
    std::error_code fault;
    for (fs::recursive_directory_iterator at("/usr/share/fonts", fault), end; at != end && !fault; at.increment(fault))
        for (const char *name : {"DejaVuSans.ttf", "LiberationSans-Regular.ttf", "NotoSans-Regular.ttf"})
            if (at->path().filename() == name) return at->path().string();
    return "";
}

// One copy for all weights.
static std::shared_ptr<const std::string> font_file(const std::string &path) {
    static std::map<std::string, std::shared_ptr<const std::string>> files;
    // The entry is made before reading, so a failure is remembered as null and neither read nor
    // warned about again.
    const auto made = files.try_emplace(path);
    if (!made.second) return made.first->second;
    std::optional<std::string> bytes = read_resource(path);
    if (!bytes) warn("Missing font: " + path), bytes = read_file(machine_font());
    if (bytes) made.first->second = std::make_shared<const std::string>(std::move(*bytes));
    return made.first->second;
}

std::shared_ptr<Font> Font::load(const std::string &path, int weight) {
    static std::map<std::pair<std::string, int>, std::shared_ptr<Font>> fonts;
    std::shared_ptr<Font> &font = fonts[{path, weight}];
    if (font) return font;
    std::shared_ptr<Font> made(new Font);
    made->file = font_file(path);
    if (!made->file) return nullptr;
    if (FT_New_Memory_Face(library(), reinterpret_cast<const FT_Byte *>(made->file->data()), FT_Long(made->file->size()), 0, &made->face))
        return warn("Not a font: " + path), nullptr;
    set_weight(made->face, weight);
    made->ascent_ = float(made->face->ascender) / float(made->face->units_per_EM);
    // FreeType counts the descender as negative below the base line; flipped, it can be added in
    // line_height().
    made->descent_ = -float(made->face->descender) / float(made->face->units_per_EM);
    return font = made;
}

Font::~Font() {
    if (face) FT_Done_Face(face);
}

bool Font::has(char32_t letter) const { return FT_Get_Char_Index(face, letter) != 0; }

// The advance is kept per em: 1024 of 2048 units is 0.5, which at size 20 gives 10. The cache is
// asked before the fallback, so set `fallback` before measuring.
float Font::advance(char32_t letter, float size) const {
    const auto known = advances.find(letter);
    if (known != advances.end()) return known->second * size;
    if (fallback && !has(letter)) return fallback->advance(letter, size);
    FT_Fixed units = 0;
    FT_Get_Advance(face, FT_Get_Char_Index(face, letter), FT_LOAD_NO_SCALE, &units);
    return (advances[letter] = float(units) / float(face->units_per_EM)) * size;
}

float Font::width(std::string_view text, float size) const {
    float sum = 0.0f;
    for (size_t at = 0; at < text.size();) sum += advance(next_letter(text, at), size);
    return sum;
}

std::vector<std::string_view> Font::lines(std::string_view text, float size, float width) const {
    std::vector<std::string_view> result;
    size_t begin = 0, gap = 0;  // gap: the last place where the line may end; `begin` when there is none
    float so_far = 0.0f;
    // Closes the line at `end` and starts the next at `next`. Empty text still gives one empty
    // line, and a line feed at the very end adds one.
    const auto end_line = [&](size_t end, size_t next) {
        while (end > begin && text[end - 1] == ' ') --end;
        std::string_view line = text.substr(begin, end - begin);
        constexpr std::string_view DOT = " \u00b7";  // at the end of a line it parts nothing
        if (next < text.size() && line.ends_with(DOT)) line.remove_suffix(DOT.size());
        result.push_back(line);
        begin = gap = next;
        so_far = this->width(text.substr(begin, 0), size);
    };
    for (size_t at = 0; at < text.size();) {
        const size_t here = at;
        const char32_t letter = next_letter(text, at);
        if (letter == '\n') {
            end_line(here, at);
            continue;
        }
        if (letter == ' ') gap = at;
        so_far += advance(letter, size);
        // A space may hang over the edge, as end_line() strips it. A line takes its first letter
        // even if that is too wide, else the loop would never move on.
        if (so_far <= width || letter == ' ' || here == begin) continue;
        end_line(gap > begin ? gap : here, gap > begin ? gap : here);
        // The letters since the break already belong to the new line. With letters and spaces 10
        // wide and a width of 40, "ab cd" overflows at d, breaks behind the space, and goes on
        // with 20 for "cd".
        so_far = this->width(text.substr(begin, at - begin), size);
    }
    end_line(text.size(), text.size());
    return result;
}

std::string Font::shortened(std::string_view text, float size, float width) const {
    if (this->width(text, size) <= width) return std::string(text);
    const float room = width - advance(0x2026, size);
    float so_far = 0.0f;
    size_t at = 0, end = 0;
    while (at < text.size()) {
        so_far += advance(next_letter(text, at), size);
        if (so_far > room) break;
        // `end` moves by whole letters, so no UTF-8 sequence is split. If not even the ellipsis
        // fits, it is returned alone.
        end = at;
    }
    return std::string(text.substr(0, end)) + "\u2026";
}

// Letters stand in rows as high as their highest.
namespace {
// Fills the atlas from left to right and top to bottom, with a pixel between pictures so that
// neighbours don't bleed in.
struct Shelves {
    static constexpr int SIDE = 1024;
    Font::Atlas atlas;
    int x = 0, y = 0, height = 0;

    Shelves() {
        atlas.texture = std::make_shared<Texture>(Image(SIDE, SIDE, Image::Format::RGBA8));
        clear();
    }
    void clear() {
        ++atlas.age;
        Image &image = atlas.texture->edit(0, SIDE);
        // All pixels become white with alpha 0. glyph() writes alpha alone, so the colour stays
        // white up to a letter's edge.
        for (size_t i = 0; i < image.bytes.size(); i += 4) std::memset(&image.bytes[i], 255, 3), image.bytes[i + 3] = 0;
        // A solid block of 4 by 4 pixels; its middle, (2, 2), has white on all sides. Letters
        // start at x = 5, behind the gap.
        for (int row = 0; row < 4; ++row) std::memset(image.pixel(0, row), 255, 16);
        atlas.white = {2.0f, 2.0f};
        x = 5, y = 0, height = 5;
    }
    Point place(int w, int h) {
        if (x + w + 1 > SIDE) x = 0, y += height, height = 0;
        if (y + h + 1 > SIDE) clear();
        const Point at{float(x), float(y)};
        x += w + 1;
        height = std::max(height, h + 1);
        return at;
    }
};
Shelves &shelves() {
    static Shelves made;
    return made;
}
}  // namespace

const Font::Atlas &Font::atlas() { return shelves().atlas; }

// The reference holds until this font's cache is emptied, which a later call may do.
const Font::Glyph &Font::glyph(char32_t letter, float pixels, float outline, int quarters) {
    if (fallback && !has(letter)) return fallback->glyph(letter, pixels, outline, quarters);
    Shelves &into = shelves();
    if (glyphs_age != into.atlas.age) glyphs.clear(), glyphs_age = into.atlas.age;
    // Sizes are rounded to 64ths of a pixel, 12.5 becoming 800. FreeType gets the same numbers,
    // and at 72 dots an inch its points are pixels.
    const std::tuple<char32_t, int, int, int> key{letter, int(pixels * 64 + 0.5f), int(outline * 64 + 0.5f), quarters};
    const auto found = glyphs.find(key);
    if (found != glyphs.end()) return found->second;

    // Light hinting sets letters on rows of pixels and leaves their widths alone: crisp at 11 pixels.
    FT_Set_Char_Size(face, 0, std::get<1>(key), 72, 72);
    FT_Glyph shape = nullptr;
    Glyph made;
    if (!FT_Load_Char(face, letter, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) && !FT_Get_Glyph(face->glyph, &shape)) {
        if (outline > 0.0f) {
            FT_Stroker stroker;
            FT_Stroker_New(library(), &stroker);
            FT_Stroker_Set(stroker, std::get<2>(key), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
            // Keeps the outer border only, which gives the whole letter grown by the radius, not a
            // ring.
            FT_Glyph_StrokeBorder(&shape, stroker, false, true);
            FT_Stroker_Done(stroker);
        }
        // FreeType counts 64ths here as well: three quarters are 48.
        FT_Vector shift{quarters * 16, 0};
        FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, &shift, true);
        const FT_BitmapGlyph picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const int width = int(picture->bitmap.width), height = int(picture->bitmap.rows);
        if (width > 0 && height > 0) {
            made = {{float(picture->left), float(-picture->top)}, {float(width), float(height)}, into.place(width, height)};
            // place() may just have wiped the atlas. The older entries then point at lost pictures
            // and must go before the new one is stored.
            if (glyphs_age != into.atlas.age) glyphs.clear(), glyphs_age = into.atlas.age;
            Image &image = into.atlas.texture->edit(int(made.place.y), height);
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    image.pixel(int(made.place.x) + x, int(made.place.y) + y)[3] = picture->bitmap.buffer[y * picture->bitmap.pitch + x];
        }
        FT_Done_Glyph(shape);
    }
    return glyphs[key] = made;
}
