#pragma once
#include <memory>
#include <vector>

#include "engine/gfx/batch.h"
#include "mapgen/map_data.h"
#include "view/landscape/crags.h"

// The skin of the ground as triangles, exactly as Height tells it, and the rock that stands on it. Under rock the ground lies
// lower: nobody stands or looks there. A vertex's uv holds how the ground lies: x from -1 in hollows to 1 on crests, y is 0; for
// rock see Crags.
class GroundMesh {
public:
    static constexpr int32_t CHUNK_QUADS = 16;  // 32 m

    // The margin is how many cells on all sides lie outside of the match.
    explicit GroundMesh(const MapData &map, int32_t margin = 0);

    // All of it, and the squares in it that can be left out when they aren't in the picture, row by row. The last row and
    // column are one quad larger.
    struct Whole {
        std::shared_ptr<Mesh> mesh;
        std::vector<Batch::Part> chunks;
    };
    Whole whole() const;

    // None on most maps.
    std::shared_ptr<Mesh> cliffs() const { return crags.cliffs(); }

    // Only the rocks that stand in the margin, so many cells from the border.
    Whole rocks_around(int32_t reach) const;

private:
    struct Corner {
        Vec3 at, normal;
        double lie = 0.0;
    };
    const Corner &corner(int32_t x, int32_t z) const { return corners[size_t(z) * size_t(quads + 1) + size_t(x)]; }

    int32_t quads, margin;  // a side
    std::vector<Corner> corners;
    Crags crags;
};
