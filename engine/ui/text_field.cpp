/*
 * Edits one line of UTF-8 text, with a caret and an anchor as byte offsets; what lies between them
 * is selected, and equal offsets mean no selection. Both must stay at the beginning of a letter or
 * at the end of the text, which is why moves go through step() and place_at(). Typing, pasting and
 * cutting pass through insert(), which replaces the selection and emits changed. set_text() emits
 * nothing. draw() also updates shift, which place_at() needs to find the letter under the pointer.
 */
#include "engine/ui/text_field.h"

#include "engine/platform/window.h"

void TextField::set_text(std::string text) {
    text_ = std::move(text);
    caret = anchor_ = text_.size();
    redraw();
}

void TextField::draw(Drawing &to) {
    const Theme &t = look();
    t.field->draw(to, {{}, size()});
    if (is_focused()) t.focus->draw(to, {{}, size()});
    if (!t.font) return;
    const Rect room = t.field->content.inside({{}, size()});
    const float height = t.font->line_height(t.size), top = (size().y - height) / 2;
    const float at_caret = t.font->width(text_.substr(0, caret), t.size);
    // Moves the text only as far as needed to keep the caret in view, with 2 units left for its
    // line. In a room of 100, a caret at 150 raises a shift of 0 to 52 and so stands at 98; going
    // back to 30 lowers the shift to 30.
    shift = std::clamp(shift, at_caret - room.size.x + 2, at_caret);
    shift = std::max(0.0f, shift);
    const float left = room.position.x - shift;
    if (is_focused() && caret != anchor_) {
        const float a = left + t.font->width(text_.substr(0, std::min(caret, anchor_)), t.size);
        const float b = left + t.font->width(text_.substr(0, std::max(caret, anchor_)), t.size);
        // Both ends are cut to the room, as a selection may reach beyond what is visible.
        to.rect({{std::max(a, room.position.x), top}, {std::min(b, room.end().x) - std::max(a, room.position.x), height}},
                t.focus->border.with_alpha(0.35f));
    }
    if (text_.empty() && !is_focused()) to.text(t.font, t.size, {left, top}, hint, t.text_disabled);
    // Only the letters that fit: the field has no clip of its own.
    size_t first = 0, end = text_.size();
    while (first < end && t.font->width(text_.substr(0, step(first, 1)), t.size) <= shift) first = step(first, 1);
    while (end > first && t.font->width(text_.substr(0, end), t.size) > shift + room.size.x) end = step(end, -1);
    // Starts after the width of the letters left out in front, so the visible ones stand where
    // they would in the whole text.
    to.text(t.font, t.size, {left + t.font->width(text_.substr(0, first), t.size), top}, text_.substr(first, end - first), t.text);
    if (is_focused()) to.rect({{left + at_caret, top}, {1, height}}, t.text);
}

Point TextField::content() const {
    const Theme &t = look();
    return t.font ? Point{0.0f, std::ceil(t.font->line_height(t.size))} + t.field->content.sum() : Point{};
}

// Goes on while it stands on a UTF-8 continuation byte (10xxxxxx). In "aé", 3 bytes long, a step
// forward from 1 passes 2 and ends at 3, and a step back from 3 ends at 1. For -1 the cast wraps
// round, and the unsigned sum comes out one less.
size_t TextField::step(size_t from, int by) const {
    do {
        if (by < 0 && from == 0) return 0;
        if (by > 0 && from >= text_.size()) return text_.size();
        from += size_t(by);
    } while (from < text_.size() && (text_[from] & 0xC0) == 0x80);
    return from;
}

size_t TextField::place_at(float x) const {
    const Theme &t = look();
    if (!t.font) return 0;
    // From the control's coordinates to those of the unshifted text.
    x += shift - t.field->content.left;
    size_t at = 0;
    while (at < text_.size()) {
        const size_t next = step(at, 1);
        // The middle of a letter decides: for one from 10 to 20, x = 14 puts the caret before it
        // and 16 after it.
        if ((t.font->width(text_.substr(0, at), t.size) + t.font->width(text_.substr(0, next), t.size)) / 2 > x) break;
        at = next;
    }
    return at;
}

bool TextField::pressed(const InputEvent &event, Point at) {
    if (event.button != InputEvent::LEFT) return true;
    if (event.double_click || event.from_touch) return select_all(), true;  // a phone's keyboard has no arrows
    caret = place_at(at.x);
    // With shift the anchor stays, so the click extends the selection. dragged() moves only the
    // caret for the same reason.
    if (!event.shift) anchor_ = caret;
    redraw();
    return true;
}

void TextField::dragged(const InputEvent &event, Point at) {
    if (!event.from_touch) caret = place_at(at.x), redraw();
}

void TextField::erase_selection() {
    const size_t from = std::min(caret, anchor_);
    text_.erase(from, std::max(caret, anchor_) - from);
    caret = anchor_ = from;
}

void TextField::insert(std::string_view words) {
    // Comes before the count, so that replaced letters make room for new ones.
    erase_selection();
    size_t letters = 0;
    // Counts letters, not bytes, by leaving out continuation bytes. With 198 letters present and
    // longest at 200, two of five pasted letters go in.
    for (const char c : text_) letters += (c & 0xC0) != 0x80;
    for (size_t at = 0; at < words.size() && letters < longest; ++letters) {
        const size_t from = at;
        const char32_t letter = next_letter(words, at);
        // Control characters such as line breaks and tabs are dropped, which keeps a pasted text
        // on one line.
        if (letter < 32 || letter == 127) continue;
        text_.insert(caret, words.substr(from, at - from));
        caret += at - from;
    }
    anchor_ = caret;
    redraw();
    changed.emit(text_);
}

bool TextField::key(const InputEvent &event) {
    if (event.kind == InputEvent::Kind::TEXT) return insert(event.text), true;
    if (!event.pressed) return false;
    const bool command = event.ctrl || event.meta;
    const size_t before = caret;
    switch (event.key) {
    case Key::LEFT: caret = command ? 0 : step(caret, -1); break;
    case Key::RIGHT: caret = command ? text_.size() : step(caret, 1); break;
    case Key::HOME: caret = 0; break;
    case Key::END: caret = text_.size(); break;
    case Key::BACKSPACE:
    case Key::DELETE:
        // With nothing selected, the neighbouring letter is selected first and then erased like
        // any selection. At an end of the text step() stays put, and the key is taken without a
        // changed signal.
        if (caret == anchor_) anchor_ = step(caret, event.key == Key::DELETE ? 1 : -1);
        if (caret == anchor_) return true;
        erase_selection();
        redraw();
        changed.emit(text_);
        return true;
    case Key::ENTER:
    case Key::KEYPAD_ENTER: submitted.emit(text_); return true;
    case Key::ESCAPE:
    // Not used here, so the caller learns that the key is still free.
    case Key::TAB: return false;
    default:
        if (!command) return true;  // its letter comes as text
        if (event.letter == 'A') select_all();
        if ((event.letter == 'C' || event.letter == 'X') && caret != anchor_)
            Window::set_clipboard(text_.substr(std::min(caret, anchor_), std::max(caret, anchor_) - std::min(caret, anchor_)));
        // Inserting nothing erases the selection and emits changed. The copy above must come
        // first, as the selection is gone afterwards.
        if (event.letter == 'X' && caret != anchor_) insert("");
        if (event.letter == 'V') insert(Window::clipboard());
        return true;
    }
    if (!event.shift) anchor_ = caret;
    // With shift and an unmoved caret, neither caret nor selection has changed.
    if (caret != before || !event.shift) redraw();
    return true;
}
