#include "engine/platform/page.h"
#include "engine/scene/tree.h"
#include "engine/ui/stage.h"
#include "player/keys.h"
#include "player/prefs.h"
#include "ui/art/art_bindings.h"
#include "ui/hud/stats_graph.h"
#include "ui/menus/menus.h"
#include "ui/menus/save_lines.h"
#include "ui/menus/shell_overlays.h"
#include "ui/settings_rows.h"
#include "ui/tree/tech_tree.h"

static constexpr float EDGE = 16;
static constexpr const char *STATS_TABS[] = {"soldiers", "citizens", "gathered", "buildings"};  // in the order of MatchStats::Series
static constexpr Colour AGE_BANDS[] = {Colour::hex("6e5a48"), Colour::hex("8a7a62"), Colour::hex("b08a4a"), Colour::hex("7f8a8f"),
                                       Colour::hex("6d7f5a"), Colour::hex("8b5e4a"), Colour::hex("5f6f86"), Colour::hex("6f6a52"),
                                       Colour::hex("5d6b74"), Colour::hex("4f8f93")};

void ShellOverlays::build_stats(Panel &card) {
    const MatchDriver *match = provider->driver();
    const float width = card.size().x - 2 * EDGE;
    title(card, "statistics");
    label(card, {{EDGE + width - 240, 16}, {240, 20}}, Strings::format_text("end_time_played", Menus::clock_text(snapshot->game_seconds)),
          12, DIM)
        .set_align(Align::END);
    for (int32_t tab = 0; tab < int32_t(std::size(STATS_TABS)); ++tab) {
        const std::string id = STATS_TABS[tab];
        Button &button = target("stats_tab_" + id, this->button(card, {{EDGE + 128 * float(tab), 46}, {120, 30}}, words("stats_" + id)));
        if (tab == stats_tab) button.set_inks({accent_text(), accent_text(), accent_text(), {}}), button.set_down(true);
        button.clicked.connect([this, tab] {
            stats_tab = tab;
            refresh();
        });
    }
    if (match) {
        std::vector<Outcome> sides = outcomes();
        std::vector<StatsGraph::Line> lines;
        for (const Outcome &side : sides)
            if (size_t(side.seat) < match->counted().seats.size())
                lines.push_back(
                    {snapshot->minimap.colours[size_t(side.seat)], match->counted().seats[size_t(side.seat)].samples[size_t(stats_tab)]});
        StatsGraph &graph = target("stats_graph", card.make<StatsGraph>());
        graph.place({{EDGE, 84}, {width, 220}});
        graph.show(std::move(lines), match->counted().sample_seconds);
        build_age_bands(card, sides);
    }
    back_button(card, card.size().y - 46, [this] { open_overlay(MenuCard::NONE); });
}

void ShellOverlays::build_age_bands(Panel &card, const std::vector<Outcome> &sides) {
    constexpr float TOP = 330, ROOM = 118, LEFT = 166, WIDTH = 568;
    const MatchDriver &match = *provider->driver();
    label(card, {{EDGE, TOP - 22}, {200, 20}}, words("stats_ages"), 13);
    const float high = std::clamp(ROOM / float(std::max(size_t(1), sides.size())), 12.0f, 26.0f);
    const int32_t played = int32_t(snapshot->game_seconds);
    const float scale = WIDTH / float(std::max(60, played));
    const std::vector<std::string> &names = provider->content()->ages().ids;
    float y = TOP;
    for (const Outcome &side : sides) {
        if (size_t(side.seat) >= match.counted().seats.size()) continue;
        swatch(card, {{EDGE, y + 2}, {10, high - 4}}, snapshot->minimap.colours[size_t(side.seat)]);
        label(card, {{EDGE + 18, y}, {LEFT - EDGE - 22, high}}, side_name(side.seat), high < 16 ? 10 : 12).set_align(Align::START, Align::MIDDLE);

        std::vector<std::pair<int32_t, int32_t>> reached{{match.played().start_age, 0}};
        const auto &later = match.counted().seats[size_t(side.seat)].ages;
        reached.insert(reached.end(), later.begin(), later.end());
        for (size_t i = 0; i < reached.size(); ++i) {
            const int32_t age = std::clamp(reached[i].first, 0, int32_t(std::size(AGE_BANDS)) - 1);
            const float from = float(reached[i].second) * scale, to = float(i + 1 < reached.size() ? reached[i + 1].second : played) * scale;
            const Rect piece{{LEFT + from, y + 2}, {std::max(1.0f, to - from), high - 4}};
            swatch(card, piece, AGE_BANDS[age]);
            if (piece.size.x <= 52 || high < 16) continue;
            Label &written = label(card, {piece.position + Point{4, 0}, piece.size - Point{6, 0}},
                                   words(names[std::min(size_t(age), names.size() - 1)]), 10, Colour::hex("f4efe4"));
            written.set_align(Align::START, Align::MIDDLE);
            written.set_shortened(true);
        }
        y += high;
    }
}

