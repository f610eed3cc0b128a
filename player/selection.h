#pragma once
#include <vector>

#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// What the player has chosen: units (other sides' too), or buildings of one kind, or a resource site.
struct Selection {
    std::vector<Ref> units;
    Ref building;            // commands go to this one
    std::vector<Ref> also;   // further buildings of its kind
    int32_t site = -1;

    bool has_building() const { return building.slot >= 0; }
    bool is_empty() const { return units.empty() && !has_building() && also.empty() && site < 0; }
    bool operator==(const Selection &) const = default;
    MEMBERS(units, building, also, site)

    // The beginning of every command and question about the selection.
    Command as_command() const {
        Command command;
        if (!units.empty()) command.units = units;
        if (has_building()) command.building = building;
        if (!also.empty()) command.also = also;
        if (site >= 0) command.site = int64_t(site);
        return command;
    }
};

// What was put on the digit keys.
using ControlGroups = OrderedMap<int32_t, Selection>;
