/*
 * Builds Content from short JSON texts and from the shipped documents and checks what becomes of
 * the rows: columns of scaled numbers, lookup by id, an identity that two peers can compare, and a
 * copy with more units. SMALL has gaps on purpose, so that missing fields and odd types show their
 * defaults.
 */
#include "data/content.h"

#include <gtest/gtest.h>

#include "engine/core/json.h"

namespace {

Content from(const char *json) { return Content(parse_json(json).value().dict()); }

constexpr const char *SMALL = R"({
    "units": [
        {"id": "farmer", "role": "citizen", "speed": 5, "train_time": 10, "cost": {"food": 50}, "deep": {"er": {"leaf": 2.5}}},
        {"id": "archer", "role": "ranged", "speed": 4, "train_time": 10, "cost": {"food": 25, "wood": 35}, "brave": true},
        {"id": "ghost", "train_time": 10, "cells": [2, 2], "cost": 7}
    ],
    "economy": {"pace": {"movement": 0.5}}
})";

}  // namespace

TEST(Content, speeds_and_training_times_are_scaled_in_the_columns_only) {
    const std::shared_ptr<const Content> content = Content::shipped();
    const int32_t gatherer = content->index_of("units", "gatherer");
    EXPECT_EQ(content->number("units", "speed", gatherer), 3.25);
    EXPECT_EQ(content->row("units", gatherer)["speed"].number(), 5.0);

    const Content small = from(SMALL);  // its pace names the movement; soldiers keep the usual 1.2
    // 5 and 4 are halved by the pace of 0.5; the ghost names no speed and gets 0. Below, the
    // citizen keeps his 10, while the ghost, without any role, is scaled to 12 like the archer.
    EXPECT_EQ(small.units().column("speed"), (std::vector<float>{2.5f, 2.0f, 0.0f}));
    EXPECT_EQ(small.units().column("train_time"), (std::vector<float>{10.0f, 12.0f, 12.0f}));
}

TEST(Content, every_number_of_a_row_has_a_column) {
    const Content small = from(SMALL);
    // Columns stand in the order in which the rows first name them, nested keys joined by dots.
    // Texts, lists and true or false get none; the ghost's plain cost of 7 makes a column beside
    // cost.food.
    EXPECT_EQ(small.units().numbers.keys(),
              (std::vector<std::string>{"speed", "train_time", "cost.food", "deep.er.leaf", "cost.wood", "cost"}));

    // The fallback of 9 is for an unknown column or a row outside 0 to 2, not for a gap in a known
    // column.
    EXPECT_EQ(small.number("units", "cost.wood", 0, 9.0), 0.0);  // others have it
    EXPECT_EQ(small.number("units", "cost.gold", 0, 9.0), 9.0);
    EXPECT_EQ(small.number("units", "cost.wood", -1, 9.0), 9.0);
    EXPECT_EQ(small.number("units", "cost.wood", 3, 9.0), 9.0);
    EXPECT_EQ(small.units().column("cost.gold"), (std::vector<float>(3)));

    EXPECT_EQ(small.index_of("units", "ghost"), 2);
    EXPECT_EQ(small.index_of("units", "wizard"), -1);
    EXPECT_EQ(small.index_of("economy", "pace"), -1);
}

TEST(Content, peers_compare_every_number_and_every_order) {
    EXPECT_EQ(from(SMALL).identity(), from(SMALL).identity());
    std::string other = SMALL;
    other.replace(other.find("35"), 2, "36");
    EXPECT_NE(from(other.c_str()).identity(), from(SMALL).identity());
    EXPECT_NE(from(R"({"units": [{"id": "a", "x": 1, "y": 1}]})").identity(),
              from(R"({"units": [{"id": "a", "y": 1, "x": 1}]})").identity());
}

TEST(Content, animals_come_behind_the_other_units) {
    const std::shared_ptr<const Content> tame = Content::shipped();
    const Value::List wolf = {Value::Dict{{"id", "wolf"}, {"speed", 6}}};
    const std::shared_ptr<const Content> wild = with_units(tame, wolf);
    EXPECT_EQ(wild->index_of("units", "wolf"), tame->units().count());
    // The wolf is already there, so the same object comes back and not a second copy.
    EXPECT_EQ(with_units(wild, wolf), wild);
    EXPECT_EQ(tame->index_of("units", "wolf"), -1);
}

TEST(ContentDeathTest, rows_without_an_id_of_their_own_stop_the_program) {
    EXPECT_DEATH(from(R"({"units": [{"id": "a"}, {"id": "a"}]})"), "Missing/duplicate content id");
    EXPECT_DEATH(from(R"({"units": [{"name": "a"}]})"), "Missing/duplicate content id");
}
