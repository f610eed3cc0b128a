/*
 * Keeps a picture in up to three forms: pixels in image_, the packed file they came from, and an
 * object on the card. decoded puts textures of files on a shared list, from which begin_frame
 * unpacks them piece by piece; it also shrinks those long undrawn. bind uploads what the card
 * lacks, finishing the unpacking through image if need be, and then gives up the pixels of a file.
 * replace and edit cut the tie to the file, after which the pixels stay.
 */
#include "engine/gfx/texture.h"

#include <algorithm>
#include <utility>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/gfx/processor_draws.h"
#include "engine/gfx/shader.h"
#include "engine/platform/clock.h"

Texture::Texture(Image image, Options given) : image_(std::move(image)), options(given) {
    ASSERT(!(options.colour && options.mipmaps && image_.format == Image::Format::RGB8), "the card makes small copies of colours only with alpha");
    const bool is_exact = image_.format == Image::Format::R32F || image_.format == Image::Format::RGBA32F;
    if (is_exact) options.smooth = options.mipmaps = false;  // not every card can
}

// What all pictures of files share.
struct Texture::Work {
    // These pointers own nothing: a texture takes itself off the list in forget_file, which its
    // destructor calls too.
    std::vector<Texture *> textures;
    Texture *next = nullptr;              // which is being unpacked
    std::unique_ptr<Unpacker> unpacker;
    // Filled by bind with the memory that a texture gives up, and handed on to the next Unpacker.
    std::vector<uint8_t> room;            // for pixels; new memory is slow
    // now adds up the steps between frames, each cut to 0.1; clock is the time of the latest
    // begin_frame, from which the next step is measured.
    double now = 0.0, clock = 0.0;        // seconds
};

Texture::Work &Texture::work() {
    static Work *all = new Work;  // outlives every texture
    return *all;
}

std::shared_ptr<Texture> Texture::decoded(std::string_view file, Options options) {
    std::optional<Image> size = Image::announced(file);
    if (!size) return nullptr;
    auto texture = std::make_shared<Texture>(std::move(*size), options);
    texture->file = file;
    texture->drawn = work().now;
    // So the copy that rest leaves is at least 256 / 4 = 64 texels each way.
    texture->options.rests = options.rests && std::min(texture->width(), texture->height()) >= 256;
    work().textures.push_back(texture.get());
    return texture;
}

void Texture::forget_file() {
    if (file.empty()) return;
    // Otherwise begin_frame would go on with a texture that may be about to end.
    if (work().next == this) work().next = nullptr;
    std::erase(work().textures, this);
    file.clear();
}

// Whoever was asked for is unpacked first.
Texture *Texture::next_wanted() {
    const auto is_due = [](const Texture *t) { return !t->object.is_made() && t->image_.bytes.empty(); };
    // A resting texture still has its small object and so isn't due. It is wanted again only once
    // bind has marked it as drawn within the last 0.2 seconds.
    const auto is_wanted = [&](const Texture *t) { return t->resting ? work().now - t->drawn < 0.2 : is_due(t); };
    const std::vector<Texture *> &all = work().textures;
    auto found = std::find_if(all.begin(), all.end(), [&](const Texture *t) { return t->asked && is_due(t); });
    // With nobody asking, the list decides, and the texture decoded first comes first.
    if (found == all.end()) found = std::find_if(all.begin(), all.end(), is_wanted);
    return found == all.end() ? nullptr : *found;
}

void Texture::begin_frame(double seconds, double worked, bool covered) {
    // After 0.004 seconds of work 0.002 remain for unpacking; after 0.010 there is still 0.001, so
    // that slow frames get on with it too.
    const double most = covered ? 0.05 : std::clamp(0.006 - worked, 0.001, 0.003);
    Work &w = work();
    w.now += std::clamp(seconds - std::exchange(w.clock, seconds), 0.0, 0.1);  // a frame that took long doesn't age them
    for (Texture *t : w.textures)
        if (t->options.rests && t->object.is_made() && !t->resting && w.now - t->drawn > REST_SECONDS) t->rest();
    // Measured from seconds, which therefore has to come from the same clock as seconds_now.
    while (seconds_now() - seconds < most) {
        if (!w.next) {
            w.next = next_wanted();
            if (!w.next) return;
            w.unpacker = std::make_unique<Unpacker>(w.next->file, std::move(w.room));
        }
        if (!w.unpacker->go_on(covered ? 16384 : 1024)) continue;  // a phone takes milliseconds for the smaller piece
        // A resting texture has to lose its small object, since bind uploads the whole picture
        // only when there is none. On the way bind reaches image, which takes the finished picture
        // and clears next, so the loop can pick another.
        w.next->object.drop();
        w.next->bind(TextureUnit::SPARE);
    }
}

std::shared_ptr<Texture> Texture::load(std::string_view path, Options options) {
    const std::string found = Image::resource(path);
    const std::optional<std::string> file = found.empty() ? std::nullopt : read_resource(found);
    return file ? decoded(*file, options) : nullptr;
}

