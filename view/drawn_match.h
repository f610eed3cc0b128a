#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "data/content.h"
#include "engine/gfx/box.h"
#include "engine/gfx/node3d.h"
#include "engine/platform/point.h"
#include "mapgen/map_data.h"
#include "sim/orders/command.h"
#include "sim/snapshot.h"
#include "view/palette.h"

struct Selection;
struct OrderMark;
struct RallyMark;
struct PlacementPreview;

// Where the drawn buildings stand, for the pointer. A new revision means that something has changed.
struct BuildingBoxes {
    struct Entry {
        int32_t slot = -1, generation = 0;
        Box box;
    };
    int64_t revision = 0;
    std::vector<Entry> entries;
    // How far along the ray an entry's building itself is met. None where the boxes are what is drawn.
    std::function<std::optional<double>(size_t entry, const Ray &ray)> hit;
};

// What shows a match: the full view, or the flat one of the measuring tools. It sees snapshots only.
class DrawnMatch : public Node3D {
public:
    Palette::Colours palette = Palette::NORMAL;  // chosen before setup

    // The map outlives the view.
    virtual void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) = 0;
    // A step has ended. It is drawn with the next frame.
    virtual void consume(const SnapshotPtr &snapshot) = 0;
    // Every frame: the newest step, and the share of a step that has passed since, 0 to 1.
    virtual void present(const SnapshotPtr &snapshot, double fraction) = 0;

    virtual bool follows_terrain() const { return true; }  // else the ground is level at height 0
    virtual std::optional<Vec3> unit_position(int32_t slot) const = 0;
    // Where the ray through a screen point meets the drawn ground; the flat view leaves that to the camera.
    virtual std::optional<Vec3> ground_at(Point /*screen*/) { return {}; }
    virtual const BuildingBoxes *building_boxes() { return nullptr; }

    virtual void set_selection(const Selection &) {}
    virtual void set_placement_preview(const PlacementPreview *) {}
    virtual void set_rally_point(const RallyMark *) {}
    virtual void set_order_marks(const std::vector<OrderMark> &) {}
    // An order was accepted: its units turn at once, ahead of the next step.
    virtual void answer_order(const std::vector<Ref> &, Vec2 /*goal*/, Action) {}
};
