#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/font.h"
#include "engine/gfx/colour.h"

// Shapes and text, drawn once and kept until they change. Lengths are the interface's units; the painter knows how
// many pixels one is. Shapes with slanted or round edges are smoothed over exactly one pixel at any scale.
class Drawing {
public:
    void clear();
    bool is_empty() const { return commands.empty(); }

    void rect(Rect area, Colour colour);                               // on whole pixels
    void frame(Rect area, Colour colour, float width = 1.0f);          // inside the area, on whole pixels
    void rounded(Rect area, float radius, Colour fill, Colour border = {0, 0, 0, 0}, float border_width = 0.0f);
    void polygon(std::span<const Point> corners, Colour colour);       // any simple one
    void line(Point a, Point b, Colour colour, float width = 1.0f);
    void lines(std::span<const Point> points, Colour colour, float width = 1.0f, bool closed = false);
    void circle(Point centre, float radius, Colour colour);
    // Angles in radians from the right, clockwise as y grows downward.
    void arc(Point centre, float radius, float from, float to, Colour colour, float width = 1.0f);

    void picture(const std::shared_ptr<Texture> &texture, Rect area, Colour tint = {});
    void picture(const std::shared_ptr<Texture> &texture, Rect area, Rect part, Colour tint = {});  // part in pixels
    // A picture cut in nine: corners keep their size, edges and middle fill the rest, stretched or as whole tiles. Lengths
    // are the picture's pixels; so many of them make a unit, 2 for pictures that stay sharp on fine displays.
    struct Cuts {
        float left = 0.0f, top = 0.0f, right = 0.0f, bottom = 0.0f;
        float density = 1.0f;
    };
    void slices(const std::shared_ptr<Texture> &texture, Rect area, Cuts cuts, bool tiled, Colour tint = {});
    // Triangles with a colour for each corner.
    void triangles(std::span<const Point> corners, std::span<const Colour> colours);

    // `at` is the left end of the line's top.
    void text(const std::shared_ptr<Font> &font, float size, Point at, std::string_view text, Colour colour,
              Colour outline = {0, 0, 0, 0}, float outline_width = 0.0f);

private:
    friend class Painter;
    struct Vertex {
        Point at;      // in units
        Point spread;  // in pixels, whatever the scale
        Point uv;      // in pixels of the texture; unused without one
        Colour colour;
    };
    struct Command {
        std::shared_ptr<Texture> texture;  // null: plain colour
        bool snapped = false;              // corners go to whole pixels
        size_t first = 0, end = 0;         // vertices, three a triangle
        std::shared_ptr<Font> font;        // text instead
        float size = 0.0f, outline_width = 0.0f;
        Point position;
        Colour colour, outline;
        std::string words;
    };
    Command &triangles_with(const std::shared_ptr<Texture> &texture, bool snapped);
    void convex(std::span<const Point> corners, Colour colour);
    void quad(Rect area, Rect uv, Colour colour);

    std::vector<Vertex> vertices;
    std::vector<Command> commands;
};
