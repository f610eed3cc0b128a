#pragma once
#include "view/match_layer.h"
#include "view/units/unit_diagnostics.h"

// How much of a match is shown. Chosen before setup; a match shows all of it.
struct PreviewFlags {
    bool terrain_preview = false;           // the land with what grows on it
    std::string terrain_stage = "forest";   // "ground", "water" with that, or all
    bool unit_preview = false, building_preview = false;
    bool fog_preview = false;               // else everything is in sight
    bool wildlife = false;                  // with wolves, also when the tables given don't know them
    bool lighting_only = false;             // sun and air alone

    static PreviewFlags whole_match(bool with_wildlife = false) { return {true, "forest", true, true, true, with_wildlife}; }
};

// The full view: a match in three dimensions. It owns the layers, hands each of them every step once, and answers where
// things are drawn.
//
//     view.setup(map, player);
//     view.present(world.snapshot(), 1.0);  // and so on, with every step and every frame
class MatchView : public DrawnMatch {
public:
    MatchView() { name = "MatchView"; }
    PreviewFlags preview;         // both before setup
    UnitDiagnostics diagnostics;

    void setup(const MapData &map, int32_t player);
    // Takes the snapshot in, unless it is older than the newest, and draws.
    void present(const SnapshotPtr &snapshot, double fraction);

    void configure(const MapData &map, const Settings &settings) override { setup(map, settings.player); }
    void set_snapshots(const SnapshotPtr &before, const SnapshotPtr &after) override;
    void render(double fraction, double seconds) override;
    double alpha = 1.0;  // how far the last picture had moved from the step before to the newest

    std::optional<Vec3> unit_position(int32_t slot) const override;
    std::optional<double> unit_facing(int32_t slot) const override;
    std::optional<Vec3> ground_at(Point screen);  // where the ray through a screen point meets the drawn ground or water
    Point screen_of(Vec3 place);  // infinite without a camera
    const BuildingBoxes *building_boxes() override;

    void set_selection(const Selection &selection) override;
    void set_placement_preview(const PlacementPreview *preview) override;
    void set_rally_point(const RallyMark *mark) override;
    void set_order_marks(const std::vector<OrderMark> &marks) override;
    void answer_order(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay) override;

    Value::List component_metrics() const;

private:
    void build_layers(int32_t player);
    Camera *active_camera();

    const MapData *map = nullptr;
    std::vector<MatchLayer *> layers;  // in the order in which they are called
    SnapshotPtr previous, current;
    int64_t consumed_step = -1;        // of the last snapshot that the layers were given
};
