/*
 * Routes input to the controls and paints them. handle() turns touches and pans into mouse events
 * for pointer(), which finds the control with at() and offers it the event, then its parents.
 * Hover, press and focus go through know() and found(), which hold on to a path as well as an
 * object. paint() arranges first, then paints the layers from the lowest up and the tooltip last.
 * pointer() leaves pointer_at, finger, rests and the two timers behind; frame() advances the
 * timers, and asked() and paint_tooltip() judge by them.
 */
#include "engine/ui/interface.h"

#include <algorithm>

#include "engine/platform/window.h"
#include "engine/scene/tree.h"

static constexpr float TOOLTIP_WIDTH = 320.0f;
static constexpr float FINGER_SLIP = 12.0f;  // points: less is no drag
static constexpr float FINGER_REACH = 8.0f;  // points: a fingertip is no pointer
static constexpr float FINGER_CLEARANCE = 36.0f;  // units of the hint between it and the fingertip

// A node is within itself, and null is within nothing, so a pointer beside all controls counts as
// outside.
static bool is_within(Node *node, const Node *above) {
    while (node && node != above) node = node->parent();
    return node != nullptr;
}

// The control, or the nearest above it, that has a hint.
static Control *explained(Control *control) {
    while (control && control->tooltip.empty() && !control->hinted) control = dynamic_cast<Control *>(control->parent());
    return control;
}

