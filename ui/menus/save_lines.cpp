#include "ui/menus/save_lines.h"

#include <algorithm>

#include "engine/core/letters.h"
#include "ui/keys.h"
#include "ui/texts/strings.h"

std::string save_line(const Saves::Entry &save) {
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
