#pragma once
#include <limits>

#include "engine/gfx/texture.h"
#include "view/landscape/sight_blend.h"
#include "view/match_layer.h"

// The fog of war. It draws nothing itself: it tells the materials of the land what the player knows of it, and they draw
// themselves so. See shaders/tolvar/match/fog.glsl.
class FogLayer : public MatchLayer {
public:
    FogLayer() { name = "MatchFog"; }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &, double fraction) override { behind = (1 - fraction) * DT; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

private:
    void take(const Shared<uint8_t> &tiles);
    void tell(double size_m);

    int32_t player = 0, width = 0;
    int64_t last_step = -1;
    SnapshotPtr last;
    Shared<uint8_t> drawn;  // the tiles as last taken
    int64_t states[3] = {};
    SightBlend blend;
    std::shared_ptr<Texture> picture;  // red: now; green: before
    double behind = 0.0, last_seconds = std::numeric_limits<double>::quiet_NaN();
};
