#pragma once
#include <string>
#include <string_view>

// The page around the game in a browser. On the desktop there is none: questions answer the fallback.
namespace Page {
bool exists();
// Runs script text in the page and gives its result as text.
std::string evaluate(const std::string &script, std::string_view fallback = "");
// window[name] = the parsed JSON.
void publish(std::string_view name, const std::string &json);
}  // namespace Page
