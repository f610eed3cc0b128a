/*
 * Turns drawings into one list of triangles in window pixels and draws it in runs, stretches of
 * vertices with the same texture and clip. Plain shapes take their colour from the white spot in
 * the letter atlas, so they can share a run with text. Call begin(), then add() for each drawing,
 * then draw(). Adding text can wipe the atlas, so ask is_whole() before drawing, and start again
 * from begin(), which notes the new age, if it says no.
 */
#include "engine/canvas/painter.h"

#include <cmath>
#include <cstddef>

void Painter::begin(Point window) {
    size = window;
    age = Font::atlas().age;
    vertices.clear();
    runs.clear();
}

// A run's `end` stays 0 until the next run opens or draw() closes the last one. Vertices must be
// appended before another run is asked for.
std::vector<Painter::Vertex> &Painter::run_with(const std::shared_ptr<Texture> &texture, Rect clip) {
    if (runs.empty() || runs.back().texture != texture || runs.back().clip != clip) {
        if (!runs.empty()) runs.back().end = vertices.size();
        runs.push_back({texture, clip, vertices.size(), 0});
    }
    return vertices;
}

void Painter::add(const Drawing &drawing, Point origin, float scale, Colour tint, Rect clip) {
    const Font::Atlas &atlas = Font::atlas();
    // The atlas is square, so its width serves for both directions.
    const Point white = atlas.white / float(atlas.texture->width());
    for (const Drawing::Command &command : drawing.commands) {
        if (command.font) {
            add_text(command, origin, scale, tint, clip);
            continue;
        }
        std::vector<Vertex> &to = run_with(command.texture ? command.texture : atlas.texture, clip);
        const Point texel = command.texture ? Point{1.0f / float(command.texture->width()), 1.0f / float(command.texture->height())} : Point{};
        for (size_t i = command.first; i < command.end; ++i) {
            const Drawing::Vertex &v = drawing.vertices[i];
            // `spread` is added after scaling and so stays in pixels: with origin 10, scale 1.5,
            // `at` 20 and spread 0.5, the corner lands at 40.5.
            Point at = origin + v.at * scale + v.spread;
            if (command.snapped) at = {std::round(at.x), std::round(at.y)};
            const Point uv = command.texture ? v.uv * texel : white;
            to.push_back({at.x, at.y, uv.x, uv.y, (v.colour * tint).bytes()});
        }
    }
}

void Painter::letters(const Drawing::Command &text, Point pen, float pixels, float outline, Colour colour) {
    const float texel = 1.0f / float(Font::atlas().texture->width());
    const uint32_t bytes = colour.bytes();
    // Pictures lie on whole pixels, else stems would blur, but the letter in a picture may stand in between: else words would
    // have uneven gaps. Every such place needs a picture of its own, and the larger the letters, the fewer will do.
    const float parts = pixels < 20 ? 4 : pixels < 40 ? 2 : 1;
    for (size_t at = 0; at < text.words.size();) {
        const char32_t letter = next_letter(text.words, at);
        // With four parts, a pen at 10.3 rounds to 10.25: the picture goes to pixel 10 and shows
        // the letter one quarter further right.
        const float left = std::round(pen.x * parts) / parts, whole = std::floor(left);
        const Font::Glyph &g = text.font->glyph(letter, pixels, outline, int((left - whole) * 4));
        const float x = whole + g.offset.x, y = pen.y + g.offset.y;
        const Vertex a{x, y, g.place.x * texel, g.place.y * texel, bytes};
        const Vertex c{x + g.size.x, y + g.size.y, (g.place.x + g.size.x) * texel, (g.place.y + g.size.y) * texel, bytes};
        const Vertex b{c.x, a.y, c.u, a.v, bytes}, d{a.x, c.y, a.u, c.v, bytes};
        // A space has no picture and just moves the pen.
        if (g.size.x > 0.0f) vertices.insert(vertices.end(), {a, b, c, a, c, d});
        // The pen itself isn't rounded, so the errors of single letters don't add up along the
        // line.
        pen.x += text.font->advance(letter, pixels);
    }
}

void Painter::add_text(const Drawing::Command &text, Point origin, float scale, Colour tint, Rect clip) {
    const float pixels = text.size * scale;
    const Point top = origin + text.position * scale;
    // The base line goes to a whole pixel to keep the hinted rows sharp; x keeps its fraction for
    // letters().
    const Point pen{top.x, std::round(top.y + text.font->ascent(pixels))};
    // letters() appends to `vertices` directly, so the atlas's run must be open before it.
    run_with(Font::atlas().texture, clip);
    // The outline is a full, thicker letter, so it has to come first and lie underneath.
    if (text.outline_width > 0.0f) letters(text, pen, pixels, text.outline_width * scale, text.outline * tint);
    letters(text, pen, pixels, 0.0f, text.colour * tint);
}

void Painter::draw(GLuint target) {
    if (!Card::is_there() || vertices.empty()) return;
    // A run is opened before its vertices are added, so there is a last one here.
    runs.back().end = vertices.size();
    const Program &program = Shader::load("shaders/engine/canvas")->program(Pass::PICTURE);
    glUseProgram(program.id);
    glUniform2f(glGetUniformLocation(program.id, "window"), size.x, size.y);
    // The vertex array remembers this layout and the buffer bound while it is set, so once is
    // enough.
    if (!array.is_made()) {
        glBindVertexArray(array.make());
        glBindBuffer(GL_ARRAY_BUFFER, buffer.make());
        for (const GLuint i : {0, 2, 4}) glEnableVertexAttribArray(i);
        glVertexAttribPointer(0, 2, GL_FLOAT, false, sizeof(Vertex), nullptr);
        glVertexAttribPointer(2, 2, GL_FLOAT, false, sizeof(Vertex), reinterpret_cast<void *>(offsetof(Vertex, u)));
        glVertexAttribPointer(4, 4, GL_UNSIGNED_BYTE, true, sizeof(Vertex), reinterpret_cast<void *>(offsetof(Vertex, colour)));
    }
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(), GL_STREAM_DRAW);

    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glViewport(0, 0, int(size.x), int(size.y));
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    // Blending changes the target's colours but leaves its alpha as it was.
    glColorMask(true, true, true, false);
    glEnable(GL_SCISSOR_TEST);
    for (const Run &run : runs) {
        if (run.end <= run.first || !run.clip.has_area()) continue;
        const Point end = run.clip.end();
        // OpenGL counts the scissor from the bottom: in a window 600 high, a clip that ends at y =
        // 150 starts at 450.
        glScissor(int(std::floor(run.clip.position.x)), int(std::floor(size.y - end.y)), int(std::ceil(run.clip.size.x)),
                  int(std::ceil(run.clip.size.y)));
        run.texture->bind(0);
        glDrawArrays(GL_TRIANGLES, GLint(run.first), GLsizei(run.end - run.first));
        ++Card::calls;
        Card::triangles += int64_t(run.end - run.first) / 3;
    }
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_BLEND);
    glColorMask(true, true, true, true);
}
