#include <algorithm>

#include "audio/music.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/option.h"
#include "engine/ui/panel.h"
#include "player/device.h"
#include "player/keys.h"
#include "player/prefs.h"
#include "player/saves.h"
#include "sim/setup/match_parameters.h"
#include "ui/art/ui_theme.h"
#include "ui/menus/save_lines.h"
#include "ui/settings_rows.h"
#include "ui/texts/strings.h"
#include "ui/texts/title_strings.h"
#include "ui/title/title_screen.h"

static constexpr float MARGIN = 28, GAP = 14;

void TitleScreen::build_page() {
    Control &all = *sheet.get();
    const Point size = all.size();
    const float beside = std::max(0.44f * size.x, name_end + 36 * enlarged);
    const bool narrow = size.x < 1.2f * size.y || enlarged > 1.0f || 0.96f * size.x - beside < 0.36f * size.x;
    const Rect area = Rect::between({narrow ? 0.04f * size.x : beside, 0.08f * size.y}, {0.96f * size.x, 0.92f * size.y});

    if (narrow) all.find<Control>("menu")->set_visible(false);  // it would look out from under the page

    PlatePointer plate = UiTheme::shared("panel");
    if (!plate) {
        Plate flat;
        flat.fill = UiTheme::STONE;
        flat.border = UiTheme::GOLD_DEEP;
        flat.border_width = 1.5f;
        flat.radius = 6;
        plate = std::make_shared<const Plate>(flat);
    }
    Panel &panel = all.make<Panel>(plate);
    panel.name = "page";
    panel.scale = enlarged;
    panel.place({area.position, area.size / enlarged});
    const Rect room = Insets::all(MARGIN).inside({{}, panel.size()});

    Label &title = panel.make<Label>(TitleStrings::text(PAGES[size_t(page)]), 34.0f);
    title.set_font(UiTheme::heading(700));
    title.set_colour(UiTheme::GOLD);
    // On a phone held sideways "Back" stands beside the title, where it takes no height from the page.
    const Point back_size{200, std::max(46.0f, finger)};
    const bool low = enlarged > 1.0f && size.x > size.y;
    const float head = low ? back_size.y : 46, foot = low ? 0 : back_size.y + GAP;
    title.place({room.position, {room.size.x, head}});
    title.set_align(Align::START, Align::MIDDLE);
    Scroll &view = panel.make<Scroll>();
    view.name = std::string("view of ") + PAGES[size_t(page)];
    view.place({room.position + Point{0, head + GAP}, room.size - Point{0, head + GAP + foot}});
    page_view = Weak<Scroll>(&view);
    ColumnBox &body = view.make<ColumnBox>(16.0f);
    body.place({{}, {view.size().x - Scroll::BESIDE, 10}});
    switch (page) {
    case Page::HOW_TO_PLAY: how_to_play(body); break;
    case Page::SETTINGS: settings(body); break;
    case Page::CREDITS: credits(body); break;
    case Page::LOAD_GAME: load_page(body); break;
    case Page::NONE: break;
    }
    Button &back = page_button(panel, "page_back", TitleStrings::text("back"), 22, back_size);
    back.set_font(UiTheme::heading(600), 22);
    back.place({low ? Point{room.end().x - back_size.x, room.position.y} : Point{room.position.x, room.end().y - back_size.y}, back_size});
    back.clicked.connect([this] { close_page(); });
}

Label &TitleScreen::paragraph(Control &body, std::string text, float size) {
    Label &label = body.make<Label>(std::move(text), size);
    label.set_colour(UiTheme::CREAM);
    label.set_wrap(true);
    // The list asks for the height before it gives the width.
    if (const std::shared_ptr<Font> font = label.font())
        label.minimum_size.y = float(font->lines(label.text(), size, body.size().x).size()) * font->line_height(size);
    return label;
}

