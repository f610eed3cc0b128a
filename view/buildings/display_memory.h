#pragma once
#include <vector>

#include "engine/gfx/transform.h"
#include "view/buildings/building_models.h"

// What was drawn of the buildings in earlier steps, so that changes take their time: a new age goes through a town as a
// wave, building work raises dust, and what falls leaves a ruin. Only what the player watches is remembered.
class DisplayMemory {
public:
    static constexpr int RUBBLE_STEPS = 200, PUFF_STEPS = 12, REBUILD_STEPS = 18, LATEST_SWITCH = 32;

    // 0 to 2 while it is built, 3 when it is finished.
    static int construction_stage(double progress);
    // 0 to 2.
    static int damage_level(double health, double full);

    struct Seen {
        int32_t kind = 0, owner = 0, look = 0, stage = 0;
        Vec2 position, size;
    };
    struct Drawn {
        BuildingModels::Key shape;
        Transform turn;
        Vec2 offset;
    };
    struct Ruin : Seen, Drawn {
        int64_t since = 0;
    };
    struct Dust {
        int64_t since = 0;
        Seen building;
        bool rebuilt = false;  // for a new age, not by builders
    };

    void reset() { *this = {}; }
    void begin(int64_t step);
    // The look to show for now.
    int observe(int32_t slot, int32_t generation, const Seen &seen);
    void note(int32_t slot, const Drawn &drawn) { at(slot).drawn = drawn; }
    int rebuild_stage(int32_t slot) const;  // 0 to 2 after a change of look, else -1
    void death(int32_t slot, int32_t generation);
    // Something stands there now.
    void clear_ruins(Vec2 position, Vec2 size);

    const std::vector<Ruin> &ruins() const { return all_ruins; }
    const std::vector<Dust> &dust() const { return all_dust; }
    int transitions() const;          // whose dust is still there
    Value::Dict age_metrics() const;  // also of those that wait for their new look

private:
    struct Record {
        int32_t generation = -1;
        int64_t observed = -1;     // step; a building that was out of sight since is seen as for the first time
        Seen seen;
        int shown = 0;             // look
        int next = -1;             // look that it will take on,
        int64_t switches = -1;     // in this step
        int64_t switched = -1000;  // the last time
        Drawn drawn;
    };
    Record &at(int32_t slot);
    bool is_watched(const Record &r, int32_t generation) const {
        return r.generation == generation && r.observed >= 0 && r.observed >= last_step;
    }

    int64_t step = -1, last_step = -1;
    int queued = 0;  // changes of look in this step
    std::vector<Record> records;  // by slot
    std::vector<Ruin> all_ruins;
    std::vector<Dust> all_dust;
};
