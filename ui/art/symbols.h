#pragma once
#include <span>
#include <string_view>

// The 103 small pictures that stand for everything in the interface, and which of them an id shows.
namespace Symbols {
std::span<const char *const> all();
std::span<const char *const> buildings();  // those of them that are drawn as buildings

// Ids come from content, orders, resources and the interface itself. "" only for "", "unknown" for a stranger.
std::string_view of(std::string_view id);
}  // namespace Symbols
