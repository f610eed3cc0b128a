#pragma once
#include <string>
#include <string_view>

#include "engine/platform/point.h"

class Window;

// What kind of machine the game runs on. One forced profile stands in for all of it, so that any device can be tried on
// any machine.
namespace Device {
inline constexpr const char *PROFILES[] = {"", "desktop", "web", "web_phone", "web_tablet", "android"};
inline constexpr float MAX_INSET_SHARE = 0.25f;  // of the window; a notch that claims more is a mistake

extern std::string forced_profile;     // "" asks the machine
extern float forced_pixel_ratio;       // above 0 stands in for the screen's

bool is_web();
bool is_mobile();                      // a program of its own on a phone
bool is_phone();
bool is_tablet();
inline bool is_native_desktop() { return !is_web() && !is_mobile(); }
bool has_touchscreen(const Window &window);
bool prefers_touch(const Window &window);
inline bool has_keys() { return !is_phone() && !is_tablet(); }
std::string browser_os();              // "native" outside a page

float pixel_ratio(const Window &window);
Point size_in_points(const Window &window);
bool upright_phone(Point view);
void ask_landscape();                  // a phone's page turns to landscape and fills the screen, if it may
inline constexpr double LONG_PRESS_MS = 420;  // a finger that rests so long means more than a tap
inline constexpr int BUZZ_MS = 25;            // of the phone, when it does

// What a notch or round corners take from each edge of the window.
struct Insets {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const Insets &) const = default;
};
Insets insets_from(Rect safe, Point window);
Insets capped(Insets insets, Point window);
Insets safe_insets(const Window &window);                          // in pixels
Insets safe_margins(Insets insets, Point canvas, Point window);    // in the canvas's own units

// Which build this is. Without its document: "dev".
inline constexpr const char *BUILD_INFO = "boot/build_info.json";
struct Build {
    std::string build = "dev", version = "dev", platform;
};
Build read_build_info(const std::string &path = BUILD_INFO);
const Build &build_info();                                         // read once a run
std::string guess_platform();
// A page is always the newest build; `smoke_flag` is an argument of a run that only tries the program out.
bool update_check_wanted(const Window &window, std::string_view smoke_flag = "");
std::string platform_title(const std::string &platform);
std::string version_text(const Build &build);
bool is_stamp(std::string_view text);                              // "20250102T000000Z"
bool is_newer(std::string_view remote, std::string_view local);
}  // namespace Device
