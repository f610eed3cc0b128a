#pragma once
#include <cstdint>
#include <string>
#include <string_view>

class Value;
class World;

// Saves of the first version come from a ladder of eight ages and from older tables.
namespace SaveMigration {

inline constexpr int32_t VERSION = 2;

int32_t age(int32_t old);  // anything that was no age stays as it is

// Small documents beside the saves say how many ages they count; the first ones said nothing.
inline constexpr int64_t AGES = 10;
bool counts_old_ages(const Value &document);

// World::restore() for a save of the first version: `w` is a match of today, made from the same settings.
std::string restore(World &w, std::string_view bytes);

// Its two steps: right after reading, and once the state is known to be sound. What follows from the content is taken
// from today's.
void world(World &old, const World &present);
void finish(World &w);

}  // namespace SaveMigration
