/*
 * Draws a button from its state and turns clicks and keys into signals. Plate and ink follow the
 * same precedence: disabled, then down or pressed, then hovered, then normal. A left click and a
 * key both end in activate(), which subclasses can replace; a right click has its own signal.
 */
#include "engine/ui/button.h"

void Button::set_text(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    rearrange();
}

void Button::set_disabled(bool on) {
    if (disabled == on) return;
    disabled = on;
    state_changed();
}

void Button::set_down(bool on) {
    if (down == on) return;
    down = on;
    state_changed();
}

// The button's own normal plate goes before the theme's plate for the state: with only `normal`
// set, it looks the same when hovered. The themed plate must not be null.
static const Plate &first_of(const PlatePointer &own, const PlatePointer &normal, const PlatePointer &themed) {
    return own ? *own : normal ? *normal : *themed;
}

const Plate &Button::plate() const {
    const Theme &t = look();
    if (disabled) return first_of(plates.disabled, plates.normal, t.button_disabled);
    if (down || is_pressed()) return first_of(plates.pressed, plates.normal, t.button_pressed);
    if (is_hovered()) return first_of(plates.hovered, plates.normal, t.button_hovered);
    return first_of(plates.normal, nullptr, t.button);
}

void Button::draw(Drawing &to) {
    const Theme &t = look();
    const Plate &under = plate();
    under.draw(to, {{}, size()});
    if (is_focused()) (plates.focus ? plates.focus : t.focus)->draw(to, {{}, size()});
    const std::shared_ptr<Font> font = this->font();
    if (text_.empty() || !font) return;
    // Inks do not fall back to the button's own normal one: with only that set, a hovered button
    // takes the theme's text_hovered.
    const Colour ink = disabled                ? inks.disabled.value_or(t.text_disabled)
                       : down || is_pressed()  ? inks.pressed.value_or(t.text_pressed)
                       : is_hovered()          ? inks.hovered.value_or(t.text_hovered)
                                               : inks.normal.value_or(t.text);
    const Rect room = under.content.inside({{}, size()});
    const float text_size = font_size(), height = font->line_height(text_size);
    // Without wrapping the room is practically endless, so no line is broken for its width.
    const auto lines = font->lines(text_, text_size, wraps ? room.size.x : 1e9f);
    // Centred in the whole height, while `room` counts only across: two lines of 20 in a height of
    // 60 start at 10.
    float y = (size().y - height * float(lines.size())) / 2;
    for (const std::string_view line : lines) {
        const float spare = room.size.x - font->width(line, text_size);
        // With 40 to spare, START begins at 0, MIDDLE at 20 and END-side alignment at 40.
        const float x = room.position.x + spare * (align_ == Align::START ? 0.0f : align_ == Align::MIDDLE ? 0.5f : 1.0f);
        to.text(font, text_size, {x, y}, line, ink, outline, outline_width);
        y += height;
    }
}

Point Button::content() const {
    const std::shared_ptr<Font> font = this->font();
    const Point margin = plate().content.sum();
    if (!font || text_.empty()) return margin;
    return Point{wraps ? 0.0f : std::ceil(font->width(text_, font_size())), std::ceil(font->line_height(font_size()))} + margin;
}

// Taken even when disabled; released() is what refuses to act then.
bool Button::pressed(const InputEvent &event, Point) { return event.button == InputEvent::LEFT || event.button == InputEvent::RIGHT; }

void Button::released(const InputEvent &event, Point, bool inside) {
    // Letting go outside the button calls the click off.
    if (!inside || disabled) return;
    if (event.button == InputEvent::RIGHT) right_clicked.emit();
    else activate();
}

bool Button::key(const InputEvent &event) {
    if (!event.is_key_press() || (event.key != Key::ENTER && event.key != Key::SPACE) || disabled) return false;
    activate();
    return true;
}
