#pragma once
#include <GLES3/gl3.h>

#include <cstddef>
#include <cstdint>

// The graphics card. Without one (a headless run) nothing is ever uploaded or drawn. A page can lose the card and get
// a new one: whoever keeps something on it remembers the `life` in which that was made, and makes it again when the
// number has moved on.
class Card {
public:
    static inline int life = 0;  // 0: no card
    static bool is_there() { return life > 0 && !is_lost(); }

    // A window was opened, or its card restored.
    static void start();
    static void end() { life = 0; }  // before its window closes: what is still held then needs no cleaning

    static inline int64_t triangles = 0, calls = 0, objects = 0;  // drawn in this frame so far
    // Programs compiled since the start: while a picture waited for them, or ahead of it.
    static inline int64_t compiled_drawing = 0, compiled_ahead = 0;
    static inline bool drawing = false;

private:
    static bool is_lost();  // from the loss until there is a new one
};

// An object on the card: a buffer, a texture, a vertex array. It goes with its owner and is 0 when it has to be made.
class CardObject {
public:
    enum Kind : uint8_t { BUFFER, TEXTURE, VERTEX_ARRAY, FRAMEBUFFER, RENDERBUFFER, QUERY };
    explicit CardObject(Kind kind) : kind(kind) {}
    ~CardObject() { drop(); }
    CardObject(const CardObject &) = delete;
    CardObject &operator=(const CardObject &) = delete;

    bool is_made() const { return id != 0 && life == Card::life; }
    GLuint make();  // anew, in place of the old one
    void drop();
    void swap(CardObject &other);  // of the same kind
    // Of this object alone. The card gives its own number to the next object once this one is gone.
    int64_t serial() const { return is_made() ? serial_ : 0; }
    operator GLuint() const { return is_made() ? id : 0; }

private:
    Kind kind;
    int life = 0;
    GLuint id = 0;
    int64_t serial_ = 0;
};
