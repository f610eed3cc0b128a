#include "ui/tree/tech_tree.h"

#include "engine/scene/tree.h"
#include "engine/ui/button.h"
#include "engine/ui/interface.h"
#include "engine/ui/panel.h"
#include "ui/art/art_bindings.h"
#include "ui/art/glyph.h"
#include "ui/art/ui_theme.h"
#include "ui/hud/shell_kit.h"
#include "ui/texts/strings.h"
#include "ui/tree/tech_tree_parts.h"

using TreeColours::of_kind;

static constexpr float TITLE = 46, TITLE_PHONE = 36, RAIL = 136, RAIL_PHONE = 96, INFO = 112, INFO_PHONE = 250, INFO_NARROW = 200, BAR = 12;
static constexpr float SMALLEST_ZOOM = 0.85f, LARGEST_ZOOM = 1.25f, PHONE_ZOOM = 0.9f, SLIP = 8;

class TechTree::Part : public Control {
public:
    Part(const TechTree &tree, Paint paint) : tree(tree), paint(paint) { pointer = Pointer::IGNORES; }

protected:
    void draw(Drawing &to) override { (tree.*paint)(to); }

private:
    const TechTree &tree;
    const Paint paint;
};

// Can be dragged; a click that drags nothing chooses.
class TechTree::View : public Control {
public:
    View(TechTree &tree, Where where) : tree(tree), where(where) { clips = true; }

protected:
    bool pressed(const InputEvent &, Point at) override {
        from = last = at;
        drags = false;
        return true;
    }
    void dragged(const InputEvent &, Point at) override {
        drags |= at.distance_to(from) > SLIP;
        if (drags) tree.scroll_to(tree.offset() - (at - last));
        last = drags ? at : from;
    }
    void released(const InputEvent &event, Point at, bool) override {
        if (event.button == InputEvent::LEFT && !drags) tree.pin(tree.key_under(where, at));
    }
    void moved(const InputEvent &, Point at) override { tree.point_at(tree.key_under(where, at)); }
    bool wheeled(const InputEvent &event, Point) override {
        const float back = event.button == InputEvent::WHEEL_UP || event.button == InputEvent::WHEEL_LEFT ? -1.0f : 1.0f;
        const bool aside = (event.button == InputEvent::WHEEL_LEFT || event.button == InputEvent::WHEEL_RIGHT) != event.shift;
        tree.scroll_to(tree.offset() + (aside ? Point{1.5f * LANE, 0} : Point{0, 0.6f * ROW}) * (back * event.factor));
        return true;
    }
    bool takes_finger() const override { return true; }

private:
    TechTree &tree;
    const Where where;
    Point from, last;
    bool drags = false;
};

TechTree::TechTree(Options given)
    : model(given.content ? *given.content : *Content::shipped()),
      options(std::move(given)),
      content(options.content ? options.content : Content::shipped()) {
    name = "tech_tree";
    fill();
    for (const TechTreeModel::Item &item : model.items) names[item.key] = Strings::resolve(item.id, content.get());
    for (size_t i = 0; i < model.groups.size(); ++i)
        names["group:" + std::to_string(i)] =
            model.groups[i].building.empty() ? Strings::text("tree_standing") : Strings::resolve(model.groups[i].building, content.get());
    sheet_size = {0, ROW * float(model.ages.size())};
    for (const TechTreeModel::Group &group : model.groups) sheet_size.x += LANE * float(group.lanes) + GROUP_GAP;
}

float TechTree::zoom_for(float height, size_t ages, bool phone) {
    return phone ? PHONE_ZOOM : std::clamp(height / (TITLE + HEADER + ROW * float(ages) + INFO + BAR), SMALLEST_ZOOM, LARGEST_ZOOM);
}

void TechTree::arrange() {
    if (size() == built_for || !Rect{{}, size()}.has_area()) return;
    built_for = size();
    build();
}

