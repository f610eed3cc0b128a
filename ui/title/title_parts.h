#pragma once
#include "engine/ui/button.h"
#include "ui/art/ui_theme.h"

// A line in which the letters stand further apart.
class SpacedLine : public Control {
public:
    SpacedLine(std::string text, std::shared_ptr<Font> font, float size, float gap, Colour ink);
    float width() const;
    float shadow = 0.0f;                 // how far it falls

protected:
    void draw(Drawing &to) override;

private:
    const std::string text;
    const std::shared_ptr<Font> font;
    const float letter_size, gap;
    const Colour ink;
};

// Two lines with a diamond between them.
class TitleRule : public Control {
public:
    TitleRule() { pointer = Pointer::IGNORES; }

protected:
    void draw(Drawing &to) override;
};

// The picture grows dark towards the menu on the left and the footer below.
class TitleShade : public Control {
public:
    TitleShade() { pointer = Pointer::IGNORES; }

protected:
    void draw(Drawing &to) override;
};

// An entry of the menu. Pointing at it gives it the focus, and the arrow keys go on to the next.
class TitleEntry : public Button {
public:
    using Button::Button;

protected:
    void draw(Drawing &to) override;
    bool key(const InputEvent &event) override;
    void moved(const InputEvent &, Point) override { take_focus(); }
};
