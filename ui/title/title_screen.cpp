#include "ui/title/title_screen.h"

#include <cstdio>

#include "audio/music.h"
#include "engine/core/json.h"
#include "engine/core/letters.h"
#include "engine/core/portions.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/panel.h"
#include "player/device.h"
#include "player/launch.h"
#include "player/prefs.h"
#include "player/saves.h"
#include "ui/art/art_bindings.h"
#include "ui/art/cover_picture.h"
#include "ui/art/ui_theme.h"
#include "ui/hud/hud_frame.h"
#include "ui/menus/lobby_skin.h"
#include "ui/texts/strings.h"
#include "ui/texts/title_strings.h"
#include "ui/title/build_stamp.h"
#include "ui/title/title_parts.h"
#include "view/first_looks.h"

void TitleScreen::entered() {
    if (!tree()->window.is_headless()) {
        music = &make<Music>(Content::shipped());
        Prefs::follow(*music, {"music"}, [this](const Value &options) { music->set_levels(options["music"].number()); });
    }
    tree()->resized.connect(*this, [this] { rebuild(); });
    tree()->drawn.connect(*this, [this] {
        if (std::exchange(drawn, true)) return;
        if (Launch::has_flag("--tolvar-smoke")) smoke_test();
        FirstLooks::begin(*this);  // a match is asked for soon
    });
    if (parameter("page") == PAGES[size_t(Page::LOAD_GAME)]) page = Page::LOAD_GAME;
    rebuild();
    // While the menu stands, what a match like the last one needs is brought.
    Portions::want("match");
    const std::vector<std::string> &ages = Content::shipped()->ages().ids;
    const auto last = size_t(Prefs::choices()["start_age"].integer(1));
    for (size_t age = last; age < std::min(last + 2, ages.size()); ++age) Portions::want(ages[age]);
}

// A run that only tries the program out ends with its first picture.
void TitleScreen::smoke_test() {
    const std::string &build = Device::build_info().build;
    std::printf("TOLVAR_SMOKE_READY build=%s renderer=opengl_es3\n", build == "dev" ? "none" : build.c_str());
    std::fflush(stdout);
    tree()->quit = true;
}

void TitleScreen::rebuild() {
    if (layer) layer->free();
    targets.clear();
    items.clear();
    focus_shown = {};
    const Point window = tree()->window.size();
    scale = std::clamp(window.y / 1080.0f, 0.42f, 2.0f);
    const Point size = window / scale;
    enlarged = std::max(1.0f, SMALLEST / std::max(scale / UiTheme::screen_density(tree()->window), 0.01f));
    finger = Device::has_touchscreen(tree()->window) ? HudFrame::FINGER * UiTheme::screen_density(tree()->window) / (scale * enlarged) : 0.0f;

    layer = Weak<Layer>(&make<Layer>());
    Control &all = layer->make<Control>();
    all.name = "title";
    all.scale = scale;
    all.place({{}, size});
    Theme look = *Theme::standard();
    UiTheme::apply(look);
    UiTheme::paint(look);
    look.text = UiTheme::CREAM;
    all.theme = LobbySkin::available() ? LobbySkin::theme(look) : std::make_shared<const Theme>(look);
    sheet = Weak<Control>(&all);
    all.make<CoverPicture>(ArtBindings::texture(ArtBindings::MENU_BACKDROP)).fill();
    all.make<TitleShade>().fill();

    const float left = std::max(28.0f, 0.065f * size.x), name_size = std::min(78.0f, 0.072f * size.x);
    float y = 0.12f * size.y;
    const auto put = [&](Control &control, float width, float height) {
        control.place({{left, y}, {width, height}});
        y += height + 10;
    };
    SpacedLine &name = all.make<SpacedLine>(capitals(TitleStrings::text("title")), UiTheme::heading(800), name_size, 3.0f, UiTheme::GOLD);
    name.shadow = 4;
    put(name, name.width(), name_size * 1.25f);
    name_end = left + name.width();
    put(all.make<TitleRule>(), std::min(520.0f, 0.48f * size.x), 14);
    SpacedLine &tagline = all.make<SpacedLine>(capitals(TitleStrings::text("tagline")), UiTheme::body(600), 17.0f, 2.0f, UiTheme::CREAM);
    tagline.shadow = 1.5f;
    put(tagline, tagline.width(), 22);
    build_menu(all, left, y + 42);
    build_foot();

    if (page != Page::NONE) build_page();
    else if (Control *first = target(items[0])) first->take_focus();
}

