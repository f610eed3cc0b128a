#include "player/device.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/letters.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "player/launch.h"

std::string Device::forced_profile;
float Device::forced_pixel_ratio = 0.0f;

static bool forced(std::initializer_list<std::string_view> profiles) {
    return contains(profiles, Device::forced_profile);
}

bool Device::is_web() { return forced_profile.empty() ? Page::exists() : forced_profile.starts_with("web"); }
bool Device::is_mobile() { return forced_profile == "android"; }

std::string Device::browser_os() {
    if (!is_web()) return "native";
    static const std::string OS = Page::evaluate(R"js((() => {
        const agent = navigator.userAgent;
        if (/Android/.test(agent)) return "android";
        if (/iPhone|iPad|iPod/.test(agent)) return "ios";
        if (/Macintosh|Mac OS/.test(agent)) return "macos";
        if (/Windows/.test(agent)) return "windows";
        return /Linux|X11|BSD/.test(agent) ? "linuxbsd" : "web";
    })())js", "web");
    return OS;
}

bool Device::is_phone() {
    if (!forced_profile.empty()) return forced({"web_phone", "android"});
    return is_web() && (browser_os() == "android" || browser_os() == "ios");
}

// A tablet may call itself a desktop computer; no desktop computer of that make has a touch screen.
bool Device::is_tablet() {
    if (!forced_profile.empty()) return forced_profile == "web_tablet";
    if (!is_web() || browser_os() != "macos") return false;
    static const bool FINGERS = std::atoi(Page::evaluate("navigator.maxTouchPoints || 0", "0").c_str()) > 1;
    return FINGERS;
}

bool Device::has_touchscreen(const Window &window) {
    return forced_profile.empty() ? window.has_touchscreen() : forced({"web_phone", "web_tablet", "android"});
}
bool Device::prefers_touch(const Window &window) { return !is_native_desktop() && has_touchscreen(window); }

float Device::pixel_ratio(const Window &window) {
    if (forced_pixel_ratio > 0.0f) return forced_pixel_ratio;
    return window.is_headless() ? 1.0f : std::clamp(window.pixel_ratio(), 1.0f, 4.0f);
}
Point Device::size_in_points(const Window &window) { return window.size() / pixel_ratio(window); }
bool Device::upright_phone(Point view) { return is_phone() && view.y > view.x; }

void Device::ask_landscape() {
    if (!Page::exists() || !is_phone()) return;
    Page::evaluate(R"js((async () => {
        try {
            const page = document.documentElement;
            if (!document.fullscreenElement && page.requestFullscreen) await page.requestFullscreen({navigationUI: "hide"});
            if (screen.orientation && screen.orientation.lock) await screen.orientation.lock("landscape");
        } catch (refused) {}
    })(), "")js");
}

Device::Insets Device::capped(Insets i, Point window) {
    const float across = window.x * MAX_INSET_SHARE, down = window.y * MAX_INSET_SHARE;
    return i.left > across || i.right > across || i.top > down || i.bottom > down ? Insets() : i;
}

Device::Insets Device::insets_from(Rect safe, Point window) {
    if (!safe.has_area() || window.x <= 0.0f || window.y <= 0.0f) return {};
    const Point end = safe.end();
    return capped({std::max(0.0f, safe.position.x), std::max(0.0f, safe.position.y), std::max(0.0f, window.x - end.x),
                   std::max(0.0f, window.y - end.y)},
                  window);
}

// In the page's own pixels: from an element whose padding is what the browser calls unsafe.
static Device::Insets page_insets() {
    const std::string told = Page::evaluate(R"js((() => {
        try {
            const probe = document.createElement("div");
            probe.style.cssText = "position:fixed;left:0;top:0;visibility:hidden;padding:env(safe-area-inset-top) " +
                "env(safe-area-inset-right) env(safe-area-inset-bottom) env(safe-area-inset-left)";
            document.body.appendChild(probe);
            const style = getComputedStyle(probe);
            const sides = [style.paddingLeft, style.paddingTop, style.paddingRight, style.paddingBottom];
            probe.remove();
            return sides.map(side => parseFloat(side) || 0).join(",");
        } catch (fault) { return "0,0,0,0"; }
    })())js", "0,0,0,0");
    Device::Insets i;
    const int read = std::sscanf(told.c_str(), "%f,%f,%f,%f", &i.left, &i.top, &i.right, &i.bottom);
    return read == 4 ? i : Device::Insets();
}

Device::Insets Device::safe_insets(const Window &window) {
    if (!is_web() || !Page::exists()) return {};
    static Point read_for{-1, -1};
    static Insets read;
    const Point size = window.size();
    if (size != read_for) {
        const float ratio = pixel_ratio(window);
        const Insets i = page_insets();
        read = {i.left * ratio, i.top * ratio, i.right * ratio, i.bottom * ratio};
        read_for = size;
    }
    return capped(read, size);
}

Device::Insets Device::safe_margins(Insets i, Point canvas, Point window) {
    if (window.x <= 0.0f || window.y <= 0.0f) return {};
    const float across = canvas.x / window.x, down = canvas.y / window.y;
    return {i.left * across, i.top * down, i.right * across, i.bottom * down};
}

Device::Build Device::read_build_info(const std::string &path) {
    Build build;
    build.platform = guess_platform();
    const std::optional<Value> document = parse_json(read_resource(path).value_or(""));
    if (!document) return build;
    const auto take = [&](const char *key, std::string &into) {
        if (const std::string_view text = trimmed((*document)[key].text()); !text.empty()) into = text;
    };
    take("build", build.build);
    take("version", build.version);
    take("platform", build.platform);
    return build;
}

const Device::Build &Device::build_info() {
    static const Build OURS = read_build_info();
    return OURS;
}

std::string Device::guess_platform() {
    if (is_mobile()) return "android";
    if (is_web() || Page::exists()) return "web";
#if defined(_WIN32)
    return "windows";
#elif defined(__APPLE__)
    return "macos";
#else
    return "linux";
#endif
}

bool Device::update_check_wanted(const Window &window, std::string_view smoke_flag) {
    return !is_web() && !window.is_headless() && (smoke_flag.empty() || !Launch::has_flag(smoke_flag));
}

std::string Device::platform_title(const std::string &platform) {
    constexpr const char *TITLES[][2] = {{"windows", "Windows"}, {"macos", "macOS"}, {"android", "Android"},
                                         {"linux", "Linux"},     {"ios", "iOS"},     {"web", "Web"}};
    for (const auto &row : TITLES)
        if (platform == row[0]) return row[1];
    std::string title = platform;
    for (size_t i = 0; i < title.size(); ++i) {
        if (title[i] == '_') title[i] = ' ';
        if (i == 0 || title[i - 1] == ' ') title[i] = upper(title[i]);
    }
    return title;
}

std::string Device::version_text(const Build &build) {
    if (build.build == "dev" || build.build.empty()) return "dev build";
    return "v" + (build.version.empty() ? "?" : build.version) + " · " + platform_title(build.platform);
}

bool Device::is_stamp(std::string_view text) {
    constexpr std::string_view FORM = "00000000T000000Z";
    if (text.size() != FORM.size()) return false;
    for (size_t i = 0; i < FORM.size(); ++i)
        if (FORM[i] == '0' ? text[i] < '0' || text[i] > '9' : text[i] != FORM[i]) return false;
    return true;
}

bool Device::is_newer(std::string_view remote, std::string_view local) { return is_stamp(remote) && is_stamp(local) && remote > local; }
