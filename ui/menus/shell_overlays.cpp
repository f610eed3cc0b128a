#include "ui/menus/shell_overlays.h"

#include "engine/platform/page.h"
#include "ui/art/art_bindings.h"
#include "ui/menus/menu_layouts.h"
#include "ui/menus/menus.h"
#include "ui/menus/save_lines.h"
#include "ui/title/loading_card.h"

static constexpr float EDGE = 16;
static constexpr Point SAVES_SIZE{460, 318}, STATS_SIZE{760, 520}, KEYS_SIZE{1012, 500};

void ShellOverlays::open_overlay(MenuCard card) {
    overlay = card;
    confirm_pending.clear();
    key_capture.clear();
    refresh();
}

void ShellOverlays::press_confirmed(const std::string &id, const std::function<void()> &action) {
    if (confirm_pending == id) {
        confirm_pending.clear();
        if (action) action();
    } else {
        confirm_pending = id;
        refresh();
    }
}

void ShellOverlays::request_resign() {
    press_confirmed("resign", [this] { intent({.action = HudIntent::RESIGN}); });
}

void ShellOverlays::replace_match(const char *loading_text, std::function<void(MatchDriver &)> by) {
    if (!provider->driver()) return;
    LoadingCard::cover_then(*this, loading_text, [shell = Weak<ShellOverlays>(this), by = std::move(by)] {
        if (shell) by(*shell->provider->driver());
    });
}

std::vector<Outcome> ShellOverlays::outcomes() const {
    if (const MatchDriver *match = provider->driver()) return match->outcomes();
    Outcome alone;
    alone.seat = provider->player();
    alone.reason = "running";
    return {alone};
}

std::string ShellOverlays::side_name(int32_t seat) const {
    return seat == provider->player() ? words("human_side") : Strings::format_text("rival_seat", seat + 1);
}

Point ShellOverlays::card_size(MenuCard card) const {
    const float reason = snapshot->reason.empty() ? 0.0f : 30.0f;
    switch (card) {
    case MenuCard::PAUSE: return hud.screen.y < 560 ? Point{520, 356 + reason} : Point{300, 448 + reason};
    case MenuCard::END: {
        const int32_t sides = int32_t(outcomes().size());
        return Menus::end_size(sides, Menus::end_compact(sides, hud.screen));
    }
    case MenuCard::SAVE:
    case MenuCard::LOAD: return SAVES_SIZE;
    case MenuCard::STATS: return STATS_SIZE;
    case MenuCard::CONTROLS: return {440, 376};
    case MenuCard::SETTINGS: return narrow_settings() ? Point{380, 622} : Point{744, 394};
    case MenuCard::KEYS: return KEYS_SIZE;
    default: return ShellHud::card_size(card);
    }
}

void ShellOverlays::build_card(MenuCard card, Panel &panel) {
    switch (card) {
    case MenuCard::PAUSE: return build_pause(panel);
    case MenuCard::END: return build_end(panel);
    case MenuCard::SAVE: return build_saves(panel, true);
    case MenuCard::LOAD: return build_saves(panel, false);
    case MenuCard::STATS: return build_stats(panel);
    case MenuCard::CONTROLS: return build_controls(panel);
    case MenuCard::SETTINGS: return build_settings(panel);
    case MenuCard::KEYS: return build_keys(panel);
    default: return ShellHud::build_card(card, panel);
    }
}

Label &ShellOverlays::title(Panel &card, const std::string &id, float size) {
    return heading(label(card, {{EDGE, 8}, {card.size().x - 2 * EDGE, 34}}, words(id), size));
}

Button &ShellOverlays::back_button(Panel &card, float y, std::function<void()> press) {
    Button &back = target("overlay_back", plaque(card, {{EDGE, y}, {card.size().x - 2 * EDGE, 34}}, words("back")));
    back.clicked.connect(std::move(press));
    return back;
}

Button &ShellOverlays::confirm_button(Panel &card, Rect at, const std::string &id, std::function<void()> action, Plaque kind) {
    const bool armed = confirm_pending == id;
    Button &button = target(id, plaque(card, at, words(armed ? "confirm_" + id : id), kind));
    if (armed) button.set_inks({Colour::hex("f0c070"), UiTheme::GOLD, UiTheme::GOLD_DEEP, UiTheme::DIM});
    button.clicked.connect([this, id, action = std::move(action)] { press_confirmed(id, action); });
    return button;
}

