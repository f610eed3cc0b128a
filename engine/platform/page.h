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

// What the browser keeps for this site. "" where there is nothing, or where it keeps nothing.
std::string stored(const std::string &name);
void store(const std::string &name, const std::string &text);

// The whole document fills the screen, if the browser lets it.
void set_fullscreen(bool on);
bool is_fullscreen();
}  // namespace Page
