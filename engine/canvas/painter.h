#pragma once
#include <memory>
#include <vector>

#include "engine/canvas/drawing.h"
#include "engine/gfx/shader.h"

// Puts drawings on the screen, above the 3D picture, in the order in which they are added.
class Painter {
public:
    void begin(Point size);  // of the window, in pixels
    // `scale`: pixels of one unit. Nothing is drawn outside `clip`.
    void add(const Drawing &drawing, Point origin, float scale, Colour tint, Rect clip);
    // False when letters had to be dropped for new ones: then add everything again.
    bool is_whole() const { return age == Font::atlas().age; }
    void draw(GLuint target = 0);

private:
    struct Vertex {
        float x, y, u, v;
        uint32_t colour;
    };
    struct Run {
        std::shared_ptr<Texture> texture;
        Rect clip;
        size_t first, end;
    };
    void add_text(const Drawing::Command &text, Point origin, float scale, Colour tint, Rect clip);
    void letters(const Drawing::Command &text, Point pen, float pixels, float outline, Colour colour);
    std::vector<Vertex> &run_with(const std::shared_ptr<Texture> &texture, Rect clip);

    Point size;
    int age = 0;
    std::vector<Vertex> vertices;
    std::vector<Run> runs;
    CardObject array{CardObject::VERTEX_ARRAY}, buffer{CardObject::BUFFER};
};
