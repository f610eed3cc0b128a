#pragma once
#include <optional>
#include <string>
#include <string_view>

std::string compress(std::string_view bytes, int level = 3);

// Nothing when the bytes are damaged or would unpack to more than `limit`: they may come from a stranger.
std::optional<std::string> decompress(std::string_view bytes, size_t limit);