void TitleScreen::section(Control &body, std::string heading, std::string text, float size) {
    Label &head = body.make<Label>(std::move(heading), 20.0f);
    head.set_font(UiTheme::heading(650));
    head.set_colour(UiTheme::GOLD);
    paragraph(body, std::move(text), size);
}

Button &TitleScreen::page_button(Control &to, const std::string &id, std::string text, float size, Point least) {
    Button &button = aim(id, to.make<Button>(std::move(text)));
    button.set_font(UiTheme::body(600), size);
    button.minimum_size = {least.x, std::max(least.y, finger)};
    return button;
}

void TitleScreen::how_to_play(Control &body) {
    if (Device::has_touchscreen(tree()->window))
        section(body, TitleStrings::how_to_play_touch().heading, TitleStrings::how_to_play_touch().text);
    const bool keys = Device::has_keys();
    for (const TitleStrings::Section &part : TitleStrings::how_to_play())
        if (const char *text = keys || !part.with_fingers ? part.text : part.with_fingers; *text) section(body, part.heading, text);
    if (keys) section(body, Strings::text("controls"), hotkey_help(), 15);
}

void TitleScreen::settings(Control &body) {
    const Value options = Prefs::options();
    constexpr float GAP_BETWEEN = 12;
    const float high = std::max(40.0f, finger);
    const float title_width = std::min(220.0f, 0.46f * body.size().x);
    const float picker_width = std::min(240.0f, body.size().x - title_width - GAP_BETWEEN);
    for (const SettingsRows::Row &row : SettingsRows::rows()) {
        RowBox &line = body.make<RowBox>(GAP_BETWEEN);
        line.name = row.key;
        Label &title = line.make<Label>(Strings::text("opt_" + row.key), 19.0f);
        title.set_colour(UiTheme::CREAM);
        title.set_align(Align::START, Align::MIDDLE);
        title.minimum_size = {title_width, high};
        std::vector<std::string> labels;
        for (const std::string &id : row.labels) labels.push_back(Strings::text(id));
        Option &picker = aim("option_" + row.key, line.make<Option>(std::move(labels), row.selected(options)));
        picker.set_font(UiTheme::body(600), 18);
        picker.minimum_size = {picker_width, high};
        picker.chosen.connect([row](int index) { Prefs::set_option(row.key, row.values[size_t(index)]); });
    }
    paragraph(body, Strings::text("settings_note"), 14);
    // Buttons keep their own width in a row.
    Button &test = page_button(body.make<RowBox>(), "benchmark", TitleStrings::text("benchmark"), 18, {320, 44});
    test.clicked.connect([this] { ask_for(MatchParameters::BENCHMARK, "loading_setup"); });
    paragraph(body, TitleStrings::text("benchmark_note"), 14);
}

void TitleScreen::credits(Control &body) {
    paragraph(body, std::string(TitleStrings::credits_intro()));
    for (const TitleStrings::Section &part : TitleStrings::credits()) section(body, part.heading, part.text);
    for (const TitleStrings::Section &part : TitleStrings::licences()) section(body, part.heading, part.text, 13);
}

void TitleScreen::load_page(Control &body) {
    std::vector<Saves::Entry> saves = Saves::entries(true);
    std::erase_if(saves, [](const Saves::Entry &save) { return !save.exists(); });
    const auto saved_at = [](const Saves::Entry &save) { return save.info ? save.info->saved_at : 0; };
    std::stable_sort(saves.begin(), saves.end(), [&](const Saves::Entry &a, const Saves::Entry &b) { return saved_at(a) > saved_at(b); });
    if (saves.empty()) paragraph(body, TitleStrings::text("load_empty"));
    for (const Saves::Entry &save : saves) {
        Button &button = page_button(body, "load_" + save.slot, save_name(save) + "\n" + save_line(save), 18, {0, 64});
        button.set_disabled(!save.loads());
        button.set_align(Align::START);
        button.clicked.connect([this, path = save.path] {
            if (const Value::Dict saved = Saves::parameters_for(path); !saved.empty()) ask_for_save(saved);
        });
    }
}