void ShellOverlays::build_controls(Panel &card) {
    title(card, "controls");
    Label &help = label(card, {{EDGE, 46}, {card.size().x - 2 * EDGE, 272}}, hotkey_help(), 13, DIM);
    help.set_wrap(true);
    while (help.font_size() > 9 && help.font() &&
           float(help.font()->lines(help.text(), help.font_size(), help.size().x).size()) * help.font()->line_height(help.font_size()) >
               help.size().y)
        help.set_font_size(help.font_size() - 0.5f);
    back_button(card, card.size().y - 46, [this] { open_overlay(MenuCard::NONE); });
}

void ShellOverlays::build_settings(Panel &card) {
    constexpr float TOP = 52, PITCH = 38, COLUMN = 364;
    const Value options = Prefs::options();
    title(card, "settings");
    const std::vector<SettingsRows::Row> rows = SettingsRows::rows();
    const bool two = !narrow_settings();
    const size_t in_column = two ? (rows.size() + 1) / 2 : rows.size();
    for (size_t i = 0; i < rows.size(); ++i) {
        const SettingsRows::Row &row = rows[i];
        const Point at{EDGE + COLUMN * float(i / in_column), TOP + PITCH * float(i % in_column)};
        fit(label(card, {at, {150, 32}}, words("opt_" + row.key), 14)).set_align(Align::START, Align::MIDDLE);
        std::vector<std::string> labels;
        for (const std::string &id : row.labels) labels.push_back(words(id));
        target("option_" + row.key, option(card, {at + Point{154, 0}, {194, 32}}, std::move(labels), row.selected(options)))
            .chosen.connect([this, row](int index) { set_option(row.key, row.values[size_t(index)]); });
    }
    float y = TOP + PITCH * float(in_column);
    label(card, {{EDGE, y}, {card.size().x - 2 * EDGE, 18}}, words("settings_note"), 12, DIM).set_shortened(true);
    y += 24;
    Button &back = back_button(card, y, [this] { open_overlay(MenuCard::NONE); });
    if (!two || hud.phone) return;
    back.place({{EDGE, y}, {card.size().x - 2 * EDGE - 210, 34}});
    target("keys", plaque(card, {{card.size().x - EDGE - 200, y}, {200, 34}}, words("keys_button"))).clicked.connect([this] {
        open_overlay(MenuCard::KEYS);
    });
}

void ShellOverlays::set_option(const std::string &key, const Value &value) {
    const Value options = Prefs::set_option(key, value);
    ui_scale = float(options["ui_scale"].number(1.25));
    if (MatchDriver *match = provider->driver()) match->apply_options(options, key);
    if (Stage *stage = Stage::of(*this); stage && key != "fullscreen") SettingsRows::apply_here(*stage, key, options);
    refresh();
}

std::string ShellOverlays::key_action_name(const std::string &action) {
    constexpr std::string_view GRID = "grid_";
    if (action.starts_with(GRID)) return Strings::format_text("key_action_grid", std::stoi(action.substr(GRID.size())) + 1);
    return Strings::text("key_action_" + action);
}

