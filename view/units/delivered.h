#pragma once
#include <filesystem>
#include <string_view>

#include "engine/core/files.h"

// Whether this file ships with the game.
inline bool is_delivered(std::string_view path) {
    std::error_code ignored;
    return !path.empty() && std::filesystem::exists(resource_path(path), ignored);
}
