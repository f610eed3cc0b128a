#pragma once
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"
#include "view/landscape/decor_sites.h"

// Rocks, logs, stumps, reeds and meadow flowers. What lies under a building's yard is hidden while that is there.
class GroundDecor : public Node3D {
public:
    static constexpr double FAR_Y = 100, BLOCK_M = 128;

    GroundDecor() { name = "GroundDecor"; }
    void setup(const MapData &map, std::string_view landscape, const Material &ground);
    void hide_under(const std::vector<Rect> &yards, const Rect &changed);  // the latter holds all that differ from before
    void render(double seconds, Camera *camera);
    Value::Dict metrics() const;

    static std::shared_ptr<Mesh> rock_mesh(uint32_t seed, bool slab);
    static std::shared_ptr<Mesh> card_mesh();

private:
    struct Entry {
        Vec2 foot;
        double reach;
        Transform transform;
        Batch *batch;
        size_t index;
        bool hidden;
    };
    std::vector<Entry> entries;
    std::vector<Batch *> batches;
    std::shared_ptr<Material> cards;
    size_t placed[4] = {};
    bool far = false;
};
