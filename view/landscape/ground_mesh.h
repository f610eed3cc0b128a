#pragma once
#include <memory>
#include <vector>

#include "engine/gfx/mesh.h"
#include "mapgen/map_data.h"

// The skin of the ground as triangles, exactly as Height tells it.
namespace GroundMesh {
inline constexpr int32_t CHUNK_QUADS = 16;  // 32 m
inline constexpr double CLIFF_DROP_M = 2.5;

// Cut into squares, so that what is out of the picture can be left out. The last row and column are one quad larger.
// A vertex's uv holds how it lies: x from -1 in hollows to 1 on crests.
std::vector<std::shared_ptr<Mesh>> chunks(const MapData &map);

// Sides of rock cells that stand at least the drop above a neighbour that isn't rock.
int64_t cliff_faces(const MapData &map);
}  // namespace GroundMesh
