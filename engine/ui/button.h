/*
 * Holds a button's text, its state and the looks that are its own. What is not set is taken from
 * the theme whenever it is asked for: an empty pointer or optional, or a font size of 0. Setters
 * store the value and ask for a redraw or a new layout; nothing is drawn at once.
 */
#pragma once
#include <optional>

#include "engine/scene/signal.h"
#include "engine/ui/label.h"

// A box with a text that does something when it is clicked. It may hold other controls.
class Button : public Control {
public:
    explicit Button(std::string text = "") : text_(std::move(text)) { focusable = true; }

    Signal<> clicked;
    Signal<> right_clicked;

    // A missing plate gives way to `normal`, then to the theme; a missing `focus` goes straight to
    // the theme.
    struct Plates {
        PlatePointer normal, hovered, pressed, disabled, focus;
    };
    void set_plates(Plates own) { plates = std::move(own), redraw(); }
    // A missing ink takes the theme's colour for that same state, not `normal`.
    struct Inks {
        std::optional<Colour> normal, hovered, pressed, disabled;
    };
    void set_inks(Inks own) { inks = own, redraw(); }

    const std::string &text() const { return text_; }
    void set_text(std::string text);
    // A null font or a size of 0 returns to the theme's.
    void set_font(std::shared_ptr<Font> font, float size) { own_font = std::move(font), own_size = size, rearrange(); }
    void set_font_size(float size) { own_size = size, rearrange(); }
    std::shared_ptr<Font> font() const { return own_font ? own_font : look().font; }
    float font_size() const { return own_size > 0.0f ? own_size : look().size; }
    void set_outline(Colour colour, float width) { outline = colour, outline_width = width, redraw(); }
    void set_align(Align align) { align_ = align, redraw(); }
    void set_wrap(bool on) { wraps = on, redraw(); }
    void set_disabled(bool on);
    void set_down(bool on);  // stays pressed: for tabs and switches
    bool is_down() const { return down; }

protected:
    void draw(Drawing &to) override;
    Point content() const override;
    bool pressed(const InputEvent &event, Point at) override;
    void released(const InputEvent &event, Point at, bool inside) override;
    bool key(const InputEvent &event) override;
    bool attracts_finger() const override { return !disabled; }
    // Reached by left click and key, not by right click. An override has to emit `clicked` itself
    // if listeners should still hear of it.
    virtual void activate() { clicked.emit(); }
    const Plate &plate() const;

private:
    std::string text_;
    Plates plates;
    Inks inks;
    std::shared_ptr<Font> own_font;
    float own_size = 0.0f, outline_width = 0.0f;
    Colour outline{0, 0, 0, 0};
    Align align_ = Align::MIDDLE;
    bool down = false, wraps = false;
};
