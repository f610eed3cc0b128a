#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "data/resource_names.h"
#include "engine/core/ordered_map.h"
#include "engine/core/shared.h"
#include "sim/buildings/building_state.h"
#include "sim/event.h"
#include "sim/realm/market.h"
#include "sim/types.h"

// A unit or building as the rivals remember it: a slot that is used again gives another key.
using UnitKey = int64_t;
constexpr UnitKey key_of(Ref ref) { return int64_t(ref.slot) << 32 | uint32_t(ref.generation); }

enum SiteKind : uint8_t { FORAGE, HERD, FISH, STONE_SITE, GOLD_SITE, IRON_SITE };

// An alert of the own side: what the step's event says, without its details.
struct Heard {
    EventKind kind = EventKind::ATTACKED;
    int64_t step = 0;
    Vec2 position;
    Ref subject, target;
    MEMBERS(kind, step, position, subject, target)
};

// All that a rival knows when it decides: everything of its own, and of the others what it sees or remembers. Every list
// goes by rising slot, site or cell, so that the first of equals is the same for all peers.
struct RivalView {
    struct Unit {
        Ref ref;
        int32_t type = -1;
        std::string_view role;         // "citizen", "melee", "scout", ...
        Vec2 position;
        Task task = Task::IDLE;
        TargetKind target_kind = TargetKind::NONE;
        int32_t target = -1, target_generation = -1;  // a site, a cell, a building or a unit
        int32_t carried = -1;          // the resource, -1 for none
        double carried_amount = 0.0;
        bool exploring = false;
        double health = 1.0;           // share of what it can have
        UnitOrder order = NO_ORDER;
        TargetCode aim = -1;

        // At work that no plan interrupts.
        bool busy() const {
            return task == Task::BUILD || task == Task::REPAIR || task == Task::FARM || task == Task::ENTER || task == Task::SHELTER;
        }
        bool gathering() const { return task == Task::GATHER || task == Task::CARRY_BACK; }
    };
    struct Enemy {
        Ref ref;
        int32_t type = -1;
        std::string_view role;
        Vec2 position;
        double health = 1.0;
        int32_t owner = -1;
    };
    struct Passenger {
        int32_t type = -1;
        std::string_view role;
        Ref ship;
    };
    struct Queued {
        QueueKind kind = QueueKind::EMPTY;
        int32_t type = -1;             // of a unit in training: its kind
        int32_t reserved = 0;          // population
    };
    struct Building {
        Ref ref;
        int32_t type = -1;
        std::string_view id;
        Vec2 position;                 // its centre
        int32_t cell = -1;             // its lowest corner
        double progress = 0.0;
        std::vector<Queued> queue;
        RallyKind rally_kind = RallyKind::NONE;
        int32_t rally_target = -1;
        int32_t moved_in = 0;
        int32_t plot_parent = -1, plot_generation = -1;  // a field's granary
        bool finished() const { return progress >= 1.0; }
    };
    struct Site {
        int32_t slot = -1;
        SiteKind kind = FORAGE;
        Vec2 position;
        double amount = 0.0;
    };
    struct KnownBuilding {             // of an enemy, as last seen
        std::string_view kind;
        int32_t owner = -1;
        Vec2 position;
        int32_t cell = -1, slot = -1, generation = -1;
        double progress = 0.0;
    };

    int64_t step = 0;
    int32_t age = 0, population = 0;
    int32_t limit = 0;                 // the room that the buildings give
    int32_t hardcap = 0;               // of the match; 0 for none
    std::array<double, RESOURCES> resources{};
    Market::Prices market;
    std::vector<Unit> units;           // citizens
    std::vector<Unit> soldiers;        // everybody else: scouts, ships and traders too
    OrderedMap<int32_t, int32_t> cargo;  // how many are aboard a ship
    std::vector<Passenger> passengers; // those who are no citizens
    std::vector<Enemy> enemies;        // in sight now; wild animals too
    std::vector<Heard> events;
    std::vector<Building> buildings;   // unfinished ones too
    std::vector<Site> sites;           // with something left, as far as is known
    Shared<int32_t> forests;           // cells with wood, as far as is known
    std::vector<KnownBuilding> enemy_buildings;
    Shared<Vec2> frontier;             // where the explored land ends
    int32_t width = 0;                 // cells a side of the map

    Vec2 centre(int32_t cell) const { return {float((cell % width + 0.5) * 2), float((cell / width + 0.5) * 2)}; }
    double metres() const { return width * CELL_SIZE; }
    const Site *site(int32_t slot) const {  // null when it is empty or unknown
        const auto at = std::lower_bound(sites.begin(), sites.end(), slot, [](const Site &s, int32_t slot) { return s.slot < slot; });
        return at != sites.end() && at->slot == slot ? &*at : nullptr;
    }
};