void TechTree::build() {
    free_children();
    const Point screen = size();
    phone = screen.y < 520 && screen.x > screen.y;
    const float zoom = zoom_for(screen.y, model.ages.size(), phone);
    const Point room = screen / zoom;
    compact = phone || room.x < 760;
    const float band = compact ? INFO_NARROW : INFO;
    Control &all = make<Control>();
    all.scale = zoom;
    all.place({{}, room});
    Plate dark;
    dark.fill = Colour::hex("0c110f");
    all.make<Panel>(std::make_shared<const Plate>(dark)).fill();

    fingers = interface()->by_finger();
    title_high = std::max(compact ? TITLE_PHONE : TITLE, fingers ? HudFrame::FINGER / zoom : 0.0f);
    const float top = title_high, left = compact ? RAIL_PHONE : RAIL;
    const Point low{left, top + HEADER}, high = phone ? Point{room.x - INFO_PHONE, room.y} : Point{room.x - BAR, room.y - band - BAR};
    const Rect body{low, {std::max(40.0f, high.x - low.x), std::max(40.0f, high.y - low.y)}};
    sheet = Weak<Control>(&view(all, Where::SHEET, body, sheet_size, &TechTree::paint_sheet));
    header = Weak<Control>(&view(all, Where::HEADER, {{left, top}, {body.size.x, HEADER}}, {sheet_size.x, HEADER}, &TechTree::paint_header));
    rail = Weak<Control>(&view(all, Where::RAIL, {{0, body.position.y}, {left, body.size.y}}, {left, sheet_size.y}, &TechTree::paint_rail));
    Label &ages = all.make<Label>(Strings::text("tree_ages"), 12.0f);
    ages.set_colour(ShellKit::DIM);
    ages.place({{10, top + HEADER - 20}, {left - 14, 16}});

    Plate edge;
    edge.fill = Colour::hex("121916");
    edge.border = UiTheme::GOLD_DEEP;
    edge.border_width = 1;
    Panel &told = all.make<Panel>(std::make_shared<const Plate>(edge));
    told.name = "info";
    told.place(phone ? Rect{{room.x - INFO_PHONE, top}, {INFO_PHONE + 1, room.y - top + 1}} : Rect{{-1, room.y - band}, {room.x + 2, band + 1}});
    info = Weak<Control>(&told);
    if (!phone) {
        const auto bar = [&](bool sideways, Rect at) {
            ScrollBar &made = all.make<ScrollBar>(sideways);
            made.place(at);
            made.moved.connect([this, sideways](float begin) { scroll_to(sideways ? Point{begin, offset_.y} : Point{offset_.x, begin}); });
            return Weak<ScrollBar>(&made);
        };
        across = bar(true, {{body.position.x, body.end().y + 2}, {body.size.x, BAR - 4}});
        down = bar(false, {{body.end().x + 2, body.position.y}, {BAR - 4, body.size.y}});
    }
    build_title(all);
    const int32_t row = options.age_now >= 0 ? options.age_now : options.first_age;
    scroll_to({0, ROW * float(std::max(0, row - 1))});
    fill_info();
}

Control &TechTree::view(Control &all, Where where, Rect at, Point size, Paint paint) {
    View &made = all.make<View>(*this, where);
    made.place(at);
    Part &part = made.make<Part>(*this, paint);
    part.place({{}, size});
    return part;
}

void TechTree::build_title(Control &all) {
    const float high = title_high, wide = all.size().x, edge = fingers ? 2 : 6;
    const auto text = [&](std::string words, float x, float width, float size, Colour ink) -> Label & {
        Label &made = all.make<Label>(std::move(words), size);
        made.set_colour(ink);
        made.set_align(Align::START, Align::MIDDLE);
        made.place({{x, 0}, {width, high}});
        return made;
    };
    text(Strings::text("tech_tree"), 14, 190, compact ? 18 : 22, UiTheme::GOLD).set_font(UiTheme::heading(650));
    float x = compact ? 150 : 210;
    const float close_width = compact ? 84 : 96;
    const std::shared_ptr<Font> font = UiTheme::body(450);
    constexpr const char *KINDS[] = {"tree_unit", "tree_research", "tree_building"};
    for (int kind = 0; kind < 3; ++kind) {
        const std::string meaning = Strings::text(KINDS[kind]);
        const float width = font ? font->width(meaning, 13) : 60;
        if (x + 24 + width > wide - close_width - 16) break;  // no room: one can do without the legend
        Plate outline;
        outline.border = of_kind(TechTreeModel::Kind(kind));
        outline.border_width = 2;
        outline.radius = 3;
        Panel &mark = all.make<Panel>(std::make_shared<const Plate>(outline));
        mark.pointer = Pointer::IGNORES;
        mark.place({{x, high / 2 - 7}, {14, 14}});
        text(meaning, x + 19, width + 4, 13, UiTheme::CREAM);
        x += 24 + width + 14;
    }
    Button &close = all.make<Button>(Strings::text("close"));
    close.name = "close";
    close.focusable = false;
    close.set_font(UiTheme::body(600), 14);
    close.place({{wide - 10 - close_width, edge}, {close_width, high - 2 * edge}});
    close.clicked.connect([this] {
        if (options.on_close) options.on_close();
    });
    if (compact) return;

    Plate line;
    line.fill = TreeColours::LINK;
    Panel &sample = all.make<Panel>(std::make_shared<const Plate>(line));
    sample.pointer = Pointer::IGNORES;
    sample.place({{x, high / 2 - 1}, {22, 2}});
    Label &meaning = text(Strings::text("tree_link"), x + 28, 220, 13, UiTheme::CREAM);
    const float end = x + 28 + (meaning.font() ? meaning.font()->width(meaning.text(), 13) : 200) + 12;

    const int32_t last = int32_t(model.ages.size()) - 1;
    const auto age = [&](int32_t row) { return model.ages[size_t(std::clamp(row, 0, last))].name; };
    std::string note = options.age_now >= 0 ? Strings::format_text("tree_now", age(options.age_now)) : "";
    if (options.first_age > 0 || options.last_age < last)
        note += (note.empty() ? "" : "   ") + Strings::format_text("tree_window", age(options.first_age), age(options.last_age));
    const float right = wide - 10 - close_width - 30, from = std::max(right - 420, end);
    Label &window = text(std::move(note), from, right - from, 13, options.accent);
    window.set_align(Align::END, Align::MIDDLE);
    window.set_shortened(true);
}

