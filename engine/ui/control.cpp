/*
 * Sizes controls, finds their theme and converts between screen pixels and their own units.
 * rearrange() only marks a control and those above it; arrange_all() later goes from parent to
 * child, so each control has its size before its children follow it. Theme, visibility and place
 * on screen are found by walking up the parents at each call, so there is nothing stored to keep
 * up to date.
 */
#include "engine/ui/control.h"

#include "engine/ui/interface.h"
#include "engine/ui/stage.h"

void Control::place(Rect rect) {
    const bool resized = rect.size != rect_.size;
    rect_ = rect;
    // Children lie relative to this control, so a mere move leaves their arrangement valid.
    if (!resized) return;
    redraw();
    unarranged = true;
}

void Control::anchor(Anchors share, Insets by) {
    anchored = true;
    anchors = share;
    offsets = by;
    follow_parent();
}

void Control::follow_parent() {
    if (!anchored) return;
    const Control *above = dynamic_cast<const Control *>(parent());
    // Without a parent control or a window there is nothing to measure by; arrange_all() tries
    // again.
    if (!above && !tree()) return;
    const Point room = above ? above->size() : tree()->window.size();
    // In a parent 200 wide, left and right anchors of 0.5 with offsets -20 and 20 reach from 80 to
    // 120.
    const Point low{anchors.left * room.x + offsets.left, anchors.top * room.y + offsets.top};
    place({low, Point{anchors.right * room.x + offsets.right, anchors.bottom * room.y + offsets.bottom} - low});
}

Point Control::minimum() const {
    const Point needed = content();
    return {std::max(needed.x, minimum_size.x), std::max(needed.y, minimum_size.y)};
}

void Control::rearrange() {
    // A parent's minimum may depend on this one, so the mark goes up until a node that is no
    // control.
    for (Control *at = this; at; at = dynamic_cast<Control *>(at->parent())) at->unarranged = true;
    redraw();
}

void Control::arrange_all() {
    // Comes first, as a new size sets `unarranged`. The mark is cleared before arrange(), so one
    // set meanwhile is kept for the next pass.
    follow_parent();
    if (unarranged) {
        unarranged = false;
        arrange();
    }
    for (const auto &child : children())
        if (Control *control = dynamic_cast<Control *>(child.get())) control->arrange_all();
}

void Control::set_visible(bool on) {
    if (visible == on) return;
    visible = on;
    if (Control *above = dynamic_cast<Control *>(parent())) above->rearrange();
}

const Theme &Control::look() const {
    // The nearest theme wins, and nodes that are no controls are passed over.
    for (const Node *at = this; at; at = at->parent())
        if (const Control *control = dynamic_cast<const Control *>(at); control && control->theme) return *control->theme;
    return *Theme::standard();
}

Interface *Control::interface() const {
    Stage *stage = dynamic_cast<Stage *>(tree());
    return stage ? &stage->interface : nullptr;
}

std::string Control::path() const {
    std::string path;
    // The root adds nothing. An unnamed third child of `menu` gives "/menu/#2", a number that
    // shifts when siblings before it come or go.
    for (const Node *at = this; at->parent(); at = at->parent()) {
        std::string own = at->name;
        const auto &siblings = at->parent()->children();
        for (size_t i = 0; own.empty() && i < siblings.size(); ++i)
            if (siblings[i].get() == at) own = "#" + std::to_string(i);
        path = "/" + own + path;
    }
    return path;
}

// Pixels = origin + units * scale.
struct Placing {
    Point origin;
    float scale = 1.0f;
};

// A layer ends the search and starts afresh from the screen's origin. A control's own scale acts
// on what is inside it, not on its position: at 5 in a parent with origin 10 and scale 2 it lands
// on 20.
static Placing placing_of(const Control &control) {
    Placing above;
    for (const Node *at = control.parent(); at && !dynamic_cast<const Layer *>(at); at = at->parent())
        if (const Control *c = dynamic_cast<const Control *>(at)) {
            above = placing_of(*c);
            break;
        }
    return {above.origin + control.rect().position * above.scale, above.scale * control.scale};
}

Rect Control::on_screen() const {
    const Placing at = placing_of(*this);
    return {at.origin, size() * at.scale};
}

Point Control::local(Point screen) const {
    const Placing at = placing_of(*this);
    // The inverse of Placing; needs a scale other than 0.
    return (screen - at.origin) / at.scale;
}

bool Control::is_shown() const {
    for (const Node *at = this; at; at = at->parent()) {
        if (const Control *control = dynamic_cast<const Control *>(at); control && !control->visible) return false;
        if (const Layer *layer = dynamic_cast<const Layer *>(at); layer && !layer->visible) return false;
    }
    return tree() != nullptr;
}

// Outside a Stage there is no interface, and all three answer false.
bool Control::is_hovered() const { return interface() && interface()->hovered() == this; }
bool Control::is_pressed() const { return interface() && interface()->pressed() == this; }
bool Control::is_focused() const { return interface() && interface()->focused() == this; }
void Control::take_focus() {
    if (interface()) interface()->focus(this);
}
