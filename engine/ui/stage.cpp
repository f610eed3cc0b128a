/*
 * Runs a frame from input to picture. Events are handled first, then the tree and the interface
 * advance, and only then is anything drawn, so the picture shows the result of this frame's input.
 * draw() paints the 3D picture and then the interface over it, into the window or into a given
 * target. picture() uses the same path to get the frame into memory.
 */
#include "engine/ui/stage.h"

#include <cstring>

#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/sound/mixer.h"

Stage::Stage(Window &window) : Tree(window) {
    interface_stage = [this](InputEvent &event) { return interface.handle(event); };
    if (window.is_headless()) {
        Mixer::set_headless();
    } else {
        Card::start();
        window.card_restored = [] { Card::start(); };
        if (!Page::exists()) Mixer::wake();  // a page may sound only after a click
    }
}

void Stage::run_frame(double seconds) {
    const int64_t began = microseconds();
    for (const InputEvent &event : window.poll()) {
        if (event.pressed && !event.is_wheel()) Mixer::wake();  // not after a scroll
        handle(event);
    }
    frame(seconds);
    interface.frame(seconds);
    if (!draws) return;
    // Taken before draw(): it covers events, the tree and the interface, while drawing_ms measures
    // the drawing.
    renderer.worked = double(microseconds() - began) * 1e-6;
    draw();
    window.swap();
    drawn.emit();
}

void Stage::draw(GLuint target) {
    const int64_t began = microseconds();
    Card::drawing = true;
    if (measures) card_timer.begin();
    // Kept because a covered picture lowers the quality for itself alone; without putting it back
    // below, the scale would shrink tenfold with every covered frame.
    const Renderer::Quality usual = renderer.quality;
    if (covered) renderer.quality.scale *= 0.1, renderer.quality.shadow_texels /= 8;
    renderer.covered = covered;
    // False for the first picture through a camera, since seen_by is set only after the renderer
    // has drawn; also false for covered pictures and for those into a target.
    renderer.patient = !covered && target == 0 && camera && camera.get() == seen_by.get();  // the first picture is a whole one
    renderer.draw(*this, camera.get(), target);
    seen_by = camera;
    renderer.quality = usual;
    interface.paint(painter);
    painter.draw(target);
    card_timer.end();
    Card::drawing = false;
    drawing_ms = double(microseconds() - began) * 1e-3;
}

Image Stage::picture() {
    const Point size = window.size();
    Image image(int(size.x), int(size.y), Image::Format::RGBA8);
    // Without a card, the caller still gets an image of the window's size, but nothing is drawn
    // into it.
    if (!Card::is_there()) return image;
    CardObject texture{CardObject::TEXTURE}, target{CardObject::FRAMEBUFFER};
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture.make());
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, image.width, image.height);
    glBindFramebuffer(GL_FRAMEBUFFER, target.make());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    draw(target);
    // Bound again because drawing may have left another framebuffer bound, and glReadPixels reads
    // from the bound one.
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    std::vector<uint8_t> pixels(image.bytes.size());
    glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    const size_t row = size_t(image.width) * 4;
    for (int y = 0; y < image.height; ++y) {  // OpenGL counts rows from below
        // In an image of 3 rows, row 0 takes row 2 of what was read.
        std::memcpy(image.pixel(0, y), &pixels[size_t(image.height - 1 - y) * row], row);
        // The picture is made opaque, whatever alpha the drawing left in the target.
        for (size_t i = 3; i < row; i += 4) image.pixel(0, y)[i] = 255;
    }
    return image;
}
