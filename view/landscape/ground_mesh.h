#pragma once
#include <memory>
#include <utility>
#include <vector>

#include "engine/gfx/batch.h"
#include "mapgen/map_data.h"

// The skin of the ground as triangles, exactly as Height tells it. Only rock, where nobody stands, rises out of it.
// A vertex's uv holds how it lies: x from -1 in hollows to 1 on crests, y from 0 beside rock to 0.5 on it and 1 in its clefts.
class GroundMesh {
public:
    static constexpr int32_t CHUNK_QUADS = 16;  // 32 m
    static constexpr double CLIFF_DROP_M = 2.5;

    // The margin is how many cells on all sides lie outside of the match.
    explicit GroundMesh(const MapData &map, int32_t margin = 0);

    // All of it, and the squares in it that can be left out when they aren't in the picture, row by row. The last row and
    // column are one quad larger.
    struct Whole {
        std::shared_ptr<Mesh> mesh;
        std::vector<Batch::Part> chunks;
    };
    Whole whole() const;

    // Only the rocks that stand in the margin, so many cells from the border.
    Whole rocks_around(int32_t reach) const;

    // Sides of rock cells that stand at least the drop above a neighbour that isn't rock.
    static int64_t cliff_faces(const MapData &map);

private:
    static constexpr int32_t FINE = 4;  // parts of a quad's side, where it is rock

    struct Corner {
        Vec3 at, normal;
        double lie = 0.0;
        double inside = 0.0;  // cells to the edge of the rock, 0 on other ground
        double massif = 0.0;  // metres that the rock rises
        double foot = 0.0;    // cells to the rock's foot without its corners, below 0 on other ground
        Corner operator+(const Corner &b) const {
            return {at + b.at, normal + b.normal, lie + b.lie, inside + b.inside, massif + b.massif, foot + b.foot};
        }
        Corner operator-(const Corner &b) const { return *this + b * -1.0; }
        Corner operator*(double by) const { return {at * by, normal * by, lie * by, inside * by, massif * by, foot * by}; }
    };
    struct RockPoint {
        Vec3 at;
        float lie = 0.0f, cleft = 0.0f;
        uint32_t vertex = UINT32_MAX;
    };
    struct Range { int32_t first_x, end_x, first_z, end_z; };  // of quads
    enum Ground : uint8_t { PLAIN, BESIDE_ROCK, ROCK };

    std::vector<Range> ranges() const;
    const Corner &corner(int32_t x, int32_t z) const { return corners[size_t(z) * size_t(quads + 1) + size_t(x)]; }
    Ground ground(int32_t x, int32_t z) const {
        return x >= 0 && z >= 0 && x < quads && z < quads ? grounds[size_t(z) * size_t(quads) + size_t(x)] : PLAIN;
    }
    Corner between(int32_t fine_x, int32_t fine_z) const;
    Corner on_rock(int32_t fine_x, int32_t fine_z) const;
    void stitch(Surface &to, int32_t x, int32_t z) const;
    void add_rock(Surface &to, const Range &r, std::vector<RockPoint> &points) const;

    int32_t quads, margin;  // a side
    std::vector<Corner> corners;
    std::vector<Ground> grounds;  // of the quads
};
