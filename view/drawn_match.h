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
struct PlacementPreview;

// An accepted order, shown on the ground for two seconds.
struct OrderMark {
    Action type = Action::UNKNOWN;
    Vec2 position;
    int64_t step = 0;
    double pulse = 0.0;  // game seconds at which it was given, as drawn
    std::optional<TargetRef> target;
    bool operator==(const OrderMark &) const = default;
};

// Where the selected building sends its people.
struct RallyMark {
    Ref building;
    Vec2 position;
    RallyKind kind = RallyKind::NONE;
    int32_t target = -1, generation = 0;
    bool operator==(const RallyMark &) const = default;
};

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

    struct Settings {
        int32_t player = 0;                      // who looks on
        std::shared_ptr<const Content> content;  // the full view reads the shipped tables itself
    };
    // The map outlives the view.
    virtual void configure(const MapData &map, const Settings &settings) = 0;
    // The newest step and the one before it. Nothing is drawn yet.
    virtual void set_snapshots(const SnapshotPtr &before, const SnapshotPtr &after) = 0;
    // A frame: the share of the way from the one to the other, 0 to 1, and the game's time at the end of it.
    virtual void render(double fraction, double seconds) = 0;

    virtual bool follows_terrain() const { return true; }  // else the ground is level at height 0
    virtual std::optional<Vec3> unit_position(int32_t slot) const = 0;
    virtual std::optional<double> unit_facing(int32_t /*slot*/) const { return {}; }  // where it looks, if that isn't as the match has it
    virtual const BuildingBoxes *building_boxes() { return nullptr; }

    virtual void set_selection(const Selection &) {}
    virtual void set_placement_preview(const PlacementPreview *) {}
    virtual void set_rally_point(const RallyMark *) {}
    virtual void set_order_marks(const std::vector<OrderMark> &) {}
    // An order was accepted: its units turn at once. It is carried out `delay` steps later: online, it travels first.
    virtual void answer_order(const std::vector<Ref> &, Vec2 /*goal*/, Action, int64_t /*delay*/) {}
};
