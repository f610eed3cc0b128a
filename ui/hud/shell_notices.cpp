/*
 * Fills two HUD panels from the current snapshot: the notices with the feedback under them, and
 * the minimap. Building the notices first settles how many rows are shown, then hands the height
 * they take to build_feedback, which adds refusal, placement and fixture lines and returns the
 * height the panel needs. Clicks and map gestures leave as HudIntent values. Callbacks passed to
 * keep() read the snapshot they are given, so the fading of rows and the map don't depend on the
 * one used for building.
 */
#include <cmath>

#include "ui/hud/minimap.h"
#include "ui/hud/shell_hud.h"

static constexpr double FADE_STEPS = 20;

// Searches the table for the notice's text id; an id without a row of its own falls back to
// "flag", so there is always a glyph to draw.
static const char *glyph_of(const HudNotice &notice) {
    constexpr const char *GLYPHS[][2] = {{"notice_attacked", "attack"},      {"notice_age_reached", "upgrade"}, {"notice_rival_age", "upgrade"},
                                         {"notice_research_done", "repair"}, {"notice_idle", "citizen"},
                                         {"notice_in_shelter", "bell"}};
    for (const auto &row : GLYPHS)
        if (notice.text == row[0]) return row[1];
    return "flag";
}

// The span only points into the vector, so the vector has to live until format_text has returned.
static std::string filled(const std::string &id, const std::vector<std::string> &values) {
    const std::vector<Strings::Filling> list(values.begin(), values.end());
    return Strings::format_text(id, std::span<const Strings::Filling>(list));
}

void ShellHud::build_notifications(Panel &panel) {
    panel.pointer = Pointer::PASSES;  // it hangs over the land: only what can be pressed in it stops a click
    const HudSnapshot &s = *snapshot;
    size_t rows = std::min(s.notifications.size(), hud.most_notices);
    // When live, the rows share the space with the feedback below: none while a building is being
    // placed, at most 2 with a refusal, at most 3 with a fixture line. Five notices and a reason
    // leave 2 rows, if most_notices allows that many.
    if (live()) rows = !s.placement.is_idle() ? 0 : std::min(rows, !s.reason.empty() ? size_t(2) : !s.fixture.empty() ? size_t(3) : rows);
    for (size_t i = 0; i < rows; ++i) {
        const HudNotice &notice = s.notifications[i];
        Control &row = panel.make<Control>();
        row.name = "row_" + std::to_string(i);
        row.place({{6, 3 + hud.notice_pitch * float(i)}, {212, HudFrame::NOTICE}});
        row.pointer = Pointer::PASSES;
        glyph(row, {{2, 2}, {16, 16}}, glyph_of(notice), accent_text());
        const std::string text = notice.text == "notice_attacked" && !notice.subject.empty()
                                     ? Strings::format_text("notice_under_attack", words(notice.subject))
                                     : filled(notice.text, notice.values);
        const Rect at{{24, 0}, {188, 20}};
        if (notice.position) {
            // Wholly transparent plates make the button look like the plain label of the other
            // branch; being static, one plate serves the rows together.
            static const PlatePointer NONE = flat({0, 0, 0, 0}, {0, 0, 0, 0});
            Button &made = target("notice_" + std::to_string(i), button(row, at, text));
            made.set_plates({NONE, NONE, NONE, NONE, NONE});
            made.set_font(UiTheme::body(500), 11);
            made.set_align(Align::START);
            made.clips = true;
            made.focusable = false;
            made.tooltip = text;
            // Captures the row number, not the notice, and looks it up again at the click. By then
            // the list may be shorter or the entry without a position, so both are tested before
            // the position is read.
            made.clicked.connect([this, i] {
                const std::vector<HudNotice> &now = snapshot->notifications;  // an attack's place moves with it
                if (i >= now.size() || !now[i].position) return;
                // Who waits for orders may stand anywhere.
                if (now[i].text == "notice_idle") intent({.action = HudIntent::IDLE_CITIZEN});
                else intent({.action = HudIntent::NOTICE, .point = *now[i].position});
            });
        } else {
            Label &line = label(row, at, text, 11);
            line.set_align(Align::START, Align::MIDDLE);
            line.set_shortened(true);
        }
        // A negative until means no fading. Otherwise the row fades during its last 20 steps: with
        // until 110 and step 100, alpha is 10 / 20 = 0.5, and from step 110 on it is 0. A row
        // whose index has left the list gets -1 and stays opaque.
        keep([&row, i](const HudSnapshot &now) {
            const int64_t until = i < now.notifications.size() ? now.notifications[i].until : -1;
            row.tint.a = until < 0 ? 1.0f : float(std::clamp(double(until - now.step) / FADE_STEPS, 0.0, 1.0));
        });
    }
    const float height = build_feedback(panel, rows > 0 ? 6 + HudFrame::NOTICE + hud.notice_pitch * float(rows - 1) : 0);
    // With no rows and no feedback the height is 0, and the panel isn't shown from here; nor is it
    // while a menu or the tribute window is open.
    if (height <= 0 || menu_open() || tribute_open()) return;
    PanelPlace place = hud.notices;
    place.size.y = height;
    show_panel(NOTIFICATIONS, place);
}

