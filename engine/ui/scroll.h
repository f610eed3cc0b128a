#pragma once
#include "engine/ui/control.h"

// A window onto a child that is higher than itself. Where it stands is remembered by its path.
class Scroll : public Control {
public:
    Scroll() { clips = true; }
    void scroll_to(float offset);
    float offset() const;
    void show(Rect part);  // of the child: scrolls as far as needed

protected:
    void draw(Drawing &to) override;
    void arrange() override;
    bool pressed(const InputEvent &event, Point at) override;
    void dragged(const InputEvent &event, Point at) override;
    bool wheeled(const InputEvent &event, Point at) override;

private:
    static constexpr float BAR = 8.0f;
    Control *inner() const;
    float reach() const;  // how far it can be scrolled
    Rect grabber() const;
    float held_at = 0.0f;
};
