/*
 * Measures the card's time per picture with a ring of four queries, whose answers are fetched at
 * the beginning of later pictures without waiting. `begin` and `end` enclose the drawing; two
 * running counts, of queries asked and answered, say which slots are in use.
 */
#include "engine/gfx/card_timer.h"

#include <GLES2/gl2ext.h>

#include <string_view>

// The browser's extension has a longer name than the desktop's.
static bool has_timer() {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        const GLubyte *name = glGetStringi(GL_EXTENSIONS, GLuint(i));
        if (name && std::string_view(reinterpret_cast<const char *>(name)).find("disjoint_timer_query") != std::string_view::npos) return true;
    }
    return false;
}

void CardTimer::begin() {
    if (!Card::is_there()) return;
    // The queries went with the old card, so waiting for their answers would be in vain.
    if (life != Card::life) {
        life = Card::life;
        asked = answered = 0;
        can_tell = has_timer();
    }
    if (!can_tell) return;
    collect();
    // With 6 asked and 2 answered all four slots wait, and this picture isn't timed. With 3
    // answered, slot 6 % 4 = 2 is free again.
    running = asked - answered < queries.size();
    if (!running) return;
    CardObject &query = queries[asked % queries.size()];
    if (!query.is_made()) query.make();
    glBeginQuery(GL_TIME_ELAPSED_EXT, query);
}

void CardTimer::end() {
    if (!running) return;
    running = false;
    glEndQuery(GL_TIME_ELAPSED_EXT);
    ++asked;
}

void CardTimer::collect() {
    GLuint nanoseconds = 0;
    const size_t before = answered;
    for (; answered < asked; ++answered) {
        const CardObject &query = queries[answered % queries.size()];
        GLuint ready = 0;
        glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &ready);
        // Answers are taken in the order of asking, so the first one still missing ends the
        // search. Of several that are ready, the last one's time is kept.
        if (!ready) break;
        glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
    }
    if (answered == before) return;
    GLint disturbed = 0;  // the card changed its pace meanwhile, which it tells only once: no time in hand means anything
    glGetIntegerv(GL_GPU_DISJOINT_EXT, &disturbed);
    if (disturbed) answered = asked;
    else newest = double(nanoseconds) * 1e-6;
}
