#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/canvas/painter.h"
#include "engine/core/value.h"
#include "engine/ui/control.h"

class Tree;

// Hands pointer and keys to the controls, and paints them.
class Interface {
public:
    explicit Interface(Tree &tree) : tree(tree) {}

    bool handle(InputEvent &event);  // true when a control used it
    void frame(double seconds);
    void arrange();                  // places what has changed; painting does so by itself
    void paint(Painter &painter);

    Control *hovered() { return found(hover); }
    // Whose hint may be read: what lies under the mouse, or that on which a finger rests.
    Control *asked() { return !finger || (rests && held_for >= TOOLTIP_AFTER) ? hovered() : nullptr; }
    bool by_finger() const { return finger; }  // the last press, click or move
    Control *pressed() { return found(press); }
    Control *focused() { return found(focus_); }
    void focus(Control *control);
    // The uppermost control at a place that doesn't ignore the pointer.
    Control *at(Point screen);
    bool covers(Point screen) { return stops(at(screen)); }  // or would a press go through to the world?
    Control *under_finger(Point screen) { return at(onto_button(screen)); }  // which reaches a bit beside it, too

    // What a control wants to find again after its panel was rebuilt: how far it is scrolled, whether it is open.
    Value &state(const Control &control) { return states[control.path()]; }
    void forget(const Control &panel);  // of all that stands in it

    // The control takes all presses until it closes; a press beside it closes it and does nothing else.
    void open_popup(Control &popup, std::function<void()> closed);
    void close_popup();

private:
    static constexpr double TOOLTIP_AFTER = 0.45;  // seconds of a pointer at rest
    // A control that is known by its path: the object may be a new one since the last time.
    struct Known {
        Weak<Control> control;
        std::string path;
    };
    Control *found(Known &known);
    void know(Known &known, Control *control);
    std::vector<Node *> roots();  // what is shown, the lowest first
    Control *find_path(const std::string &path);
    static const Control *stopper(const Control *under);
    static bool stops(const Control *under) { return stopper(under); }
    Point onto_button(Point finger);
    bool slipped(Point to) const;
    bool pointer(InputEvent &event);
    void drag_lists(const InputEvent &event);
    bool key(InputEvent &event);
    void move_focus(bool backward);
    void paint_control(Painter &painter, Control &control, Point origin, float scale, Colour tint, Rect clip);
    void paint_tooltip(Painter &painter);

    Tree &tree;
    std::vector<std::pair<Layer *, Node *>> sheets;  // every layer, and controls that stand in none
    int64_t sheets_of = -1;                          // the state of the tree in which they were found
    Known hover, press, focus_;
    std::optional<Rect> typing;                      // the field for which the window sends text
    Weak<Control> popup;
    std::function<void()> popup_closed;
    std::map<std::string, Value> states;
    Point pointer_at, pressed_at;
    double still_for = 0.0;
    bool finger = false, rests = false;              // where it came down
    double held_for = 0.0;
    Point aside;                                     // from the finger to the button that it means
    Drawing tooltip;
};
