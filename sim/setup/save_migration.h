#pragma once
#include <cstdint>
#include <string>
#include <string_view>

class World;

// Saves of the first version come from a ladder of eight ages and from older tables.
namespace SaveMigration {

inline constexpr int32_t VERSION = 2;

int32_t age(int32_t old);  // anything that was no age stays as it is

// World::restore() for a save of the first version: `w` is a match of today, made from the same settings.
std::string restore(World &w, std::string_view bytes);

// Its two steps: right after reading, and once the state is known to be sound. What follows from the content is taken
// from today's.
void world(World &old, const World &present);
void finish(World &w);

}  // namespace SaveMigration
