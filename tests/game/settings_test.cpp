#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "engine/core/files.h"
#include "engine/platform/window.h"
#include "engine/scene/node.h"
#include "player/prefs.h"
#include "ui/settings_rows.h"

TEST(Prefs, options_are_always_sound) {
    Prefs::use_document(
        R"({"other": 1, "options": {"ui_scale": 1.125, "frame_cap": 560, "volume": 0.5, "graphics": "best", "show_fps": "details"}})");
    const Value options = Prefs::options();
    EXPECT_EQ(options["ui_scale"].number(), 1.0);
    EXPECT_EQ(options["frame_cap"].number(), 120.0);
    EXPECT_EQ(options["music"].number(), 0.5);
    EXPECT_EQ(options["effects"].number(), 0.5);
    EXPECT_EQ(options["voices"].number(), 1.0);
    EXPECT_EQ(options["graphics"].text(), "auto");
    EXPECT_EQ(options["show_fps"].text(), "details");
    EXPECT_EQ(Prefs::set_option("music", 1.0)["music"].number(), 1.0);
    EXPECT_NE(Prefs::written().find("\"other\""), std::string::npos);

    Prefs::use_document(R"({"choices": {"start_age": 0, "end_age": 8, "sides": 3.0, "levels": "hard"}})");
    EXPECT_EQ(Prefs::choices(), Value(Value::Dict{{"sides", 3}, {"start_age", 1}, {"end_age", 8}}));
    Prefs::use_document("[1");
    EXPECT_EQ(Prefs::options()["ui_scale"].number(), 1.25);
}

TEST(Prefs, what_a_setting_does_is_done_at_the_start_and_with_each_choice) {
    Prefs::use_document(R"({"options": {"music": 0.25}})");
    std::vector<double> heard;
    {
        Node node;
        Prefs::follow(node, {"music"}, [&](const Value &options) { heard.push_back(options["music"].number()); });
        Prefs::set_option("effects", 0.5);
        Prefs::set_option("music", 0.75);
    }
    Prefs::set_option("music", 1.0);  // nobody is left to hear it
    EXPECT_EQ(heard, (std::vector<double>{0.25, 0.75}));
}

// Each run is a program of its own, which finds what the one before it has left.
TEST(PrefsDeathTest, settings_outlive_the_program_and_a_damaged_file) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const std::string folder = testing::TempDir() + "/velkorin_settings";
    const auto run = [&](double wanted, const char *file = nullptr) {
        setenv("VELKORIN_USER", folder.c_str(), 1);
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        if (file) write_file(user_path("tolvar_prefs.json"), file);
        const Window window({"", 64, 64, false});
        const Value options = wanted > 0.0 ? Prefs::set_option("ui_scale", wanted) : Prefs::options();
        std::_Exit(int(options["ui_scale"].number() * 100));
    };
    EXPECT_EXIT(run(1.5, ""), testing::ExitedWithCode(150), "");
    EXPECT_EXIT(run(0), testing::ExitedWithCode(150), "");
    EXPECT_EXIT(run(0, R"({"options": {"ui_scale": 1.5, "mus)"), testing::ExitedWithCode(125), "");
    EXPECT_EXIT(run(1.0), testing::ExitedWithCode(100), "");
    EXPECT_EXIT(run(0), testing::ExitedWithCode(100), "");
    std::filesystem::remove_all(folder);
}

TEST(SettingsRows, every_choice_is_kept_and_found_again) {
    Prefs::use_document("");
    for (const SettingsRows::Row &row : SettingsRows::rows()) {
        ASSERT_EQ(row.values.size(), row.labels.size()) << row.key;
        for (size_t i = 0; i < row.values.size(); ++i) EXPECT_EQ(row.selected(Prefs::set_option(row.key, row.values[i])), int(i)) << row.key;
    }
}

TEST(SettingsRows, a_machine_offers_what_acts_on_it) {
    const struct { const char *profile; std::vector<std::string> left_out; } cases[] = {
        {"desktop", {}}, {"web", {"window_size"}}, {"web_phone", {"ui_scale", "window_size", "edge_pan"}}};
    for (const auto &c : cases) {
        Device::forced_profile = c.profile;
        const std::vector<SettingsRows::Row> rows = SettingsRows::rows();
        std::vector<std::string> left_out;
        for (const SettingsRows::Row &row : Prefs::settings())
            if (std::none_of(rows.begin(), rows.end(), [&](const SettingsRows::Row &offered) { return offered.key == row.key; }))
                left_out.push_back(row.key);
        EXPECT_EQ(left_out, c.left_out) << c.profile;
    }
    Device::forced_profile.clear();
}

TEST(Window, a_chosen_size_is_cut_to_the_screen_and_centred) {
    const Rect screen{{0, 40}, {1600, 860}};
    EXPECT_EQ(Window::placed({1920, 1080}, screen), screen);
    EXPECT_EQ(Window::placed({1280, 721}, screen), Rect({160, 109}, {1280, 721}));
}
