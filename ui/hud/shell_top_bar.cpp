#include "engine/platform/window.h"
#include "engine/ui/interface.h"
#include "player/device.h"
#include "player/keys.h"
#include "ui/art/art_bindings.h"
#include "ui/hud/shell_hud.h"
#include "ui/menus/menus.h"

std::string ShellHud::key_tip(std::string text, std::string_view action) const {
    const int32_t key = has_keys() ? Keys::code(action) : int32_t(Key::NONE);
    return text + (key == Key::NONE ? "" : " (" + Keys::label(key) + ")");
}

void ShellHud::keep_population(Label &label) {
    if (snapshot->out) return keep_text(label, "population_out", [](const HudSnapshot &s) { return std::array{s.population}; });
    keep_text(label, "population", [](const HudSnapshot &s) { return std::array{s.population, s.population_limit}; });
    keep([&label, was = false](const HudSnapshot &s) mutable {
        if (const bool full = s.population + s.in_training >= s.population_limit; full != std::exchange(was, full)) label.set_colour(full ? SHORT : BRIGHT);
    });
}

void ShellHud::build_top(Panel &top) {
    finger_discs(top);
    if (hud.phone) return build_phone_top(top);
    for (int32_t i = 0; i < RESOURCES; ++i) {
        const std::string id = snapshot->resources[size_t(i)].id;
        Control &cell = with_tip(top.make<Control>(), words(id));
        cell.pointer = Pointer::PASSES;
        cell.place({{12 + 115 * float(i), 0}, {112, 40}});
        glyph(cell, {{2, 7}, {26, 26}}, id, RESOURCE_COLOURS[i]);
        Label &amount = target("resource_amount_" + id, strong(cell, {{36, 1}, {76, 23}}, "", 18));
        keep_text(amount, "amount", [i](const HudSnapshot &s) { return std::array{int64_t(s.resources[size_t(i)].amount)}; });
        Label &gatherers = label(cell, {{36, 22}, {76, 14}}, "", 11, DIM);
        keep_text(gatherers, "gatherers", [i](const HudSnapshot &s) { return std::array{s.resources[size_t(i)].gatherers}; });
    }
    Control &people = with_tip(top.make<Control>(), words("population_tip"));
    people.pointer = Pointer::PASSES;
    people.place({{587, 0}, {118, 40}});
    glyph(people, {{2, 9}, {22, 22}}, "citizen", DIM);
    keep_population(strong(people, {{29, 1}, {89, 23}}, "", 17));
    keep_text(label(people, {{29, 22}, {89, 14}}, "", 11, DIM), "in_training", [](const HudSnapshot &s) { return std::array{s.in_training}; });
    idle_disc(top, {709, 3}, HudFrame::DISC);

    const float width = top.size().x, discs = snapshot->tribute ? 160 : 104;
    const float middle = (width - 180) / 2;
    const float age = hud.compact ? 772 : live() ? std::clamp(middle, 780.0f, std::max(780.0f, width - discs - 12 - 290)) : std::max(780.0f, middle);
    build_age(top, {age, 0}, hud.compact ? 150 : 180, false);
    build_clock(top, hud.compact ? Point{12, 40} : Point{age + 186, 0});
    if (live()) top_discs(top, width - 12, hud.compact ? 47 : 3, HudFrame::DISC);
}

