#pragma once
#include <optional>

#include "view/marks/marks_ghost.h"
#include "view/marks/marks_policy.h"
#include "view/match_layer.h"

// The player's signs on the ground: what is chosen, what is being placed, where orders lead.
class MarksLayer : public MatchLayer {
public:
    MarksLayer() { name = "MatchMarks"; }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &, double fraction) override { alpha = fraction; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

    void set_selection(const Selection &selection) override;
    void set_placement_preview(const PlacementPreview *preview) override;
    void set_rally_point(const RallyMark *mark) override;
    void set_order_marks(const std::vector<OrderMark> &marks) override;

    // Orders are answered as large on the screen from afar as from near.
    double pulse_zoom(Camera &camera) const;

private:
    void rebuild(double seconds);
    template <class T> void take(T &kept, const T &given) {
        if (kept == given) return;
        kept = given;
        dirty = true;
    }

    const MapData *map = nullptr;
    int32_t player = 0;
    SnapshotPtr snapshot;
    Selection selection;
    PlacementPreview preview;
    std::optional<RallyMark> rally;
    std::vector<OrderMark> orders;
    std::vector<uint8_t> centres, fields, wild;  // by row of the content's tables
    bool dirty = true;
    double alpha = 1.0;

    MarksGhost *ghost = nullptr;
    Model *signs = nullptr, *pulses = nullptr;
    std::shared_ptr<Material> ink, shade, beat;
    int32_t counts[int(Mark::Kind::KINDS)] = {};
};
