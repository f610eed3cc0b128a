#include "ui/art/art_bindings.h"
#include "ui/menus/menu_layouts.h"
#include "ui/menus/shell_overlays.h"

static constexpr float HEAD = 52, GAP = 8;

static bool is_low(const HudFrame &hud) { return hud.phone && !hud.upright; }  // its buttons stand in one row
static float button_height(const HudFrame &hud) { return hud.phone && hud.upright ? 50 : 38; }  // an upright phone shrinks the card
static float foot_of(const HudFrame &hud) { return 26 + (is_low(hud) ? 1 : 2) * (button_height(hud) + GAP) + 8; }
static int32_t columns_of(const HudFrame &hud, int32_t sides) {
    if (is_low(hud)) return sides > 2 ? 2 : 1;
    return hud.phone ? 1 : Menus::end_columns(sides);
}

Point ShellOverlays::end_size() const {
    const int32_t sides = int32_t(outcomes().size());
    Point whole = Menus::end_size(sides, Menus::end_compact(sides, hud.screen), columns_of(hud, sides));
    whole.y += foot_of(hud) - Menus::END_FOOT;
    if (is_low(hud)) whole.x = std::max(whole.x, 480.0f);  // room for the words of three buttons
    return hud.phone ? phone_card(phone_room(hud.top.area().size.y), whole) : whole;
}

void ShellOverlays::build_end(Panel &card) {
    MatchDriver *match = provider->driver();
    const std::vector<Outcome> rows = outcomes();
    const bool won = std::any_of(rows.begin(), rows.end(), [this](const Outcome &row) { return row.winner && row.seat == provider->player(); });
    title(card, won ? "victory" : "defeat");
    const bool one_row = is_low(hud);
    const float width = card.size().x - 2 * EDGE;
    float y = card.size().y - foot_of(hud);
    build_end_rows(card, rows, y);

    const int64_t seconds = snapshot->game_seconds;
    label(card, {{EDGE, y}, {width, 20}}, Strings::format_text("end_summary", seconds / 60, seconds % 60, snapshot->population), 12, DIM);
    y += 26;
    const bool counted = match && !match->counted().sample_seconds.empty();
    const float high = button_height(hud), first = !one_row ? width : width * (counted ? 0.4f : 0.5f);
    target("restart", plaque(card, {{EDGE, y}, {first, high}}, words("restart"))).clicked.connect([this] {
        replace_match("loading_match", [](MatchDriver &old) { old.restart(); });
    });
    if (!match) return;
    const Point next = one_row ? Point{EDGE + first + GAP, y} : Point{EDGE, y + high + GAP};
    const float rest = EDGE + width - next.x, each = counted ? (rest - GAP) / 2 : rest;
    if (counted)
        target("statistics", plaque(card, {next, {each, high}}, words("statistics"))).clicked.connect([this] {
            open_overlay(MenuCard::STATS);
        });
    target("main_menu", plaque(card, {{EDGE + width - each, next.y}, {each, high}}, words("main_menu"))).clicked.connect([match] {
        match->to_main_menu();
    });
}

// On phones those of many sides scroll.
void ShellOverlays::build_end_rows(Panel &whole, const std::vector<Outcome> &rows, float end) {
    const MatchDriver *match = provider->driver();
    const int32_t count = int32_t(rows.size()), columns = columns_of(hud, count);
    const bool compact = Menus::end_compact(count, hud.screen);
    const float emblem = Menus::end_emblem(compact);
    const auto place = [&](int32_t i) { return Menus::end_row_rect(i, count, compact, columns); };
    const float last = place((count - 1) / columns).end().y;
    Panel &card = hud.phone ? scrolled_rows(whole, {{0, HEAD}, {whole.size().x - 4, end - HEAD}}, last - HEAD) : whole;
    for (int32_t i = 0; i < count; ++i) {
        const Outcome &row = rows[size_t(i)];
        Rect at = place(i);
        if (hud.phone) at = {at.position - Point{0, HEAD}, {std::min(at.size.x, card.size().x - at.position.x), at.size.y}};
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
}