void ShellHud::build_phone_top(Panel &top) {
    const float unit = 1 / hud.top_scale(), left = 10 + hud.safe.left * unit;
    const float right = top.size().x - 10 - hud.safe.right * unit, disc = hud.disc + HudFrame::DISC_GAP;
    const float discs = (snapshot->tribute ? 3 : 2) * disc - HudFrame::DISC_GAP;
    // On the narrowest phones the amounts stand closer together, so that the age has its place beside them.
    constexpr float PEOPLE = 104, AGE = 170;
    const float cell = hud.upright ? 90 : std::clamp((right - discs - AGE - disc - PEOPLE - left) / RESOURCES, 80.0f, 90.0f);
    float x = left, y = hud.safe.top * unit;
    for (int32_t i = 0; i < RESOURCES; ++i, x += cell) {
        const std::string id = snapshot->resources[size_t(i)].id;
        glyph(top, {{x, y + 6}, {22, 22}}, id, RESOURCE_COLOURS[i]);
        Label &amount = target("resource_amount_" + id, strong(top, {{x + 26, y + 6}, {cell - 28, 22}}, "", 17));
        keep_text(amount, "amount", [i](const HudSnapshot &s) { return std::array{int64_t(s.resources[size_t(i)].amount)}; });
    }
    if (hud.upright) x = left, y += HudFrame::TOP_HEIGHT_PHONE;
    glyph(top, {{x, y + 7}, {20, 20}}, "citizen", DIM);
    keep_population(strong(top, {{x + 24, y + 6}, {80, 22}}, "", 16));
    x += PEOPLE;
    idle_disc(top, {x, y + 2}, hud.disc);
    x += disc;

    if (const float room = right - discs - 10 - x; room >= 110) build_age(top, {x, y}, room, true);
    top_discs(top, right, y + 2, hud.disc);
}

void ShellHud::build_age(Panel &top, Point at, float width, bool small) {
    const float ring = small ? 30 : 46, emblem = small ? 24 : 38, text = ring + (small ? 6 : 8);
    frame_over(top, {at + Point{0, small ? 2.0f : 1.0f}, {ring, ring}}, "medallion");
    const float inset = (ring - emblem) / 2;
    PictureBox &picture =
        art(top, {at + Point{inset, inset + (small ? 2.0f : 1.0f)}, {emblem, emblem}}, ArtBindings::age_emblem_for_id(snapshot->age));
    if (!small) with_tip(picture, words(snapshot->age));
    heading(label(top, {at + Point{text, 4}, {width - text, small ? 20.0f : 24.0f}}, words(snapshot->age), small ? 15 : 18));
    const float length = small ? std::min(160.0f, width - text - 4) : width - text - 8;
    keep_bar(progress(top, {at + Point{text, small ? 26.0f : 30.0f}, {length, 3}}, 0, accent), [](const HudSnapshot &s) { return s.age_progress; });
}

void ShellHud::build_clock(Panel &top, Point at) {
    if (snapshot->score_clock) {
        Label &left = target("score_clock", strong(top, {at + Point{0, 3}, {200, 20}}, "", 14));
        keep([&left, shown = int64_t(-1)](const HudSnapshot &s) mutable {
            if (!s.score_clock || s.score_clock->left == shown) return;
            shown = s.score_clock->left;
            const std::string seconds = std::to_string(shown % 60);
            left.set_text(Strings::format_text("score_left", std::to_string(shown / 60) + (seconds.size() < 2 ? ":0" : ":") + seconds));
        });
        Label &line = label(top, {at + Point{0, 22}, {200, 14}}, "", 11, DIM);
        keep_text(line, "score_line", [](const HudSnapshot &s) {
            const HudScoreClock now = s.score_clock.value_or(HudScoreClock{});
            return std::array{now.own, now.best_other};
        });
    } else if (live()) {
        Label &clock = target("game_clock", label(top, {at + Point{0, 9}, {70, 22}}, "", 16, DIM));
        with_tip(clock, words("game_clock_tip"));
        keep([&clock, shown = int64_t(-1)](const HudSnapshot &s) mutable {
            if (s.game_seconds == shown) return;
            shown = s.game_seconds;
            clock.set_text(Menus::clock_text(shown));
        });
    }
}

