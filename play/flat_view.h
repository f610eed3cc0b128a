#pragma once
#include <map>
#include <vector>

#include "engine/gfx/batch.h"
#include "player/selection.h"
#include "view/drawn_match.h"

// A match as coloured squares, cylinders and boxes, from its snapshots alone: no art, no heights. It works wherever the
// simulation works and costs little to draw.
class FlatView : public DrawnMatch {
public:
    FlatView() { name = "FlatView"; }

    void configure(const MapData &map, const Settings &settings) override;
    void set_snapshots(const SnapshotPtr &before, const SnapshotPtr &after) override;
    void render(double fraction, double seconds) override;
    bool follows_terrain() const override { return false; }
    std::optional<Vec3> unit_position(int32_t slot) const override;
    const BuildingBoxes *building_boxes() override { return &boxes; }
    void set_selection(const Selection &selection) override { chosen = selection; }  // rings under what is chosen

    const std::map<int32_t, Model *> &building_nodes() const { return buildings; }  // by slot
    const std::vector<Batch *> &unit_batches() const { return units; }              // by seat
    const Texture &ground() const { return *ground_colours; }

private:
    Colour seat_colour(int32_t seat) const;
    void refresh_buildings();
    void refresh_sites();
    void colour_ground();
    void draw_rings();

    const MapData *map = nullptr;
    std::shared_ptr<const Content> content;
    int32_t player = 0;
    SnapshotPtr previous, current;
    double fraction = 1.0;
    std::vector<Batch *> units;
    std::map<int32_t, Model *> buildings;
    BuildingBoxes boxes;
    Batch *sites = nullptr, *rings = nullptr, *building_rings = nullptr;
    Selection chosen;
    std::shared_ptr<Texture> ground_colours;
    int32_t sight_revision = -1;
};
