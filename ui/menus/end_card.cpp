#include "ui/art/art_bindings.h"
#include "ui/menus/menu_layouts.h"
#include "ui/menus/shell_overlays.h"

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
    const bool counted = match && !match->counted().sample_seconds.empty(), one_row = hud.phone && !hud.upright;
    const int count = (one_row ? 2 : 1) + counted;
    const auto share = [&](int index) {
        const float each = (width - 8 * float(count - 1)) / float(count);
        return Rect{{EDGE + (each + 8) * float(index), y}, {each, 38}};
    };
    target("restart", plaque(card, one_row ? share(0) : Rect{{EDGE, y}, {width, 38}}, words("restart"))).clicked.connect([this] {
        replace_match("loading_match", [](MatchDriver &old) { old.restart(); });
    });
    if (!match) return;
    if (!one_row) y += 46;
    if (counted)
        target("statistics", plaque(card, share(count - 2), words("statistics"))).clicked.connect([this] {
            open_overlay(MenuCard::STATS);
        });
    target("main_menu", plaque(card, share(count - 1), words("main_menu"))).clicked.connect([match] {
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
