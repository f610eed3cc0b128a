#pragma once
#include <vector>

#include "mapgen/map_data.h"
#include "mapgen/random_stream.h"
#include "mapgen/v1/ground.h"

namespace v1 {

// An islands map. One home island is planned and drawn again for every side, turned or mirrored, and so is everything
// between them: all sides find the same coast, woods, sites and neighbours.
class Islands {
public:
    Islands(MapData &map, int64_t seed, int32_t players);
    void build();

private:
    // How a side sees the map: the origin lies in the middle of its home.
    struct Frame {
        Vec2 origin, x, y;
        Vec2 local(Vec2 p) const { return {(p - origin).dot(x), (p - origin).dot(y)}; }
        Vec2 world(Vec2 p) const { return origin + x * p.x + y * p.z; }
    };
    struct PlannedLobe {
        Vec2 centre;  // as a side sees it
        double radius;
    };
    using Lobes = std::vector<PlannedLobe>;
    struct Lobe {
        int32_t frame;
        Vec2 centre;
        float radius;
        Vec2 offset;  // into the coast's noise, the same for all copies
    };
    struct Island {  // homes first; a neutral one has a copy of its lobes for every side
        size_t first, count;
        int32_t woods;  // which pattern its woods follow
        Vec2 centre;
        float radius;
    };
    struct Bay {
        int32_t island;
        Vec2 centre;
        float radius;
    };
    struct Neutral {
        int32_t island;
        Lobes lobes;
        bool big;
    };
    enum class Arrangement { RING, ROWS, SIDE };
    enum class Style { BLOB, CRESCENT, LONG, ARCHIPELAGO };
    enum class Scheme { CENTRE, SCATTER, CHAIN, MIDDLE };

    // What lies at a point: metres into the land (negative at sea), whose land it is, and in which frame.
    struct Spot {
        double inside = -1000.0;
        int32_t island = -1;
        int32_t frame = 0;
    };
    struct HomeSite {
        Vec2 at;
        uint8_t kind;
        int32_t amount;
    };

    // island_plan.cpp
    void plan_homes();
    bool place_homes(bool cut_alike);
    void plan_frames(double turn);
    void plan_bays();
    Lobes home_lobes(double scale, double to_middle);
    void add_crescent(Lobes &lobes, double scale, double to_middle);
    void add_long(Lobes &lobes, double scale);
    void plan_neutrals();
    void plan_centre();
    void plan_chains();
    void plan_middle();
    void begin_island(int32_t woods);
    void add_lobe(int32_t frame, PlannedLobe lobe, Vec2 offset);
    void close_island();
    bool lobe_free(Vec2 p, double radius, size_t lobes_before, double edge_room) const;
    bool try_neutral(const Lobes &lobes, bool big = false);
    Lobes islet(Vec2 at, double radius, int64_t more);
    Vec2 random_local();
    Vec2 random_offset();

    // islands.cpp
    Spot spot(Vec2 p) const;
    double island_distance(int32_t island, Vec2 p, int32_t &frame) const;
    double edge(Vec2 p) const;
    double woods_at(Vec2 local, int32_t island) const;
    bool is_home(int32_t island) const { return island >= 0 && island < players; }
    void lay_ground();
    void fill_lagoons();
    void plant_woods();

    // island_sites.cpp
    void place_sites();
    void choose_home_sites();
    void choose_home_fish();
    void copy_home_sites();
    void place_neutral_sites();
    void top_up_mines();
    void open_paths();
    void open_path(int32_t side, int32_t site);
    bool ground(Vec2 p, int32_t island, double depth, bool open) const;
    int32_t place_copies(Vec2 local, int32_t island, uint8_t kind, double depth);
    bool place(Vec2 p, int32_t island, uint8_t kind, int32_t amount, double depth);
    bool offshore(Vec2 from, double bearing, double metres, double limit, Vec2 &found) const;
    void place_fish(Vec2 p);
    void add_site(int32_t c, uint8_t kind, int32_t amount);

    MapData &map;
    RandomStream random;
    const int32_t players;
    const double size;
    const Vec2 middle;

    Noise coast, woods, detail;
    Arrangement arrangement = Arrangement::RING;
    Style style = Style::BLOB;
    double home = 0.0;  // metres: how large a home island is
    Lobes home_plan;    // the core first
    Vec2 local_middle;  // of the map, as every side sees it
    std::vector<Frame> frames;
    std::vector<Lobe> lobes;
    std::vector<Island> islands;
    std::vector<Bay> bays;
    std::vector<Neutral> neutrals;

    std::vector<float> inside;  // per cell, what `spot` says
    std::vector<int32_t> owner;
    std::vector<uint8_t> frame_of;
    double woods_level = 0.0;

    std::vector<HomeSite> home_sites;
    std::vector<Vec2> home_fish;
    int32_t neutral_mines = 0;
};

}  // namespace v1
