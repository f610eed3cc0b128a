#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "sim/event.h"
#include "sim/orders/command.h"
#include "sim/types.h"
#include "sim/work/forest_edge.h"

struct PendingOrder {
    int32_t player = -1;
    Command command;
    MEMBERS(player, command)
};

// The one door for every side's orders.
class MatchApi {
public:
    static constexpr const char *HIDDEN_UNIT_IDS[] = {"chariot"};
    static constexpr const char *DIRECT_ONLY_BUILDINGS[] = {"town_centre", "farm_plot"};
    static constexpr int32_t AGE_CEILING = 9;

    std::vector<PendingOrder> pending;
    ForestEdge forest_edge;

    static bool valid_ref(const World &w, Ref ref, bool building = false);
    // Why the order can't be given, or "": first whether its units and building live and are the player's own (the subject),
    // then what it wants of them (the action). Asked when an order is given and again when its turn comes.
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    std::string_view validate_subject(const World &w, int32_t player, const Command &command) const;
    std::string_view validate_action(const World &w, int32_t player, const Command &command) const;
    std::string_view order(World &w, int32_t player, const Command &command);
    void apply(World &w);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    std::string_view unit_trainable(const World &w, int32_t player, std::string_view id) const;
    std::string_view building_buildable(const World &w, int32_t player, std::string_view id) const;
    PlacementVerdict wall_cells(const World &w, int32_t player, int32_t from, int32_t to) const;
    static std::vector<int32_t> wall_line(const World &w, int32_t from, int32_t to);
    std::string fault(const World &w) const;

    MEMBERS(pending, forest_edge)

private:
    std::string_view gather_reason(const World &w, int32_t player, const Command &command) const;
    std::string_view destination_reason(const World &w, int32_t player, const Command &command) const;
    std::string_view attack_reason(const World &w, int32_t player, const Command &command) const;
    void apply_gather(World &w, int32_t player, const Command &command, const std::vector<int32_t> &slots);
    void apply_movement(World &w, int32_t player, const Command &command, const std::vector<int32_t> &slots);
};
