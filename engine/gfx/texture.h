#pragma once
#include <memory>
#include <string_view>

#include "engine/gfx/card.h"
#include "engine/gfx/image.h"

// A picture for shaders. Its pixels stay in memory, so that they can be read, changed and given to a new card; of one that
// was read from a picture file, the packed file stays in their place.
class Texture {
public:
    struct Options {
        bool colour = false;    // sRGB in memory, light in the shader; for materials, not for the interface
        bool smooth = true;     // never for 32-bit floats: shaders read them texel by texel
        bool mipmaps = false;
        bool repeats = false;
        int layers = 1;         // above 1: a stack of pictures, one below the other in the image
    };
    Texture(Image image, Options options);
    explicit Texture(Image image) : Texture(std::move(image), Options{}) {}

    // Of a PNG, JPEG or WebP file, handed to the card at once. Null when it is none.
    static std::shared_ptr<Texture> decoded(std::string_view file, Options options);
    // Null when there is no such file or it is no picture.
    static std::shared_ptr<Texture> load(std::string_view path, Options options);
    static std::shared_ptr<Texture> load(std::string_view path) { return load(path, Options{}); }
    static const std::shared_ptr<Texture> &white(bool stack = false);  // one texel, or a stack of them

    int width() const { return image_.width; }
    int height() const { return image_.height / options.layers; }
    const Image &image() const;  // of a file: until it is next drawn

    void replace(Image image);
    // The image may be written in place; say which rows changed.
    Image &edit(int first_row, int rows);

    void bind(int unit);  // uploads what is new
    GLenum target() const { return options.layers > 1 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D; }

private:
    void upload();

    mutable Image image_;  // without bytes while the file stands for them
    std::string file;
    Options options;
    CardObject object{CardObject::TEXTURE};
    int first_changed = 0, end_changed = 0;
};
