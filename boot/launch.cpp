#include "boot/launch.h"

#include <algorithm>
#include <cstdlib>

#include "engine/platform/page.h"

static std::vector<std::string> given;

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
        else if (argument.rfind("--", 0) == 0 && equals != std::string::npos)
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
bool Launch::has_flag(std::string_view flag) { return std::find(given.begin(), given.end(), flag) != given.end(); }
Value::Dict Launch::requested_parameters() { return parameters(given, Page::evaluate("location.search")); }
