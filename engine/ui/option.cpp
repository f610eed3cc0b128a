/*
 * A button that shows the selected item and opens a list of all of them. open() builds the list in
 * its own layer and hands it to the Interface as a popup. However it closes, the popup's callback
 * frees the layer and clears `list`. The focus isn't given to the rows: key() moves focused_item_
 * through the open list, and only choose() makes it the selection.
 */
#include "engine/ui/option.h"

#include "engine/scene/tree.h"
#include "engine/platform/window.h"
#include "engine/ui/interface.h"
#include "engine/ui/panel.h"
#include "engine/ui/scroll.h"

static constexpr float ARROW_MARGIN = 6.0f, EDGE = 4.0f;
static constexpr float FINGER_ROW = 36.0f;  // points

Option::Option(std::vector<std::string> items, int selected) : items_(std::move(items)) {
    set_align(Align::START);
    select(selected);
}

void Option::select(int index) {
    // Out of range means the nearest end, 7 of 3 items becoming 2, and no items give -1. Unlike
    // choose(), this emits nothing.
    selected_ = items_.empty() ? -1 : std::clamp(index, 0, int(items_.size()) - 1);
    set_text(selected_ < 0 ? "" : items_[size_t(selected_)]);
}

void Option::choose(int index) {
    // Closed first, so that who listens to `chosen` finds no open list, and also when the same
    // item is picked again.
    close();
    if (index == selected_ || index < 0 || index >= int(items_.size())) return;
    select(index);
    chosen.emit(index);
}

// Two pixels of a picture make one unit.
static Point units_of(const Texture &picture) { return Point{float(picture.width()), float(picture.height())} * 0.5f; }

void Option::draw(Drawing &to) {
    Button::draw(to);
    if (const std::shared_ptr<Texture> &painted = arrow ? arrow : look().arrow) {
        const Point area = units_of(*painted);
        to.picture(painted, {{size().x - ARROW_MARGIN - area.x, (size().y - area.y) / 2}, area}, Colour{1, 1, 1, disabled ? 0.4f : 1.0f});
        return;
    }
    const Point middle{size().x - 13, size().y / 2};
    const Point way[] = {middle + Point{-4, -2}, middle + Point{0, 2}, middle + Point{4, -2}};
    to.lines(way, disabled ? look().text_disabled : look().text, 1.5f);
}