std::vector<Node *> Interface::roots() {
    // The tree is walked only when its change count differs from the kept one. Visibility and
    // order are read on every call below, so they take effect without a new walk.
    if (sheets_of != tree.changes) {
        sheets.clear();
        const auto visit = [&](const auto &self, Node &node) -> void {
            Layer *layer = node.kind == NodeKind::LAYER ? static_cast<Layer *>(&node) : nullptr;
            // A control inside a layer or another control is reached through that one; listing it
            // here as well would paint it twice.
            const bool alone = node.kind == NodeKind::CONTROL && !node.parent()->nearest<Control>() && !node.nearest<Layer>();
            if (layer || alone) sheets.push_back({layer, &node});
            for (const auto &child : node.children()) self(self, *child);
        };
        visit(visit, tree.root());
        sheets_of = tree.changes;
    }
    std::vector<std::pair<int, Node *>> shown;
    for (const auto &[layer, node] : sheets)
        if (!layer || layer->visible) shown.push_back({layer ? layer->order : 0, node});
    // Stable, so that among equal orders what comes later in the tree lies above. Controls without
    // a layer count as order 0.
    std::stable_sort(shown.begin(), shown.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
    std::vector<Node *> nodes;
    for (const auto &entry : shown) nodes.push_back(entry.second);
    return nodes;
}

Control *Interface::find_path(const std::string &path) {
    Node *at = &tree.root();
    // Skips the leading slash and takes one name per round: "/menu/#2" gives "menu" (from 1 to 5),
    // then "#2" (from 6 to 8), and ends as from becomes 9. "#2" is an unnamed child at index 2, so
    // it means another node once a sibling is put before it. Among equal names the first child
    // wins.
    for (size_t from = 1; at && from <= path.size();) {
        const size_t to = std::min(path.find('/', from), path.size());
        const std::string name = path.substr(from, to - from);
        Node *next = nullptr;
        for (size_t i = 0; i < at->children().size() && !next; ++i) {
            Node *child = at->children()[i].get();
            if (child->name.empty() ? name == "#" + std::to_string(i) : name == child->name) next = child;
        }
        at = next;
        from = to + 1;
    }
    return dynamic_cast<Control *>(at);
}

Control *Interface::found(Known &known) {
    if (known.path.empty()) return nullptr;
    Control *control = known.control.get();
    // An object that was taken out of the tree may still be alive, but its successor at the same
    // path is the one that counts.
    if (control && control->tree()) return control;
    control = find_path(known.path);
    // The path stays even when nothing was found, so a control that is rebuilt later is found
    // again.
    known.control = Weak<Control>(control);
    return control;
}

void Interface::know(Known &known, Control *control) {
    Control *before = found(known);
    // With no control and none found, a path that is left over must still be cleared, or a control
    // rebuilt there later would inherit the old press or hover.
    if (before == control && (control || known.path.empty())) return;
    known = {Weak<Control>(control), control ? control->path() : ""};
    // Both are told after the new state is stored, so hovered(), pressed() and focused() already
    // give the new answer.
    if (before) before->state_changed();
    if (control) control->state_changed();
}

void Interface::focus(Control *control) { know(focus_, control); }

void Interface::forget(const Control &panel) {
    // The slash at the end keeps the panel's own state, and that of a neighbour whose name merely
    // begins alike.
    std::erase_if(states, [inside = panel.path() + "/"](const auto &state) { return state.first.starts_with(inside); });
}

Control *Interface::at(Point screen) {
    // `at` is in the units of the nearest control above the node.
    const auto visit = [&](const auto &self, Node &node, Point at) -> Control * {
        Control *control = dynamic_cast<Control *>(&node);
        if (control) {
            if (!control->visible) return nullptr;
            // From the parent's units to the control's own: at position 100 with a scale of 2, a
            // point at 140 becomes 20.
            at = (at - control->rect().position) / control->scale;
            // Only a clipping control rules out its children here; those of others can be hit
            // outside its rectangle.
            if (control->clips && !Rect{{}, control->size()}.contains(at)) return nullptr;
        }
        // Backwards and children before their parent, the reverse of painting, so the uppermost is
        // hit first. Layers are skipped because roots() lists them by themselves.
        for (size_t i = node.children().size(); i-- > 0;)
            if (!dynamic_cast<Layer *>(node.children()[i].get()))
                if (Control *below = self(self, *node.children()[i], at)) return below;
        return control && control->pointer != Control::Pointer::IGNORES && control->covers(at) ? control : nullptr;
    };
    const std::vector<Node *> layers = roots();
    for (size_t i = layers.size(); i-- > 0;)
        if (Control *control = visit(visit, *layers[i], screen)) return control;
    return nullptr;
}

// What lets the pointer pass may stand in a panel that doesn't.
const Control *Interface::stopper(const Control *under) {
    for (const Node *at = under; at; at = at->parent())
        if (const Control *control = dynamic_cast<const Control *>(at); control && control->pointer == Control::Pointer::STOPS) return control;
    return nullptr;
}

void Interface::open_popup(Control &control, std::function<void()> closed) {
    close_popup();
    popup = Weak<Control>(&control);
    popup_closed = std::move(closed);
}

void Interface::close_popup() {
    // Everything is cleared before the callback runs, so one that closes again does nothing twice,
    // and one that opens another popup doesn't lose it.
    popup = {};
    const std::function<void()> closed = std::move(popup_closed);
    popup_closed = nullptr;
    if (closed) closed();
}

bool Interface::handle(InputEvent &event) {
    if (event.is_pointer()) return pointer(event);
    if (event.kind == InputEvent::Kind::KEY || event.kind == InputEvent::Kind::TEXT) return key(event);
    if (event.kind == InputEvent::Kind::MOUSE_LEFT) know(hover, nullptr);
    // The held control gets no released(), only state_changed(), so nothing is clicked.
    if (event.kind == InputEvent::Kind::FOCUS_LOST) know(press, nullptr), know(hover, nullptr);
    if (event.kind == InputEvent::Kind::MAGNIFY) return covers(event.position);
    if (event.kind == InputEvent::Kind::PAN) {
        InputEvent wheel = event;
        // A pan scrolls along its longer axis only, and vertically when both are equal: a motion
        // of {-3, 1} becomes WHEEL_LEFT with a factor of 3.
        const bool across = std::abs(event.motion.x) > std::abs(event.motion.y);
        const float notches = across ? event.motion.x : event.motion.y;
        wheel.kind = InputEvent::Kind::BUTTON;
        wheel.button = across ? (notches < 0 ? InputEvent::WHEEL_LEFT : InputEvent::WHEEL_RIGHT)
                              : (notches < 0 ? InputEvent::WHEEL_UP : InputEvent::WHEEL_DOWN);
        wheel.pressed = true;
        wheel.factor = std::abs(notches);
        return pointer(wheel);
    }
    // The first finger is a left button for controls.
    if ((event.kind == InputEvent::Kind::TOUCH || event.kind == InputEvent::Kind::TOUCH_MOTION) && event.finger == 0) {
        InputEvent as_mouse = event;
        as_mouse.kind = event.kind == InputEvent::Kind::TOUCH ? InputEvent::Kind::BUTTON : InputEvent::Kind::MOTION;
        as_mouse.button = as_mouse.kind == InputEvent::Kind::BUTTON ? InputEvent::LEFT : InputEvent::NO_BUTTON;
        as_mouse.from_touch = true;
        // Set once when the finger comes down and added until it lifts. If the button was found 4
        // pixels to the right, a release at 101 counts as 105 and still hits it.
        if (event.kind == InputEvent::Kind::TOUCH && event.pressed) aside = onto_button(event.position) - event.position;
        as_mouse.position = event.position + aside;
        const bool used = pointer(as_mouse);
        // Only after pointer(), whose release still needs the hover to tell whether a hint was
        // being read.
        if (event.kind == InputEvent::Kind::TOUCH && !event.pressed) know(hover, nullptr);  // a finger doesn't hover
        return used;
    }
    return event.kind == InputEvent::Kind::TOUCH && event.pressed && covers(event.position);  // nor do the others reach below
}

// Who touches the edge of a button, or the land or the panel close beside it, means the button.
Point Interface::onto_button(Point finger) {
    Control *under = at(finger);
    if (under && under->attracts_finger()) return finger;
    const Control *panel = stopper(under);
    for (const float share : {0.25f, 0.5f, 0.75f, 1.0f})  // the nearest one
        for (const Point way : {Point{0, 1}, Point{0, -1}, Point{1, 0}, Point{-1, 0}, Point{0.7f, 0.7f}, Point{-0.7f, 0.7f}, Point{0.7f, -0.7f},
                                Point{-0.7f, -0.7f}}) {
            // With a pixel ratio of 2 the reach is 16 pixels, tried at 4, 8, 12 and 16 in all
            // eight directions before going further out. The diagonals use 0.7 to keep about the
            // same distance.
            const Point beside = finger + way * (share * FINGER_REACH * tree.window.pixel_ratio());
            Control *button = at(beside);
            // Only within the panel under the finger, so a press near its edge doesn't reach a
            // button outside it.
            if (button && button->attracts_finger() && (!panel || is_within(button, panel))) return beside;
        }
    return finger;
}

bool Interface::slipped(Point to) const { return to.distance_to(pressed_at) >= FINGER_SLIP * tree.window.pixel_ratio(); }

// A finger that slips up or down a button means the list that the button stands in.
void Interface::drag_lists(const InputEvent &event) {
    const Point way = event.position - pressed_at;
    // Sideways motion stays with the button, for instance a slider's; at exactly 45 degrees the
    // list wins.
    if (std::abs(way.y) < FINGER_SLIP * tree.window.pixel_ratio() || std::abs(way.y) < std::abs(way.x)) return;
    for (Node *at = pressed(); at; at = at->parent()) {
        Control *control = dynamic_cast<Control *>(at);
        if (!control || !control->takes_finger()) continue;
        if (control == pressed()) return;
        // The button loses the press without a released(), so it isn't clicked. The list is then
        // pressed at the finger's present place, and its drag starts from there.
        know(press, control);
        control->pressed(event, control->local(event.position));
        return;
    }
}

bool Interface::pointer(InputEvent &event) {
    if (event.position != pointer_at || event.kind == InputEvent::Kind::BUTTON) still_for = 0.0;
    pointer_at = event.position;
    finger = event.from_touch;
    Control *under = at(event.position);
    const bool comes_down = event.kind == InputEvent::Kind::BUTTON && event.pressed;
    // Before `held` is read, so that a list which has just taken over the press gets this very
    // motion. Once the finger has slipped, `rests` stays false until the next press, even if it
    // comes back.
    if (event.kind == InputEvent::Kind::MOTION && finger) drag_lists(event), rests &= !slipped(event.position);
    if (!finger || !rests || comes_down) know(hover, under);  // a finger at rest means what it came down on
    Control *held = pressed();

    if (event.kind == InputEvent::Kind::MOTION) {
        // A disabled control isn't told, but still uses up the motion.
        if (held && !held->disabled) held->dragged(event, held->local(event.position));
        if (held) return true;
        if (event.held || event.from_touch) return false;  // a drag that began beside all controls goes on below them
        if (under) under->moved(event, under->local(event.position));
        return stops(under);
    }
    if (event.is_wheel()) {
        for (Node *at = under; at; at = at->parent())
            if (Control *control = dynamic_cast<Control *>(at); control && control->wheeled(event, control->local(event.position)))
                return true;
        return stops(under);
    }
    if (!event.pressed) {
        if (!held) return false;  // let go over a control, but pressed beside it
        // Who rests on a button reads what it does; who taps it means it, though the tip slips off.
        const bool read = finger && explained(asked()), inside = is_within(under, held) || (finger && !slipped(event.position));
        // Before released(), so that whatever it sets off finds nothing pressed any more.
        know(press, nullptr);
        // A finger that rested for TOOLTIP_AFTER or longer on something with a hint is reported as
        // outside, so that reading a hint doesn't click.
        if (!held->disabled) held->released(event, held->local(event.position), inside && !read);
        return true;
    }
    pressed_at = event.position;
    rests = finger, held_for = 0.0;
    // A press beside all controls closes the popup, too, as null is within nothing.
    if (popup && !is_within(under, popup.get())) return close_popup(), true;
    Control *before = focused();
    for (Node *at = under; at; at = at->parent()) {
        Control *control = dynamic_cast<Control *>(at);
        if (!control || control->pointer == Control::Pointer::IGNORES) continue;
        // A control that answers false hands the press to its parent. A disabled one isn't asked
        // and stops the search.
        if (!control->disabled && !control->pressed(event, control->local(event.position))) continue;
        know(press, control);  // a disabled one, too: the list below it can be dragged
        if (control->disabled) return true;
        // Pressing something that can't be focused takes the focus from whatever had it.
        if (before && before != control && !control->focusable) focus(nullptr);
        if (control->focusable) focus(control);
        return true;
    }
    // No control wanted the press: the focus goes, and the caller may use the event.
    if (before) focus(nullptr);
    return false;
}

void Interface::move_focus(bool backward) {
    std::vector<Control *> all;
    const auto visit = [&](const auto &self, Node &node) -> void {
        Control *control = dynamic_cast<Control *>(&node);
        // Hidden controls are left out with all below them, disabled ones only by themselves.
        if (control && !control->visible) return;
        if (control && control->focusable && !control->disabled) all.push_back(control);
        for (const auto &child : node.children()) self(self, *child);
    };
    if (Control *open = popup.get()) visit(visit, *open);
    else
        for (Node *root : roots()) visit(visit, *root);
    if (all.empty()) return;
    const auto at = std::find(all.begin(), all.end(), focused());
    // Without a focus the start is chosen so that the step lands on an end. With 4 controls,
    // forward goes from 3 to (3 + 1) % 4 = 0, backward from 0 to (0 + 3) % 4 = 3.
    const size_t now = at == all.end() ? (backward ? 0 : all.size() - 1) : size_t(at - all.begin());
    focus(all[(now + (backward ? all.size() - 1 : 1)) % all.size()]);
}

bool Interface::key(InputEvent &event) {
    // An open popup gets Escape before the focused control does.
    if (event.is_key_press() && event.key == Key::ESCAPE && popup) return close_popup(), true;
    Control *control = focused();
    if (!control || !control->is_shown()) return false;
    if (control->key(event)) return true;
    // Tab moves on only if the focused control has no use for it.
    if (event.kind == InputEvent::Kind::KEY && event.pressed && event.key == Key::TAB) return move_focus(event.shift), true;
    return false;
}

void Interface::frame(double seconds) {
    still_for += seconds, held_for += seconds;  // tooltips wait for it
    // Asked every frame: the field may be gone with its panel, and a phone's keyboard has to go with it.
    const Control *control = focused();
    std::optional<Rect> field;
    if (control && control->takes_text() && control->is_shown()) field = control->on_screen();
    // The window is told only of changes, which include a field that has moved.
    if (field != typing) tree.window.set_text_input(field.has_value(), field.value_or(Rect{}));
    typing = field;
}

void Interface::paint_control(Painter &painter, Control &control, Point origin, float scale, Colour tint, Rect clip) {
    if (!control.visible) return;
    // The position is in the parent's units, so it takes the parent's scale, before the control's
    // own is added: origin 50, scale 2 and position 10 give 70.
    origin += control.rect().position * scale;
    scale *= control.scale;
    tint = tint * control.tint;
    if (tint.a <= 0.0f) return;
    if (control.stale) {
        // Cleared before draw(), so a redraw() asked for inside it holds for the next picture.
        control.stale = false;
        control.drawing.clear();
        control.draw(control.drawing);
    }
    if (control.clips) clip = clip.overlap({origin, control.size() * scale});
    // Clips only shrink on the way down, so nothing below could show either.
    if (!clip.has_area()) return;
    painter.add(control.drawing, origin, scale, tint, clip);
    const auto visit = [&](const auto &self, Node &node) -> void {
        for (const auto &child : node.children()) {
            if (Control *below = dynamic_cast<Control *>(child.get())) paint_control(painter, *below, origin, scale, tint, clip);
            else if (!dynamic_cast<Layer *>(child.get())) self(self, *child);
        }
    };
    visit(visit, control);
}

// The controls below a root that stand in no other control.
template <class Call> static void each_outermost(Node &node, const Call &call) {
    // Goes no deeper, as the call takes care of what is below the control.
    if (Control *control = dynamic_cast<Control *>(&node)) return call(*control);
    for (const auto &child : node.children())
        if (!dynamic_cast<Layer *>(child.get())) each_outermost(*child, call);
}

void Interface::arrange() {
    for (Node *root : roots()) each_outermost(*root, [](Control &control) { control.arrange_all(); });
}

void Interface::paint(Painter &painter) {
    const Point window = tree.window.size();
    arrange();
    // Asked for after arrange(), so that nodes which it adds or removes are accounted for.
    const std::vector<Node *> layers = roots();
    // Rarely a second time: when the letters didn't fit beside those of earlier frames.
    for (int attempt = 0; attempt < 2; ++attempt) {
        painter.begin(window);
        for (Node *root : layers) each_outermost(*root, [&](Control &control) { paint_control(painter, control, {}, 1.0f, {}, {{}, window}); });
        paint_tooltip(painter);
        if (painter.is_whole()) break;
    }
}

void Interface::paint_tooltip(Painter &painter) {
    // For a finger, asked() does the waiting.
    if (!finger && (still_for < TOOLTIP_AFTER || pressed())) return;
    Control *control = asked();
    // Hover changes only with events, so the place is looked up afresh.
    if (!finger && control != at(pointer_at)) return;  // since the pointer came, something opened over it
    control = explained(control);
    if (!control || control->tooltip.empty()) return;
    if (popup && !is_within(control, popup.get())) return;  // it would hide the list that was just opened
    const Theme &look = control->look();
    if (!look.font) return;
    const Rect over = control->on_screen();
    // Pixels per unit, with all scales above included: 300 pixels for 150 units give 2. The 1
    // keeps an empty control from dividing by zero.
    const float scale = over.size.x / std::max(control->size().x, 1.0f), size = look.size - 1;
    const auto lines = look.font->lines(control->tooltip, size, TOOLTIP_WIDTH);
    float width = 0.0f;
    for (const std::string_view line : lines) width = std::max(width, look.font->width(line, size));
    const Insets margin = look.tooltip->content;
    const Rect area{{}, Point{width, float(lines.size()) * look.font->line_height(size)} + margin.sum()};
    tooltip.clear();
    look.tooltip->draw(tooltip, area);
    for (size_t i = 0; i < lines.size(); ++i)
        tooltip.text(look.font, size, {margin.left, margin.top + float(i) * look.font->line_height(size)}, lines[i], look.text);
    const Point window = tree.window.size(), room = area.size * scale;
    Point at = pointer_at + Point{14, 20} * scale;
    if (at.x + room.x > window.x) at.x = window.x - room.x;
    // At the lower edge it flips above the pointer; pushed up only, it would lie under it.
    if (at.y + room.y > window.y) at.y = pointer_at.y - room.y - 6 * scale;
    if (finger) {  // else it would lie under the hand
        // With a scale of 2 and a tooltip 60 pixels high, a finger at 200 puts it at 200 - 60 - 72
        // = 68. At 100 that would be -32, so it goes below, to 172. The inner max keeps the
        // clamp's range valid when the tooltip is wider than the window.
        const float clear = FINGER_CLEARANCE * scale, above = pointer_at.y - room.y - clear;
        at = {std::clamp(pointer_at.x - room.x / 2, 0.0f, std::max(0.0f, window.x - room.x)), above < 0 ? pointer_at.y + clear : above};
    }
    painter.add(tooltip, at, scale, {}, {{}, window});
}
