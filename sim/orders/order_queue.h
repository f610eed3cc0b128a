#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/orders/command.h"
#include "sim/types.h"

// Orders that wait for a unit to be free, patrols, and the work that a citizen goes back to.
//
// A queue counts only for the unit that it was given to: the next one in its slot doesn't inherit it.
// A job is what citizens work at: when its turn comes it is ordered like any other, if it can still be done.
class OrderQueue {
public:
    static constexpr int ROOM = 50;  // orders that wait for one unit; what an older save holds beyond that is carried out, too

    struct Entry {
        Command job;              // without units
        TargetCode target = -1;   // of a queued attack
        int32_t target_generation = -1;
        Vec2 aside;               // of the point where a group goes, to the unit's own spot there
        Vec2 from, to;            // the two ends of a patrol
        bool resume = false;      // work that he left for another job and goes back to
        MEMBERS(job, target, target_generation, aside, from, to, resume)
    };
    struct Queue {
        int32_t generation = 0;
        std::vector<Entry> entries;
        MEMBERS(generation, entries)
    };
    // A unit's way ahead, to be drawn.
    struct Plan {
        int32_t slot = -1;
        std::vector<Vec2> points;
        std::vector<std::string> kinds;  // "move", "guard": one a point
    };
    OrderedMap<int32_t, Queue> waiting;
    OrderedMap<int32_t, int64_t> issued_at;  // the step of a unit's latest order: what is queued in that step comes after it

    void tick(World &w);
    static bool idle(const World &w, int32_t slot);  // no target, nobody to ferry, and no order or an attack-move that has arrived
    bool full(const World &w, int32_t slot) const;  // what a citizen goes back to needs no room
    bool busy(const World &w, int32_t slot) const;
    bool citizen_busy(const World &w, int32_t slot) const;  // false for others
    bool has_waiting(const World &w, int32_t slot) const;
    bool only_resume(const World &w, int32_t slot) const;

    Entry entry_for(const World &w, int32_t slot, const Command &command, Vec2 spot, int32_t formation, Vec2 facing) const;
    // The middle of where they will be when their orders so far are carried out.
    Vec2 end_of_way(const World &w, std::span<const int32_t> units) const;
    void add(World &w, int32_t slot, Entry entry);
    void issue(World &w, int32_t slot, const Entry &entry);
    bool issue_job(World &w, int32_t slot, const Entry &entry);  // true when it could be ordered
    // Returns the units that do the job now; for the others it is queued.
    std::vector<Ref> split_job(World &w, const Command &command, const Entry &entry);
    void direct(World &w, int32_t slot);  // an order that puts an end to all others
    void clear(int32_t slot) { waiting.erase(slot); }
    // Whether somebody who would farm now has other jobs to do first. He comes back to the granary after them.
    bool farms_later(World &w, int32_t slot, int32_t granary);
    void drop_resume(const World &w, int32_t slot);  // forgets the work that was left for another job

    std::vector<Plan> plans(const World &w) const;
    std::string fault(const World &w) const;

    MEMBERS(waiting, issued_at, slots)

private:
    void next_job(World &w, int32_t slot);
    void add_job(World &w, int32_t slot, const Entry &entry);

    Memo<std::vector<int32_t>> slots;
};
