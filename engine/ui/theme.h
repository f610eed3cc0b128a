#pragma once
#include <memory>

#include "engine/canvas/drawing.h"

struct Insets {
    float left = 0.0f, top = 0.0f, right = 0.0f, bottom = 0.0f;
    static constexpr Insets all(float by) { return {by, by, by, by}; }
    constexpr Rect inside(Rect r) const {
        return {{r.position.x + left, r.position.y + top}, {r.size.x - left - right, r.size.y - top - bottom}};
    }
    constexpr Point sum() const { return {left + right, top + bottom}; }
    bool operator==(const Insets &) const = default;
};

// The look of a box: flat with a border and round corners, or a picture cut in nine.
struct Plate {
    Colour fill{0, 0, 0, 0};
    Colour border{0, 0, 0, 0};
    float border_width = 0.0f;
    float radius = 0.0f;
    Insets content;                      // room between the edge and what stands in the box

    std::shared_ptr<Texture> texture;    // instead of the flat colours
    Drawing::Cuts cuts;
    bool tiled = false;
    Colour tint;

    void draw(Drawing &to, Rect area) const;
};
using PlatePointer = std::shared_ptr<const Plate>;

// What controls look like that say nothing else. Each control asks the nearest theme above it.
struct Theme {
    std::shared_ptr<Font> font;
    float size = 15.0f;
    Colour text, text_hovered, text_pressed, text_disabled;
    PlatePointer button, button_hovered, button_pressed, button_disabled, focus;
    PlatePointer option, option_hovered, option_pressed, option_disabled;
    PlatePointer item_hovered;                 // in an open list; null: as a button
    std::shared_ptr<Texture> arrow, mark;      // of a list, and of what is chosen in it: two pixels a unit, or null
    PlatePointer field, popup, panel, tooltip;
    PlatePointer trough, grabber, grabber_hovered;

    static const std::shared_ptr<const Theme> &standard();
};