void TechTree::scroll_to(Point to) {
    Control *shown = sheet.get();
    const Point view = shown ? static_cast<Control *>(shown->parent())->size() : Point{};
    offset_ = {std::clamp(to.x, 0.0f, std::max(0.0f, sheet_size.x - view.x)), std::clamp(to.y, 0.0f, std::max(0.0f, sheet_size.y - view.y))};
    if (!shown) return;
    shown->place({-offset_, shown->size()});
    header->place({{-offset_.x, 0}, header->size()});
    rail->place({{0, -offset_.y}, rail->size()});
    if (phone) return;
    across->set(sheet_size.x, view.x, offset_.x);
    across->set_visible(sheet_size.x > view.x);
    down->set(sheet_size.y, view.y, offset_.y);
    down->set_visible(sheet_size.y > view.y);
}

// While it is open no key means anything to the match.
void TechTree::input(InputEvent &event) {
    if (event.kind != InputEvent::Kind::KEY && event.kind != InputEvent::Kind::TEXT) return;
    const Control *shown = sheet.get();
    const float page = shown ? static_cast<const Control *>(shown->parent())->size().y : 0.0f;
    const int32_t key = event.kind == InputEvent::Kind::KEY && event.pressed ? event.key : int32_t(Key::NONE);
    const bool first = !event.repeated;
    event = {};
    if (key == Key::ESCAPE && first) {
        if (!pinned.empty()) pinned.clear(), relight();
        else if (options.on_close) options.on_close();
    } else if (key == Key::LEFT || key == 'A') scroll_to(offset_ - Point{2 * LANE, 0});
    else if (key == Key::RIGHT || key == 'D') scroll_to(offset_ + Point{2 * LANE, 0});
    else if (key == Key::UP || key == 'W') scroll_to(offset_ - Point{0, ROW});
    else if (key == Key::DOWN || key == 'S') scroll_to(offset_ + Point{0, ROW});
    else if (key == Key::PAGE_UP) scroll_to(offset_ - Point{0, page});
    else if (key == Key::PAGE_DOWN) scroll_to(offset_ + Point{0, page});
    else if (key == Key::HOME) scroll_to({});
}

std::string TechTree::key_at(Point at) const {
    for (const TechTreeModel::Item &item : model.items)
        if (box_of(item).grown(3).contains(at)) return item.key;
    return "";
}

std::string TechTree::key_under(Where where, Point at) const {
    if (where == Where::SHEET) return key_at(at + offset_);
    if (where == Where::RAIL) {
        const int row = int((at.y + offset_.y) / ROW);
        return row < int(model.ages.size()) ? "age:" + std::to_string(row) : "";
    }
    const float x = at.x + offset_.x;
    for (size_t i = 0; i < model.groups.size(); ++i) {
        const float left = group_left(model.groups[i]);
        if (!model.groups[i].building.empty() && x >= left && x <= left + LANE * float(model.groups[i].lanes))
            return "group:" + std::to_string(i);
    }
    return "";
}

void TechTree::point_at(const std::string &key) {
    if (key == focus) return;
    focus = key;
    relight();
}

void TechTree::pin(const std::string &key) {
    pinned = key == pinned ? "" : key;
    focus = key;
    relight();
}

