#pragma once
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "mapgen/map_data.h"
#include "sim/snapshot.h"
#include "view/units/crowd.h"
#include "view/units/unit_table.h"

// Ships, vehicles and machines are drawn larger than the match has them, and two may be on one spot: they are drawn side by
// side, ships off the beach and off quays, tanks not in the sea. Planes that the match lets stand in the air are drawn flying
// in circles. People and riders come apart, too, and are drawn at the side of machines and hulls in which they would stand.
// Who stands stays where he was pushed; on his way he finds back to his place.
class UnitSpread {
public:
    static constexpr int ROUNDS = 6;
    static constexpr double MARGIN_M = 0.15, STEP_M = 0.8, ASIDE_M = 0.2;  // room between two; how far a hull and a person are moved in a step

    struct Offset {
        int32_t generation = -1;
        Vec2 now, before;  // after this step and the one before it
        Vec2 off_shore;    // the part that keeps a ship afloat
        int32_t stood = 0; // for how many steps it hasn't moved in the match
        double radius = 0.0, turn = 0.0;  // of a plane's circle, and where on it that is
    };
    void setup(const std::vector<DrawEntry> &table, const MapData *map, const Content *content);
    // `facing`: where somebody was last drawn to look, if that isn't as the match has it.
    using Facing = std::function<std::optional<double>(int32_t slot)>;
    void consume(const Snapshot &latest, const Facing &facing);
    // Before that, what lies burnt out or broken in the way: people walk round it.
    void clear_wrecks() { wrecks.clear(); }
    void add_wreck(int32_t type, Vec2 place, double facing);
    const std::vector<Vec2> &building_sizes() const { return house_sizes; }  // by type, in metres
    Offset of(int32_t slot, int32_t generation) const {
        return size_t(slot) < offsets.size() && offsets[size_t(slot)].generation == generation ? offsets[size_t(slot)] : Offset();
    }

    // An upright box on the ground: its middle, where its long side points, half its length and width.
    struct Footprint {
        Vec2 middle, along;
        double half_length, half_width;
    };
    // How far somebody must go to leave the hull, if he is in it. `leaning`: where he has gone so far, which he keeps to.
    static Vec2 way_out(const Footprint &hull, Vec2 person, double radius, Vec2 leaning);
    // The same for all hulls and machines of the newest step.
    Vec2 way_out(Vec2 place, double radius, Vec2 leaning) const;

private:
    struct Kind {
        double half_length = 0.0, half_width = 0.0;  // of a hull or machine
        double farthest = 0.0;                       // from its place, when others push it; what shoots needn't touch its target
        double radius = 0.0, horse = 0.0;            // of a person or rider; half the length of his horse
        float reach = 0.0f;                          // of what he strikes with, hand to hand
        bool keeps = false;     // where others have pushed it, also when they are gone
        bool sails = false, flies = false;
        bool broadside = false; // it turns its side to what it fights
        bool aims = false;      // it turns as a whole to what it fights
    };
    struct Hull {
        int32_t slot;
        const Kind *kind;
        Vec2 base;
        Footprint print;
        Vec2 among;  // how far from its place it lies for others
        bool held;   // by a house, or by others between that and itself
    };
    // Two boxes that touch or may soon. On each of the four axes along which they may part: how near their middles come.
    // They don't turn while they are pushed.
    struct Pair {
        int32_t first, second;
        float reach;  // of both, bow to stern
        float near[4];
    };
    struct AtX {
        float x;
        int32_t hull;
    };
    static Pair pair(const Footprint &a, const Footprint &b, int32_t first = -1, int32_t second = -1);
    static Vec2 overlap(const Footprint &a, const Footprint &b, const Pair &pair);  // how far `b` must go to leave `a`; nothing when they don't touch
    Offset &offset_of(const Snapshot &latest, int32_t slot);
    void fly(const Snapshot &latest);
    Vec2 circled(const Snapshot &latest, size_t plane);
    void sort_by_x();
    void find_neighbours();
    void push_apart(double times);  // nobody farther than so many times `farthest`
    void keep_ashore(const Snapshot &latest);
    Vec2 way_ashore(Vec2 from, double wet) const;  // nothing when that is far
    void keep_off_walls(const Snapshot &latest);
    void lead_people_out(const Snapshot &latest, const Facing &facing);
    void find_houses(const Snapshot &latest);
    bool is_in_house(Vec2 at) const { return map && !built.empty() && built[size_t(map->cell_at(at))]; }
    Crowd::Body person(const Snapshot &latest, int32_t slot, const Facing &facing) const;
    void float_off(const Snapshot &latest);
    void find_quays(const Snapshot &latest);
    Vec2 to_open_water(Footprint ship) const;
    Vec2 off_quay(const Footprint &quay, const Footprint &ship) const;
    double depth(Vec2 at) const;  // of the water there
    bool is_afloat(Vec2 at) const;

    const MapData *map = nullptr;
    std::vector<std::string_view> harbours;  // by type of building: "dock", "naval_yard" or ""
    std::vector<Vec2> house_sizes;           // likewise, in metres
    std::vector<uint8_t> walked_on;          // by type of building: fields and gates
    std::vector<uint8_t> built;              // by cell: nobody is pushed in there
    std::vector<Footprint> quays;
    std::vector<Kind> kinds;      // by type
    std::vector<Offset> offsets;  // by slot
    std::vector<Hull> hulls;      // of this step, with machines
    std::vector<Footprint> wrecks;
    std::vector<int32_t> planes;  // slots of this step
    std::vector<AtX> by_x;        // from west to east
    double longest = 0.0;         // half a length
    std::vector<int64_t> found;   // pairs of hulls, each as one number, which sorts quickly
    std::vector<Pair> neighbours;
    Crowd people{3.0f}, sky{7.0f};
};
