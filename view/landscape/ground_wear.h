#pragma once
#include <memory>
#include <vector>

#include "engine/gfx/texture.h"
#include "sim/snapshot.h"

// Where units walk, the ground is trodden bare, for the rest of the match.
class GroundWear {
public:
    static constexpr int64_t EVERY_STEPS = 5, UPLOAD_STEPS = 20;
    static constexpr double LEAST_MOVE_M = 0.3, FARTHEST_MOVE_M = 20, STRENGTH = 9;

    explicit GroundWear(int size_m);
    // What the player doesn't see leaves no tracks for him. True when the picture has changed.
    bool consume(const Snapshot &snapshot, int32_t player);

    const std::shared_ptr<Texture> &picture() const { return texture; }  // a texel a metre
    int64_t trodden() const;                                             // texels

private:
    bool tread(const Snapshot &snapshot, int32_t player, double weight);

    int side;
    std::vector<uint8_t> grid;
    std::vector<float> x, z;  // where everybody was at the last pass
    int64_t last_pass = -1, last_upload = -1;
    bool changed = false;
    std::shared_ptr<Texture> texture;
};
