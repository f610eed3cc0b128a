/*
 * Measures and draws a text. content() tells containers how much room the text needs, and draw()
 * sets the lines into the size that was given. What changes the measure calls rearrange(); what
 * changes only the paint calls redraw().
 */
#include "engine/ui/label.h"

void Label::set_text(std::string text) {
    // Setting the same text again costs no new arrangement.
    if (text == text_) return;
    text_ = std::move(text);
    rearrange();
}
void Label::set_font_size(float size) { size_ = size, rearrange(); }
void Label::set_font(std::shared_ptr<Font> font) { own_font = std::move(font), rearrange(); }
void Label::set_colour(Colour c) { colour = c, redraw(); }
void Label::set_outline(Colour c, float width) { outline = c, outline_width = width, redraw(); }
void Label::set_shadow(Colour c, Point offset) { shadow = c, shadow_offset = offset, redraw(); }
void Label::set_align(Align a, Align d) { across = a, down = d, redraw(); }
void Label::set_wrap(bool on) { wraps = on, rearrange(); }
void Label::set_shortened(bool on) { shortens = on, rearrange(); }

// The part of the free room that goes before the text: 40 units to spare put it at 0, 20 or 40.
static float share(Align align) { return align == Align::START ? 0.0f : align == Align::MIDDLE ? 0.5f : 1.0f; }

void Label::draw(Drawing &to) {
    const std::shared_ptr<Font> font = this->font();
    if (!font || text_.empty()) return;
    const float size = font_size(), height = font->line_height(size);
    // The lines are views, and a shortened one points into `cut`, which has to outlive them.
    std::string cut;
    std::vector<std::string_view> lines;
    if (shortens && !wraps) lines = {cut = font->shortened(text_, size, this->size().x)};
    else lines = font->lines(text_, size, wraps ? this->size().x : 1e9f);
    const size_t room = std::max(size_t(1), size_t(this->size().y / height));
    if (shortens && lines.size() > room) {  // the last line that fits takes what it can of the rest
        // Only wrapped text gets here, whose lines point into text_; the difference is where the
        // last visible line begins.
        cut = font->shortened(std::string_view(text_).substr(size_t(lines[room - 1].data() - text_.data())), size, this->size().x);
        lines.resize(room);
        lines.back() = cut;
    }
    const Colour ink = colour.value_or(disabled ? look().text_disabled : look().text);
    float y = (this->size().y - height * float(lines.size())) * share(down);
    for (const std::string_view line : lines) {
        const Point at{(this->size().x - font->width(line, size)) * share(across), y};
        if (shadow.a > 0.0f) to.text(font, size, at + shadow_offset, line, shadow);
        to.text(font, size, at, line, ink, outline, outline_width);
        y += height;
    }
}

Point Label::content() const {
    const std::shared_ptr<Font> font = this->font();
    if (!font) return {};
    const float size = font_size();
    // The height of wrapped text follows from the present width; before the first placing it is
    // measured unwrapped.
    const auto lines = font->lines(text_, size, wraps && this->size().x > 0.0f ? this->size().x : 1e9f);
    float width = 0.0f;
    // Wrapped or shortened text fits any width, so it asks for none.
    if (!wraps && !shortens)
        for (const std::string_view line : lines) width = std::max(width, std::ceil(font->width(line, size)));
    return {width, std::ceil(font->line_height(size) * float(lines.size()))};
}
