#pragma once
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"
#include "view/landscape/decor_sites.h"

// Rocks, logs and stumps, and all that grows between the woods. What lies under a building's yard is hidden while that is
// there, and plants are trodden down where units walk.
class GroundDecor : public Node3D {
public:
    static constexpr double FAR_Y = 100, BUSHES_FAR_Y = 270, BLOCK_M = 128;  // the eye's heights from which it is left out

    GroundDecor() { name = "GroundDecor"; }
    void setup(const MapData &map, std::string_view landscape, const Material &ground);
    void hide_under(const std::vector<Rect> &yards, const Rect &changed);  // the latter holds all that differ from before
    void tread(const std::shared_ptr<Texture> &wear);
    void render(double seconds, Camera *camera);
    Value::Dict metrics() const;

    static std::shared_ptr<Mesh> rock_mesh(uint32_t seed, bool slab);
    static std::shared_ptr<Mesh> card_mesh(double sunk = 0.0);  // this share of its height lies under the ground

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
    std::shared_ptr<Material> cards, bushes;
    double bushes_far = 0;
    size_t placed[5] = {};
    bool far = false;
};
