#include "player/prefs.h"
#include "ui/menus/shell_overlays.h"
#include "ui/settings_rows.h"

static constexpr float HEAD = 52, PITCH = 38, NOTE = 30;  // the note stands above Back

static size_t columns(const HudFrame &hud) { return hud.phone || (hud.screen.x < 700 && hud.screen.x < hud.screen.y) ? 1 : 2; }
static size_t rows_in_column(const HudFrame &hud) { return (SettingsRows::rows().size() + columns(hud) - 1) / columns(hud); }

Point ShellOverlays::settings_size() const {
    const size_t rows = rows_in_column(hud);
    if (hud.phone) return phone_card(phone_room(hud.top.area().size.y), rows + 1, HEAD + NOTE + 12);  // Back is as high as a row
    return {columns(hud) == 1 ? 380.0f : 744.0f, HEAD + PITCH * float(rows) + NOTE + BACK + 12};
}

void ShellOverlays::build_settings(Panel &card) {
    constexpr float COLUMN = 364;
    const Value options = Prefs::options();
    title(card, "settings");
    const std::vector<SettingsRows::Row> rows = SettingsRows::rows();
    const size_t in_column = rows_in_column(hud);
    const float pitch = hud.phone ? HudFrame::FINGER / card.scale : PITCH, high = pitch - (hud.phone ? 2 : 6);
    const float foot = back_place(card).position.y - NOTE;
    const Rect view{{EDGE, HEAD}, {card.size().x - EDGE - 4, foot - HEAD}};
    Panel &list = hud.phone ? scrolled_rows(card, view, pitch * float(in_column)) : card;
    const Point first = hud.phone ? Point{} : view.position;
    const float width = hud.phone ? list.size().x - 154 : 194;
    for (size_t i = 0; i < rows.size(); ++i) {
        const SettingsRows::Row &row = rows[i];
        const Point at = first + Point{COLUMN * float(i / in_column), pitch * float(i % in_column)};
        fit(label(list, {at, {150, high}}, words("opt_" + row.key), 14)).set_align(Align::START, Align::MIDDLE);
        std::vector<std::string> labels;
        for (const std::string &id : row.labels) labels.push_back(words(id));
        target("option_" + row.key, option(list, {at + Point{154, 0}, {width, high}}, std::move(labels), row.selected(options)))
            .chosen.connect([this, row](int index) {
                Prefs::set_option(row.key, row.values[size_t(index)]);
                refresh();
            });
    }
    label(card, {{EDGE, foot}, {card.size().x - 2 * EDGE, 18}}, words("settings_note"), 12, DIM).set_shortened(true);
    Button &back = back_button(card);
    if (columns(hud) == 1 || !has_keys()) return;
    const float y = back.rect().position.y;
    back.place({{EDGE, y}, {card.size().x - 2 * EDGE - 210, BACK}});
    target("keys", plaque(card, {{card.size().x - EDGE - 200, y}, {200, BACK}}, words("keys_button"))).clicked.connect([this] {
        open_overlay(MenuCard::KEYS);
    });
}
