#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "ui/data/war_input.h"

// What the player did on the interface:
//
//     data.dispatch({.action = HudIntent::COMMAND, .request = button.request});
//     data.dispatch({.action = HudIntent::UNQUEUE, .id = "clubman", .count = 5});
struct HudIntent {
    enum Action : uint8_t {
        COMMAND,         // request: of a button
        UNQUEUE,         // id, count: units off the queues of the chosen buildings
        CANCEL_QUEUE,    // index: a place in the chosen building's queue
        RALLY,           // a click on the map shall say where
        RESIGN,
        IDLE_CITIZEN,    // choose the next one
        IDLE_SOLDIER,
        IDLE_BUILDING,
        FIND_BUILDING,   // id: choose the next building of a kind
        ALL_SOLDIERS,
        CHOOSE_SAVED,    // index: of a saved group, 1 to 9
        SAVE_CHOSEN,     // index: as that group
        HOLD_SHIFT,      // for fingers: once more lets it go
        SELECT_GROUP,    // id: keep only the chosen units of a kind
        TAB,             // id
        PAGE,            // the next one over all tabs
        MINIMAP,         // point, in shares of the map: look there
        MINIMAP_ORDER,   // point, in shares of the map: go there
        NOTICE,          // point, in metres: look there
        TRIBUTE_OPEN,    // opens and closes the card
        TRIBUTE,         // seat, resource, amount
    };

    Action action = COMMAND;
    WarInput::Request request{};
    std::string id{};
    int32_t index = -1;
    int32_t count = 1;
    Vec2 point{};
    int32_t seat = -1, resource = -1;
    double amount = 0.0;

    bool operator==(const HudIntent &) const = default;
};
std::string_view name_of(HudIntent::Action action);  // "cancel_queue"