void ShellOverlays::build_keys(Panel &card) {
    constexpr float COLUMN = 250, PITCH = 30;
    constexpr const char *COLUMNS[4][2] = {{"game", "find"}, {"camera"}, {"orders"}, {"buildings"}};
    const float width = card.size().x - 2 * EDGE, foot = card.size().y - 46;
    title(card, "keys_title").place({{EDGE, 8}, {300, 34}});
    label(card, {{EDGE + 310, 16}, {width - 310, 20}}, words("keys_hint"), 12, DIM).set_align(Align::END);
    for (int column = 0; column < 4; ++column) {
        Point at{EDGE + COLUMN * float(column), 46};
        for (const char *group : COLUMNS[column]) {
            if (!group) continue;
            label(card, {at, {240, 22}}, words(std::string("keys_") + group), 14);
            at.y += 24;
            for (const std::string &action : Keys::actions_in(group)) {
                fit(label(card, {at, {132, 26}}, key_action_name(action), 13)).set_align(Align::START, Align::MIDDLE);
                key_button(card, {at + Point{136, 0}, {94, 26}}, action);
                at.y += PITCH;
            }
            at.y += 8;
        }
    }
    const Point grid{EDGE + COLUMN, 270};
    label(card, {grid, {240, 22}}, words("keys_grid"), 14);
    for (int32_t slot = 0; slot < Keys::GRID_SLOTS; ++slot)
        key_button(card, {grid + Point{46 * float(slot % 5), 24 + 40 * float(slot / 5)}, {40, 34}}, "grid_" + std::to_string(slot));
    label(card, {grid + Point{0, 106}, {236, 40}}, words("keys_grid_note"), 12, DIM).set_wrap(true);

    Label &note = target("keys_note", label(card, {{EDGE, foot - 24}, {width, 20}}, key_note, 12, accent_text()));
    note.set_shortened(true);
    target("keys_reset", plaque(card, {{EDGE, foot}, {236, 34}}, words("keys_reset"))).clicked.connect([this] {
        Keys::reset();
        key_capture.clear();
        key_note = words("keys_were_reset");
        refresh();
    });
    back_button(card, foot, [this] {
        key_note.clear();
        open_overlay(MenuCard::SETTINGS);
    }).place({{EDGE + COLUMN, foot}, {width - COLUMN, 34}});
}

void ShellOverlays::key_button(Panel &card, Rect at, const std::string &action) {
    const bool waits = key_capture == action;
    Button &made = target("key_" + action, button(card, at, waits ? words("keys_press") : Keys::label(Keys::code(action))));
    if (waits) made.set_inks({accent_text(), accent_text(), accent_text(), {}});
    made.clips = true;
    fit_button(made, 9);
    made.clicked.connect([this, action] {
        key_capture = key_capture == action ? "" : action;
        key_note.clear();
        refresh();
    });
}

std::array<int32_t, 2> ShellOverlays::ages_of_match() const {
    const MatchDriver *match = provider->driver();
    return match ? std::array<int32_t, 2>{match->played().start_age, match->played().end_age}
                 : std::array<int32_t, 2>{0, int32_t(std::size(ArtBindings::AGE_IDS)) - 1};
}

bool ShellOverlays::tech_tree_open() const { return bool(tech_tree); }

void ShellOverlays::open_tech_tree() {
    if (tech_tree) return;
    TechTree::Options wanted;
    wanted.content = provider->content();
    const auto [first, last] = ages_of_match();
    wanted.first_age = first;
    wanted.last_age = last;
    const auto now = std::find(std::begin(ArtBindings::AGE_IDS), std::end(ArtBindings::AGE_IDS), snapshot->age);
    if (live() && !menu_open() && now != std::end(ArtBindings::AGE_IDS)) wanted.age_now = int32_t(now - std::begin(ArtBindings::AGE_IDS));
    wanted.accent = accent_text();
    wanted.on_close = [this] { close_tech_tree(); };
    tech_tree = Weak<Control>(&make<TechTree>(std::move(wanted)));
    if (MatchDriver *match = provider->driver()) match->hold_camera(true);
}

void ShellOverlays::close_tech_tree() {
    if (!tech_tree) return;
    tech_tree->free();
    tech_tree = {};
    if (MatchDriver *match = provider->driver()) match->hold_camera(menu_open());
    refresh();
}

void ShellOverlays::add_metrics(Value::Dict &metrics) const {
    const TechTree *tree = dynamic_cast<const TechTree *>(tech_tree.get());
    metrics["tech_tree"] = tree ? tree->metrics() : Value::Dict{};
}
