#include "player/launch.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/core/contains.h"
#include "engine/core/letters.h"
#include "engine/platform/page.h"

static std::vector<std::string> given;

namespace {

// A new parameter needs a row here. Its values: words, a range of numbers, or anything for a <word>. With ",..." behind them
// it takes one for each side.
struct Parameter {
    const char *name, *values, *about;  // one without words about it is for tools
};
constexpr Parameter PARAMETERS[] = {
    {"scene", "<name>", "what to open in place of the title screen"},
    {"seed", "0-2147483647", "of the land and of all chance"},
    {"map", "continental|plains|highlands|forest|great_rivers|coast|mediterranean|islands|team_islands|arena|black_forest|gold_rush|nomad|random", "the kind of land"},
    {"size", "256|384|512|640|768", "metres along each side of the map"},
    {"sides", "2-8", "how many play"},
    {"player", "0-7", "the seat of the player"},
    {"rival", "none|easy|standard|hard", "how well the computer plays"},
    {"levels", "none|easy|standard|hard,...", "the same for each side by itself, the player's own included"},
    {"teams", "0-8,...", "the team of each side: 1,1,2,2"},
    {"colours", "0-7,...", "the colour of each side, each another one"},
    {"start_age", "0-9", "the age in which all begin"},
    {"end_age", "0-9", "the last age"},
    {"population_cap", "150|200|300|400", "how many people a side can have"},
    {"resource_level", "low|standard|high", "what each side begins with"},
    {"landscape", "temperate|steppe|winter", "how the land looks"},
    {"wildlife", "on|off", "whether wild animals roam"},
    {"reveal", "normal|explored|visible", "what is known of the map"},
    {"victory", "conquest|score_<minutes>", "how the match is won"},
    {"team_places", "together|random", "where allies begin"},
    {"load_from", "<file>", "a saved game to go on with"},
    {"view", "full|flat", "how the match is drawn"},
    {"at", "<x,z>", "the place on the map that is looked at first, in metres"},
    {"distance", "<metres>", "of the eye from there"},
    {"turbo", "0-100000", "steps in each frame; 0 plays in real time"},
    {"hud", "0|1", "whether the interface is shown over the match"},
    {"width", "1-16384", "of the window, in pixels"},
    {"height", "1-16384", "of the window, in pixels"},
    {"picture", "<file.png>", "draws a picture of the last frame and ends"},
    {"frames", "1-100000000", "how many frames until the picture"},
    {"metrics", "0|1", "shows how fast the game runs"},
    {"relay", "<address>", "the server over which people play together"},
    {"bench", "sim", "measures the simulation of the scene"},
    {"state", "<name>", nullptr},
    {"mode", "<name>", nullptr},
    {"stop_step", "0-2000000000", nullptr},
    {"human", "0-7", nullptr},
    {"rival_level", "none|easy|standard|hard", nullptr},
    {"map_version", "1|2", nullptr},
    {"menu", "start", nullptr},
    {"from_title", "0|1", nullptr},
    {"flat", "0|1", nullptr},
    {"benchmark", "0|1", nullptr},
    {"tour", "0|1", nullptr},
    {"mouse_probe", "0|1", nullptr},
    {"online", "0|1", nullptr},
    {"net_bot", "<name>", nullptr},
    {"drawing_control", "<name>", nullptr},
    {"ui_fixture", "<name>", nullptr},
    {"placement_fixture", "<name>", nullptr},
    {"colour", "0-7", nullptr},
    {"team_preset", "<name>", nullptr},
    {"humans", "<list>", nullptr}};
constexpr const char *FLAGS[] = {"--help", "--headless", "--stress", "--benchmark-quit", "--tolvar-smoke"};

constexpr std::string_view EACH = ",...";

bool fits(std::string_view value, std::string_view allowed) {
    if (allowed.ends_with(EACH)) {
        const std::vector<std::string> all = parts(value, ',');
        allowed.remove_suffix(EACH.size());
        return std::all_of(all.begin(), all.end(), [&](const std::string &one) { return fits(one, allowed); });
    }
    const auto is_number = [](std::string_view text) {
        return !text.empty() && text.size() < 11 && text.find_first_not_of("0123456789") == std::string_view::npos;
    };
    while (!allowed.empty()) {
        const std::string_view word = allowed.substr(0, allowed.find('|'));
        allowed.remove_prefix(std::min(allowed.size(), word.size() + 1));
        const size_t free = word.find('<'), dash = word.find('-');
        if (value == word || (free != word.npos && value.size() > free && value.substr(0, free) == word.substr(0, free))) return true;
        if (dash == word.npos || !is_number(word.substr(0, dash)) || !is_number(value)) continue;
        const int64_t number = std::atoll(std::string(value).c_str());
        if (number >= std::atoll(std::string(word).c_str()) && number <= std::atoll(std::string(word.substr(dash + 1)).c_str())) return true;
    }
    return false;
}

// How many letters must change to make one word of the other; one too many or too few counts twice.
size_t letters_apart(std::string_view a, std::string_view b) {
    std::vector<size_t> row(b.size() + 1);
    for (size_t i = 0; i <= b.size(); ++i) row[i] = 2 * i;
    for (size_t i = 0; i < a.size(); ++i) {
        size_t corner = std::exchange(row[0], 2 * i + 2);
        for (size_t k = 0; k < b.size(); ++k) {
            const size_t changed = corner + (a[i] != b[k]);
            corner = row[k + 1];
            row[k + 1] = std::min({changed, corner + 2, row[k] + 2});
        }
    }
    return row.back();
}

}  // namespace

