#pragma once
#include <string>

#include "engine/gfx/batch.h"

// Instances of one mesh that are told anew in every frame. Without bounds of its own it is drawn wherever the camera
// looks, so that no column of smoke vanishes at the picture's edge.
class EffectBatch : public Batch {
public:
    EffectBatch(std::string name, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, bool has_custom);

    void begin() { floats = &stream->rewrite(); }
    void add(const Transform &where, Colour colour = {}, double custom_x = 0.0, double custom_y = 0.0, double custom_z = 0.0,
             double custom_w = 0.0) {
        const float custom[4] = {float(custom_x), float(custom_y), float(custom_z), float(custom_w)};
        floats->resize(floats->size() + InstanceStream::FLOATS);
        InstanceStream::write(floats->data() + floats->size() - InstanceStream::FLOATS, where, colour, has_custom ? custom : nullptr);
    }
    size_t count() const { return stream->count(); }
    size_t triangles() const { return mesh->triangles() * count(); }

private:
    std::vector<float> *floats = nullptr;  // the stream's
    bool has_custom;
};

// What flies, flashes, smokes and lies on the ground in a battle.
class BattleBatches {
public:
    enum Id : uint8_t { STONE, ARROW, JAVELIN, TRAIL, BALL, FLASH, SMOKE, DUST, SPLINTER, TRACER, SPARK, BOLT, PLASMA, ROCKET, BOMB,
                        TORPEDO, BLAST, SCORCH, COUNT };
    static constexpr double ARROW_M = 0.8, JAVELIN_M = 1.6;

    void build(Node &below);
    void begin();
    EffectBatch &operator[](Id id) const { return *batches[id]; }

    // Missiles are drawn larger than life, so that they can be read from above.
    static constexpr Vec3 READ_MISSILE{4, 4, 2.5};
    static Transform read_missile(const Transform &way) { return stretched(way, READ_MISSILE); }
    static Transform read_trail(const Transform &way, double length, bool is_read) {
        return stretched(way, is_read ? Vec3{3, 3, 2.5 * length} : Vec3{1, 1, length});
    }
    static Transform stretched(const Transform &t, Vec3 by) { return {t.x * by.x, t.y * by.y, t.z * by.z, t.origin}; }
    // Everything long points along its own -z axis.
    static Transform toward(Vec3 direction);

private:
    EffectBatch *batches[COUNT] = {};
};
