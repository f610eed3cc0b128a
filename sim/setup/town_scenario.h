#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/value.h"
#include "sim/setup/town_layout.h"
#include "sim/world.h"

// A match at its fullest, for measuring: on a generated map, each of four sides has a walled town of 213 buildings, 60
// citizens at work and 90 soldiers on their way to the middle of the map. It is made by the ways that a match has too,
// and tells how: an obstacle stops it with its reason, rather than leaving a smaller world to be measured.
class TownScenario {
public:
    static constexpr int32_t SIDES = 4, UNITS = 600, BUILDINGS = 852;

    explicit TownScenario(int64_t seed = 604);

    World world;
    Value::Dict provenance;  // how it was made; "setup_ok" says whether it may be measured
    std::string failure;     // the obstacle, if there was one

    void completed();             // call it after every step
    Value::Dict observe() const;  // what lives, works and is left
    Value::Dict orders() const;   // what was ordered, and what became of it
    int32_t soldiers_on_the_way() const;

private:
    enum class Job : uint8_t { WHEAT, WOOD, FORAGE_HERD, STONE, GOLD, IRON, SOLDIER };
    static const char *name_of(Job job);
    struct Post {
        Job job;
        const char *unit;
        int32_t site_kind;  // of the map's sites, -1 none
    };
    static Post post(int32_t number);  // of a side's 150

    TownScenario(int64_t seed, const MapData &map);
    void build();
    bool build_town(int32_t player);
    bool build_farm(int32_t player, const TownLayout::Ring &ring);
    int32_t place(int32_t player, const char *id, int32_t cell);
    bool settle(int32_t player);
    bool send_to_work(int32_t player, int32_t number);
    void order(int32_t player, Command command);
    int32_t site_with_room(Vec2 home, int32_t kind);
    std::vector<int32_t> wood_edges(Vec2 home) const;  // the nearest first
    void check_map();
    bool fail(int32_t player, const std::string &reason);
    Value::Dict building_counts() const;

    std::vector<Vec2> homes;
    TownLayout layout;
    std::vector<std::vector<int32_t>> granaries{SIDES};  // building slots
    std::vector<int32_t> woods;                          // of the side that is being settled
    std::vector<Vec2> spawned;                           // per unit slot
    std::vector<Job> jobs;
    std::vector<int32_t> site_users;

    int64_t queued = 0, refused_at_once = 0, refused_later = 0, applied = 0;
    Value::List commands;
};
