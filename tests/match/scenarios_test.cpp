#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "sim/setup/scenario.h"

static std::vector<std::string> all_scenarios() {
    std::vector<std::string> names;
    for (const auto &file : std::filesystem::directory_iterator("tests/scenarios")) names.push_back(file.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

class Scenarios : public testing::TestWithParam<std::string> {};
INSTANTIATE_TEST_SUITE_P(all, Scenarios, testing::ValuesIn(all_scenarios()), [](const auto &info) { return info.param; });

TEST_P(Scenarios, come_out_as_expected) {
    const std::optional<Value> document = parse_json(read_file("tests/scenarios/" + GetParam() + ".json").value_or(""));
    ASSERT_TRUE(document);
    EXPECT_EQ(Scenario(*document, [](const Value &) {}).run(), "");
}

TEST(Scenario, tells_what_came_nearest_to_an_expectation) {
    Value document = Value::Dict{{"map", Value::Dict{{"flat", 32}}},
                                 {"bare", true},
                                 {"stock", Value::Dict{{"1", Value::Dict{{"wood", 70.0004}}}}},
                                 {"steps", 2},
                                 {"watch", Value::List{Value::Dict{{"steps", Value::List{2}}, {"sides", true}}}}};
    const auto fault = [&](const char *part) {
        (*document.as<Value::Dict>())["expect"] = Value::List{*parse_json(part)};
        return Scenario(document, [](const Value &) {}).run();
    };
    EXPECT_EQ(fault(R"({"step": 2, "side": 1, "resources": [null, 70, null, null, null]})"), "");
    EXPECT_EQ(fault(R"({"step": 2, "side": 1, "resources": [70]})").find(
                  R"(expected {"step": 2, "side": 1, "resources": [70]}, nearest came {"step": 2, "kind": "watch", "side": 1, )"),
              0u);
    EXPECT_NE(fault(R"({"step": 1, "side": 1})"), "") << "a step that nobody watched";
}

TEST(Scenario, a_meadow_lies_in_the_landscape_that_is_asked_for) {
    const Value document = Value::Dict{{"map", Value::Dict{{"flat", 32}}}, {"settings", Value::Dict{{"landscape", "winter"}}}};
    Scenario scenario(document, [](const Value &) {});
    ASSERT_EQ(scenario.run(), "");
    EXPECT_EQ(scenario.world->generated_map->landscape, "winter");
}

TEST(Scenario, names_the_place_where_a_unit_cannot_stand) {
    const Value map = Value::Dict{{"flat", 32}, {"cells", Value::List{Value::List{5, 8, 0, 15, 31}}}};
    for (const char *unit : {"axeman", "transport_galley"}) {
        const Vec2 at = unit[0] == 'a' ? Vec2{21, 9} : Vec2{5, 9};
        const Value document = Value::Dict{{"map", map}, {"bare", true}, {"place", Value::List{Value::Dict{{"unit", unit}, {"at", Value::List{at.x, at.z}}}}}};
        EXPECT_NE(Scenario(document, [](const Value &) {}).run().find(write_json(at)), std::string::npos) << unit;
    }
}