Button &ShellHud::disc(Control &to, Point at, float side, const std::string &symbol, std::string tip) {
    const auto plain = [side](const char *fill) { return flat(Colour::hex(fill), UiTheme::GOLD_DEEP, side / 2, 2); };
    static const PlatePointer NO_RING = flat({0, 0, 0, 0}, {0, 0, 0, 0});
    Button &made = to.make<Button>();
    made.place({at, {side, side}});
    made.focusable = false;
    made.tooltip = std::move(tip);
    constexpr Colour PRESSED{0.78f, 0.78f, 0.78f, 1};
    made.set_plates({plate("medallion", plain("141c19")), plate("medallion_hover", plain("26332c")), plate("medallion", plain("0c110f"), PRESSED),
                     plate("medallion_disabled", plain("141c19")), NO_RING});
    if (!symbol.empty()) glyph(made, {{side / 4, side / 4}, {side / 2, side / 2}}, symbol, UiTheme::GOLD);
    return made;
}

void ShellHud::top_discs(Panel &top, float right, float y, float side) {
    const bool menu = menu_open();
    float x = right - side;
    const auto next = [&](const char *name, const char *symbol, std::string tip, bool disabled) -> Button & {
        Button &made = target(name, disc(top, {x, y}, side, symbol, std::move(tip)));
        made.set_disabled(disabled);
        x -= side + HudFrame::DISC_GAP;
        return made;
    };
    next("menu", "menu", key_tip(words("menu_tip"), "menu"), snapshot->menu == MenuMode::START || snapshot->menu == MenuMode::END)
        .clicked.connect([this] { if (provider->driver()) provider->driver()->open_menu(); });
    next("tech_tree", "techtree", words("tech_tree_tip"), menu).clicked.connect([this] { open_tech_tree(); });
    if (snapshot->tribute)
        next("tribute", "tribute", words("tribute_button_tip"), menu).clicked.connect([this] { intent({.action = HudIntent::TRIBUTE_OPEN}); });
}

void ShellHud::idle_disc(Panel &top, Point at, float side) {
    const std::shared_ptr<Texture> picture = UiTheme::hud_piece("idle_citizen").texture;
    std::string title = Strings::format_text("idle_citizen", "");  // its number stands on the disc
    title.erase(title.find_last_not_of(' ') + 1);
    Button &made = target("idle_citizen", disc(top, at, side, picture ? "" : "citizen", key_tip(title, "idle_citizen")));
    if (picture) this->picture(made, {{side * 0.2f, side * 0.18f}, {side * 0.6f, side * 0.6f}}, picture);
    made.set_disabled(menu_open());
    made.clicked.connect([this] { intent({.action = HudIntent::IDLE_CITIZEN}); });

    Control &symbol = static_cast<Control &>(*made.children().back());
    keep([&made, &symbol, menu = menu_open(), any = true](const HudSnapshot &s) mutable {
        if (std::exchange(any, s.idle_citizens > 0) == any) return;
        made.set_disabled(menu || (s.fingers && !any));  // a finger that meant the land beside it would only lose who is chosen
        const auto grey = [&](float value) { return any ? Colour{} : Colour{value, value, value, 1}; };
        symbol.tint = grey(0.5f);
        made.tint = grey(0.62f);
    });
    count_on(made, [](const HudSnapshot &s) { return s.idle_citizens; });
}

// A number in the disc's corner, while there is anybody to count.
void ShellHud::count_on(Button &disc, std::function<int32_t(const HudSnapshot &)> read) {
    const float side = disc.size().x, badge = std::max(18.0f, 0.42f * side);
    Panel &plate = disc.make<Panel>(flat(Colour::hex("0c1210"), UiTheme::GOLD_DEEP, badge / 2, 1));
    plate.pointer = Pointer::IGNORES;
    Label &count = strong(plate, {}, "", std::max(12.0f, std::floor(0.62f * badge)), UiTheme::CREAM);
    count.set_align(Align::MIDDLE, Align::MIDDLE);
    count.fill();
    keep([&plate, &count, side, badge, read = std::move(read), shown = -1](const HudSnapshot &s) mutable {
        if (read(s) == shown) return;
        shown = read(s);
        const std::string text = std::to_string(shown);
        const float width = std::min(side, badge + 7 * float(text.size() - 1));
        plate.place({{side - width, side - badge}, {width, badge}});
        plate.set_visible(shown > 0);
        count.set_text(text);
    });
}

