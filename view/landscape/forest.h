#pragma once
#include <vector>

#include "engine/core/value.h"
#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"
#include "mapgen/map_data.h"

// The woods: a tree on every forest cell, with what grows beside it. In blocks of 64 m, each of which shows models near
// the camera and one picture a tree from afar. Its trees change one after the other.
class Forest : public Node3D {
public:
    static constexpr int32_t BLOCK_CELLS = 32;
    static constexpr double FAR_FROM_M = 130, FRUGAL_FAR_FROM_M = 45, CHANGE_M = 15;
    // From higher up cards throw the shadows, from low down models; in between both do.
    static constexpr double MODEL_SHADOWS_BELOW_M = 40, CARD_SHADOWS_ABOVE_M = 28;
    static constexpr double FALL_SECONDS = 1.5, STUMP_SECONDS = 30;

    Forest() { name = "Forest"; }
    void setup(const MapData &map);
    void render(double seconds, Camera *camera);

    const std::vector<int32_t> &cells() const { return grown; }
    Vec2 place_of(int32_t cell) const { return trees[size_t(tree_of[size_t(cell)])].transform.origin.ground(); }
    // It tips over, and leaves a stump for a while.
    void fell(int32_t cell, double seconds);

    // How a tree lies so many seconds after it was cut: it tips toward +z and is gone in the end.
    static Transform fallen(const Transform &standing, double age);

    size_t blocks = 0, felled = 0;
    bool model_shadows = false;
    Value::Dict sources;  // of everything drawn here

private:
    struct Instance {
        Batch *batch = nullptr;
        size_t index = 0;
        void place(const Transform &at) const;
    };
    struct Tree {
        Transform transform;
        std::vector<Instance> drawn, companions;  // as a model and from afar; what grows beside it
        Instance contact;
        bool felled = false;
    };
    struct Falling {
        int32_t tree;
        double cut;
        bool lies = false;
    };
    struct Block;
    void make_block(const MapData &land, GridPoint corner);
    Batch &make_batch(std::shared_ptr<Mesh> mesh, const std::shared_ptr<Material> &material, Block &block);
    void lay_stumps();

    const MapData *map = nullptr;
    std::vector<int32_t> grown, tree_of;  // forest cells; and for each cell its tree or -1
    std::vector<Tree> trees;
    std::vector<Batch *> models, pictures, shadows, replaced;  // the last: all whose place pictures take from afar
    double far_from = 0.0, card_shadows = -1.0;  // the last: of all trees, once a camera has looked
    std::vector<Falling> falling;
    bool stumps_changed = false;
    Batch *stumps = nullptr;
    std::shared_ptr<Material> leaves, cards, contact;
    std::shared_ptr<Material> leaves_outside, cards_outside;  // of the map, where they fade away
    std::shared_ptr<Mesh> card, square;
};
