#pragma once
#include "engine/scene/signal.h"
#include "engine/ui/control.h"

// Shows which part of something long is in view, and moves it. It knows nothing of what it moves.
class ScrollBar : public Control {
public:
    static constexpr float THICKNESS = 8.0f;
    explicit ScrollBar(bool across = false) : across(across) {}

    Signal<float> moved;  // by the player: where the view begins now
    // All lengths in the units of what is scrolled. Tells nobody.
    void set(float whole, float view, float begin);
    float begin() const { return begin_; }

protected:
    void draw(Drawing &to) override;
    bool pressed(const InputEvent &event, Point at) override;
    void dragged(const InputEvent &event, Point at) override;
    bool takes_finger() const override { return true; }  // else the list that it stands in would move under it
    Point content() const override { return {THICKNESS, THICKNESS}; }

private:
    float along(Point p) const { return across ? p.x : p.y; }
    float reach() const { return std::max(0.0f, whole - view); }
    Rect grabber() const;

    bool across;
    float whole = 0.0f, view = 0.0f, begin_ = 0.0f, held_at = 0.0f;
};
