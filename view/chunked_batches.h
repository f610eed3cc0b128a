#pragma once
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "engine/gfx/batch.h"
#include "engine/gfx/camera.h"

// Many things that seldom change, drawn in one batch for each kind of thing and each square of 64 m. They are told anew
// in every step; what is the same as before costs a comparison.
class ChunkedBatches {
public:
    static constexpr double CHUNK = 64.0;
    struct Part {
        std::shared_ptr<Mesh> mesh;
        std::shared_ptr<Material> material;
        Batch::Shadow shadow = Batch::Shadow::THROWN;
        double farthest = std::numeric_limits<double>::infinity();
    };
    struct Kind {
        std::vector<Part> parts;  // all read the same instances
        double margin = 0.0;      // metres by which the shader moves things out of their mesh
    };

    void begin();
    void add(int what, const Transform &where, Colour colour, const float custom[4]);
    // Shows what was told since begin(), below a node. A kind is only looked up for a batch that is new.
    void show(Node3D &below, const std::function<Kind(int)> &kind_of);
    void clear();

    int rebuilt = 0;  // batches that had to change in the last step, other than in their last custom value
    struct Count {
        int64_t batches = 0, instances = 0, triangles = 0;
        void operator+=(const Count &more) { batches += more.batches, instances += more.instances, triangles += more.triangles; }
    };
    // By kind: all there are, or those that a camera has in its picture.
    std::map<int, Count> counts(Camera *camera = nullptr) const;
    static Count sum(const std::map<int, Count> &counts);

private:
    struct Group {
        std::vector<float> next;
        std::shared_ptr<InstanceStream> stream = std::make_shared<InstanceStream>();
        std::vector<Weak<Batch>> batches;
        double margin = 0.0;
    };
    void update(Group &group);

    std::map<std::pair<int, std::pair<int, int>>, Group> groups;  // by kind and square
};
