#pragma once
#include <cmath>
#include <memory>

#include "engine/gfx/batch.h"
#include "view/draw_scale.h"

// What the shaders are told about one drawn unit, ring or bar. They move it from where it stood a step ago to where it
// stands now: nothing is written again until the next step.
struct UnitInstance {
    Vec3 place;               // at the newest step
    double facing = 0.0;      // heading: 0 along +z, growing toward +x
    Vec3 moved;               // over the last step
    double turned = 0.0;
    Colour colour;            // the owner's
    float tint = 1.0f;        // tells people and riders of a kind apart; of all others, how many metres they have gone
    float clip = 0.0f, start = 0.0f, third = 0.0f;  // their meaning depends on the kind
    float stamp = 0.0f;       // see below

    // A corpse is stamped with its age, a unit that was just hit with a time below 0.
    static float corpse_stamp(double seconds_dead) { return float(seconds_dead + 1.0); }
    static float hurt_stamp(double age) { return float(-(age + 0.001)); }
};

// 20 numbers, as they go to the card. It is no ordinary matrix: a turn round the upright axis leaves cells 1, 4, 6 and 9
// free, and they carry the last step's way and turn.
struct UnitRecord {
    enum Cell { X_X, MOVED_X, X_Z, PLACE_X, MOVED_Y, SIZE, TURNED, PLACE_Y, Z_X, MOVED_Z, Z_Z, PLACE_Z, RED, GREEN, BLUE, TINT, CLIP, START, THIRD, STAMP };
    float cells[InstanceStream::FLOATS];

    explicit UnitRecord(const UnitInstance &i, double scale = DrawScale::DRAW_SCALE) {
        const float c = float(std::cos(i.facing) * scale), s = float(std::sin(i.facing) * scale);
        const float all[] = {c,  float(i.moved.x), s, float(i.place.x), float(i.moved.y), float(scale), float(i.turned), float(i.place.y),
                             -s, float(i.moved.z), c, float(i.place.z), i.colour.r, i.colour.g, i.colour.b, i.tint,
                             i.clip, i.start, i.third, i.stamp};
        std::copy(std::begin(all), std::end(all), cells);
    }
    float &operator[](Cell cell) { return cells[cell]; }
};

// All units that share a mesh, with a lighter one for those far from the camera. Written anew in every build.
class UnitBatch {
public:
    UnitBatch() = default;
    UnitBatch(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material, std::string name);
    enum Overlay : int { RING, BAR, CONTACT, WAKE };
    // Lies on the ground or floats above it, `width` wide; `height` is a bar's.
    static UnitBatch overlay(Node &parent, Overlay mode, double width, std::string name, double height = 0.0);
    void set_far(Node &parent, std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material);

    Box local;  // of the mesh, moved in every way it can be

    void begin();
    void drop();  // out of the picture
    void add(const UnitRecord &record, const Box &world, bool far = false);

    Batch *near = nullptr, *far = nullptr;
    bool exists() const { return near != nullptr; }

private:
    std::vector<float> *near_floats = nullptr, *far_floats = nullptr;
};
