#pragma once
#include <string_view>

#include "engine/core/files.h"

// Whether this file ships with the game.
inline bool is_delivered(std::string_view path) { return has_resource(path); }