int Launch::number(const Value::Dict &parameters, std::string_view name, int fallback) {
    const Value *value = parameters.find(name);
    return value ? std::atoi(value->text().c_str()) : fallback;
}

std::string Launch::fault(const std::vector<std::string> &arguments, const Value::Dict &parameters) {
    for (const std::string &argument : arguments) {
        const bool parameter = argument.starts_with("--") && argument.find('=') != std::string::npos;
        if (!parameter && !contains(FLAGS, argument))
            return "Unknown argument " + argument + ": parameters look like --seed=7, and --help lists them";
    }
    for (const Value::Entry &asked : parameters) {
        const auto near = [&](const Parameter &row) { return letters_apart(asked.key, row.name); };
        const Parameter &row = *std::min_element(std::begin(PARAMETERS), std::end(PARAMETERS),
                                                 [&](const Parameter &a, const Parameter &b) { return near(a) < near(b); });
        if (asked.key != row.name)
            return "Unknown parameter --" + asked.key + (near(row) <= 2 ? std::string(": did you mean --") + row.name + "?" : ": --help lists all");
        if (!fits(asked.value.text(), row.values))
            return "Unknown value in --" + asked.key + "=" + asked.value.text() + ": it can be " + row.values;
        if (!std::string_view(row.values).ends_with(EACH)) continue;
        std::vector<std::string> each = parts(asked.value.text(), ',');
        if (const int sides = number(parameters, "sides", 2); int(each.size()) != sides)
            return "--" + asked.key + "=" + asked.value.text() + " is for " + std::to_string(each.size()) + " sides, and " +
                   std::to_string(sides) + " play";
        std::sort(each.begin(), each.end());
        if (asked.key == "colours" && std::adjacent_find(each.begin(), each.end()) != each.end())
            return "--colours=" + asked.value.text() + " gives two sides the same colour";
    }
    return "";
}

std::string Launch::help() {
    std::string text = "velkorin [--parameter=value ...]\n\n";
    for (const Parameter &row : PARAMETERS)
        if (row.about) text += std::string("  --") + row.name + "=" + row.values + "\n        " + row.about + "\n";
    return text + "  --headless\n        plays without a window\n";
}

// "%20" and "+" are a space.
static std::string decoded(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        const bool coded = text[i] == '%' && i + 2 < text.size() && std::isxdigit(uint8_t(text[i + 1])) && std::isxdigit(uint8_t(text[i + 2]));
        if (coded) result += char(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16)), i += 2;
        else result += text[i] == '+' ? ' ' : text[i];
    }
    return result;
}

Value::Dict Launch::parameters(const std::vector<std::string> &arguments, std::string_view query) {
    Value::Dict found;
    for (const std::string &argument : arguments) {
        const size_t equals = argument.find('=');
        if (argument == "--stress") found["scene"] = "stress";
        else if (argument.starts_with("--") && equals != std::string::npos)
            found[argument.substr(2, equals - 2)] = argument.substr(equals + 1);
    }
    if (!query.empty() && query[0] == '?') query.remove_prefix(1);
    while (!query.empty()) {
        const std::string_view part = query.substr(0, query.find('&'));
        query.remove_prefix(std::min(query.size(), part.size() + 1));
        if (part.empty()) continue;
        const size_t equals = std::min(part.find('='), part.size());
        found[decoded(part.substr(0, equals))] = decoded(part.substr(std::min(equals + 1, part.size())));
    }
    return found;
}

void Launch::set_arguments(int count, char **arguments) { given.assign(arguments + std::min(1, count), arguments + count); }
const std::vector<std::string> &Launch::arguments() { return given; }
bool Launch::has_flag(std::string_view flag) { return contains(given, flag); }
Value::Dict Launch::requested_parameters() { return parameters(given, Page::evaluate("location.search")); }
