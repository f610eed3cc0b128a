#pragma once
#include <optional>
#include <string>
#include <string_view>

// What ships with the game, named by its path from the project's folder: "data/source/units.json". Found beside the
// program, in the folder that it was built from, or where VELKORIN_ROOT points.
std::string resource_path(std::string_view path);
// In a page it may still be on its way: see portions.h.
std::optional<std::string> read_resource(std::string_view path);
bool has_resource(std::string_view path);  // also when it is still to come; false for a folder

// What belongs to the player: settings, saves, reports. The page keeps it in the browser.
std::string user_path(std::string_view name);

std::optional<std::string> read_file(const std::string &path);

// Writes beside the old file and replaces it only when every byte has arrived. On any failure the old file stays as
// it was, and the answer is false.
bool write_file(const std::string &path, std::string_view bytes);
