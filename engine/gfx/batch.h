#pragma once
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/gfx/material.h"
#include "engine/gfx/mesh.h"
#include "engine/gfx/node3d.h"

// What differs from one instance of a mesh to the next: 20 floats each, handed to the shader as they are. By custom the
// first twelve are a transform, row by row with the place as every fourth, then come four of colour and four of the
// batch's own. Several batches can read one stream.
class InstanceStream {
public:
    static constexpr size_t FLOATS = 20;

    size_t count() const { return floats_.size() / FLOATS; }
    const std::vector<float> &floats() const { return floats_; }

    void set(std::vector<float> floats);
    // Empty, with the old room: fill it anew.
    std::vector<float> &rewrite();
    // In place; the stream keeps its length.
    void patch(size_t first_float, std::span<const float> values);

    // As the custom is; `at` counts instances.
    static void write(float *to, const Transform &transform, Colour colour, const float *custom = nullptr);
    void add(const Transform &transform, Colour colour = {});

    void bind();  // uploads what is new
    int64_t serial() const { return buffer.serial(); }  // of what was bound last
    int64_t changes() const { return changes_; }        // grows with each

private:
    std::vector<float> floats_;
    CardObject buffer{CardObject::BUFFER};
    size_t first_changed = 0, end_changed = 0;
    int64_t changes_ = 0;
    bool all_changed = true;
};

// Many copies of a mesh, drawn at once. Their places are the world's, whatever is above the batch in the tree.
class Batch : public Node3D {
public:
    enum class Shadow : uint8_t { NONE, THROWN, ONLY };  // ONLY: seen by its shadow alone

    explicit Batch(std::shared_ptr<Mesh> mesh = nullptr, std::shared_ptr<Material> material = nullptr)
        : Node3D(NodeKind::BATCH), mesh(std::move(mesh)), material(std::move(material)), stream(std::make_shared<InstanceStream>()) {}

    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;  // for all surfaces; without one each has its own
    std::shared_ptr<InstanceStream> stream;
    size_t shown = SIZE_MAX;             // at most so many instances
    Shadow shadow = Shadow::THROWN;
    Box bounds;                          // of everything drawn; empty: it is drawn wherever the camera looks

    // Triangles of a mesh with one surface, in their order there. When a batch names parts, only those in the picture are
    // drawn, and neighbours at once. Batches that show parts of one mesh share its room on the card.
    struct Part {
        Box bounds;
        size_t first = 0, count = 0;  // of the mesh's indices
    };
    std::vector<Part> parts;

    // Drawn only while the camera is so far from the middle of the bounds.
    double nearest = 0.0, farthest = std::numeric_limits<double>::infinity();

    virtual void prepare() {}  // before each frame in which it may be drawn
    bool is_within_reach(Vec3 eye) const;
    // Of the parts, for the pictures to come. False when none is.
    template <class F> bool choose_parts(F &&is_in) {
        chosen.clear();
        for (const Part &part : parts) {
            if (!is_in(part.bounds)) continue;
            if (!chosen.empty() && chosen.back().first + chosen.back().count == part.first) chosen.back().count += part.count;
            else chosen.push_back(part);
        }
        return !chosen.empty();
    }

    void draw(size_t surface);  // with the program in use

private:
    struct Binding {
        CardObject array{CardObject::VERTEX_ARRAY};
        int64_t surface = 0, stream = 0;  // which are tied to it
    };
    // All instances as one mesh, with what each has of its own at each of its vertices.
    struct WrittenOut {
        CardObject array{CardObject::VERTEX_ARRAY}, own{CardObject::BUFFER};
        std::unique_ptr<Mesh> mesh;
        size_t room = 0;                  // for so many instances
        int64_t surface = 0, stream = -1; // as they were when it was written
    };
    void draw_written_out(size_t surface, size_t count);
    std::vector<std::unique_ptr<Binding>> bindings;
    std::vector<std::unique_ptr<WrittenOut>> written_out;
    std::vector<Part> chosen;
};

// One mesh where its node stands.
class Model : public Batch {
public:
    explicit Model(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material = nullptr)
        : Batch(std::move(mesh), std::move(material)) {}
    Colour colour;
    float custom[4] = {0, 0, 0, 0};
    void prepare() override;
};
