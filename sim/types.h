#pragma once
#include <array>
#include <cstdint>
#include <string_view>

#include "engine/core/members.h"
#include "engine/core/vec2.h"

class World;

// What all modules of the match speak of. Everything that lives in columns is known by its slot; a slot is used again,
// so whoever remembers one remembers its generation too.

inline constexpr double DT = 0.1;          // seconds a step
inline constexpr double CELL_SIZE = 2.0;   // metres a cell
inline constexpr int32_t RESOURCES = 5;    // food, wood, stone, gold, iron: a side's amounts stand at side * 5 + resource
inline constexpr int32_t ABSENT = INT32_MIN;

struct Ref {
    int32_t slot = -1;
    int32_t generation = -1;
    bool operator==(const Ref &) const = default;
    MEMBERS(slot, generation)
};

// A target in one number: a unit's slot, -1 for none, or a building's slot as -2 - slot.
using TargetCode = int32_t;
constexpr TargetCode building_target(int32_t building) { return -2 - building; }
constexpr bool is_building_target(TargetCode code) { return code <= -2; }
constexpr int32_t building_of(TargetCode code) { return -2 - code; }

enum Resource : int32_t { FOOD, WOOD, STONE, GOLD, IRON };
using Price = std::array<float, RESOURCES>;

enum UnitOrder : uint8_t { NO_ORDER, MOVE, ATTACK_MOVE, ATTACK };
constexpr bool is_walk(UnitOrder order) { return order == MOVE || order == ATTACK_MOVE; }
constexpr bool is_fight(UnitOrder order) { return order == ATTACK || order == ATTACK_MOVE; }
enum class Task : uint8_t { IDLE, MOVE, GATHER, CARRY_BACK, BUILD, REPAIR, FARM, FIGHT, ENTER, SHELTER, RETURN };
enum class TargetKind : uint8_t { NONE, POSITION, SITE, FOREST, BUILDING, UNIT };
// What a citizen gathers from. The numbers are those of the target kinds.
enum class SourceKind : uint8_t { NONE = 0, SITE = 2, FOREST = 3, PLOT = 4 };
enum class Anim : uint8_t { IDLE, WALK, ATTACK, DIE, GATHER, CARRY };
enum class Stance : uint8_t { AGGRESSIVE, HOLD_GROUND, DEFENSIVE, NO_ATTACK };
enum Domain : uint8_t { LAND, WATER, AIR };
enum CellCode : uint8_t { OPEN_GROUND, FOREST_GROUND, CLOSED_GROUND, SHALLOW_GROUND };

// The answer to an order or a question: an empty reason means yes. The reasons are texts that live as long as the
// program; the interface turns each into a message.
struct Verdict {
    std::string_view reason;
    bool ok() const { return reason.empty(); }
    bool operator==(const Verdict &) const = default;
};
