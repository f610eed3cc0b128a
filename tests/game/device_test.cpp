#include "player/device.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/files.h"
#include "engine/platform/window.h"
#include "play/frame_stats.h"

TEST(Device, pretends_to_be_any_other) {
    const Window window{{"", 100, 200, true}};
    struct Case {
        const char *profile;
        bool web, mobile, phone, tablet, touch;
    };
    for (const Case &c : {Case{"", false, false, false, false, false}, Case{"desktop", false, false, false, false, false},
                          Case{"web", true, false, false, false, false}, Case{"web_phone", true, false, true, false, true},
                          Case{"web_tablet", true, false, false, true, true}, Case{"android", false, true, true, false, true}}) {
        SCOPED_TRACE(c.profile);
        Device::forced_profile = c.profile;
        EXPECT_EQ(Device::is_web(), c.web);
        EXPECT_EQ(Device::is_mobile(), c.mobile);
        EXPECT_EQ(Device::is_phone(), c.phone);
        EXPECT_EQ(Device::is_tablet(), c.tablet);
        EXPECT_EQ(Device::has_touchscreen(window), c.touch);
        EXPECT_EQ(Device::guess_platform(), c.web ? "web" : c.mobile ? "android" : "linux");
    }
    Device::forced_profile = "";
}

TEST(Device, keeps_clear_of_notches_but_not_of_nonsense) {
    using Insets = Device::Insets;
    EXPECT_EQ(Device::insets_from({{40, 0}, {960, 480}}, {1000, 500}), (Insets{40, 0, 0, 20}));
    EXPECT_EQ(Device::insets_from({{300, 0}, {700, 500}}, {1000, 500}), Insets());
    EXPECT_EQ(Device::safe_margins({40, 0, 0, 20}, {1280, 720}, {2560, 1440}), (Insets{20, 0, 0, 10}));
}

TEST(Device, knows_its_build) {
    const std::string path = (std::filesystem::temp_directory_path() / "velkorin_build_info.json").string();
    write_file(path, R"({"build": "  ", "version": 3, "platform": " steam_deck "})");
    const Device::Build odd = Device::read_build_info(path);
    EXPECT_EQ(odd.build + odd.version, "devdev");
    EXPECT_EQ(Device::platform_title(odd.platform), "Steam Deck");
    std::filesystem::remove(path);
    EXPECT_EQ(Device::version_text({"20250102T000000Z", "1.4", "windows"}), "v1.4 · Windows");
    EXPECT_EQ(Device::version_text(odd), "dev build");
    EXPECT_TRUE(Device::is_newer("20250102T000000Z", "20250101T235959Z"));
    EXPECT_FALSE(Device::is_newer("20250102T000000Z", "dev"));
}

TEST(FrameStats, tell_of_the_last_frames) {
    FrameStats stats;
    EXPECT_EQ(stats.details_text(), "—");
    stats.frame(9.0, 0, 0, 0, 0);
    for (size_t i = 0; i < FrameStats::KEEP; ++i) stats.frame(0.020, 4000, 1000, 5000, 500);
    EXPECT_EQ(stats.details_text(),
              "50 fps · 20.0 ms · worst 20.0 ms\n"
              "game 4.0 · rivals 1.0 · view 5.0 · interface 0.5 · other 9.5 ms\n"
              "graphics card — · 0 draws · 0.00 M triangles");
}
