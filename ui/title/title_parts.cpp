#include "ui/title/title_parts.h"

#include <algorithm>

SpacedLine::SpacedLine(std::string text, std::shared_ptr<Font> font, float size, float gap, Colour ink)
    : text(std::move(text)), font(std::move(font)), letter_size(size), gap(gap), ink(ink) {
    pointer = Pointer::IGNORES;
}

float SpacedLine::width() const {
    float sum = 0.0f;
    for (size_t at = 0; font && at < text.size();) sum += font->advance(next_letter(text, at), letter_size) + gap;
    return std::max(0.0f, sum - gap);
}

void SpacedLine::draw(Drawing &to) {
    if (!font) return;
    for (const bool under : {true, false}) {
        float x = 0.0f;
        for (size_t at = 0; at < text.size();) {
            const size_t from = at;
            const char32_t letter = next_letter(text, at);
            const std::string_view shown = std::string_view(text).substr(from, at - from);
            if (!under) to.text(font, letter_size, {x, 0}, shown, ink);
            else to.text(font, letter_size, {x, shadow}, shown, {0, 0, 0, 0.6f}, {0, 0, 0, 0.55f}, letter_size * 0.03f);
            x += font->advance(letter, letter_size) + gap;
        }
    }
}

void TitleRule::draw(Drawing &to) {
    const float high = size().y, r = 0.32f * high, thick = std::max(1.0f, 0.1f * high);
    const Point middle = size() * 0.5f;
    const Point diamond[] = {middle + Point{0, -r}, middle + Point{r, 0}, middle + Point{0, r}, middle + Point{-r, 0}};
    to.polygon(diamond, UiTheme::GOLD_DEEP);
    to.line({0, middle.y}, {middle.x - 2 * r, middle.y}, UiTheme::GOLD_DEEP, thick);
    to.line({middle.x + 2 * r, middle.y}, {size().x, middle.y}, UiTheme::GOLD_DEEP, thick);
}

void TitleShade::draw(Drawing &to) {
    constexpr Colour DARK{0.02f, 0.035f, 0.03f, 0.82f}, CLEAR = DARK.with_alpha(0.0f);
    const auto fade = [&](Point a, Point b, Point c, Point d, Colour at_ab, Colour at_cd) {
        const Point corners[] = {a, b, c, b, d, c};
        const Colour colours[] = {at_ab, at_ab, at_cd, at_ab, at_cd, at_cd};
        to.triangles(corners, colours);
    };
    const float w = size().x, h = size().y, from_left = std::max(0.62f * w, 560.0f), from_foot = 0.78f * h;
    fade({0, 0}, {0, h}, {from_left, 0}, {from_left, h}, DARK, CLEAR);
    fade({0, h}, {w, h}, {0, from_foot}, {w, from_foot}, DARK, CLEAR);
}

void TitleEntry::draw(Drawing &to) {
    const bool chosen = is_focused();
    static const PlatePointer PAINTED = UiTheme::shared("button_hover");
    if (chosen && PAINTED) {
        PAINTED->draw(to, {{}, size()});
    } else if (chosen) {
        to.rect({{}, size()}, UiTheme::GOLD.with_alpha(0.1f));
        to.rect({{}, {4, size().y}}, UiTheme::GOLD);
    }
    const std::shared_ptr<Font> face = font();
    if (face)
        to.text(face, font_size(), {18, (size().y - face->line_height(font_size())) / 2}, text(), chosen ? UiTheme::GOLD : UiTheme::CREAM,
                {0, 0, 0, 0.6f}, 1.5f);
}

bool TitleEntry::key(const InputEvent &event) {
    const bool up = event.key == Key::UP, down = event.key == Key::DOWN;
    if (event.kind != InputEvent::Kind::KEY || !event.pressed || (!up && !down)) return Button::key(event);
    std::vector<Control *> all;
    for (const auto &child : parent()->children())
        if (auto *entry = dynamic_cast<TitleEntry *>(child.get())) all.push_back(entry);
    const size_t now = size_t(std::find(all.begin(), all.end(), this) - all.begin());
    all[(now + (up ? all.size() - 1 : 1)) % all.size()]->take_focus();
    return true;
}
