#pragma once
#include <optional>

#include "engine/ui/control.h"

enum class Align : uint8_t { START, MIDDLE, END };

// Text that is only read.
class Label : public Control {
public:
    explicit Label(std::string text = "", float size = 0.0f) : text_(std::move(text)), size_(size) { pointer = Pointer::IGNORES; }

    const std::string &text() const { return text_; }
    void set_text(std::string text);
    float font_size() const { return size_ > 0.0f ? size_ : look().size; }
    void set_font_size(float size);
    std::shared_ptr<Font> font() const { return own_font ? own_font : look().font; }
    void set_font(std::shared_ptr<Font> font);
    void set_colour(Colour colour);
    void set_outline(Colour colour, float width);
    void set_shadow(Colour colour, Point offset);
    void set_align(Align across, Align down = Align::START);
    void set_wrap(bool on);        // else a text that is too wide runs over the edge
    void set_shortened(bool on);   // cut with an ellipsis; a wrapped one after the last line that fits

protected:
    void draw(Drawing &to) override;
    Point content() const override;

private:
    std::string text_;
    float size_;
    std::shared_ptr<Font> own_font;
    std::optional<Colour> colour;
    Colour outline{0, 0, 0, 0}, shadow{0, 0, 0, 0};
    float outline_width = 0.0f;
    Point shadow_offset;
    Align across = Align::START, down = Align::START;
    bool wraps = false, shortens = false;
};
