#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "sim/setup/match_settings.h"
#include "ui/menus/menus.h"

// The match that the new-game card drafts. Whatever is changed, every seat keeps one level, one colour of its own and one
// choice of team, and the map is large enough for all.
struct NewGameDraft {
    MatchSettings match;               // its levels and colours are by seat; its teams are made by settings()
    std::vector<int32_t> team_choices; // by seat: 0 for none, else 1 to 4
    int32_t ages = 10;                 // offered ones
    std::vector<int32_t> guests;       // by seat: the friend's number in the room, or -1

    static NewGameDraft from(const MatchSettings &last, int32_t ages);

    void set_preset(std::string_view id);
    void set_start_age(int32_t age);   // an end age before it moves up
    void move_player(int32_t seat);    // each seat keeps its colour
    void set_colour(int32_t seat, int32_t colour);  // whoever has it takes the seat's old one
    void close_seat(int32_t seat);
    void set_sides(int32_t sides);
    void set_map(const Menus::MapChoice &choice);   // what a map code says
    void seat_guests(const std::map<int32_t, int32_t> &seats);  // by friend; who moves takes his colour and team along

    MatchSettings settings() const;
    std::string refusal() const;       // the id of the text that says why this can't be played, or ""
    Value::Dict parameters() const;    // for the match that starts
};