const Image &Texture::image() const {
    if (!image_.bytes.empty() || file.empty()) return image_;
    Work &w = work();
    // What begin_frame has already unpacked of this one is used. For any other texture the
    // Unpacker is replaced, and the one that was under way starts over later.
    if (w.next != this) w.unpacker = std::make_unique<Unpacker>(file, std::move(w.room));
    w.next = nullptr;
    w.unpacker->go_on(file.size());
    std::optional<Image> &made = w.unpacker->image;
    if (!made) warn("A picture of " + std::to_string(file.size()) + " bytes is broken");
    // A broken picture is replaced by an image of the announced size, so width and height stay as
    // they were.
    image_ = made ? std::move(*made) : Image(image_.width, image_.height, Image::Format::RGBA8);
    // Has to come before keep_red_green, as four bytes are copied for each texel. A picture 1024
    // wide gives every 16th column. The sketch stays when bind gives up the pixels, so asking for
    // it again needs no unpacking.
    if (sketch_.is_empty()) {
        sketch_ = Image(std::min(image_.width, 64), std::min(image_.height, 64), image_.format);
        for (int y = 0; y < sketch_.height; ++y)
            for (int x = 0; x < sketch_.width; ++x)
                std::copy_n(image_.pixel(x * image_.width / sketch_.width, y * image_.height / sketch_.height), 4, sketch_.pixel(x, y));
    }
    if (options.red_green) image_.keep_red_green();
    return image_;
}

const Image &Texture::sketch() const {
    if (sketch_.is_empty()) image();
    // A texture that never had a file has no sketch and shows its whole image.
    return sketch_.is_empty() ? image_ : sketch_;
}

const std::shared_ptr<Texture> &Texture::white(bool stack) {
    const auto make = [](int layers) {
        Options options;
        options.layers = layers;
        return std::make_shared<Texture>(Image(1, layers, Image::Format::RGBA8, std::vector<uint8_t>(size_t(layers) * 4, 255)), options);
    };
    // The stack has two layers because target takes a single one for a plain 2D texture, which an
    // array sampler can't read.
    static const std::shared_ptr<Texture> single = make(1), stacked = make(2);
    return stack ? stacked : single;
}

void Texture::replace(Image image) {
    const bool same = image.width == image_.width && image.height == image_.height && image.format == image_.format;
    image_ = std::move(image);
    forget_file();
    // Another size or format can't go into the old storage; without an object, bind makes a new
    // one.
    if (!same) object.drop();
    first_changed = 0;
    end_changed = image_.height;
}

Image &Texture::edit(int first_row, int rows) {
    // Before forget_file, since the pixels may still have to be unpacked from the file.
    image();
    forget_file();
    // Equal ends mean that nothing has changed; turning the range inside out lets min and max take
    // the first edit as it is. Rows 2 to 4 and then 10 to 11 make the range 2 to 12, end not
    // included, so the rows between go to the card as well.
    if (first_changed == end_changed) first_changed = image_.height, end_changed = 0;
    first_changed = std::min(first_changed, first_row);
    end_changed = std::max(end_changed, first_row + rows);
    return image_;
}

struct CardFormat {
    GLenum stored, format, type;
};

// colour matters only for RGB8 and RGBA8, the two formats here with an sRGB twin; the card then
// turns their texels into linear light when a shader reads them.
static CardFormat card_format(Image::Format format, bool colour) {
    switch (format) {
    case Image::Format::R8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case Image::Format::RG8: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE};
    case Image::Format::RGB8: return {GLenum(colour ? GL_SRGB8 : GL_RGB8), GL_RGB, GL_UNSIGNED_BYTE};
    case Image::Format::RGBA8: return {GLenum(colour ? GL_SRGB8_ALPHA8 : GL_RGBA8), GL_RGBA, GL_UNSIGNED_BYTE};
    case Image::Format::R32F: return {GL_R32F, GL_RED, GL_FLOAT};
    case Image::Format::RGBA32F: return {GL_RGBA32F, GL_RGBA, GL_FLOAT};
    case Image::Format::RGBA16F: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    }
    return {};
}