std::set<std::string> TechTree::lit() const {
    std::set<std::string> found;
    if (!model.item(chosen())) return found;
    for (const bool back : {true, false}) {
        std::vector<std::string> next{chosen()};
        std::set<std::string> reached{chosen()};
        while (!next.empty()) {
            const std::string at = std::move(next.back());
            next.pop_back();
            for (const TechTreeModel::Link &link : model.links)
                if ((back ? link.to : link.from) == at && reached.insert(back ? link.from : link.to).second)
                    next.push_back(back ? link.from : link.to);
        }
        found.insert(reached.begin(), reached.end());
    }
    return found;
}

void TechTree::relight() {
    for (const Weak<Control> &part : {sheet, header, rail})
        if (part) part->redraw();
    fill_info();
}

void TechTree::fill_info() {
    Control *panel = info.get();
    if (!panel) return;
    panel->free_children();
    const Point room = panel->size();
    const auto text = [&](std::string words, Rect at, float size, Colour ink, bool wraps = false) -> Label & {
        Label &made = panel->make<Label>(std::move(words), size);
        made.set_colour(ink);
        made.place(at);
        made.set_wrap(wraps);
        made.set_shortened(true);
        return made;
    };
    const TechTreeInfo told = TechTreeInfo::of(chosen(), model, *content);
    if (told.is_empty()) {
        text(Strings::text(fingers ? "tree_hint_touch" : "tree_hint"), {{14, 10}, room - Point{28, 20}}, 13, ShellKit::DIM, true);
        return;
    }
    const float side = compact ? 44 : 56, x = 24 + side, width = compact ? room.x - x - 12 : 380;
    if (const std::shared_ptr<Texture> icon = ArtBindings::texture(told.icon)) panel->make<PictureBox>(icon).place({{12, 12}, {side, side}});
    text(told.title, {{x, 8}, {width, 24}}, 17, UiTheme::GOLD).set_font(UiTheme::heading(650));
    text(told.subtitle, {{x, 32}, {width, 18}}, 12, ShellKit::DIM);

    float at = x;
    const std::shared_ptr<Font> font = UiTheme::body(450);
    for (size_t r = 0; r < told.cost.size(); ++r) {
        if (told.cost[r] <= 0.0f) continue;
        panel->make<Glyph>(RESOURCE_NAMES[r], "", ShellKit::RESOURCE_COLOURS[r]).place({{at, 54}, {18, 18}});
        const std::string amount = std::to_string(std::lround(told.cost[r]));
        const float wide = font ? font->width(amount, 13) : 30;
        text(amount, {{at + 20, 54}, {wide + 6, 18}}, 13, UiTheme::CREAM);
        at += 22 + wide + 10;
    }
    if (at == x) text(Strings::text("free"), {{x, 54}, {120, 18}}, 13, ShellKit::DIM), at += 120;
    if (told.seconds > 0.0) text(Strings::format_text("tree_time", std::lround(told.seconds)), {{at + 6, 54}, {60, 18}}, 13, UiTheme::CREAM);

    std::string lines;
    for (const std::string &line : told.lines) lines += (lines.empty() ? "" : "\n") + line;
    if (compact) {
        text(told.facts, {{12, 76}, {room.x - 24, 40}}, 12, UiTheme::CREAM, true);
        text(lines, {{12, 120}, {room.x - 24, room.y - 128}}, 12, UiTheme::CREAM, true);
    } else {
        text(told.facts, {{x, 78}, {width, 18}}, 12, UiTheme::CREAM);
        text(lines, {{x + 400, 10}, {room.x - x - 412, room.y - 20}}, 13, UiTheme::CREAM, true);
    }
}

Value::Dict TechTree::metrics() const {
    const auto pair = [](Point p) { return Value::List{double(p.x), double(p.y)}; };
    const Control *view = sheet ? static_cast<const Control *>(sheet->parent()) : nullptr;
    if (!view) return {{"nodes", 0}};
    const Rect seen{offset_, view->size()};
    const Rect at = view->rect();
    return {{"nodes", int64_t(model.items.size())},
            {"links", int64_t(model.links.size())},
            {"groups", int64_t(model.groups.size())},
            {"lanes", model.lanes},
            {"shown", int64_t(std::count_if(model.items.begin(), model.items.end(),
                                            [&](const auto &item) { return box_of(item).overlap(seen).has_area(); }))},
            {"offset", pair(offset_)},
            {"view", Value::List{double(at.position.x), double(at.position.y), double(at.size.x), double(at.size.y)}},
            {"body", pair(sheet_size)},
            {"zoom", double(static_cast<const Control *>(view->parent())->scale)},
            {"pinned", pinned},
            {"focus", focus}};
}
