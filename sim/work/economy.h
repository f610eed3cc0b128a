#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/ordered_map.h"
#include "sim/types.h"
#include "sim/work/citizen_economy_reach.h"
#include "sim/work/work_points.h"
#include "sim/work/work_spots.h"

// Each side's stock, and every citizen's round between his work and the drop-off.
//
// A source is a resource site, a forest cell or a farm plot, and admits only so many citizens. Whoever has one keeps his
// place and his spot there while he carries a load away.
class Economy {
public:
    // What can be gathered: the six kinds of site by their own numbers, then these two.
    enum Yield : int32_t { WOOD_CELL = 6, WHEAT = 7, YIELDS = 8 };

    struct Bonus {
        int32_t citizens = 0;  // moved in
        double share = 0;      // of a load, on top of it
        MEMBERS(citizens, share)
    };
    struct Rules {
        double retarget_radius = 0, shore_fishing_reach = 0;  // metres
        std::array<int32_t, YIELDS> capacity{};               // citizens a source admits
        int32_t granary_citizens = 0;
        double granary_bonus = 0, mine_bonus_reach = 0;
        std::vector<Bonus> mine_bonus;                        // by rising citizens
        int32_t farm_plot = -1, granary = -1, settlement = -1, town_centre = -1;  // building kinds
        MEMBERS(retarget_radius, shore_fishing_reach, capacity, granary_citizens, granary_bonus, mine_bonus_reach,
                mine_bonus, farm_plot, granary, settlement, town_centre)
    };
    Rules rules;
    // Per unit kind.
    std::vector<uint8_t> citizen;
    std::vector<int32_t> population_cost;
    // Per building kind.
    std::vector<int32_t> drop_mask;            // bit r: takes resource r
    std::vector<int32_t> building_population;  // the room that it adds

    // Per unit: what it works on. NONE: nothing.
    std::vector<SourceKind> source_kind;
    std::vector<int32_t> source, forest_origin;  // the forest cell that was clicked, when another is felled
    std::vector<int32_t> work_cell;
    std::vector<Vec2> work_position;             // the spot in it
    std::vector<int32_t> dropoff;                // the building that a carrier goes to, -1 none
    std::vector<double> cargo;                   // the match state shows it as a float

    // Per side and resource. The match state's `resources` show `stock` as floats; when they differ from what was last
    // written there, somebody changed them directly and they win.
    std::vector<double> stock;
    std::vector<float> stock_published;
    std::vector<double> dropped;                 // loads that were lost
    std::vector<double> site_remaining;
    std::vector<int32_t> dropoffs;               // finished buildings that take something, ascending
    WorkPoints points;
    WorkSpots spots;
    EconomyReach reach;

    // Rules and the opening and closing passes of a step.
    void configure(World &w);
    void compile(World &w);
    void unit(World &w, int32_t slot);
    void begin(World &w);
    bool prepare(World &w, int32_t quota);
    void count_unit(World &w, int32_t slot);
    void finish_count(World &w);
    void recount(World &w);

    // Questions about a source.
    static int32_t key(SourceKind kind, int32_t id) { return id * 8 + int32_t(kind); }
    bool available(const World &w, SourceKind kind, int32_t id) const;
    int32_t room(SourceKind kind, int32_t id) const { return reservations.get(key(kind, id), 0); }  // citizens on it
    int32_t maximum(const World &w, SourceKind kind, int32_t id) const { return rules.capacity[size_t(yield(w, kind, id))]; }
    bool has_room(const World &w, SourceKind kind, int32_t id) const {
        return available(w, kind, id) && room(kind, id) < maximum(w, kind, id);
    }
    int32_t resource(const World &w, SourceKind kind, int32_t id) const;
    Vec2 position(const World &w, SourceKind kind, int32_t id) const;
    bool is_plot_of(const World &w, int32_t player, int32_t building) const;
    bool is_citizen(const World &w, int32_t slot) const;
    bool takes(const World &w, int32_t player, int32_t building, int32_t resource) const;  // a finished drop-off of the side

