#pragma once
#include <memory>
#include <string_view>

#include "engine/gfx/card.h"
#include "engine/gfx/image.h"

// A picture for shaders. Its pixels stay in memory, so that they can be read, changed and given to a new card.
//
// Of one that was read from a picture file, the packed file stays in their place. It is unpacked little by little between
// the frames, or at once when it is drawn earlier than that.
class Texture {
public:
    struct Options {
        bool colour = false;    // sRGB in memory, light in the shader; for materials, not for the interface
        bool smooth = true;     // never for 32-bit floats: shaders read them texel by texel
        bool mipmaps = false;
        bool repeats = false;
        int layers = 1;         // above 1: a stack of pictures, one below the other in the image
        bool rests = false;     // of a file: a quarter of its width is enough on the card while nobody draws it
        bool red_green = false; // of a file: there is nothing else in it
    };
    Texture(Image image, Options options);
    explicit Texture(Image image) : Texture(std::move(image), Options{}) {}
    ~Texture() { forget_file(); }

    // Of a PNG, JPEG or WebP file. Null when it is none.
    static std::shared_ptr<Texture> decoded(std::string_view file, Options options);
    // Null when there is no such file or it is no picture.
    static std::shared_ptr<Texture> load(std::string_view path, Options options);
    static std::shared_ptr<Texture> load(std::string_view path) { return load(path, Options{}); }
    static const std::shared_ptr<Texture> &white(bool stack = false);  // one texel, or a stack of them

    int width() const { return image_.width; }
    int height() const { return image_.height / options.layers; }
    const Image &image() const;  // of a file: until it is next drawn
    const Image &sketch() const;  // a small one of its colours, quick to have

    void replace(Image image);
    // The image may be written in place; say which rows changed.
    Image &edit(int first_row, int rows);

    void bind(int unit);  // uploads what is new
    // Before each picture, for which the frame has worked so long already. What has rested is drawn as it is until it has
    // been unpacked again. Behind a card that covers the picture, there is time for more.
    static void begin_frame(double seconds, double worked = 0.0, bool covered = false);
    static bool are_all_ready() { return !next_wanted(); }
    bool is_ready();  // to be drawn without unpacking it first; if not, it is the next to be unpacked
    static constexpr double REST_SECONDS = 20.0;
    bool is_resting() const { return resting; }
    GLenum target() const { return options.layers > 1 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D; }

private:
    struct Work;
    static Work &work();
    static Texture *next_wanted();
    void upload();
    void set_filters() const;
    void rest();
    void forget_file();  // its own pixels are the truth from now on

    mutable Image image_;  // without bytes while the file stands for them
    mutable Image sketch_;
    std::string file;
    double drawn = 0.0;    // seconds
    bool resting = false, asked = false;
    Options options;
    CardObject object{CardObject::TEXTURE};
    int first_changed = 0, end_changed = 0;
};