// Down the edge that the notices leave free.
void ShellHud::finger_discs(Panel &top) {
    if (!snapshot->fingers || menu_open()) return;
    const float unit = 1 / hud.top_scale(), side = hud.disc;
    const bool left = !hud.phone && !hud.compact;
    const float first = top.size().y + hud.overhang + HudFrame::DISC_GAP, last = (left ? hud.commands : hud.minimap).at.y * unit - side;
    float x = left ? 12 : top.size().x - 10 - hud.safe.right * unit - side, y = first;
    const auto next = [&](const std::string &name, const char *symbol, std::string tip) -> Button & {
        if (y > last) x += (side + HudFrame::DISC_GAP) * (left ? 1.0f : -1.0f), y = first;  // a low screen takes two columns
        Button &made = target(name, disc(top, {x, y}, side, symbol, std::move(tip)));
        y += side + HudFrame::DISC_GAP;
        return made;
    };
    const auto sign = [&](Control &disc, const std::string &text, Colour ink = UiTheme::GOLD) -> Label & {
        Label &made = strong(disc, {{}, disc.size()}, text, 0.5f * side, ink);
        made.set_align(Align::MIDDLE, Align::MIDDLE);
        return made;
    };

    Button &adds = next("hold_shift", "", words(by_hand("quick_add")));
    sign(adds, "+");
    Panel &lit = adds.make<Panel>(flat(UiTheme::GOLD, UiTheme::GOLD_DEEP, side / 2, 1));
    lit.place(Rect{{}, {side, side}}.grown(-0.15f * side));
    lit.pointer = Pointer::IGNORES;
    sign(lit, "+", UiTheme::STONE);
    keep([&lit](const HudSnapshot &s) { lit.set_visible(s.fingers && s.fingers->adds); });
    adds.clicked.connect([this] { intent({.action = HudIntent::HOLD_SHIFT}); });
    next("all_soldiers", "melee", words("quick_all_soldiers")).clicked.connect([this] { intent({.action = HudIntent::ALL_SOLDIERS}); });
    for (int32_t i = 0; i < HudFingers::GROUPS; ++i) {
        Button &group = next("saved_group_" + std::to_string(i + 1), "", Strings::format_text("quick_group", i + 1));
        const auto size = [i](const HudSnapshot &s) { return s.fingers ? s.fingers->groups[size_t(i)] : 0; };
        Label &number = sign(group, std::to_string(i + 1));
        keep([&number, size, side](const HudSnapshot &s) { number.place({{}, {side, size(s) > 0 ? 0.74f * side : side}}); });  // above the count
        count_on(group, size);
        group.clicked.connect([this, i, size] {
            if (std::exchange(group_saved, false) || size(*snapshot) == 0) return;  // only holding saves
            intent({.action = HudIntent::CHOOSE_SAVED, .index = i + 1});
        });
    }
}

void ShellHud::hold_group(double seconds) {
    const Control *held = snapshot->fingers && interface() ? interface()->pressed() : nullptr;
    int32_t number = 0;
    for (int32_t i = 1; i <= HudFingers::GROUPS && held; ++i)
        if (held == input_target("saved_group_" + std::to_string(i))) number = i;
    group_held = number > 0 ? group_held + seconds : 0.0;
    if (number == 0) group_saved = false;
    if (group_held * 1000.0 < Device::LONG_PRESS_MS || group_saved) return;
    group_saved = true;
    Window::vibrate(Device::BUZZ_MS);
    intent({.action = HudIntent::SAVE_CHOSEN, .index = number});
}
