#pragma once
#include "engine/gfx/batch.h"
#include "view/match_layer.h"

// Tufts, flowers and pebbles on open ground, and the soft shade under them. Hidden in far views.
class GroundCover : public MatchLayer {
public:
    static constexpr double FAR_Y = 100;
    static constexpr int64_t TRIANGLE_CEILING = 25000;  // the limits of the sites keep it below

    GroundCover() { name = "GroundCover"; }
    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override { step = std::max(step, snapshot->step); }
    void set_interpolation(const SnapshotPtr &, double fraction) override { behind = (1 - fraction) * DT; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

private:
    struct Kind {
        const char *name;
        Batch *batch;
        bool shown;  // in this landscape
    };
    std::vector<Kind> kinds;
    int64_t step = -1, drifts = 0;
    double behind = 0.0;
    bool valid = false, far = false;
};