// Why the last order was refused, or what would become of the building under the pointer.
float ShellHud::build_feedback(Panel &panel, float height) {
    if (!live()) return height;
    const HudSnapshot &s = *snapshot;
    const auto line = [&](const std::string &text, float y, float size, Colour colour, float width = 208) -> Label & {
        Label &made = label(panel, {{8, y}, {width, 17}}, text, size, colour);
        made.set_shortened(true);
        return made;
    };
    if (s.placement.is_idle()) {
        if (!s.reason.empty()) {
            // Moves up 3 into the margin below the rows. Without rows the height is 0, and the
            // maximum keeps the line at 3 instead of -3.
            const float y = std::max(3.0f, height - 3);
            line(words(s.reason), y + 2, 10, SHORT);
            height = y + HudFrame::NOTICE + 3;
        }
    } else {
        const PlacementPreview &placing = s.placement;
        // Placing leaves no notice rows when live, so the lines can start at a fixed 4 without
        // regard to the height passed in.
        float y = 4;
        if (!placing.cells.empty()) {  // a finger has yet to say where
            const int64_t cells = int64_t(placing.cells.size());
            line(Strings::format_text("placement_summary", placing.valid_count, cells, placing.plot_valid_count), y, 11, BRIGHT);
            y += 19;
        }
        std::string cost;
        for (int32_t i = 0; i < RESOURCES; ++i)
            if (placing.cost[size_t(i)] > 0.0)
                cost += (cost.empty() ? "" : words("cost_join")) +
                        Strings::format_text("cost_item", int64_t(std::round(placing.cost[size_t(i)])), words(RESOURCE_NAMES[i]));
        line(cost.empty() ? words("free") : Strings::format_text("cost", cost), y, 10, DIM);
        y += 19;

        // Collects the indices of refused cells. Verdicts and cells belong together by index, so
        // the loop stops at the end of the shorter list.
        std::vector<size_t> refused;
        for (size_t i = 0; i < placing.verdicts.size() && i < placing.cells.size(); ++i)
            if (!placing.verdicts[i].ok()) refused.push_back(i);
        std::string why = placing.reason.empty() || placing.cells.empty() ? "" : words(placing.reason);
        if (!refused.empty()) {
            // The remainder keeps the choice in range however often the button was pressed or the
            // list changed: with refused cells {2, 5, 7} and bad_cell 4, 4 % 3 = 1 picks cell 5.
            const size_t shown = refused[size_t(bad_cell) % refused.size()];
            const std::string_view reason = placing.verdicts[shown].reason;
            why = Strings::format_text("cell_reason", placing.cells[shown], words(reason.empty() ? "cannot_build_here" : reason));
            Button &next = target("next_bad_cell", button(panel, {{196, y}, {22, 18}}, words("next_page")));
            next.focusable = false;
            next.clicked.connect([this] {
                ++bad_cell;
                rebuild(NOTIFICATIONS);
            });
        }
        panel.tooltip = refused.empty() ? "" : why;
        // With refused cells the line is 184 wide and ends at 192, clear of the button that starts
        // at 196.
        if (!why.empty()) line(why, y, 10, SHORT, refused.empty() ? 208 : 184);
        height = y + (why.empty() ? 3 : 23);
    }
    if (!s.fixture.empty()) {
        const float y = std::max(3.0f, height - 3);
        line(Strings::format_text("fixture_notice", s.fixture), y, 9, DIM);
        height = y + HudFrame::NOTICE;
    }
    return height;
}

void ShellHud::build_minimap(Panel &panel) {
    Minimap &map = target("minimap", panel.make<Minimap>());
    map.fill();
    keep([&map](const HudSnapshot &s) { map.show(s.minimap, !s.real_adapter); });
    map.focused.connect([this](Vec2 at) {
        // The focus is stored before the intent goes out, so whatever handles the intent already
        // finds the new point.
        minimap_focus = at;
        intent({.action = HudIntent::MINIMAP, .point = at});
    });
    map.ordered.connect([this](Vec2 at) { intent({.action = HudIntent::MINIMAP_ORDER, .point = at}); });
    map.outline_drawn.connect([this] { publish(); });
    frame_over(panel, {{}, hud.minimap.size});
}
