#pragma once
#include "view/buildings/display_memory.h"
#include "view/chunked_batches.h"

// What moves around buildings: fire, smoke, flags, and the dust of work and of falling.
class BuildingLife {
public:
    enum Effect : int { FLAG, CHIMNEY, FIRE, SMOKE, DUST, FALL, EFFECTS };

    BuildingLife();

    void set_seconds(double seconds);  // of the match, for everything that moves
    ChunkedBatches::Kind kind(int effect) const;

    // All add to the same batches, their kinds counted from `first`.
    void add_fire(ChunkedBatches &to, const BuildingModel &model, const Transform &place, int damage, Vec2 size) const;
    void add_signs_of_life(ChunkedBatches &to, std::string_view id, const BuildingModel &model, const Transform &place, Colour owner) const;
    void add_fall(ChunkedBatches &to, Vec3 ground, Vec2 size, double since) const;
    void add_dust(ChunkedBatches &to, Vec3 ground, Vec2 size, double since) const;

    // Their numbers among the kinds of batches.
    static constexpr int FIRST = 1 << 24;

private:
    std::shared_ptr<Material> materials[EFFECTS];
    std::shared_ptr<Mesh> card, flag, chimney;
};
