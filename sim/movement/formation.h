#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/types.h"

// Lines and columns: who stands where, and which way they face when they have arrived.
//
//     line                          column
//     ^  rider  front front front  rider      rider rider
//     |  rider  spear spear spear  rider      front front
//     |         archer archer                 spear archer
//
// Ranks stand behind each other in the order below; in a line, riders stand on both wings. Afterwards the group is
// looked after until it has settled: who was pushed off his spot is sent back, who stands on it turns to the front.
class Formation {
public:
    enum Code : int32_t { NONE, LINE, COLUMN };
    enum Rank : int8_t { FRONT, SPEAR, RANGED, SIEGE, REAR, MOUNTED };

    Rank class_of(const World &w, int32_t kind) const;
    static int32_t files_for(int32_t formation, int32_t count);

    // Where the group's front is: where it is wanted, or the way to its target.
    static Vec2 front(const World &w, std::span<const int32_t> units, Vec2 position, Vec2 facing);
    // Writes the units' spots, by slot, adds them to `placed`, and answers who is left without one.
    std::vector<int32_t> line_up(const World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 forward,
                                 std::vector<Vec2> &placed, std::vector<Vec2> &spots) const;
    // The same for who sets out now; he is then looked after.
    std::vector<int32_t> place(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing,
                               std::vector<Vec2> &placed);
    void tick(World &w);
    void forget(std::span<const int32_t> units);
    // Stands on its spot and gives way to nobody: bodies that can't step sideways wouldn't find back.
    bool rooted(const World &w, int32_t slot) const;

    std::string fault(const World &w) const;

    struct Member {
        int32_t generation = 0;
        double angle = 0.0;   // the formation's heading
        Vec2 spot;            // infinite when there was no room for one
        int32_t march = 0;    // the same for all who were placed together
        int32_t tries = 0;    // how often it was sent back
        int32_t since = -1;   // step since which it has waited off its spot
        int32_t formation = NONE;
        MEMBERS(generation, angle, spot, march, tries, since, formation)
    };
    OrderedMap<int32_t, Member> members_of;  // by unit slot
    int32_t marches = 0;
    mutable Memo<std::vector<int8_t>> ranks;  // by unit kind, -1 while nobody asked

    struct Care {  // lists of a tick
        std::vector<int32_t> walkers, done, returning, busy;
    };
    Memo<Care> care;

    MEMBERS(members_of, marches, ranks, care)

private:
    struct Layout;
    Layout lay_out(const World &w, std::span<const int32_t> units, int32_t formation, Vec2 centre, Vec2 forward,
                   Vec2 right) const;
};
