#pragma once
#include "engine/gfx/camera.h"
#include "view/drawn_match.h"

// One part of the drawn match: the ground, the units, the fog... The full view calls them in a fixed order.
// A layer works out what it draws once a step, in consume_snapshot, and leaves little for render.
class MatchLayer : public Node3D {
public:
    // Once, when the layer has joined the view. The map outlives it.
    virtual void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) = 0;
    // Once for every new step, all layers before any of them draws. A step that isn't later than the last is ignored.
    virtual void consume_snapshot(const SnapshotPtr &snapshot) = 0;
    // Before each render: the snapshot before the newest, and the share of the step between them that is drawn.
    virtual void set_interpolation(const SnapshotPtr & /*previous*/, double /*fraction*/) {}
    // Every frame. `seconds` is when the newest step ended; what is drawn is (1 - fraction) * 0.1 earlier. There may be
    // no camera.
    virtual void render(double seconds, Camera *camera) = 0;
    virtual Value::Dict metrics() const = 0;

    virtual void set_selection(const Selection &) {}
    virtual void set_placement_preview(const PlacementPreview *) {}
    virtual void set_rally_point(const RallyMark *) {}
    virtual void set_order_marks(const std::vector<OrderMark> &) {}
    virtual void answer_order(const std::vector<Ref> &, Vec2 /*goal*/, Action, int64_t /*delay*/) {}
    virtual Vec2 drawn_spread(int32_t /*slot*/) const { return {}; }  // how far beside its real place a unit is drawn
    virtual double drawn_lift(int32_t /*slot*/) const { return 0.0; }   // and how high above the ground
    virtual std::optional<double> drawn_facing(int32_t /*slot*/) const { return {}; }  // where that isn't the match's own
    virtual const BuildingBoxes *building_boxes() { return nullptr; }
};
