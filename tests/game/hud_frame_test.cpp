#include <gtest/gtest.h>

#include "ui/hud/hud_frame.h"

static HudFrame frame(float width, float height, float ui_scale = 1.25f, Insets safe = {}) {
    return HudFrame::of({{width, height}, ui_scale, safe, true});
}

TEST(HudFrame, windows_get_their_form) {
    struct Case { const char *name; Point size; bool compact, phone; float scale, top_scale; };
    for (const Case &c : {Case{"large", {1920, 1080}, false, false, 1.25f, 1.25f},
                          Case{"the widest of two rows", {1279, 720}, true, false, 1.25f, 1.25f},
                          Case{"the narrowest of one row", {1280, 720}, false, false, 1.25f, 1264.0f / 1400},
                          Case{"a low phone", {844, 390}, false, true, 820.0f / 820 * 0.85f, 0.85f},
                          Case{"just too high for a phone", {844, 520}, true, false, 820.0f / 884, 828.0f / 940},
                          Case{"an upright tablet", {768, 1024}, true, false, 744.0f / 884, 752.0f / 940},
                          Case{"an upright phone", {390, 844}, false, true, 0.85f, 366.0f / 460}}) {
        SCOPED_TRACE(c.name);
        const HudFrame f = frame(c.size.x, c.size.y);
        EXPECT_EQ(f.compact, c.compact);
        EXPECT_EQ(f.phone, c.phone);
        EXPECT_NEAR(f.scale, c.scale, 1e-5f);
        EXPECT_NEAR(f.top_scale(), c.top_scale, 1e-5f);
    }
}

TEST(HudFrame, no_panel_covers_another_or_leaves_the_screen) {
    for (const Point size : {Point{1920, 1080}, Point{1280, 720}, Point{844, 390}, Point{390, 844}, Point{1279, 521}, Point{2560, 1080},
                             Point{844, 334}, Point{667, 319}, Point{390, 788}, Point{1180, 764}})
        for (const float ui_scale : {1.0f, 1.25f, 1.5f}) {
            SCOPED_TRACE(std::to_string(int(size.x)) + " wide at " + std::to_string(ui_scale));
            const HudFrame f = frame(size.x, size.y, ui_scale, {44, 0, 44, 21});
            PanelPlace notices = f.notices;
            notices.size.y = 6 + HudFrame::NOTICE + f.notice_pitch * float(f.most_notices - 1);
            const Rect areas[] = {f.top.area(), f.commands.area(), f.card.area(), f.minimap.area(), notices.area()};
            for (int i = 0; i < 5; ++i) {
                const Rect inside = areas[i].overlap(Rect{{}, size}.grown(0.01f));
                EXPECT_NEAR(inside.size.x, areas[i].size.x, 0.01f) << i;
                EXPECT_NEAR(inside.size.y, areas[i].size.y, 0.01f) << i;
                for (int k = i + 1; k < 5; ++k) EXPECT_FALSE(areas[i].overlap(areas[k]).grown(-0.01f).has_area()) << i << " and " << k;
            }
        }
}

TEST(HudFrame, fingers_get_buttons_that_they_can_hit) {
    for (const Point size : {Point{844, 390}, Point{844, 334}, Point{667, 319}, Point{390, 788}, Point{1180, 820}})
        for (const float ui_scale : {1.0f, 1.25f}) {
            const HudFrame f = HudFrame::of({size, ui_scale, {}, true, true});
            EXPECT_GE((HudFrame::ORDER_BUTTON + f.taller) * f.scale, 43.99f) << size.x;
            EXPECT_LT(f.top.area().end().y, f.card.at.y - 90) << size.x << ": the land is hidden";
        }
}

TEST(HudFrame, a_window_without_a_size_divides_by_nothing) {
    for (const float width : {0.0f, 1.0f, 24.0f}) {
        const HudFrame f = frame(width, width);
        EXPECT_GT(f.scale, 0.0f);
        EXPECT_TRUE(std::isfinite(f.card.size.x));
    }
}
