#pragma once
#include <vector>

#include "mapgen/map_data.h"
#include "sim/snapshot.h"
#include "view/units/unit_table.h"

// Units are drawn larger than the match has them: two ships may lie on one spot, people stand where a tank is, and who
// fights hand to hand stands in his enemy. So they are drawn side by side.
class UnitSpread {
public:
    static constexpr int ROUNDS = 3;
    static constexpr double MARGIN_M = 0.15, ARM_M = 0.9;  // room between two; between enemies hand to hand
    // How far one is moved in a step: hulls and people on their way, and all who stand. These don't bother for less than a bit.
    static constexpr double STEP_M = 0.8, ASIDE_M = 0.25, SHUFFLE_M = 0.1, REST_M = 0.03, BACK_M = 0.1;

    struct Offset {
        int32_t generation = -1;
        Vec2 now, before;  // after this step and the one before it
        Vec2 among;        // the part that keeps it from others; a ship may lie off a quay besides
    };
    void setup(const std::vector<DrawEntry> &table, const MapData *map, const Content *content);
    void consume(const Snapshot &latest);
    Offset of(int32_t slot, int32_t generation) const {
        return size_t(slot) < offsets.size() && offsets[size_t(slot)].generation == generation ? offsets[size_t(slot)] : Offset();
    }

    // An upright box on the ground: its middle, where its long side points, half its length and width.
    struct Footprint {
        Vec2 middle, along;
        double half_length, half_width;
    };
    // How far `b` must go to leave `a`; nothing when they don't touch.
    static Vec2 overlap(const Footprint &a, const Footprint &b, double margin = MARGIN_M);

private:
    // What a type takes up as it is drawn. Who is lighter gives way.
    struct Kind {
        double half_length = 0.0, half_width = 0.0, weight = 0.0;  // 0: planes, and what isn't drawn
        bool sails = false, aims = false;  // the latter: it turns as a whole to what it fights
        bool is_large() const { return weight >= 10.0; }
        double farthest() const { return is_large() ? half_length : 2.2; }  // from its real place
    };
    struct Body {
        int32_t slot, owner;
        Vec2 base;    // its real place, with what it lies off a quay
        Vec2 offset;  // from others
        Footprint print;
        const Kind *kind;
        bool is_new, stands;
        double weight;
        int64_t square = 0;  // where it lies
        Vec2 push{};         // of this round, by so many others
        int pushes = 0;

        double room(const Body &b) const { return owner != b.owner && !kind->is_large() && !b.kind->is_large() ? ARM_M : MARGIN_M; }
    };
    void gather(const Snapshot &latest);
    void add(const Snapshot &latest, int32_t slot);
    void find_neighbours();
    bool push_apart();  // one round; whether anything moved
    void find_quays(const Snapshot &latest);
    Vec2 to_open_water(Footprint ship) const;
    Vec2 off_quay(const Footprint &quay, const Footprint &ship) const;
    bool is_afloat(Vec2 at) const;

    const MapData *map = nullptr;
    std::vector<std::string_view> harbours;  // by type of building: "dock", "naval_yard" or ""
    std::vector<Footprint> quays;
    std::vector<Kind> kinds;      // by type
    std::vector<Offset> offsets;  // by slot
    std::vector<Body> bodies;     // of this step: large ones, and who stands near them
    std::vector<std::pair<int32_t, int32_t>> neighbours;
    std::vector<uint8_t> crowded; // squares of the ground with a fight or a large one on land
};
