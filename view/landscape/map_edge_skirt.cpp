#include "view/landscape/map_edge_skirt.h"

#include <algorithm>

#include "engine/gfx/mesh_builder.h"
#include "mapgen/geometry.h"
#include "view/height_field.h"
#include "view/landscape/ground_mesh.h"
#include "view/landscape/water.h"

Rect MapEdgeSkirt::interior(const MapData *map) { return {{}, {float(extent_m(map)), float(extent_m(map))}}; }

Box MapEdgeSkirt::bounds(const MapData *map) {
    const double side = extent_m(map) + 2 * EXTENT_M;
    return map ? Box::sized({-EXTENT_M, 0, -EXTENT_M}, {side, 0, side}) : Box();
}

MapData MapEdgeSkirt::surroundings(const MapData &map) {
    MapData land;
    land.width = map.width + 2 * MARGIN_CELLS;
    land.size_m = land.width * MapData::CELL_METRES;
    const float side = float(map.size_m);
    const EdgeWays ways(map);
    for (int32_t z = -MARGIN_CELLS; z < map.width + MARGIN_CELLS; ++z)
        for (int32_t x = -MARGIN_CELLS; x < map.width + MARGIN_CELLS; ++x) {
            const Vec2 place{float(2 * x + 1), float(2 * z + 1)}, at = ways.edge_at(place);
            const Vec2 past = place - Vec2{std::clamp(place.x, 0.0f, side), std::clamp(place.z, 0.0f, side)};
            const size_t edge = size_t(map.cell_at(at));
            land.terrain.push_back(map.terrain[is_water(map.terrain[edge]) ? edge : size_t(map.cell_at(at - past / 3))]);
            land.height.push_back(map.height[edge]);
        }
    return land;
}

// From one edge outwards, level; seen from above, whichever way it runs.
static void add_quad(MeshBuilder &to, Vec3 a, Vec3 b, Vec3 a_out, Vec3 b_out) {
    if ((b - a).cross(a_out).y > 0) to.quad(a, a + a_out, b + b_out, b);
    else to.quad(a, b, b + b_out, a + a_out);
}

// Between the last ways of two sides.
static void add_corner(MeshBuilder &to, const EdgeWays &ways, Vec3 corner) {
    const Vec3 across = ways.way(corner.x > 0 ? EdgeWays::EAST : EdgeWays::WEST, corner), along = ways.way(corner.z > 0 ? EdgeWays::SOUTH : EdgeWays::NORTH, corner);
    add_quad(to, corner, corner + across, along, Vec3{0, 0, along.z - across.z});
}

static std::shared_ptr<Mesh> finished(MeshBuilder &to) {
    to.surface.normals.assign(to.surface.points.size(), 0.0f);
    for (size_t i = 1; i < to.surface.normals.size(); i += 3) to.surface.normals[i] = 1;
    return to.mesh();
}

std::shared_ptr<Mesh> MapEdgeSkirt::mesh(const MapData &map) {
    MeshBuilder to;
    const EdgeWays ways(map);
    const int32_t last = map.width + 1;
    const auto side = [&](EdgeWays::Side which, GridPoint from, GridPoint along) {
        const auto vertex = [&](int32_t i) { return Height::vertex(map, from.x + along.x * i, from.z + along.z * i); };
        for (int32_t i = 0; i < last; ++i) add_quad(to, vertex(i), vertex(i + 1), ways.way(which, vertex(i)), ways.way(which, vertex(i + 1)));
    };
    side(EdgeWays::NORTH, {0, 0}, {1, 0});
    side(EdgeWays::SOUTH, {0, last}, {1, 0});
    side(EdgeWays::WEST, {0, 0}, {0, 1});
    side(EdgeWays::EAST, {last, 0}, {0, 1});
    for (const int32_t x : {0, last})
        for (const int32_t z : {0, last}) add_corner(to, ways, Height::vertex(map, x, z));
    return finished(to);
}

std::shared_ptr<Mesh> MapEdgeSkirt::water_mesh(const MapData &map) {
    if (map.terrain.size() != size_t(map.width) * size_t(map.width)) return nullptr;
    MeshBuilder to;
    const EdgeWays ways(map);
    const int32_t last = map.width - 1;
    const double size = map.size_m;
    const auto side = [&](EdgeWays::Side which, GridPoint from, GridPoint along, Vec3 corner) {
        const Vec3 step{2.0 * along.x, 0, 2.0 * along.z};
        for (int32_t i = 0; i <= last; ++i) {
            const int32_t cell = map.cell({from.x + along.x * i, from.z + along.z * i});
            if (!is_water(map, cell)) continue;
            const Vec3 a = corner + step * i + Vec3{0, Water::level(map, cell), 0}, b = a + step;
            add_quad(to, a, b, ways.way(which, a), ways.way(which, b));
        }
    };
    side(EdgeWays::NORTH, {0, 0}, {1, 0}, {});
    side(EdgeWays::SOUTH, {0, last}, {1, 0}, {0, 0, size});
    side(EdgeWays::WEST, {0, 0}, {0, 1}, {});
    side(EdgeWays::EAST, {last, 0}, {0, 1}, {size, 0, 0});
    for (const int32_t x : {0, last})
        for (const int32_t z : {0, last})
            if (const int32_t cell = map.cell({x, z}); is_water(map, cell)) add_corner(to, ways, {x ? size : 0, Water::level(map, cell), z ? size : 0});
    return to.surface.indices.empty() ? nullptr : finished(to);
}

