#include "ui/hud/stats_graph.h"
#include "ui/menus/menus.h"
#include "ui/menus/shell_overlays.h"

static constexpr const char *STATS_TABS[] = {"soldiers", "citizens", "gathered", "buildings"};  // in the order of MatchStats::Series
static constexpr Colour AGE_BANDS[] = {Colour::hex("6e5a48"), Colour::hex("8a7a62"), Colour::hex("b08a4a"), Colour::hex("7f8a8f"),
                                       Colour::hex("6d7f5a"), Colour::hex("8b5e4a"), Colour::hex("5f6f86"), Colour::hex("6f6a52"),
                                       Colour::hex("5d6b74"), Colour::hex("4f8f93")};

Point ShellOverlays::stats_size() const { return hud.phone ? phone_room(hud.top.area().size.y) : Point{760, 520}; }

void ShellOverlays::build_stats(Panel &card) {
    const MatchDriver *match = provider->driver();
    const float width = card.size().x - 2 * EDGE, foot = card.size().y - (hud.phone ? HudFrame::FINGER + 12 : 46);
    const bool low = hud.phone && !hud.upright;
    Rect tabs{{EDGE, 46}, {120, 30}}, graph{{EDGE, 84}, {width, 220}}, ages{{EDGE, 308}, {width, 140}};
    if (hud.phone) {  // sideways the title stands before the tabs, and the ages beside the graph
        const float left = low ? EDGE + 140 : EDGE;
        tabs = {{left, low ? 6.0f : 46.0f}, {(EDGE + width - left) / 4 - 8, HudFrame::FINGER}};
        const float top = tabs.end().y + 8, high = foot - 8 - top;
        graph = {{EDGE, top}, {low ? width * 0.5f : width, low ? high : high * 0.5f}};
        ages = low ? Rect{{graph.end().x + 12, top}, {width * 0.5f - 12, high}} : Rect{{EDGE, graph.end().y + 8}, {width, high * 0.5f - 8}};
    }
    title(card, "statistics");
    if (!low)
        label(card, {{EDGE + width - 240, 16}, {240, 20}}, Strings::format_text("end_time_played", Menus::clock_text(snapshot->game_seconds)),
              12, DIM)
            .set_align(Align::END);
    for (int32_t tab = 0; tab < int32_t(std::size(STATS_TABS)); ++tab) {
        const std::string id = STATS_TABS[tab];
        const Rect place{tabs.position + Point{(tabs.size.x + 8) * float(tab), 0}, tabs.size};
        Button &button = target("stats_tab_" + id, this->button(card, place, words("stats_" + id)));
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
        StatsGraph &drawn = target("stats_graph", card.make<StatsGraph>());
        drawn.place(graph);
        drawn.show(std::move(lines), match->counted().sample_seconds);
        build_age_bands(card, sides, ages);
    }
    back_button(card);
}

void ShellOverlays::build_age_bands(Panel &card, const std::vector<Outcome> &sides, Rect area) {
    const float from_top = area.position.y + 22, name = hud.phone ? 90 : 150, left = area.position.x + name, width = area.size.x - name - 10;
    const MatchDriver &match = *provider->driver();
    label(card, {area.position, {200, 20}}, words("stats_ages"), 13);
    const float high = std::clamp((area.size.y - 22) / float(std::max(size_t(1), sides.size())), 12.0f, 26.0f);
    const int32_t played = int32_t(snapshot->game_seconds);
    const float scale = width / float(std::max(60, played));
    const std::vector<std::string> &names = provider->content()->ages().ids;
    float y = from_top;
    for (const Outcome &side : sides) {
        if (size_t(side.seat) >= match.counted().seats.size()) continue;
        swatch(card, {{area.position.x, y + 2}, {10, high - 4}}, snapshot->minimap.colours[size_t(side.seat)]);
        label(card, {{area.position.x + 18, y}, {name - 22, high}}, side_name(side.seat), high < 16 ? 10 : 12).set_align(Align::START, Align::MIDDLE);

        std::vector<std::pair<int32_t, int32_t>> reached{{match.played().start_age, 0}};
        const auto &later = match.counted().seats[size_t(side.seat)].ages;
        reached.insert(reached.end(), later.begin(), later.end());
        for (size_t i = 0; i < reached.size(); ++i) {
            const int32_t age = std::clamp(reached[i].first, 0, int32_t(std::size(AGE_BANDS)) - 1);
            const float from = float(reached[i].second) * scale, to = float(i + 1 < reached.size() ? reached[i + 1].second : played) * scale;
            const Rect piece{{left + from, y + 2}, {std::max(1.0f, to - from), high - 4}};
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
