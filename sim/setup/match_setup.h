#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "sim/types.h"

class Content;
class MapData;
struct WorldSettings;

// From a map and the settings to a world that is ready for its first step. Everything is made in a fixed order and
// without a random number, so slots are the same on every machine.
namespace Setup {

inline constexpr int32_t MIN_SEATS = 2, MAX_SEATS = 8;  // the wild one not counted

struct SettingsVerdict {
    std::string_view reason;
    int32_t players = 0, starts = 0;
    int32_t start_age = 0, end_age = 0;
    bool ok() const { return reason.empty(); }
};
std::string_view validate_age_range(int32_t start_age, int32_t end_age, int32_t ladder_size = 10);
SettingsVerdict validate_settings(const WorldSettings &settings, const MapData *map, int32_t ladder_size = 10);

int32_t fixture_start_age(const Content &content);
void configure(World &w, const MapData &map, const WorldSettings &settings);

// The cells that a side can reach from a point, nearest first.
std::vector<int32_t> reachable(const World &w, Vec2 from, int32_t player);
// The latest member of a unit's line that the age allows.
std::string line_member(const World &w, std::string id, int32_t age);
int32_t add_building(World &w, int32_t player, std::string_view id, int32_t cell);

}  // namespace Setup
