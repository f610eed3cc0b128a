#pragma once
#include "engine/gfx/camera.h"
#include "mapgen/map_data.h"
#include "view/battle/battle_batches.h"
#include "view/battle/battle_timeline.h"

// Turns the timeline's records into instances for one moment. Nothing is kept from frame to frame, and nothing is left to
// chance: how sparks scatter follows from the place and the step. So an effect looks alike in every frame.
class BattleEffects {
public:
    explicit BattleEffects(BattleBatches &batches) : batches(batches) {}

    void begin(const MapData &land, double seconds, Camera *camera);
    // Records that the player sees.
    void show(const Timeline::Shot &shot);
    void show(const Timeline::Hit &hit);
    void show(const Timeline::Blow &blow);
    void show(const Timeline::Blast &blast);

    static constexpr double DUST_SECONDS = 0.5;
    static constexpr Vec3 SMOKE_DRIFT{0.45, 0, 0.18};  // metres a second
    // Lengths and lives, for the diagnostics.
    static Value::Dict tables();

private:
    struct Burst;  // a blast at this moment

    // Whether something may show that reaches so far from a place. Columns of smoke are as high as the tallest effects.
    bool is_seen(Vec2 at, double reach) const;
    static constexpr double TALLEST = 16.0;
    bool is_wet(Vec2 at) const;

    double age_of(int64_t step) const { return now - double(step) * DT; }
    // Puffs are told their seed and their progress, dust its age and its seed.
    void put(BattleBatches::Id batch, Vec3 at, double size, Colour colour = {}, double custom_x = 0.0, double custom_y = 0.0);
    void flash(Vec3 at, double size, Colour colour, double age, double life);
    void lay(Vec3 at, double size, Colour colour, double seed, double progress);
    // Pieces that are thrown in all directions and tumble: the k-th flies towards `turn` radians.
    struct Throw {
        double age, size, speed, up, up_more;  // up_more: for each next piece
        double floor = -1e9;                   // metres below the start where they end
        double about_x = 9.0, about_z = 7.0;   // radians a second
    };
    void scatter(Vec3 at, int count, double first_turn, double next_turn, const Throw &how, int rounds = 1000);
    void sparks(Vec3 at, double age, double life, int count, double speed, Colour tint, double seed, double up,
                double length = 1.0);
    void clods(Vec3 at, double age, int count, double size, double seed);
    void puff(Vec3 at, double age, double life, double size, Colour colour);

    void fly(const Timeline::Shot &shot, double age, double start_y, double end_y);
    void fly_shells(const Timeline::Shot &shot, double start_y, double end_y);
    void leave_wake(const Timeline::Shot &shot, double age, double start_y, double end_y);
    void land(const Timeline::Shot &shot, double since);
    void muzzle(const Timeline::Shot &shot, double age, double start_y);
    void fire_gun(const Timeline::Shot &shot, double age, Vec3 muzzle, Vec3 ahead);

    void energy(const Burst &b);
    void flak(const Burst &b);
    void water(const Burst &b);
    void fire(const Burst &b);
    void trail_down(const Timeline::Blast &blast, double age);
    void break_up(const Burst &b);
    void burn(const Burst &b);
    void sinking(const Burst &b);
    void smoke(const Burst &b);
    void smoulder(const Burst &b);

    BattleBatches &batches;
    const MapData *map = nullptr;
    double now = 0.0;
    std::optional<Vec3> eye;
    std::vector<Plane> planes;   // of the picture; none without a camera
};
