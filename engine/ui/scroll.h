#pragma once
#include "engine/ui/scroll_bar.h"

// A window onto a child that is higher than itself. Where it stands is remembered by its path.
class Scroll : public Control {
public:
    static constexpr float BESIDE = ScrollBar::THICKNESS + 10;  // the child is so much narrower

    Scroll() { clips = true; }
    Signal<> scrolled;
    void scroll_to(float offset);
    float offset() const;
    void show(Rect part);  // of the child: scrolls as far as needed

protected:
    void arrange() override;
    bool pressed(const InputEvent &event, Point at) override;
    void dragged(const InputEvent &event, Point at) override;
    bool wheeled(const InputEvent &event, Point at) override;
    bool takes_finger() const override { return reach() > 0.0f; }

private:
    Control *inner() const;
    float reach() const;  // how far it can be scrolled
    Weak<ScrollBar> bar;
    float held_at = 0.0f;
};
