#pragma once
#include <string>

#include "engine/platform/event.h"
#include "engine/scene/node.h"
#include "engine/ui/theme.h"

class Interface;

// A sheet of controls above the 3D picture. Higher ones lie over lower ones.
class Layer : public Node {
public:
    explicit Layer(int order = 0) : Node(NodeKind::LAYER), order(order) {}
    int order;
    bool visible = true;
};

// A rectangle of the interface, and whatever it draws. It stands in its parent's units, which are pixels times the
// scales above it.
//
// Whether a control is hovered, pressed, focused or open is known by its path of names, not by the object: when a
// panel is rebuilt while a button is held, the new button of the same name gets the release.
class Control : public Node {
public:
    enum class Pointer : uint8_t { STOPS, PASSES, IGNORES };  // PASSES: shows its tooltip but lets clicks through

    Control() : Node(NodeKind::CONTROL) {}

    bool visible = true;
    bool disabled = false;
    bool focusable = false;
    bool clips = false;                 // nothing below shows outside of it
    Pointer pointer = Pointer::STOPS;
    float scale = 1.0f;                 // of itself and all below
    Colour tint;                        // of itself and all below
    std::string tooltip;
    bool hinted = false;                // shows a hint of another kind while Interface::asked() names it
    std::shared_ptr<const Theme> theme; // for itself and all below

    const Rect &rect() const { return rect_; }
    Point size() const { return rect_.size; }
    void place(Rect rect);
    // Keeps its edges at these shares of the parent's size, moved by the offsets: fill() covers the parent.
    struct Anchors {
        float left = 0, top = 0, right = 0, bottom = 0;
    };
    void anchor(Anchors share, Insets offsets);
    void fill(float margin = 0.0f) { anchor({0, 0, 1, 1}, {margin, margin, -margin, -margin}); }

    // The least room it needs. Containers give at least that; `minimum_size` asks for more.
    Point minimum() const;
    Point minimum_size;

    void redraw() { stale = true; }     // draw() is called before the next picture
    void rearrange();                   // the same for arrange(), also above
    void set_visible(bool on);

    const Theme &look() const;
    Interface *interface() const;       // null outside a tree
    std::string path() const;
    Rect on_screen() const;             // in pixels
    Point local(Point screen) const;    // in its own units
    bool is_shown() const;              // and all above it
    bool is_hovered() const;
    bool is_pressed() const;
    bool is_focused() const;
    void take_focus();

protected:
    friend Interface;
    virtual void draw(Drawing &) {}
    virtual void arrange() {}           // places the children after its size or they have changed
    void children_changed() override { rearrange(); }
    virtual Point content() const { return {}; }

    // The pointer, in the control's own units. Without an answer of true the control above is asked.
    virtual bool pressed(const InputEvent &, Point) { return pointer == Pointer::STOPS; }
    virtual void dragged(const InputEvent &, Point) {}
    virtual void released(const InputEvent &, Point, bool /*inside*/) {}
    virtual bool wheeled(const InputEvent &, Point) { return false; }
    virtual void moved(const InputEvent &, Point) {}
    virtual bool takes_finger() const { return false; }  // that was put on a control inside and moves up or down
    virtual bool attracts_finger() const { return false; }  // that comes down close beside it
    virtual bool covers(Point at) const { return Rect{{}, size()}.contains(at); }
    virtual bool key(const InputEvent &) { return false; }  // while focused
    virtual bool takes_text() const { return false; }  // typed letters, too
    virtual void state_changed() { redraw(); }         // hovered, pressed, focused or disabled

private:
    void follow_parent();
    void arrange_all();

    Rect rect_;
    bool anchored = false, stale = true, unarranged = true;
    Anchors anchors;
    Insets offsets;
    Drawing drawing;
};
