#include <gtest/gtest.h>

#include "data/content.h"
#include "engine/gfx/image.h"
#include "ui/art/art_bindings.h"
#include "ui/art/figures.h"
#include "ui/art/symbols.h"
#include "ui/art/ui_theme.h"

TEST(InterfaceArt, ids_find_their_symbols) {
    struct Case { const char *id, *symbol; };
    for (const Case &c : {Case{"", ""}, Case{"train_clubman", "unit_club"}, Case{"clubman", "unit_club"}, Case{"melee", "melee"},
                          Case{"train_melee", "unit_club"}, Case{"train_knight", "unit_mounted"}, Case{"knight", "unknown"},
                          Case{"train_trade_cart", "unit_ram"}, Case{"train_nobody", "unit_generic"}, Case{"research_masonry", "tech_brick"},
                          Case{"research_rearming_melee", "tech_rearm"}, Case{"rearming_melee", "unknown"}, Case{"research_x", "tech_generic"},
                          Case{"wall", "wall"}, Case{"farm", "farm"}, Case{"form_line", "formation"}, Case{"unload", "move_out"}})
        EXPECT_EQ(Symbols::of(c.id), c.symbol) << c.id;
    for (const char *symbol : Symbols::all()) EXPECT_EQ(Symbols::of(symbol), symbol);
}

// Without any picture the interface is complete: everything has a drawing, and none is cut off at the edge.
TEST(InterfaceArt, every_symbol_is_drawn_within_its_square) {
    for (const char *symbol : Symbols::all()) {
        EXPECT_FALSE(Figures::of(symbol).empty()) << symbol;
        for (const Figure &figure : Figures::of(symbol))
            for (size_t i = 0; i < figure.points.size(); ++i) {
                const bool is_size = i == 1 && (figure.kind == Figure::Kind::BOX || figure.kind == Figure::Kind::ROUNDED);
                const Point p = is_size ? figure.points[0] + figure.points[1] : figure.points[i];
                EXPECT_TRUE(Rect({0, 0}, {32.1f, 32.1f}).contains(p)) << symbol << " at " << p.x << ", " << p.y;
            }
    }
}

TEST(InterfaceArt, ages_have_their_emblems) {
    EXPECT_EQ(ArtBindings::age_emblem(-3), ArtBindings::age_emblem_for_id("prehistoric"));
    EXPECT_EQ(ArtBindings::age_emblem(42), ArtBindings::age_emblem_for_id("future"));
    EXPECT_EQ(ArtBindings::age_emblem_for_id("no age"), ArtBindings::age_emblem_for_id("future"));
    EXPECT_NE(ArtBindings::outcome_emblem("conquest", false), ArtBindings::outcome_emblem("conquest", true));
}

TEST(InterfaceArt, commands_find_their_pictures) {
    using ArtBindings::command_icon_path;
    EXPECT_EQ(command_icon_path("wall", "whatever", "iron"), command_icon_path("build", "wall", "iron"));
    EXPECT_EQ(command_icon_path("build", "house", "no age"), "");
    EXPECT_EQ(command_icon_path("rearm", "melee", "iron"), ArtBindings::order_icon_path("rearm"));
    EXPECT_EQ(command_icon_path("stance", "aggressive", "iron"), "");
    EXPECT_EQ(ArtBindings::texture(""), nullptr);
    EXPECT_EQ(ArtBindings::order_icon_path("gold"), "") << "the market's buttons would lose their prices";
}

// What the index names is there, and every unit has its picture.
TEST(InterfaceArt, no_picture_is_missing) {
    const Value &index = ArtBindings::command_index();
    const auto is_there = [](const Value &file) {
        EXPECT_TRUE(file.text().empty() || ArtBindings::exists(ArtBindings::FOLDER + ("command-icons/" + file.text()))) << file.text();
    };
    for (const char *group : {"unit", "technology", "order"})
        for (const Value::Entry &row : index[group].dict()) is_there(row.value);
    for (const Value::Entry &row : index["building"].dict())
        for (const Value &file : row.value.list()) is_there(file);
    for (const std::string &unit : Content::shipped()->units().ids) EXPECT_NE(ArtBindings::command_icon_path("train", unit, "iron"), "") << unit;
    for (const char *age : ArtBindings::AGE_IDS) EXPECT_TRUE(ArtBindings::exists(ArtBindings::age_emblem_for_id(age))) << age;
    for (const char *piece : {"button_normal", "button_hover", "button_pressed", "button_disabled", "button_primary", "button_primary_hover",
                              "slot", "slot_hover", "slot_empty", "panel", "panel_small", "panel_tiny", "frame", "frame_small", "trim",
                              "medallion", "medallion_hover", "medallion_disabled", "idle_citizen"})
        EXPECT_TRUE(UiTheme::hud_piece(piece).texture) << piece;
}

TEST(InterfaceArt, boxes_are_shared_until_they_are_tinted) {
    EXPECT_EQ(UiTheme::shared("slot"), UiTheme::shared("slot"));
    EXPECT_NE(UiTheme::shared("slot"), UiTheme::shared("slot", {0.5f, 0.5f, 0.5f, 1}));
    EXPECT_EQ(UiTheme::shared("no such piece"), nullptr);
    EXPECT_NE(UiTheme::box("slot"), UiTheme::box("slot"));
    EXPECT_EQ(UiTheme::heading(650), UiTheme::heading(650));
}
