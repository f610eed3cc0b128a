#pragma once
#include "view/match_layer.h"
#include "view/units/unit_diagnostics.h"

// The full view: a match in three dimensions. It owns the layers, hands each of them every step once, and answers where
// things are drawn.
class MatchView : public DrawnMatch {
public:
    MatchView() { name = "MatchView"; }
    UnitDiagnostics diagnostics;  // before setup
    static void begin_shaders();  // the driver compiles them while the match is made

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume(const SnapshotPtr &snapshot) override;
    void present(const SnapshotPtr &snapshot, double fraction) override;

    std::optional<Vec3> unit_position(int32_t slot) const override;
    std::optional<Vec3> ground_at(Point screen) override;
    const BuildingBoxes *building_boxes() override;

    void set_selection(const Selection &selection) override;
    void set_placement_preview(const PlacementPreview *preview) override;
    void set_rally_point(const RallyMark *mark) override;
    void set_order_marks(const std::vector<OrderMark> &marks) override;
    void answer_order(const std::vector<Ref> &units, Vec2 goal, Action kind) override;

    Value::List component_metrics() const;

private:
    void draw_specks();
    void build_layers(const std::shared_ptr<const Content> &content, int32_t player);
    Camera *active_camera();

    const MapData *map = nullptr;
    std::vector<MatchLayer *> layers;  // in the order in which they are called
    SnapshotPtr previous, current;
    SnapshotPtr consumed;              // the last one that the layers were given
    double alpha = 1.0;                // how far the drawing has moved from `previous` to `current`
};
