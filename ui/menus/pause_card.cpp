#include "engine/platform/page.h"
#include "player/saves.h"
#include "ui/menus/shell_overlays.h"

Point ShellOverlays::pause_size() const {
    const float reason = snapshot->reason.empty() ? 0.0f : 30.0f;
    if (hud.phone && !hud.upright) return {744, 208 + reason};
    return hud.screen.y < 560 ? Point{520, 356 + reason} : Point{300, 448 + reason};
}

void ShellOverlays::build_pause(Panel &card) {
    constexpr float HIGH = 38, PITCH = 46, GAP = 12;
    const bool flat = hud.phone && !hud.upright, grid = card.size().x >= 520;
    const int few = flat ? 4 : grid ? 2 : 1;
    const float width = card.size().x - 2 * EDGE;
    float y = 8;
    MatchDriver *match = provider->driver();
    title(card, !match || snapshot->paused ? "paused" : "menu", 24).set_align(Align::MIDDLE);  // online the match goes on
    y += 42;

    // So many stand side by side.
    float x = EDGE;
    const auto next = [&](int beside) {
        const Rect at{{x, y}, {(width - GAP * float(beside - 1)) / float(beside), HIGH}};
        x = at.end().x + GAP;
        if (x > EDGE + width) x = EDGE, y += PITCH;
        return at;
    };
    const auto opener = [&](const char *id, MenuCard opened, int beside) -> Button & {
        Button &button = target(id, plaque(card, next(beside), words(id)));
        button.clicked.connect([this, opened] { open_overlay(opened); });
        return button;
    };
    const auto rule = [&] {
        swatch(card, {{card.size().x * 0.2f, y}, {card.size().x * 0.6f, 1}}, UiTheme::GOLD_DEEP.with_alpha(0.55f));
        y += 9;
    };

    target("resume", plaque(card, next(1), words("resume"), Plaque::PRIMARY)).clicked.connect([match] {
        if (match) match->close_menu();
    });
    opener("save_game", MenuCard::SAVE, std::max(few, 2));
    opener("load_game", MenuCard::LOAD, std::max(few, 2)).set_disabled(!match || !Saves::any());
    opener("settings", MenuCard::SETTINGS, few);
    opener("controls", MenuCard::CONTROLS, few);
    rule();
    const auto restart = [this] { replace_match("loading_match", [](MatchDriver &old) { old.restart(); }); };
    confirm_button(card, next(flat ? 4 : 1), "restart", restart, Plaque::PLAIN, match && match->others_play() ? "confirm_leave_friends" : "");
    confirm_button(card, next(few), "main_menu", [match] { if (match) match->to_main_menu(); });
    confirm_button(card, next(few), Page::exists() ? "back_to_games" : "quit_game", [match] { if (match) match->quit_game(); });
    if (!flat) rule();
    const Rect last = flat ? next(4) : Rect{{grid ? card.size().x / 4 : EDGE, y}, {grid ? card.size().x / 2 : width, 34}};
    confirm_button(card, last, "resign", [this] { intent({.action = HudIntent::RESIGN}); }, Plaque::DANGER);
    if (snapshot->reason.empty()) return;
    Label &reason = label(card, {{EDGE, last.end().y + 4}, {width, 26}}, words(snapshot->reason), 12);
    reason.set_align(Align::MIDDLE);
    reason.set_wrap(true);
}
