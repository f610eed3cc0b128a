#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Scouts that uncover the map by themselves: one leg after the other to the nearest land that their side has never seen,
// clear of the towers that it remembers, until nothing is left that they can walk to.
class Explore {
public:
    static bool is_scout(const World &w, int32_t slot);
    std::string_view reason(const World &w, const Command &command) const;
    void start(World &w, int32_t player, std::span<const int32_t> slots);
    void stop(int32_t slot) { scouts.erase(slot); }
    void tick(World &w);  // once a step, before the orders of the step are carried out
    std::vector<int32_t> slots() const { return scouts.sorted_keys(); }
    bool has(int32_t slot) const { return scouts.contains(slot); }
    std::string fault(const World &w) const;

    MEMBERS(scouts, regions, labelling, dangers, candidates, passed_over)

private:
    struct Scout {
        int32_t generation = 0, player = -1;
        int32_t tile = -1;              // of sight, which the leg is to uncover; -1 between two legs
        Vec2 goal, heading;             // of the leg, and its direction when it began
        double best = 0.0;              // metres to the goal, the least so far
        int64_t since = 0;              // step of the leg's start or last progress
        int64_t rest = -1;              // no search for a new leg before this step
        std::vector<int32_t> given_up;  // tiles, the oldest first
        MEMBERS(generation, player, tile, goal, heading, best, since, rest, given_up)
    };
    // The tiles fall into regions that can be walked through, each named after its lowest tile. That is worked out once
    // a match, a little in each step.
    struct Labelling {
        bool classified = false;        // every tile is known to be walkable or not
        int32_t cursor = 0, next = 0;   // into the tiles, into the queue
        std::vector<uint8_t> walkable;
        std::vector<int32_t> labels, queue;
        MEMBERS(classified, cursor, next, walkable, labels, queue)
    };
    struct Danger {
        Vec2 centre;
        double radius = 0.0;
    };
    struct Candidate {
        double score = 0.0;
        int32_t tile = -1;
    };
    enum class Choice : uint8_t { SENT, BLOCKED, NONE_LEFT };

    bool goes_on(World &w, int32_t slot, Scout &scout);  // with its leg
    Choice next_leg(World &w, int32_t slot, Scout &scout);
    void find_candidates(const World &w, Vec2 here, const Scout &scout, int32_t region);
    bool send(World &w, int32_t slot, Scout &scout, int32_t tile, Vec2 point);
    static void give_up(const World &w, Scout &scout, int32_t tile, bool wide);
    Vec2 leg_point(const World &w, int32_t player, Vec2 here, int32_t tile, int32_t region) const;  // or NOWHERE

    void find_dangers(const World &w, int32_t player);
    bool in_danger(Vec2 at) const;
    bool crosses_danger(Vec2 from, Vec2 to) const;

    void label(const World &w, int32_t work);
    int32_t region_of(const World &w, int32_t tile) const;
    int32_t region_near(const World &w, int32_t tile) const;

    OrderedMap<int32_t, Scout> scouts;       // by slot
    Unhashed<std::vector<int32_t>> regions;  // a label a tile, -1 where nobody walks; empty until all are known
    Unhashed<Labelling> labelling;
    // Of the search that is under way.
    Memo<std::vector<Danger>> dangers;
    Memo<std::vector<Candidate>> candidates;
    Memo<std::vector<uint8_t>> passed_over;  // a tile: 1 when the scout has given it up
};
