#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "sim/snapshot.h"

// Whom somebody fights. Once that one is dead, his slot may hold another.
struct Foe {
    TargetCode target = -1;
    int32_t generation = 0;  // of a unit
    std::optional<Vec2> position(const Snapshot &now) const;  // nothing once he is gone
};

// When each unit's blows land and whom they hit. The match announces a swing and then tells that it landed: strikes are
// drawn so that the two meet.
class UnitBlows {
public:
    static constexpr double RIDER_CONTACT_S = 0.45, ARM_CONTACT_S = 0.22;  // into the strike of riders and throwing arms
    static constexpr double AIM_HOLD_SECONDS = 4.0;

    void clear() { records.clear(); }
    void observe(const Snapshot &latest);

    struct Landing {
        int64_t step = -1;  // -1: none
        Foe foe;
    };
    // The blow that lands in this step, or the next one that is announced.
    Landing landing(int32_t slot, int32_t generation, int64_t step) const;

    bool has_landed(int32_t slot, int32_t generation) const {  // its last blow
        const Record *record = find(slot, generation);
        return record && record->struck >= record->lands;
    }

    // After a shot a gun takes its time to come back, though its enemy is dead. `start` as below.
    bool recoils(int32_t slot, int32_t generation, double start, double seconds = 0.9) const {
        return start < 0.0 && start > -1.0 - seconds && has_landed(slot, generation);
    }

    // Where he is whom the unit hit last, as long as it keeps him in mind.
    std::optional<Vec2> aim(const Snapshot &now, int32_t slot, int32_t generation) const;

    // For units without clips of their own: the start of a strike as a time below 0, -(1 + seconds since it began) at the
    // step before. Without a blow `start` comes back.
    double start(int32_t slot, int32_t generation, double start, double seconds, double contact) const;

private:
    static constexpr int64_t NEVER = -1000000;
    struct Record {
        int32_t generation = -1;
        int64_t struck = NEVER, lands = NEVER;
        Foe struck_foe, lands_foe;
    };
    const Record *find(int32_t slot, int32_t generation) const {
        return size_t(slot) < records.size() && records[size_t(slot)].generation == generation ? &records[size_t(slot)] : nullptr;
    }
    std::vector<Record> records;  // by slot
};

// Where a target is now: a living unit, or a building.
std::optional<Vec2> target_position(const Snapshot &snapshot, TargetCode target);
