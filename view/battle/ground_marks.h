#pragma once
#include <deque>

#include "mapgen/map_data.h"
#include "view/battle/battle_batches.h"
#include "view/battle/battle_timeline.h"

// What shots that hit nobody leave behind: arrows that stick in the ground, craters, splashes on water.
class GroundMarks : public Node3D {
public:
    static constexpr double STUCK_SECONDS = 15.0, STUCK_SINK = 1.0, CRATER_SECONDS = 20.0, CRATER_FADE = 6.0, SPLASH_SECONDS = 0.9;
    static constexpr size_t STUCK_LIMIT = 400, CRATER_LIMIT = 160, SPLASH_LIMIT = 160;

    struct Stuck {
        Vec2 at;
        int64_t step;
        Vec2 way;                // in which it flew
        WeaponWords::Shape shape;
    };
    struct Spot {
        Vec2 at;
        int64_t step;
        double size;             // metres
    };

    // They look like the battle's own missiles and smoke.
    GroundMarks(const MapData &map, const BattleBatches &looks);

    void consume(const Snapshot &latest, const Timeline &timeline);
    void render(double seconds, const Timeline &timeline);
    Value::Dict counts() const;  // drawn in the last frame

    std::deque<Stuck> stuck;     // the oldest first, as in all of them
    std::deque<Spot> craters, splashes;

    static double seed(Vec2 at) {
        const double sum = 0.37 * at.x + 0.61 * at.z;
        return sum - std::floor(sum);
    }

private:
    void missed(const StepEvent &event, const Snapshot &latest);

    const MapData &map;
    EffectBatch *arrows, *javelins, *crater, *splash;
};