void Option::open() {
    if (list || items_.empty() || !interface()) return;
    // In a layer of its own, so that no panel hides it.
    const Rect place = on_screen();
    const Theme &t = look();
    const Point window = tree()->window.size();
    // The list's layer lies outside the scales above the option, so its panel takes them over as
    // one factor.
    const float factor = place.size.x / std::max(size().x, 1.0f);
    float row = std::max(22.0f, size().y - EDGE);
    // From points to units: 36 points at a pixel ratio of 2 and a factor of 2 are 36 units.
    if (interface()->by_finger()) row = std::max(row, FINGER_ROW * tree()->window.pixel_ratio() / factor);
    const Point mark = t.mark ? units_of(*t.mark) : Point{};
    // Every row leaves room for the mark, so that the texts line up.
    const Insets room = t.mark ? Insets{mark.x + 2 * EDGE, 0, EDGE, 0} : t.button_hovered->content;
    const auto plate = [&](Plate look) {  // the text stays where it is under the pointer
        look.content = room;
        return std::make_shared<const Plate>(look);
    };
    const Plate &lit = t.item_hovered ? *t.item_hovered : *t.button_hovered, &held = t.item_hovered ? lit : *t.button_pressed;
    const Button::Plates plates{plate({}), plate(lit), plate(held), nullptr, nullptr};
    float width = size().x;
    for (const std::string &item : items_)
        if (font()) width = std::max(width, std::ceil(font()->width(item, font_size())) + room.sum().x + 2 * EDGE);
    Layer &layer = tree()->root().make<Layer>(1000);
    layer.name = "list of " + path();
    Panel &panel = layer.make<Panel>(t.popup);
    // The panel doesn't stand below the option and wouldn't inherit its theme.
    panel.theme = std::make_shared<const Theme>(t);
    panel.scale = factor;
    // A window 400 pixels high at a factor of 2 leaves 200 - 8 = 192 units; ten rows of 30 need
    // 300 and will scroll.
    const float whole = row * float(items_.size()), seen = std::min(whole, window.y / factor - 2 * EDGE), height = seen + 2 * EDGE;
    // Below the option if it fits, else above it, but not beyond the window's top.
    const float top = height * factor <= window.y - place.end().y ? place.end().y : std::max(0.0f, place.position.y - height * factor);
    panel.place({{std::max(0.0f, std::min(place.position.x, window.x - width * factor)), top}, {width, height}});
    Control *under = &panel;
    Rect first{{EDGE, EDGE}, {width - 2 * EDGE, row}};
    Scroll *view = nullptr;
    if (seen < whole) {  // a low window
        view = &panel.make<Scroll>();
        view->place({first.position, {first.size.x, seen}});
        first = {{}, first.size - Point{Scroll::BESIDE, 0}};
        // From here on the rows go into a sheet of full height inside the scroll, and are narrower
        // by its bar.
        under = &view->make<Control>();
        under->minimum_size.y = whole;
        under->place({{}, {first.size.x, whole}});
    }
    for (int i = 0; i < int(items_.size()); ++i) {
        Button &item = under->make<Button>(items_[size_t(i)]);
        item.set_plates(plates);
        item.set_align(Align::START);
        item.set_font(font(), font_size());
        item.focusable = false;
        item.set_down(i == selected_);
        item.place({first.position + Point{0, row * float(i)}, first.size});
        if (i == selected_ && t.mark) item.make<PictureBox>(t.mark).place({{EDGE, (row - mark.y) / 2}, mark});
        item.clicked.connect(*this, [this, i] { choose(i); });
    }
    list = Weak<Control>(&panel), rows = Weak<Control>(under);
    focused_item_ = selected_;
    if (view && selected_ >= 0) view->show({{0, row * float(selected_)}, first.size});
    // Weak, as the option may be gone when the popup closes; the layer has to be freed even then.
    const Weak<Control> self(this);
    interface()->open_popup(panel, [self, opened = Weak<Node>(&layer)] {
        if (opened) opened->free();
        if (Option *option = static_cast<Option *>(self.get())) option->list = {}, option->list_changed.emit();
    });
    list_changed.emit();
}

void Option::close() {
    // close_popup() closes whichever popup is open, so it is called only while the list is this
    // option's own.
    if (list && interface()) interface()->close_popup();
}

// The list hangs below the root and wouldn't go with the option.
void Option::leaving() { close(); }

void Option::focus_item(int index) {
    Control *open = rows.get();
    if (!open) return;
    focused_item_ = std::clamp(index, 0, int(items_.size()) - 1);
    // Counts on the children being just the item buttons, in the order of items_.
    for (size_t i = 0; i < open->children().size(); ++i)
        static_cast<Button *>(open->children()[i].get())->set_down(int(i) == focused_item_);
    if (Scroll *view = open->nearest<Scroll>()) view->show(static_cast<const Control &>(*open->children()[size_t(focused_item_)]).rect());
    list_changed.emit();
}

bool Option::key(const InputEvent &event) {
    if (event.kind != InputEvent::Kind::KEY || !event.pressed) return false;
    if (event.key == Key::UP || event.key == Key::DOWN) {
        const int step = event.key == Key::UP ? -1 : 1;
        if (list) focus_item(focused_item_ + step);
        else if (selected_ + step >= 0) choose(selected_ + step);
        return true;
    }
    if (list && (event.key == Key::ENTER || event.key == Key::SPACE)) return choose(focused_item_), true;
    return Button::key(event);
}