    // The one way in which a side's stock changes: gathering, payment, market, tribute, fishing. Paying clears what is
    // too little to be shown.
    void write_stock(World &w, int32_t player, int32_t resource, double amount, bool paying = false);

    // Gathering.
    static constexpr int32_t KEEP_ORIGIN = -2;
    bool update_citizen(World &w, int32_t slot);  // true: the unit's step is done
    bool assign(World &w, int32_t slot, SourceKind kind, int32_t source, int32_t forest_click = KEEP_ORIGIN);
    bool assign_plot(World &w, int32_t slot, int32_t building);
    void release(World &w, int32_t slot, bool drop_cargo = false);
    void give_up(World &w, int32_t slot);  // he can't get to any work, and says so
    void discard(World &w, int32_t slot);
    bool full(const World &w, int32_t slot) const;

    // Carrying. Up to three places at the buildings that he can get to, none in a skipped cell.
    WorkPointChoice drop_options(const World &w, int32_t slot, std::span<const int32_t> buildings,
                                 std::span<const int32_t> skipped = {}) const;
    int32_t drop_route(World &w, int32_t slot, const WorkPointChoice &options);
    bool hand_in(World &w, int32_t slot, int32_t building);  // at once, wherever it stands
    double drop_bonus(const World &w, int32_t building, SourceKind kind, int32_t id) const;
    static double mine_bonus(std::span<const Bonus> points, int32_t inside);

    void route(World &w, int32_t slot, int32_t cell);
    void route(World &w, int32_t slot, int32_t cell, Vec2 desired);
    void transit(World &w, int32_t slot);  // one step on the way
    std::string fault(const World &w) const;

    MEMBERS(rules, citizen, population_cost, drop_mask, building_population, source_kind, source, forest_origin,
            work_cell, work_position, dropoff, cargo, stock, stock_published, dropped, site_remaining, dropoffs, points,
            spots, reach, building_cursor, configured, forest_remaining, reservations, counting, takers, scored, candidates)

private:
    int32_t yield(const World &w, SourceKind kind, int32_t id) const;

    void begin_count(const World &w);
    void update(World &w, int32_t slot);
    bool keep_probing(World &w, int32_t slot, bool carrying);
    void update_carrier(World &w, int32_t slot);
    void gather(World &w, int32_t slot);
    void take_from(World &w, int32_t slot, double left);
    double remaining(const World &w, SourceKind kind, int32_t id) const;
    void assign_elsewhere(World &w, int32_t slot);
    int32_t alternative(const World &w, int32_t slot, SourceKind kind, int32_t id) const;
    int32_t work_point(World &w, int32_t slot, SourceKind kind, int32_t id, bool preserve = false);
    void take_point(int32_t slot, int32_t cell);
    bool carry(World &w, int32_t slot, bool rotate = false);
    bool at_dropoff(const World &w, int32_t slot) const;
    void deliver(World &w, int32_t slot);
    void store(World &w, int32_t slot, double times);
    void show_work(World &w, int32_t slot);

    int32_t building_cursor = 0;
    bool configured = false;
    // Wood left in the cells that somebody has begun to fell; the others still have all that the match state shows.
    OrderedMap<int32_t, double> forest_remaining;
    OrderedMap<int32_t, int32_t> reservations;  // citizens on each source that has any

    struct Scored {
        double score = 0;
        int32_t spot = -1, building = -1, cell = -1;
    };
    struct Candidate {
        float distance_squared = 0;
        int32_t id = -1;
    };
    // The sides' numbers, while a step counts them anew. Until it is through, questions get the last step's answer.
    struct Headcounts {
        std::vector<int32_t> population, limit, idle_citizens, idle_soldiers, citizens_per_resource;
    };
    Memo<Headcounts> counting;
    Memo<std::vector<int32_t>> takers;
    mutable Memo<std::vector<Scored>> scored;
    mutable Memo<std::vector<Candidate>> candidates;
};
