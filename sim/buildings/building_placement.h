#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/members.h"
#include "mapgen/map_data.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Where a building may stand, and its foundations. A footprint is told by its cell of lowest x and z and listed row by
// row; a foundation can be walked over until the first builder begins.
class BuildingPlacement {
public:
    static constexpr int32_t SHORE_CELLS = 4;   // to sail on, round a building of the shore
    static constexpr double CLEARANCE_M = 0.8;  // from the next one, for who walks off a footprint

    // The verdict on every cell, and why the whole can't stand there: first what holds everywhere, then the first cell
    // refused, the shore, the price. Fields are laid by their granary alone.
    PlacementVerdict query(const World &w, int32_t player, std::string_view id, int32_t cell, bool by_granary = false) const;
    std::string_view refusal_anywhere(const World &w, int32_t player, std::string_view id) const;
    PlacementVerdict wall_query(const World &w, int32_t player, std::span<const int32_t> line) const;

    int32_t place(World &w, int32_t player, std::string_view id, int32_t cell, bool by_granary = false);  // paid; or -1
    bool start_work(World &w, int32_t building);                 // makes it solid; false while somebody has yet to leave it

    int32_t occupant(const World &w, int32_t cell) const;  // the building on a cell, -1 none
    // The walls of the side that a gate on these cells replaces: one a cell, or none.
    std::vector<int32_t> gate_walls(const World &w, int32_t player, std::span<const int32_t> footprint) const;

    int32_t facing_side(const World &w, std::span<const int32_t> footprint) const;  // 0 +z, 1 +x, 2 -z, 3 -x, -1 none
    std::vector<int32_t> facing_cells(const World &w, std::span<const int32_t> footprint) const;
    std::vector<int32_t> shore_cells(const World &w, std::span<const int32_t> footprint) const;

    MEMBERS(occupants, standing)

private:
    // Who makes room for the host's building. Enemies do when work begins, not before: planning costs nothing, and would
    // scatter an army.
    enum class Leaving { FRIENDS, ALL };
    // Sends them off the footprint, and the host's people out of nooks of up to `nook` cells that it would close; false, and
    // nobody moves, when one of them finds no place.
    bool clear(World &w, int32_t host, std::span<const int32_t> footprint, Leaving who, size_t nook = 0);
    std::string_view cell_reason(const World &w, int32_t player, int32_t cell, std::span<const int32_t> ignore, bool shore) const;
    Vec2 free_position(const World &w, int32_t unit, int32_t host, std::span<const int32_t> excluded, std::span<const Vec2> planned,
                       bool squeezes) const;
    bool gets_through(const World &w, int32_t unit, int32_t host, Vec2 to) const;

    // Buildings are only ever added at the end and die, so this is brought up to date by the new ones alone.
    struct Occupants {
        std::vector<int32_t> at;  // per cell: the lowest living building when it was last looked at
        int32_t buildings = 0;
        bool overlap = false;     // two living ones on a cell: only where somebody put them there by hand
    };
    mutable Memo<Occupants> occupants;
    Memo<std::vector<std::pair<int32_t, int32_t>>> standing;  // cell and unit, while people are sent away
};
