#pragma once
#include <array>
#include <vector>

#include "engine/gfx/transform.h"
#include "mapgen/map_data.h"

// Where rocks, logs and stumps lie and where bushes, ferns, tall grass, flowers and reeds grow: decided cell by cell from
// the cell's number, so that a map always looks the same.
class DecorSites {
public:
    enum Kind : int { ROCK, SLAB, WOOD, CARD, BUSH };
    // Cells of the trees' sheet: see NAMES in forge/landscape/trees.py. There are four kinds of reeds.
    enum Picture : int { SHRUB = 4, FERN = 15, GRASS = 16, BLOSSOM = 22, REEDS = 24, DAISIES = 28, POPPIES, STRAW, HEATHER };
    static constexpr size_t KIND_LIMIT = 40000;

    struct Site {
        Vec2 foot;
        double reach;          // how far beyond a yard it still counts as under it
        Transform transform;
        std::array<float, 4> custom;
    };

    DecorSites(const MapData &map, bool with_flowers, bool with_wood);
    std::array<std::vector<Site>, 5> sites;

    static double hash(int64_t cell, int64_t salt);  // 0 to 1
    static double drift(Vec2 at);                    // smooth, 0 to 1, over 40 m

private:
    // What is being dressed.
    struct Cell {
        int32_t index;
        GridPoint at;
        Vec2 centre;
        double h(int64_t salt) const { return hash(index, salt); }
    };
    void find_clear();
    void find_reed_water();
    void find_edges();
    void dress(const Cell &cell);
    bool near_kind(GridPoint at, uint32_t kinds, int32_t reach) const;
    bool near_reed_water(const Cell &cell) const;
    GridPoint lower_side(const Cell &cell) const;

    void add(Kind kind, Vec2 foot, const Transform &basis, double sink, double reach, std::array<float, 4> custom);
    void add_rock_face(const Cell &cell, GridPoint side);
    void add_scree(const Cell &cell);
    void add_boulders(const Cell &cell);
    void add_log(const Cell &cell);
    void add_stump(const Cell &cell);
    void add_reeds(const Cell &cell, bool in_water);
    void grow(const Cell &cell, bool is_bare);
    void add_plant(const Cell &cell, Picture picture, double wide, double high);

    const MapData &map;
    bool with_flowers, with_wood;
    std::vector<uint8_t> clear, reed_water;    // of each cell
    std::vector<float> from_wood, from_water;  // cells to the next one
};