void TitleScreen::build_menu(Control &to, float left, float y) {
    items = {"new_game"};
    if (!Saves::latest().empty()) items.insert(items.begin(), "continue");
    if (Saves::any()) items.push_back("load_game");
    items.insert(items.end(), {"how_to_play", "settings", "credits", ::Page::exists() ? "back_to_hub" : "quit"});
    Control &menu = to.make<Control>();
    menu.name = "menu";
    menu.pointer = Control::Pointer::IGNORES;
    constexpr Point ENTRY{340, 56};
    const float high = 0.95f * to.size().y - y, largest = enlarged > 1.0f ? 1.2f * enlarged : 1.0f;  // for fingers
    const bool beside = high < largest * ENTRY.y * float(items.size()) && to.size().x > to.size().y;  // in two columns
    const size_t rows = beside ? (items.size() + 1) / 2 : items.size();
    menu.scale = std::clamp(high / (ENTRY.y * float(rows)), 1.0f, largest);
    menu.place({{left, y}, {ENTRY.x * (beside ? 2.0f : 1.0f), ENTRY.y * float(rows)}});
    for (size_t i = 0; i < items.size(); ++i) {
        TitleEntry &entry = aim(items[i], menu.make<TitleEntry>(TitleStrings::text(items[i])));
        entry.set_font(UiTheme::heading(600), 30);
        const float width = 36 + (entry.font() ? entry.font()->width(entry.text(), 30) : 0);
        entry.place({ENTRY * Point{float(i / rows), float(i % rows)}, {std::max(beside ? ENTRY.x - 8 : ENTRY.x, width), ENTRY.y - 4}});
        entry.clicked.connect([this, item = items[i]] { choose(item); });
    }
}

void TitleScreen::choose(const std::string &item) {
    for (size_t i = 1; i < std::size(PAGES); ++i)
        if (item == PAGES[i]) return open_page(Page(i));
    if (item == "continue") ask_for_save(Saves::continue_parameters());
    else if (item == "new_game") new_game();
    else if (item == "quit") tree()->quit = true;
    else ::Page::evaluate("location.assign('/')");
}

void TitleScreen::ask_for(Value::Dict parameters, const char *loading_text) {
    open_requested.emit("match", std::move(parameters), loading_text);
}
void TitleScreen::new_game() { ask_for({{"menu", "start"}, {"from_title", "1"}}, "loading_setup"); }

void TitleScreen::ask_for_save(const Value::Dict &saved) {
    if (saved.empty()) new_game();
    else ask_for(saved, "loading_saved");
}

void TitleScreen::build_foot() {
    Control &all = *sheet.get();
    const Point size = all.size();
    if (const std::string stamp = build_stamp(); !stamp.empty()) {
        Label &label = all.make<Label>(Strings::format_text("build_id", stamp), 13.0f);
        label.set_colour(UiTheme::DIM);
        label.place({{std::max(28.0f, 0.065f * size.x) + 18, size.y - 52}, {300, 18}});
    }

    std::vector<std::shared_ptr<Texture>> plaques;
    for (const char *age : ArtBindings::AGE_IDS) {
        const bool own = ArtBindings::age_plaque_stand_in(age).empty() || ArtBindings::exists(ArtBindings::AGE_DIR + std::string(age) + ".png");
        if (own) plaques.push_back(ArtBindings::texture(ArtBindings::age_emblem_for_id(age)));
    }
    constexpr float GAP = 6;
    const float count = float(plaques.size()), gaps = GAP * (count - 1);
    float side = std::clamp(52.0f, 26.0f / scale, 104.0f / scale);
    if (side * count + gaps > size.x / 2) side = std::max(18.0f / scale, (size.x / 2 - gaps) / count);
    float x = size.x - 30 - side * count - gaps;
    for (const std::shared_ptr<Texture> &plaque : plaques) {
        PictureBox &box = all.make<PictureBox>(plaque);
        box.tint = {1, 1, 1, 0.92f};
        box.place({{x, size.y - 26 - side}, {side, side}});
        x += side + GAP;
    }
}

void TitleScreen::open_page(Page next) {
    page = next;
    rebuild();
    if (Control *back = target("page_back")) back->take_focus();
}

void TitleScreen::close_page() {
    const std::string closed = PAGES[size_t(std::exchange(page, Page::NONE))];
    rebuild();
    if (Control *entry = target(closed)) entry->take_focus();
}

bool TitleScreen::unhandled(InputEvent &event) {
    if (page == Page::NONE || !event.is_key_press() || event.key != Key::ESCAPE) return false;
    close_page();
    return true;
}

Control *TitleScreen::target(std::string_view name) const {
    for (const auto &[known, control] : targets)
        if (known == name) return control.get();
    return nullptr;
}

Value::Dict TitleScreen::published() const {
    const auto numbers = [](Point p) { return Value::List{double(p.x), double(p.y)}; };
    Value::Dict places;
    for (const auto &[name, control] : targets)
        if (control && control->is_shown()) {
            const Rect at = control->on_screen();
            places[name] = Value::List{double(at.position.x), double(at.position.y), double(at.size.x), double(at.size.y)};
        }
    return {{"ready", drawn},
            {"page", PAGES[size_t(page)]},
            {"items", Value::List(items.begin(), items.end())},
            {"input_targets", std::move(places)},
            {"size", numbers(tree()->window.size())}};
}

void TitleScreen::frame(double seconds) {
    // Whoever goes through a page with the keys sees where he is.
    if (Scroll *view = page_view.get(); view && tree()) {
        Control *focused = view->interface() ? view->interface()->focused() : nullptr;
        if (focused != focus_shown.get()) {
            focus_shown = Weak<Control>(focused);
            Node *at = focused;
            while (at && at != view) at = at->parent();
            if (at) view->show({view->local(focused->on_screen().position) + Point{0, view->offset()}, focused->size()});
        }
    }
    publish_due -= seconds;
    if (publish_due > 0.0 || !::Page::exists()) return;
    publish_due = 0.25;
    ::Page::publish("__tolvarTitle", write_json(published()));
}
