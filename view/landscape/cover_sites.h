#pragma once
#include <array>
#include <vector>

#include "engine/gfx/transform.h"
#include "mapgen/map_data.h"
#include "view/landscape/landscape.h"

// Where tufts of grass, flowers and pebbles lie on open ground: a handful of them, gathered in drifts and along the edges
// of bare earth. Told by the map alone.
class CoverSites {
public:
    struct Site {
        Transform transform;
        float phase;  // 0 to 1: in what time it nods
    };
    static constexpr double SMALLEST_DRIFT_M = 12.5, LARGEST_DRIFT_M = 19.5;  // to their ends
    static constexpr size_t LIMITS[] = {1500, 180, 250};  // by Landscape::CoverKind, as the sites are

    explicit CoverSites(const MapData &map);
    static bool is_valid(const MapData &map);

    std::array<std::vector<Site>, 4> sites;  // contact shade lies under all tufts and pebbles
    std::vector<Vec2> drifts;

private:
    double draw();
    void add(Landscape::CoverKind kind, Vec2 at);
    int32_t cell(Vec2 at) const { return map.cell_at(at); }
    bool touches(int32_t cell, std::initializer_list<int> kinds) const;
    void find_drifts();
    void line_bare_earth();
    void fill_drifts();

    const MapData &map;
    int64_t state;
};
