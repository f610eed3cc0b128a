#pragma once
#include <map>

#include "view/units/facing_ease.h"
#include "view/units/hull_lean.h"

// Ships, vehicles and planes: a rigid model each. The shader turns turrets and wheels and leans the hull.
class HullUnits : public UnitFamily {
public:
    HullUnits(UnitsScene &scene, Node &layer);

    void clear() override;
    bool renew() override;
    void fell(Corpse &corpse) override;
    bool sort(int32_t slot, const DrawEntry &entry) override;
    void begin() override;
    void place(DrawnUnit &unit) override;
    void write(DrawnUnit &unit) override;
    void each_frame(double seconds) override;
    double drawn_lift(int32_t slot) const override;
    std::optional<double> drawn_facing(int32_t slot) const override;
    void report(Value::Dict &metrics) const override;

private:
    static constexpr double TURRET_TURN = 0.16, SHIP_TURN = 0.14, PLANE_TURN = 0.35;  // radians a step
    static constexpr double FALL_S = 0.4;        // of what hovered

    // How a hull lies and where its turret points, after this step and the one before it.
    struct Pose {
        int32_t generation = -1;
        int64_t step = 0;
        HullLean::Tilt before, now;
        double turret = 0.0, turret_turned = 0.0;  // relative to the hull
    };
    struct Wake {
        int32_t slot;
        Vec3 at, moved;    // at the bow's middle, on the water
        Vec2 way;          // of the ship itself in the last step
        Box hull;
    };
    struct Trail {
        int64_t frame = -1;  // in which it was last seen
        double strength = 0.0;
        Vec2 direction;
    };

    UnitBatch *batch(const std::string &hull);  // null: its model is missing
    bool borrow(int32_t type);
    const Pose &pose(const DrawnUnit &unit);
    double turret_aim(const DrawnUnit &unit) const;

    Node &layer;
    std::map<std::string, UnitBatch> batches;
    std::map<std::string, std::string> fallbacks;  // why a hull isn't drawn
    std::map<int32_t, std::string> borrowed;       // by type: its own hull, whose model is still to come
    FacingEase facing;
    std::vector<Pose> poses;   // by slot
    UnitBatch wake_batch;
    std::vector<Wake> wakes;   // of the last build
    std::vector<Trail> trails; // by slot
    double last_seconds = 0.0;
    int64_t frame = 0;
    int32_t written = 0;
};
