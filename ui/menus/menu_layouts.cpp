#include "ui/menus/menu_layouts.h"

#include <algorithm>

#include "engine/ui/scroll.h"
#include "ui/hud/hud_frame.h"

namespace Menus {

static constexpr float EDGE = 16, ROW = 30;

Rect Layout::at(std::string_view id) const {
    for (const Placed &placed : rects)
        if (placed.id == id) return placed.rect;
    return {};
}

// A row a side, then the open slots.
static void seat_table(std::vector<Placed> &to, Point at, float width, int32_t sides, float row = ROW) {
    constexpr const char *HEADS[] = {"head_side", "head_colour", "head_team", "head_level"};
    const float columns[] = {0, 0.215f * width, 0.475f * width, 0.645f * width, width};
    for (int i = 0; i < 4; ++i) to.push_back({HEADS[i], {{at.x + columns[i], at.y}, {columns[i + 1] - columns[i] - (i < 3 ? 4 : 0), 16}}});
    for (int32_t seat = 0; seat < SEAT_SLOTS; ++seat) {
        const float y = at.y + 18 + row * float(seat), high = row - 2;
        const std::string number = std::to_string(seat);
        if (seat >= sides) {
            to.push_back({"slot_" + number, {{at.x, y}, {width, high}}});
            continue;
        }
        to.push_back({"swatch_" + number, {{at.x, y + 3}, {8, high - 6}}});
        to.push_back({"seat_name_" + number, {{at.x + 12, y}, {columns[1] - 16, high}}});
        constexpr const char *CONTROLS[] = {"control_colour_", "control_team_", "control_level_"};
        for (int i = 0; i < 3; ++i)
            to.push_back({CONTROLS[i] + number, {{at.x + columns[i + 1], y}, {columns[i + 2] - columns[i + 1] - (i < 2 ? 4 : 0), high}}});
    }
}

static Layout wide_start(int32_t sides) {
    constexpr float RIGHT = 432, CELL = 148;
    Layout card{true, {752, 412}, {}};
    card.rects = {{"title", {{EDGE, 8}, {400, 30}}},
                  {"subtitle", {{EDGE, 38}, {400, 20}}},
                  {"build", {{RIGHT, 38}, {304, 20}}}};
    seat_table(card.rects, {EDGE, 64}, 400, sides);
    card.rects.insert(card.rects.end(), {{"reason", {{EDGE, 326}, {400, 34}}},
                                         {"map_picture", {{RIGHT, 64}, {154, 154}}},
                                         {"control_map", {{594, 64}, {142, 30}}},
                                         {"map_note", {{594, 98}, {142, 120}}}});
    constexpr const char *CELLS[] = {"preset", "size", "start_age", "end_age"};
    for (int i = 0; i < 4; ++i) {
        const Point at{RIGHT + float(i % 2) * (CELL + 8), 226 + float(i / 2) * 48};
        card.rects.push_back({std::string("label_") + CELLS[i], {at, {CELL, 12}}});
        card.rects.push_back({std::string("control_") + CELLS[i], {at + Point{0, 16}, {CELL, 28}}});
    }
    card.rects.insert(card.rects.end(), {{"rules", {{RIGHT, 324}, {304, 31}}},
                                         {"back", {{EDGE, 366}, {104, 34}}},
                                         {"tech_tree", {{EDGE + 112, 366}, {104, 34}}},
                                         {"start", {{RIGHT, 364}, {304, 38}}}});
    return card;
}

static Layout tall_start(int32_t sides) {
    constexpr float WIDTH = 348;
    Layout card{false, {380, 826}, {}};
    const auto row = [&](const std::string &id, float y, float width) {
        card.rects.push_back({"label_" + id, {{EDGE, y + 4}, {118, 25}}});
        card.rects.push_back({"control_" + id, {{EDGE + 130, y}, {width - 130, 32}}});
    };
    card.rects = {{"title", {{EDGE, 6}, {WIDTH, 44}}}, {"subtitle", {{EDGE, 50}, {WIDTH, 30}}}};
    row("preset", 84, WIDTH);
    card.rects.insert(card.rects.end(), {{"map_picture", {{EDGE, 120}, {104, 104}}},
                                         {"control_map", {{EDGE + 112, 120}, {WIDTH - 112, 32}}},
                                         {"map_note", {{EDGE + 112, 156}, {WIDTH - 112, 68}}}});
    row("size", 232, WIDTH);
    seat_table(card.rects, {EDGE, 270}, WIDTH, sides);
    const float ages = 270 + 18 + ROW * SEAT_SLOTS + 8;
    constexpr const char *AGES[] = {"start_age", "end_age"};
    for (int i = 0; i < 2; ++i) {
        const float y = ages + 68 * float(i);
        row(AGES[i], y + 16, 276);
        card.rects.push_back({std::string("plaque_") + AGES[i], {{300, y}, {64, 64}}});
    }
    constexpr const char *BUTTONS[] = {"tech_tree", "rules", "back"};
    card.rects.push_back({"reason", {{EDGE, 672}, {WIDTH, 36}}});
    for (int i = 0; i < 3; ++i) card.rects.push_back({BUTTONS[i], {{EDGE + 118 * float(i), 712}, {112, 34}}});
    card.rects.insert(card.rects.end(), {{"start", {{EDGE, 752}, {WIDTH, 44}}}, {"build", {{EDGE, 802}, {WIDTH, 16}}}});
    return card;
}

Layout start_layout(bool wide, int32_t sides) { return wide ? wide_start(sides) : tall_start(sides); }

// The title and the buttons stay in sight, the choices scroll between them. Sideways the seats stand beside the rest.
Layout phone_start_layout(Point room, int32_t sides) {
    constexpr float GAP = 8, PICTURE = 104, SEATS = 390;
    constexpr float INSET = 6;  // of the rows in their view: their bands stand out
    const bool wide = start_wide(room);
    const float width = wide ? 752 : 380, units = width / room.x, row = HudFrame::FINGER * units, high = row - 2;
    Layout card{wide, {width, room.y * units}, {}};
    const float across = width - 2 * EDGE, foot = card.size.y - GAP - high, buttons = wide ? foot : foot - row - 4;
    const float third = wide ? 112 : (across - 2 * GAP) / 3, before = wide ? 3 * (third + GAP) : 0;
    card.rects = {{"title", {{EDGE, 6}, {wide ? 300 : across, 34}}},
                  {"reason", wide ? Rect{{328, 6}, {width - EDGE - 328, 34}} : Rect{{EDGE, 44}, {across, 32}}},
                  {"start", {{EDGE + before, foot}, {across - before, high}}}};
    constexpr const char *BUTTONS[] = {"back", "tech_tree", "rules"};
    for (int i = 0; i < 3; ++i) card.rects.push_back({BUTTONS[i], {{EDGE + (third + GAP) * float(i), buttons}, {third, high}}});

    const float top = wide ? 44 : 80;
    card.view = {{EDGE - INSET, top}, {across + 2 * INSET, buttons - GAP - top}};
    const float inner = card.view.size.x - Scroll::BESIDE - 2 * INSET, left = wide ? INSET + SEATS + 16 : INSET, right = INSET + inner;
    float y = 2;
    const auto choice = [&](const std::string &id) {
        card.rects.push_back({"label_" + id, {{left, y}, {108, high}}});
        card.rects.push_back({"control_" + id, {{left + 112, y}, {right - left - 112, high}}});
        y += row;
    };
    choice("preset");
    card.rects.insert(card.rects.end(), {{"map_picture", {{left, y}, {PICTURE, PICTURE}}},
                                         {"control_map", {{left + 112, y}, {right - left - 112, high}}},
                                         {"map_note", {{left + 112, y + row}, {right - left - 112, PICTURE + 16 - row}}}});
    y += PICTURE + 20;
    choice("size");
    const float table = 18 + row * SEAT_SLOTS;
    seat_table(card.rects, {INSET, wide ? 2 : y}, wide ? SEATS : inner, sides, row);
    if (!wide) y += table + GAP;
    choice("start_age");
    choice("end_age");
    card.rects.push_back({"build", {{left, y}, {right - left, 16}}});
    card.rows_height = std::max(y + 16, wide ? 2 + table : 0);
    return card;
}

CardFrame frame_under(Point window, float scale, Point card, float top) {
    const float f = std::max(0.4f, std::min({scale, (window.y - top - 16) / card.y, (window.x - 16) / card.x}));
    const Point size = card * f;
    return {f, {{(window.x - size.x) / 2, top + (window.y - top - size.y) / 2}, size}};
}

CardFrame panel_frame(Point window, float scale, Point card, bool top_strip) {
    return frame_under(window, scale, card, !top_strip ? 0.0f : (window.x < 1280 ? 80.0f : 40.0f) * scale);
}

bool end_compact(int32_t sides, Point window) { return sides > 2 || window.y < 600; }

static int32_t end_rows(int32_t sides, int32_t columns) { return (sides + columns - 1) / columns; }

Rect end_row_rect(int32_t index, int32_t sides, bool compact, int32_t columns) {
    if (columns == 0) columns = end_columns(sides);
    const int32_t rows = end_rows(sides, columns);
    return {{EDGE + float(index / rows) * 312, 52 + float(index % rows) * end_row_pitch(compact)},
            {columns > 1 ? 300.0f : 388.0f, end_emblem(compact)}};
}

Point end_size(int32_t sides, bool compact, int32_t columns) {
    if (columns == 0) columns = end_columns(sides);
    return {columns > 1 ? 644.0f : 420.0f, 52 + end_row_pitch(compact) * float(end_rows(sides, columns)) + END_FOOT};
}

Layout end_layout(int32_t sides, bool compact) {
    Layout card{end_columns(sides) > 1, end_size(sides, compact), {{"title", {{EDGE, 8}, {388, 30}}}}};
    const float emblem = end_emblem(compact), width = card.size.x - 2 * EDGE, foot = card.size.y - END_FOOT;
    for (int32_t seat = 0; seat < sides; ++seat) {
        const Rect row = end_row_rect(seat, sides, compact);
        card.rects.push_back({"emblem_" + std::to_string(seat), {row.position, {emblem, emblem}}});
        card.rects.push_back(
            {"outcome_" + std::to_string(seat), {{row.position.x + emblem + 12, row.centre().y - 11}, {row.size.x - emblem - 12, 22}}});
    }
    card.rects.push_back({"summary", {{EDGE, foot}, {width, 20}}});
    card.rects.push_back({"restart", {{EDGE, foot + 26}, {width, 38}}});
    card.rects.push_back({"main_menu", {{EDGE, foot + 72}, {width, 38}}});
    return card;
}

static bool encloses(Rect outer, Rect inner) {
    return inner.position.x >= outer.position.x && inner.position.y >= outer.position.y && inner.end().x <= outer.end().x &&
           inner.end().y <= outer.end().y;
}

LayoutReport verdict(Point viewport, const CardFrame &frame, const std::vector<Placed> &controls, bool with_tooltip) {
    constexpr float ROUNDING = 0.1f;
    const Rect screen = Rect{{}, viewport}.grown(ROUNDING), card = frame.rect.grown(ROUNDING);
    LayoutReport report{viewport, frame.scale, frame.rect, {}, 0};
    report.rows.push_back({"menu", "", frame.rect, encloses(screen, frame.rect)});
    for (const Placed &control : controls) {
        const Rect rect{frame.rect.position + control.rect.position * frame.scale, control.rect.size * frame.scale};
        report.rows.push_back({control.id, "", rect, encloses(screen, rect) && encloses(card, rect)});
    }
    for (size_t i = 0; i < controls.size(); ++i)
        for (size_t k = i + 1; k < controls.size(); ++k)
            report.rows.push_back({controls[i].id, controls[k].id, {}, true, controls[i].rect.overlap(controls[k].rect).has_area()});
    if (with_tooltip) {
        const Point size = Point{248, 128} * frame.scale;
        Rect tooltip{{frame.rect.end().x + 8, frame.rect.end().y - size.y}, size};
        if (!encloses(screen, tooltip)) tooltip.position.x = frame.rect.position.x - 8 - size.x;
        report.rows.push_back({"tooltip", "", tooltip, encloses(screen, tooltip)});
    }
    for (const LayoutReport::Row &row : report.rows) report.failures += !row.inside || row.overlap;
    return report;
}

LayoutReport layout_rows(Point viewport, float scale, int32_t sides) {
    const Layout card = start_layout(start_wide(viewport), sides);
    return verdict(viewport, panel_frame(viewport, scale * START_BOOST, card.size, false), card.rects, false);
}

LayoutReport end_layout_rows(Point viewport, float scale, int32_t sides, bool with_tooltip) {
    const Layout card = end_layout(sides, end_compact(sides, viewport));
    return verdict(viewport, panel_frame(viewport, scale, card.size), card.rects, with_tooltip);
}

LayoutReport improve_layout_rows(Point viewport, float scale) {
    return verdict(viewport, panel_frame(viewport, scale, {330, 136}),
                   {{"title", {{12, 7}, {306, 24}}}, {"health", {{12, 31}, {170, 20}}}, {"construction", {{185, 31}, {133, 20}}},
                    {"points", {{12, 58}, {130, 18}}}, {"effective", {{145, 58}, {173, 18}}}, {"rally", {{12, 111}, {306, 20}}}});
}

}  // namespace Menus