void ShellOverlays::build_pause(Panel &card) {
    constexpr float HIGH = 38, PITCH = 46, GAP = 12;
    const bool grid = card.size().x >= 520;
    const float width = card.size().x - 2 * EDGE, half = (width - GAP) / 2;
    float y = 8;
    MatchDriver *match = provider->driver();
    title(card, !match || snapshot->paused ? "paused" : "menu", 24).set_align(Align::MIDDLE);  // online the match goes on
    y += 42;

    // The two stand side by side, or one below the other.
    const auto pair = [&](bool always, const auto &first, const auto &second) {
        const bool beside = always || grid;
        first(Rect{{EDGE, y}, {beside ? half : width, HIGH}});
        if (!beside) y += PITCH;
        second(Rect{{beside ? EDGE + half + GAP : EDGE, y}, {beside ? half : width, HIGH}});
        y += PITCH;
    };
    const auto opener = [&](const char *id, MenuCard opened) {
        return [this, &card, id, opened](Rect at) -> Button & {
            Button &button = target(id, plaque(card, at, words(id)));
            button.clicked.connect([this, opened] { open_overlay(opened); });
            return button;
        };
    };
    const auto rule = [&] {
        swatch(card, {{card.size().x * 0.2f, y}, {card.size().x * 0.6f, 1}}, UiTheme::GOLD_DEEP.with_alpha(0.55f));
        y += 9;
    };

    target("resume", plaque(card, {{EDGE, y}, {width, HIGH}}, words("resume"), Plaque::PRIMARY)).clicked.connect([match] {
        if (match) match->close_menu();
    });
    y += PITCH;
    pair(true, opener("save_game", MenuCard::SAVE),
         [&](Rect at) { opener("load_game", MenuCard::LOAD)(at).set_disabled(!match || !Saves::any()); });
    pair(false, opener("settings", MenuCard::SETTINGS), opener("controls", MenuCard::CONTROLS));
    rule();
    confirm_button(card, {{EDGE, y}, {width, HIGH}}, "restart", [this] {
        replace_match("loading_match", [](MatchDriver &old) { old.restart(); });
    });
    y += PITCH;
    pair(false,
         [&](Rect at) { confirm_button(card, at, "main_menu", [match] { if (match) match->to_main_menu(); }); },
         [&](Rect at) { confirm_button(card, at, Page::exists() ? "back_to_games" : "quit_game", [match] { if (match) match->quit_game(); }); });
    rule();
    const Rect last{{grid ? card.size().x / 4 : EDGE, y}, {grid ? card.size().x / 2 : width, 34}};
    confirm_button(card, last, "resign", [this] { intent({.action = HudIntent::RESIGN}); }, Plaque::DANGER);
    if (snapshot->reason.empty()) return;
    Label &reason = label(card, {{EDGE, y + 38}, {width, 26}}, words(snapshot->reason), 12);
    reason.set_align(Align::MIDDLE);
    reason.set_wrap(true);
}

void ShellOverlays::build_end(Panel &card) {
    MatchDriver *match = provider->driver();
    const std::vector<Outcome> rows = outcomes();
    const bool won = std::any_of(rows.begin(), rows.end(), [this](const Outcome &row) { return row.winner && row.seat == provider->player(); });
    title(card, won ? "victory" : "defeat");
    const bool compact = Menus::end_compact(int32_t(rows.size()), hud.screen);
    const float width = card.size().x - 2 * EDGE;
    float y = build_end_rows(card, rows, compact);

    const int64_t seconds = snapshot->game_seconds;
    label(card, {{EDGE, y}, {width, 20}}, Strings::format_text("end_summary", seconds / 60, seconds % 60, snapshot->population), 12, DIM);
    y += 26;
    target("restart", plaque(card, {{EDGE, y}, {width, 38}}, words("restart"))).clicked.connect([this] {
        replace_match("loading_match", [](MatchDriver &old) { old.restart(); });
    });
    if (!match) return;
    y += 46;
    const bool counted = !match->counted().sample_seconds.empty();
    const float share = counted ? (width - 8) / 2 : width;
    if (counted)
        target("statistics", plaque(card, {{EDGE, y}, {share, 38}}, words("statistics"))).clicked.connect([this] {
            open_overlay(MenuCard::STATS);
        });
    target("main_menu", plaque(card, {{EDGE + width - share, y}, {share, 38}}, words("main_menu"))).clicked.connect([match] {
        match->to_main_menu();
    });
}

