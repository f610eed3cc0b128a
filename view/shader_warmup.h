#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"

// Behind the loading card, one tiny piece of everything that a scene shows is drawn once. So the graphics card has its
// programs and pictures ready, and no frame of play waits for them.
//
//     ShaderWarmup::warm(scene, [&](size_t) { card.lift(); });
class ShaderWarmup : public Node3D {
public:
    static constexpr size_t PER_FRAME = 12;
    static constexpr double PIECE_M = 0.02, SHELF_DISTANCE_M = 0.6;

    struct Entry {
        std::shared_ptr<Material> material;
        std::shared_ptr<Mesh> mesh;
    };
    // A node that will draw things which aren't in the tree yet names them.
    class Declared {
    public:
        virtual ~Declared() = default;
        virtual std::vector<Entry> warmup_entries() = 0;
    };

    // `done` hears how many pieces there were, some frames later; at once and with 0 where nothing is drawn. Also when the
    // scene goes away meanwhile.
    static void warm(Node &root, std::function<void(size_t)> done);
    // One for each way of drawing that is found below the root, itself included.
    static std::vector<Entry> collect(Node &root);
    // Where a piece lies on the shelf, 16 in a row.
    static Transform piece_place(const Box &bounds, size_t index);

protected:
    void leaving() override;

private:
    void add_pieces();
    void go_on();

    std::vector<Entry> entries;
    size_t shown = 0;
    bool rested = false;  // a picture was drawn since the last piece came
    int64_t began = 0;
    std::function<void(size_t)> done;
};
