#include "ui/hud/stats_graph.h"
#include "ui/menus/menus.h"
#include "ui/menus/shell_overlays.h"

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
        if (tab == stats_card.tab) button.set_inks({accent_text(), accent_text(), accent_text(), {}}), button.set_down(true);
        button.clicked.connect([this, tab] {
            stats_card.tab = tab;
            refresh();
        });
    }
    if (match) {
        std::vector<Outcome> sides = outcomes();
        std::vector<StatsGraph::Line> lines;
        for (const Outcome &side : sides)
            if (size_t(side.seat) < match->counted().seats.size())
                lines.push_back(
                    {snapshot->minimap.colours[size_t(side.seat)], match->counted().seats[size_t(side.seat)].samples[size_t(stats_card.tab)]});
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
