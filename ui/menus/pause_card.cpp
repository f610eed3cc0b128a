#include "engine/platform/page.h"
#include "player/saves.h"
#include "ui/menus/shell_overlays.h"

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
