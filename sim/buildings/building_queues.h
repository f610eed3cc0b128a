#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sim/buildings/building_state.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// What buildings make: units, research, ages, rearming and improvements, one after another. Paid when it is queued; a
// unit's room is held from then on. What can't be completed waits at the head, whole, until it can.
class BuildingQueues {
public:
    struct Place {
        int32_t building = -1, index = -1;
    };
    std::vector<int32_t> active;  // buildings with work, in the order in which they got it: so they are advanced

    int32_t count(const World &w, int32_t building) const;
    int32_t reserved(const World &w, int32_t player) const;  // room held by units in training
    bool holds(const World &w, int32_t player, QueueKind kind, int32_t type = -1) const;
    std::string_view train_reason(const World &w, int32_t player, int32_t building, std::string_view id) const;

    bool enqueue(World &w, int32_t building, QueueKind kind, int32_t type, const Price &price, double seconds, int32_t population = 0);
    bool cancel(World &w, int32_t building, int32_t index, bool refund = true, bool notify = true);
    void retire(World &w, int32_t building, bool refund);  // all of it
    void tick(World &w);
    void apply_rally(World &w, int32_t building, int32_t unit);

    // An order to several buildings of a kind goes to the shortest queue, unit by unit; cancelling takes from the
    // longest.
    std::vector<int32_t> producers(const World &w, int32_t player, const Command &command) const;
    int32_t shortest(const World &w, int32_t player, std::span<const int32_t> buildings, std::string_view id) const;
    Place last_of(const World &w, std::span<const int32_t> buildings, int32_t unit_kind) const;

    std::string fault(const World &w) const;

    MEMBERS(active, ticking)

private:
    bool complete(World &w, int32_t building, QueueKind kind, int32_t type);
    bool give_birth(World &w, int32_t building, int32_t unit_kind);

    Memo<std::vector<int32_t>> ticking;
};
