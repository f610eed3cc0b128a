#pragma once
#include <optional>
#include <string>

#include "engine/gfx/material.h"
#include "view/landscape/forest.h"
#include "view/landscape/ground_decor.h"
#include "view/landscape/ground_wear.h"
#include "view/match_layer.h"

// The ground of a match, with its water and its woods.
class TerrainLayer : public MatchLayer {
public:
    TerrainLayer() { name = "MatchTerrain"; }

    // How much is built by the next set-up: "ground", "water" or all, "forest".
    std::string terrain_stage = "ground";

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &, double fraction) override { behind = (1 - fraction) * DT; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

    // Where buildings have their yards: rectangles on the ground, in metres. Grass doesn't grow there, bushes neither on fields.
    void set_building_pads(const std::vector<Rect> &yards, const std::vector<Rect> &fields);

private:
    Batch &lay(const std::shared_ptr<Mesh> &mesh, const std::shared_ptr<Material> &material);
    void make_ground();
    void make_water();
    void fell_trees(const Snapshot &snapshot);

    const MapData *map = nullptr;
    int32_t player = 0;
    std::shared_ptr<Material> ground, water;
    double behind = 0.0;  // seconds from what is drawn to the newest step
    int64_t last_step = -1;

    std::shared_ptr<Texture> pads;
    std::vector<Rect> covered;  // the yards, and the fields
    std::optional<GroundWear> wear;

    // From near the ground is drawn in pieces, the nearest first. From afar there are many: so whole rows are drawn at once.
    static constexpr double FAR_ABOVE_M = 100;
    void show_far(bool on);
    std::vector<Batch *> near, far;
    bool far_shown = false;

    int64_t cliff_triangles = 0;

    Batch *skirt = nullptr;  // outside the map
    Forest *forest = nullptr;
    GroundDecor *decor = nullptr;
    SharedBlocks<float> wood;   // of each cell, as the trees were last compared with it
    std::vector<int32_t> gone;  // cells without a tree, which the player doesn't know yet
};
