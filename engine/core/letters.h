#pragma once
#include <string>
#include <string_view>
#include <vector>

// Plain letters, whatever language the machine speaks.
constexpr char upper(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }
constexpr char lower(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter; }

inline std::string capitals(std::string text) {
    for (char &letter : text) letter = upper(letter);
    return text;
}

// "a,b" gives "a" and "b", "" a single empty part.
inline std::vector<std::string> parts(std::string_view text, char between) {
    std::vector<std::string> found{""};
    for (const char letter : text)
        if (letter == between) found.emplace_back();
        else found.back() += letter;
    return found;
}

// Without the spaces and line ends around it.
constexpr std::string_view trimmed(std::string_view text) {
    constexpr std::string_view SPACES = " \t\r\n";
    const size_t first = text.find_first_not_of(SPACES);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(SPACES) - first + 1);
}
