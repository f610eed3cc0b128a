// What the land costs, with a graphics card that costs nothing: making it for the largest map, and the program's own
// work for a picture from several distances. Whoever has a card judges it by the triangles and calls.
//   landscape_cost [map kind] [seed]
#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "engine/ui/stage.h"
#include "mapgen/generator.h"
#include "view/landscape/decor_sites.h"
#include "view/landscape/forest.h"
#include "view/landscape/ground_cover.h"
#include "view/landscape/ground_mesh.h"
#include "view/landscape/match_lighting.h"
#include "view/landscape/shore_field.h"
#include "view/landscape/terrain_layer.h"
#include "view/landscape/tree_assets.h"
#include "view/landscape/water.h"
#include "view/rts_camera.h"

// Of the processor, in milliseconds: the same on a busy machine.
static double spent() { return double(std::clock()) * 1e3 / CLOCKS_PER_SEC; }

// The middle of the densest wood.
static Vec2 densest(const MapData &map) {
    // Each window is 48 by 48 cells. Its middle stays this far from the edges, so the counting
    // below never leaves the map.
    constexpr int32_t REACH = 24;
    // Below any count, so that the first window is taken even if it has no tree.
    int most = -1;
    Vec2 place;
    for (int32_t z = REACH; z < map.width - REACH; z += 8)
        for (int32_t x = REACH; x < map.width - REACH; x += 8) {
            int trees = 0;
            for (int32_t j = z - REACH; j < z + REACH; ++j)
                for (int32_t i = x - REACH; i < x + REACH; ++i) trees += map.terrain[size_t(map.cell({i, j}))] == MapData::FOREST;
            // Only a greater count replaces the place: among equals the first one found stays, row
            // by row.
            if (trees > most) most = trees, place = map.position(map.cell({x, z}));
        }
    return place;
}

template <class F> static void measure(const char *what, F &&call) {
    const double began = spent();
    call();
    std::printf("%-28s %8.1f ms\n", what, spent() - began);
}

int main(int count, char **arguments) {
    Window window({"", 1920, 1080, true});
#ifndef __EMSCRIPTEN__
    Card::start();
#endif
    MapSettings settings;
    if (count > 1) settings.map = arguments[1];
    // Text that isn't a number gives seed 0, not 7.
    settings.seed = count > 2 ? std::atoll(arguments[2]) : 7;
    settings.size = 768;
    settings.sides = 8;
    const std::optional<MapData> map = Generator::generate(settings);
    if (!map) return std::puts("no map"), 1;

    size_t vertices = 0;
    // The mesh is built and dropped within the measured call; just its number of vertices gets
    // out, for the next line.
    measure("ground", [&] { vertices = GroundMesh(*map).whole().mesh->surfaces()[0].vertices(); });
    // Back to zero after printing, because the water adds up the vertices of several meshes.
    std::printf("  %zu vertices\n", vertices), vertices = 0;
    measure("water", [&] { for (const auto &mesh : Water::meshes(*map)) vertices += mesh->surfaces()[0].vertices(); });
    std::printf("  %zu vertices\n", vertices);
    measure("shore", [&] { ShoreField::texture(*map); });
    measure("decor", [&] { DecorSites(*map, true, true); });
    measure("pictures of trees", [] { TreeAssets::atlas(), TreeAssets::impostors(), TreeAssets::shape("stump"); });
    {
        // The block ends this forest's life before the whole terrain is made.
        Forest forest;
        measure("woods", [&] { forest.setup(*map); });
        std::printf("  %zu trees\n", forest.cells().size());
    }

    Stage stage(window);
    stage.root().make<MatchLighting>();
    TerrainLayer &terrain = stage.root().make<TerrainLayer>();
    terrain.terrain_stage = "forest";
    measure("the whole terrain", [&] { terrain.setup(*map, nullptr, 0); });
    RtsCamera &camera = stage.root().make<RtsCamera>();
    stage.camera = Weak<Camera>(&camera);
    // Over the densest wood, so that the pictures include many trees.
    camera.focus_position(on_ground(densest(*map)));
    for (const double distance : {27.5, 76.0, 150.0, 337.0}) {
        // Both the present and the wanted distance, so that none is left to glide through while
        // measuring.
        camera.distance = camera.wanted_distance = distance;
        // Called by hand, since this loop renders and draws directly instead of running whole
        // frames.
        camera.update_pose();
        constexpr int TIMES = 200;
        // Three pictures that aren't counted, so that work done only at the first sight from this
        // distance stays out of the mean.
        for (int i = 0; i < 3; ++i) terrain.render(0, &camera), stage.draw();
        const double began = spent();
        // The time moves on by 16 ms a picture, so 200 pictures cover about 3.2 seconds of
        // movement.
        for (int i = 0; i < TIMES; ++i) terrain.render(i * 0.016, &camera), stage.draw();
        // The time is the mean for one picture: 500 ms for all 200 would print as 2.5.
        std::printf("from %5.1f m %16.3f ms   %lld triangles in %lld calls\n", distance, (spent() - began) / TIMES, (long long)Card::triangles,
                    (long long)Card::calls);
    }
}
