#include "ui/menus/save_lines.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "engine/core/letters.h"
#include "player/keys.h"
#include "ui/menus/menus.h"
#include "ui/texts/strings.h"

std::string Saves::describe(const Entry &entry, const std::string &map_name, const std::string &age_name) {
    const Info info = entry.info.value_or(Info());
    std::string text;
    const auto part = [&](const std::string &more) { text += (text.empty() ? "" : " · ") + more; };
    if (!map_name.empty()) part(info.size > 0 ? map_name + " " + std::to_string(info.size) + " m" : map_name);
    if (!age_name.empty()) part(age_name);
    if (info.seconds >= 0) part(Menus::clock_text(info.seconds));
    constexpr const char *MONTHS[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const std::time_t saved = std::time_t(info.saved_at);
    std::tm day{};
    if (const std::tm *local = std::localtime(&saved)) day = *local;
    char written[64];
    std::snprintf(written, sizeof written, "%d %s %02d:%02d", day.tm_mday, MONTHS[day.tm_mon % 12], day.tm_hour, day.tm_min);
    part(written);
    return text;
}

std::string save_name(const Saves::Entry &save) {
    const std::string own = "slot_" + save.slot;  // of those that the game fills by itself
    return Strings::has(own) ? Strings::text(own) : Strings::format_text("slot_n", save.slot);
}

std::string save_line(const Saves::Entry &save) {
    if (!save.fault.empty()) return Strings::text(save.fault) + " · " + Saves::describe(save, "", "");
    const Saves::Info info = save.info.value_or(Saves::Info());
    const std::string map = "map_" + info.map;
    std::string age;
    if (info.age >= 0) {
        const Content &content = *Content::shipped();
        const std::vector<std::string> &ages = content.ages().ids;
        age = Strings::resolve(ages[size_t(std::min(info.age, int32_t(ages.size()) - 1))], &content);
        if (!age.empty()) age[0] = upper(age[0]);
    }
    return Saves::describe(save, !info.map.empty() && Strings::has(map) ? Strings::text(map) : "", age);
}

std::string hotkey_help() {
    if (Keys::is_default()) return Strings::text("hotkeys");
    const std::vector<std::string> labels = Keys::help_labels();
    const std::vector<Strings::Filling> values(labels.begin(), labels.end());
    return Strings::format_text("hotkeys_bound", std::span<const Strings::Filling>(values));
}