// Works on whatever is bound to target() on the active unit, so the texture has to be bound first.
// Magnifying knows no small copies and takes near alone.
void Texture::set_filters() const {
    const GLint near = options.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(target(), GL_TEXTURE_MIN_FILTER, options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : near);
    glTexParameteri(target(), GL_TEXTURE_MAG_FILTER, near);
    glTexParameteri(target(), GL_TEXTURE_WRAP_S, options.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(target(), GL_TEXTURE_WRAP_T, options.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

// Keeps the card's own small copies from the third on.
void Texture::rest() {
    // Needs a plain 2D texture with small copies, because it reads level 2. image_ keeps its size,
    // so width() and height() still tell that of the full picture.
    const CardFormat as = card_format(image_.format, options.colour);
    const int width = this->width() / 4, height = this->height() / 4;
    CardObject small(CardObject::TEXTURE), large(CardObject::FRAMEBUFFER);
    glActiveTexture(GL_TEXTURE0 + TextureUnit::SPARE);
    glBindTexture(GL_TEXTURE_2D, small.make());
    glTexImage2D(GL_TEXTURE_2D, 0, GLint(as.stored), width, height, 0, as.format, as.type, nullptr);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, large.make());
    // Level 2 is half of a half: 1024 by 512 becomes 256 by 128.
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, object, 2);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
    glGenerateMipmap(GL_TEXTURE_2D);
    set_filters();
    // The large texture passes to the local object, which ends with this function.
    object.swap(small);
    resting = true;
}

// Of every layer by itself.
static Image halved(const Image &from, int layers) {
    const int bytes = Image::pixel_bytes(from.format), rows = from.height / layers;
    Image to(std::max(1, from.width / 2), std::max(1, rows / 2) * layers, from.format);
    // A side of one texel has no neighbour, so an offset of 0 counts the same texel twice.
    const size_t right = from.width > 1 ? size_t(bytes) : 0, below = rows > 1 ? size_t(from.width * bytes) : 0;
    for (int y = 0; y < to.height; ++y) {
        const int row = y % (to.height / layers);
        // For two layers of 8 rows, output row 5 is row 1 of the second layer and starts at row 1
        // * 8 + 2 = 10. Layers never mix.
        const uint8_t *a = from.pixel(0, y / (to.height / layers) * rows + 2 * row);
        uint8_t *out = to.pixel(0, y);
        // Adding 2 rounds to the nearest: 1, 2, 2, 2 give 9 / 4 = 2 instead of 1. The last column
        // of an odd width is left out.
        for (int x = 0; x < to.width; ++x, a += 2 * bytes)
            for (int i = 0; i < bytes; ++i) *out++ = uint8_t((a[i] + a[right + i] + a[below + i] + a[below + right + i] + 2) / 4);
    }
    return to;
}

// A card makes them in no time. The processor, when it has to be one, takes ten times as long as this.
static void make_small_copies(GLenum target, const Image &image, int layers, const CardFormat &as) {
    // halved averages single bytes, which would be nonsense for floats.
    if (!processor_draws() || as.type != GL_UNSIGNED_BYTE) return glGenerateMipmap(target);
    Image copy;
    // Goes down to a single texel, since mipmap filtering needs the whole chain: 8 by 2 gives 4 by
    // 1, 2 by 1 and 1 by 1.
    for (GLint level = 1; std::max(image.width, image.height / layers) >> level > 0; ++level) {
        copy = halved(level == 1 ? image : copy, layers);
        const int height = copy.height / layers;
        if (layers > 1) glTexImage3D(target, level, GLint(as.stored), copy.width, height, layers, 0, as.format, as.type, copy.bytes.data());
        else glTexImage2D(target, level, GLint(as.stored), copy.width, height, 0, as.format, as.type, copy.bytes.data());
    }
}

void Texture::upload() {
    const GLenum target = this->target();
    // Before card_format, as unpacking may change the format of image_. With an object already
    // made, only edit and replace lead here, and they keep the pixels.
    if (!object.is_made()) image();
    const CardFormat as = card_format(image_.format, options.colour);
    if (!object.is_made()) {
        glBindTexture(target, object.make());
        if (target == GL_TEXTURE_2D)
            glTexImage2D(target, 0, GLint(as.stored), width(), height(), 0, as.format, as.type, image_.bytes.data());
        else
            glTexImage3D(target, 0, GLint(as.stored), width(), height(), options.layers, 0, as.format, as.type,
                         image_.bytes.data());
        set_filters();
        resting = false;
    } else if (target == GL_TEXTURE_2D) {
        glTexSubImage2D(target, 0, 0, first_changed, width(), end_changed - first_changed, as.format, as.type,
                        image_.pixel(0, first_changed));
    } else {
        // Changed rows count through the stacked image and may cross layers, so a stack is sent
        // whole.
        glTexSubImage3D(target, 0, 0, 0, 0, width(), height(), options.layers, as.format, as.type, image_.bytes.data());
    }
    if (options.mipmaps) make_small_copies(target, image_, options.layers, as);
    first_changed = end_changed = 0;
}

bool Texture::is_ready() {
    // Moves it ahead in next_wanted while it has neither pixels nor an object. A resting one
    // counts as ready.
    asked = true;
    return file.empty() || object.is_made() || !image_.bytes.empty();
}

void Texture::bind(int unit) {
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(target(), object);
    if (!object.is_made() || first_changed != end_changed) upload();
    if (file.empty()) return;
    // Also set when begin_frame binds, so a texture just unpacked has the full REST_SECONDS before
    // it may rest.
    drawn = work().now;
    // The file can bring the pixels back. A reference from image() therefore finds none after
    // this, though the size stays.
    if (!image_.bytes.empty()) work().room = std::exchange(image_.bytes, {});
}
