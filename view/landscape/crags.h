#pragma once
#include <memory>
#include <vector>

#include "engine/gfx/mesh.h"
#include "mapgen/map_data.h"

// Rock as it stands on the land: layers broken into blocks, a few great ones beside many small. They reach down into the
// ground on all sides, so that no mesh has to meet another one. Steep meadows, which nobody can climb, have them in their sides.
//
// A vertex's uv: x is the block's own shade, -1 to 1, y goes from 0.5 in the open to 1 in clefts.
class Crags {
public:
    static constexpr double CLIFF_DROP_M = 2.5;

    // The map has to outlive this. The margin is how many cells on all sides lie outside of the match.
    Crags(const MapData &map, int32_t margin);

    struct Area { double west, north, east, south; };  // metres
    void add(Surface &to, const Area &area) const;     // the blocks whose middle lies there
    size_t count() const { return standing; }

    // A wall of two triangles for each side of a rock cell that stands at least the drop above a neighbour that isn't rock.
    // It follows the rock's smooth outline and closes the cliff behind its blocks. None without such a side.
    std::shared_ptr<Mesh> cliffs() const;

private:
    static constexpr double APART_M = 3.3;  // from one place for a block to the next; not all are taken
    static constexpr int32_t FARTHEST = 6;  // places from one block to another that it touches

    struct Block {
        double x = 0.0, z = 0.0, size = 0.0;        // size: from the middle to the sides, about
        double top = 0.0, east = 0.0, south = 0.0;  // metres, and how its upper side slopes
        bool stands = false;
        double top_at(double px, double pz) const { return top + (px - x) * east + (pz - z) * south; }
    };
    struct Corner {
        double x, z;
        const Block *beside = nullptr;  // at the side that begins here; none where the rock ends
    };
    using Outline = std::vector<Corner>;  // counter-clockwise, seen from above
    struct Place { double ground, rock, rise; };  // heights of all cells there and of the rocky ones, and the blocks' share above

    bool has_room(int32_t column, int32_t row, double x, double z, double size) const;
    Block made(int32_t column, int32_t row, double x, double z, double size, double up) const;
    const Block &block(int32_t column, int32_t row) const;
    const Block *nearest(double x, double z) const;
    double inside(double x, double z) const;  // cells to the rock's smooth outline, above 0 in it
    Vec3 inward(double x, double z) const;    // how that grows with each metre
    Place place(double x, double z) const;
    double level(double x, double z, double inside) const;  // where tops lie, before each block goes its own way
    Outline room(int32_t column, int32_t row) const;
    Outline within_rock(const Outline &room, const Corner &middle) const;
    static Outline without_needles(const Outline &all, const Corner &middle);
    void add(Surface &to, int32_t column, int32_t row) const;

    const MapData &map;
    double from;                     // of the first cell's outer corner, on both axes
    std::vector<float> depth, rise;  // of each cell: see inside() and Place, -1 where it isn't rocky
    int32_t first, across;           // of the blocks' places
    std::vector<Block> blocks;
    size_t standing = 0;
};
