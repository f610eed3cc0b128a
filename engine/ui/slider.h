/*
 * Lets a number be set by dragging a knob or with the left and right keys. Both ways end in
 * move_to(), which clamps, stores and emits only on a real change. The program's own set_value()
 * clamps and redraws without a signal.
 */
#pragma once
#include "engine/scene/signal.h"
#include "engine/ui/control.h"

// A number between two others, chosen by dragging.
class Slider : public Control {
public:
    Slider(double low, double high, double step, double value) : low(low), high(high), step(step), value_(value) { focusable = true; }
    Signal<double> changed;  // by the player
    double value() const { return value_; }
    void set_value(double value) { value_ = std::clamp(value, low, high), redraw(); }

protected:
    void draw(Drawing &to) override {
        const Theme &t = look();
        // The knob's middle runs from KNOB to the width less KNOB, so the circle stays inside at
        // both ends. At a width of 114, 5 between 0 and 10 stands at 7 + 100 * 0.5 = 57. dragged()
        // reverses this and must use the same margins.
        const float middle = size().y / 2, x = KNOB + (size().x - 2 * KNOB) * float((value_ - low) / (high - low));
        t.trough->draw(to, {{0, middle - 2}, {size().x, 4}});
        t.grabber->draw(to, {{0, middle - 2}, {x, 4}});
        to.circle({x, middle}, KNOB, is_hovered() || is_pressed() ? t.text : t.grabber_hovered->fill);
        if (is_focused()) t.focus->draw(to, {{}, size()});
    }
    Point content() const override { return {60, 2 * KNOB + 2}; }
    bool pressed(const InputEvent &event, Point at) override { return dragged(event, at), true; }
    void dragged(const InputEvent &, Point at) override {
        const double share = std::clamp(double((at.x - KNOB) / (size().x - 2 * KNOB)), 0.0, 1.0);
        // Steps count from low, not from zero: from 10 to 20 by 2, a share of 0.63 is 3.15 steps,
        // rounded to 3, which gives 16.
        move_to(low + std::round(share * (high - low) / step) * step);
    }
    bool key(const InputEvent &event) override {
        if (event.kind != InputEvent::Kind::KEY || !event.pressed || (event.key != Key::LEFT && event.key != Key::RIGHT)) return false;
        move_to(value_ + (event.key == Key::LEFT ? -step : step));
        return true;
    }

private:
    static constexpr float KNOB = 7.0f;
    void move_to(double value) {
        value = std::clamp(value, low, high);
        // A drag within one step ends here, without a redraw or a signal.
        if (value == value_) return;
        set_value(value);
        changed.emit(value_);
    }
    double low, high, step, value_;
};
