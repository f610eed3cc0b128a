/*
 * Sets up the card's state for a new life and makes and deletes the objects kept on it. Every
 * object notes the life it was made in, so one from a lost card counts as not made, and its owner
 * makes it again on next use.
 */
#include "engine/gfx/card.h"

#include <utility>

#ifdef __EMSCRIPTEN__
#include <emscripten/html5.h>
bool Card::is_lost() { return emscripten_is_webgl_context_lost(emscripten_webgl_get_current_context()); }
#else
bool Card::is_lost() { return false; }
#endif

void Card::start() {
    ++life;
    // What a mesh or an instance doesn't say: white, pointing up, at rest.
    glVertexAttrib3f(1, 0, 1, 0);
    glVertexAttrib4f(4, 1, 1, 1, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

GLuint CardObject::make() {
    static int64_t made = 0;
    // The old object goes while its id and life are still known; afterwards it could no longer be
    // deleted.
    drop();
    life = Card::life;
    // Serials come from one counter for all kinds and aren't given twice, unlike the card's ids,
    // so caches can compare them.
    serial_ = ++made;
    switch (kind) {
    case BUFFER: glGenBuffers(1, &id); break;
    case TEXTURE: glGenTextures(1, &id); break;
    case VERTEX_ARRAY: glGenVertexArrays(1, &id); break;
    case FRAMEBUFFER: glGenFramebuffers(1, &id); break;
    case RENDERBUFFER: glGenRenderbuffers(1, &id); break;
    case QUERY: glGenQueries(1, &id); break;
    }
    return id;
}

// The kind stays where it is, so both must be of the same one, or drop() would call the wrong
// delete function.
void CardObject::swap(CardObject &other) {
    std::swap(life, other.life);
    std::swap(id, other.id);
    std::swap(serial_, other.serial_);
}

void CardObject::drop() {
    // An id from an earlier life is merely forgotten: on the new card the same number may belong
    // to another object.
    if (is_made()) {
        switch (kind) {
        case BUFFER: glDeleteBuffers(1, &id); break;
        case TEXTURE: glDeleteTextures(1, &id); break;
        case VERTEX_ARRAY: glDeleteVertexArrays(1, &id); break;
        case FRAMEBUFFER: glDeleteFramebuffers(1, &id); break;
        case RENDERBUFFER: glDeleteRenderbuffers(1, &id); break;
        case QUERY: glDeleteQueries(1, &id); break;
        }
    }
    id = 0;
}
