#include "engine/gfx/texture.h"

#include <algorithm>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/gfx/shader.h"

Texture::Texture(Image image, Options given) : image_(std::move(image)), options(given) {
    ASSERT(!(options.colour && options.mipmaps && image_.format == Image::Format::RGB8), "the card makes small copies of colours only with alpha");
    const bool is_exact = image_.format == Image::Format::R32F || image_.format == Image::Format::RGBA32F;
    if (is_exact) options.smooth = options.mipmaps = false;  // not every card can
}

std::shared_ptr<Texture> Texture::decoded(std::string_view file, Options options) {
    std::optional<Image> image = Image::decoded(file);
    if (!image) return nullptr;
    auto texture = std::make_shared<Texture>(std::move(*image), options);
    texture->file = file;
    if (Card::is_there()) texture->bind(TextureUnit::SPARE);
    return texture;
}

std::shared_ptr<Texture> Texture::load(std::string_view path, Options options) {
    const std::string found = Image::resource(path);
    const std::optional<std::string> file = found.empty() ? std::nullopt : read_resource(found);
    return file ? decoded(*file, options) : nullptr;
}

const Image &Texture::image() const {
    if (image_.bytes.empty() && !file.empty()) image_ = *Image::decoded(file);
    return image_;
}

const std::shared_ptr<Texture> &Texture::white(bool stack) {
    const auto make = [](int layers) {
        Options options;
        options.layers = layers;
        return std::make_shared<Texture>(Image(1, layers, Image::Format::RGBA8, std::vector<uint8_t>(size_t(layers) * 4, 255)), options);
    };
    static const std::shared_ptr<Texture> single = make(1), stacked = make(2);
    return stack ? stacked : single;
}

void Texture::replace(Image image) {
    const bool same = image.width == image_.width && image.height == image_.height && image.format == image_.format;
    image_ = std::move(image);
    file.clear();
    if (!same) object.drop();
    first_changed = 0;
    end_changed = image_.height;
}

Image &Texture::edit(int first_row, int rows) {
    image();
    file.clear();
    if (first_changed == end_changed) first_changed = image_.height, end_changed = 0;
    first_changed = std::min(first_changed, first_row);
    end_changed = std::max(end_changed, first_row + rows);
    return image_;
}

struct CardFormat {
    GLenum stored, format, type;
};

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

void Texture::upload() {
    const GLenum target = this->target();
    const CardFormat as = card_format(image_.format, options.colour);
    if (!object.is_made()) {
        image();
        glBindTexture(target, object.make());
        if (target == GL_TEXTURE_2D)
            glTexImage2D(target, 0, GLint(as.stored), width(), height(), 0, as.format, as.type, image_.bytes.data());
        else
            glTexImage3D(target, 0, GLint(as.stored), width(), height(), options.layers, 0, as.format, as.type,
                         image_.bytes.data());
        const GLint near = options.smooth ? GL_LINEAR : GL_NEAREST;
        glTexParameteri(target, GL_TEXTURE_MIN_FILTER, options.mipmaps ? GL_LINEAR_MIPMAP_LINEAR : near);
        glTexParameteri(target, GL_TEXTURE_MAG_FILTER, near);
        glTexParameteri(target, GL_TEXTURE_WRAP_S, options.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
        glTexParameteri(target, GL_TEXTURE_WRAP_T, options.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    } else if (target == GL_TEXTURE_2D) {
        glTexSubImage2D(target, 0, 0, first_changed, width(), end_changed - first_changed, as.format, as.type,
                        image_.pixel(0, first_changed));
    } else {
        glTexSubImage3D(target, 0, 0, 0, 0, width(), height(), options.layers, as.format, as.type, image_.bytes.data());
    }
    if (options.mipmaps) glGenerateMipmap(target);
    first_changed = end_changed = 0;
}

void Texture::bind(int unit) {
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(target(), object);
    if (!object.is_made() || first_changed != end_changed) upload();
    if (!file.empty() && !image_.bytes.empty()) std::vector<uint8_t>().swap(image_.bytes);
}
