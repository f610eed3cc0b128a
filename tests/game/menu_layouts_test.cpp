#include <gtest/gtest.h>

#include "ui/menus/menu_layouts.h"

static std::string faults(const Menus::LayoutReport &report) {
    std::string all;
    for (const Menus::LayoutReport::Row &row : report.rows)
        if (!row.inside || row.overlap) all += row.id + (row.overlap ? " covers " + row.other : " is outside") + "; ";
    return all;
}

TEST(MenuLayouts, every_card_fits_every_window) {
    for (const Point window : {Point{1920, 1080}, Point{1280, 720}, Point{960, 540}, Point{844, 390}, Point{390, 844}})
        for (int32_t sides = 2; sides <= 8; ++sides) {
            SCOPED_TRACE(std::to_string(int(window.x)) + " wide, " + std::to_string(sides) + " sides");
            const bool phone = window.x < 900;
            EXPECT_EQ(faults(Menus::layout_rows(window, phone ? 1.25f : 1.0f, sides)), "");
            EXPECT_EQ(faults(Menus::end_layout_rows(window, phone ? 1.25f : 1.0f, sides, false)), "");
        }
}

TEST(MenuLayouts, the_improvement_card_fits_a_small_window) { EXPECT_EQ(faults(Menus::improve_layout_rows({960, 540}, 1.0f)), ""); }

TEST(MenuLayouts, a_fault_is_found) {
    const Menus::CardFrame frame{2.0f, {{100, 100}, {200, 200}}};
    EXPECT_EQ(faults(Menus::verdict({800, 600}, frame, {{"a", {{0, 0}, {50, 50}}}, {"b", {{50, 0}, {50, 50}}}}, false)),
              "");  // touching is no overlap
    EXPECT_EQ(faults(Menus::verdict({800, 600}, frame, {{"a", {{0, 0}, {50, 50}}}, {"b", {{49, 0}, {52, 50}}}}, false)),
              "b is outside; a covers b; ");
}

TEST(MenuLayouts, the_end_card_grows_with_its_sides) {
    struct Case { int32_t sides; bool compact; Point size; };
    for (const Case &c : {Case{2, true, {420, 314}}, Case{2, false, {420, 442}}, Case{3, true, {420, 382}}, Case{4, true, {420, 450}},
                          Case{5, true, {644, 382}}, Case{8, true, {644, 450}}, Case{7, false, {644, 706}}})
        EXPECT_EQ(Menus::end_size(c.sides, c.compact), c.size) << c.sides;
    EXPECT_EQ(Menus::end_row_rect(2, 5, true).position, (Point{16, 188}));   // the larger half stands left
    EXPECT_EQ(Menus::end_row_rect(3, 5, true).position, (Point{328, 52}));
    EXPECT_TRUE(Menus::end_compact(2, {1000, 599}));
    EXPECT_FALSE(Menus::end_compact(2, {1000, 700}));
}