float ShellOverlays::build_end_rows(Panel &card, const std::vector<Outcome> &rows, bool compact) {
    const MatchDriver *match = provider->driver();
    const float emblem = Menus::end_emblem(compact);
    const int32_t count = int32_t(rows.size());
    float end = 52;
    for (int32_t i = 0; i < count; ++i) {
        const Outcome &row = rows[size_t(i)];
        const Rect at = Menus::end_row_rect(i, count, compact);
        end = std::max(end, at.end().y);
        const bool running = row.reason == "running";
        art(card, {at.position, {emblem, emblem}}, ArtBindings::outcome_emblem(row.reason, row.winner)).tint = {1, 1, 1, running ? 0.35f : 1.0f};
        if (running) art(card, Rect{at.position, {emblem, emblem}}.grown(-emblem / 6), ArtBindings::order_icon_path("attack"));  // nothing is decided

        std::string name = side_name(row.seat);
        if (row.ally) name += words("separator") + words("tribute_ally");
        const bool counted = match && size_t(row.seat) < match->counted().seats.size();
        const float x = at.position.x + emblem + 12, width = at.end().x - x, high = counted ? 56 : 22;
        const float y = at.centre().y - high / 2;
        fit(label(card, {{x, y}, {width, 22}}, Strings::format_text("side_result", name, words(row.reason)), 15)).set_shortened(true);
        if (!counted) continue;
        const MatchStats::Seat &seat = match->counted().seats[size_t(row.seat)];
        std::string told = Strings::format_text("end_stats", seat.made, seat.lost, seat.built, seat.razed, int64_t(seat.gathered));
        told.replace(told.rfind(' '), 1, "\u00a0");  // the last number stays beside its word
        Label &numbers = label(card, {{x, y + 22}, {width, 34}}, std::move(told), 12, DIM);
        numbers.set_wrap(true);
        numbers.set_shortened(true);
    }
    return end + 4;
}

void ShellOverlays::build_saves(Panel &card, bool saving) {
    title(card, saving ? "save_title" : "load_title");
    float y = 46;
    for (const Saves::Entry &save : Saves::entries(!saving)) {
        const std::string id = "slot_" + save.slot;
        std::string name = save.slot == "auto" ? words("slot_auto") : Strings::format_text("slot_n", save.slot);
        if (saving && confirm_pending == id) name = words("slot_overwrite");
        Button &row = target(id, button(card, {{EDGE, y}, {428, 46}}, name + "\n" + (save.exists() ? save_line(save) : words("slot_empty"))));
        row.set_align(Align::START);
        row.focusable = false;
        y += 52;
        if (saving) {
            row.clicked.connect([this, id, save] { press_save_slot(id, save.path, save.slot, save.exists()); });
            continue;
        }
        row.set_disabled(!save.exists());
        row.clicked.connect([this, path = save.path] {
            if (!Saves::parameters_for(path).empty()) replace_match("loading_saved", [path](MatchDriver &old) { old.load_game(path); });
        });
    }
    if (saving && !saved_note.empty()) label(card, {{EDGE, card.size().y - 70}, {428, 18}}, saved_note, 12, accent_text());
    back_button(card, card.size().y - 46, [this] {
        saved_note.clear();
        open_overlay(MenuCard::NONE);
    });
}

void ShellOverlays::press_save_slot(const std::string &target, const std::string &path, const std::string &slot, bool taken) {
    if (taken && confirm_pending != target) return press_confirmed(target, nullptr);
    confirm_pending.clear();
    MatchDriver *match = provider->driver();
    saved_note = match && match->save_game(path) ? Strings::format_text("slot_saved", slot) : words("save_failed");
    refresh();
}