std::shared_ptr<Material> MapEdgeSkirt::material() {
    auto made = std::make_shared<Material>("shaders/engine/plain");
    made->two_sided = true;
    made->set("unshaded", true);
    made->set("albedo", FOG_COLOUR);
    return made;
}

std::shared_ptr<Material> MapEdgeSkirt::faded(const Material &material) {
    auto made = std::make_shared<Material>(material);
    made->shader = Shader::load(material.shader->path() + "_outside");
    made->set("edge_fade_m", FADE_M);
    return made;
}

static Batch &lay(Node &parent, const char *name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material) {
    Batch &made = parent.make<Batch>(std::move(mesh), std::move(material));
    made.name = name;
    made.shadow = Batch::Shadow::NONE;
    made.stream->add(Transform());
    made.bounds = made.mesh->bounds();
    return made;
}

// Squares side by side, so that those out of the picture can be left out.
static std::vector<Batch::Part> parts_of(const Surface &s) {
    constexpr size_t SQUARE = 6;
    constexpr double LONGEST_M = 160;
    std::vector<Batch::Part> parts;
    for (size_t first = 0; first < s.indices.size(); first += SQUARE) {
        Box square;
        for (size_t i = first; i < first + SQUARE; ++i) square.add(s.point(s.indices[i]));
        Box both = parts.empty() ? Box() : parts.back().bounds;
        both.add(square);
        if (parts.empty() || std::max(both.size().x, both.size().z) > LONGEST_M) parts.push_back({square, first, SQUARE});
        else parts.back().bounds = both, parts.back().count += SQUARE;
    }
    return parts;
}

static bool has_rock_outside(const MapData &land) {
    const int32_t first = MapEdgeSkirt::MARGIN_CELLS - 1, last = land.width - 1 - first;
    for (int32_t i = first; i <= last; ++i)
        for (const GridPoint at : {GridPoint{i, first}, GridPoint{i, last}, GridPoint{first, i}, GridPoint{last, i}})
            if (land.terrain[size_t(land.cell(at))] == MapData::ROCK) return true;
    return false;
}

Batch &MapEdgeSkirt::attach(Node &parent, const MapData &map, const Material *ground, const Material *water) {
    Batch &skirt = lay(parent, "MapEdgeSkirt", mesh(map), ground ? faded(*ground) : material());
    skirt.parts = parts_of(skirt.mesh->surfaces()[0]);
    if (const std::shared_ptr<Mesh> sea = water ? water_mesh(map) : nullptr)
        lay(skirt, "MapEdgeSea", sea, faded(*water)).parts = parts_of(sea->surfaces()[0]);
    if (const MapData land = surroundings(map); has_rock_outside(land)) {
        constexpr int32_t SEEN_CELLS = 25;  // farther out they have all but faded
        GroundMesh::Whole rocks = GroundMesh(land, MARGIN_CELLS).rocks_around(SEEN_CELLS);
        lay(skirt, "MapEdgeRocks", rocks.mesh, skirt.material).parts = std::move(rocks.chunks);
    }
    return skirt;
}

Batch *MapEdgeSkirt::sea_of(const Batch &skirt) {
    for (const auto &child : skirt.children())
        if (child->name == "MapEdgeSea") return dynamic_cast<Batch *>(child.get());
    return nullptr;
}

Value::Dict MapEdgeSkirt::metrics(const Batch *skirt) {
    const Batch *sea = skirt ? sea_of(*skirt) : nullptr;
    return {{"extent_m", EXTENT_M},
            {"width_m", EXTENT_M},
            {"fade_m", FADE_M},
            {"triangles", int64_t((skirt ? skirt->mesh->triangles() : 0) + (sea ? sea->mesh->triangles() : 0))},
            {"draw_calls", int64_t(bool(skirt)) + int64_t(bool(sea))},
            {"sea", bool(sea)},
            {"collision", false},
            {"navigation", false},
            {"physics", false},
            {"fog_colour", Value::List{FOG_COLOUR.r, FOG_COLOUR.g, FOG_COLOUR.b}}};
}
