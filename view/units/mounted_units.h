#pragma once
#include <map>

#include "view/units/facing_ease.h"
#include "view/units/mounted_art.h"

// Riders on their horses, and the wild animals.
class MountedUnits : public UnitFamily {
public:
    MountedUnits(UnitsScene &scene, Node &layer) : UnitFamily(scene), layer(layer) {}

    // How the animals are drawn; they are no rows of the game's own table.
    static std::vector<DrawEntry> beasts();

    void clear() override;
    void consume(const Snapshot &latest) override { gaits.observe(latest); }
    bool renew() override;
    void fell(Corpse &corpse) override;
    std::optional<double> drawn_facing(int32_t slot) const override;
    bool sort(int32_t slot, const DrawEntry &entry) override;
    void begin() override;
    void place(DrawnUnit &unit) override;
    void write(DrawnUnit &unit) override;
    void report(Value::Dict &metrics) const override;

private:
    static constexpr double RIDER_TURN = 0.4;  // radians a step
    struct Kind {
        UnitBatch batch;
        Box reach;
        FacingEase::Manner manner = FacingEase::PLAIN;
        int64_t props = 0;                  // surfaces of what the rider holds
        std::optional<MountGait::Rig> rig;  // none: it moves as its shader likes
        std::string awaits;                 // a file that is still to come: until then it looks like another rider
    };
    Kind &kind(const DrawEntry &entry);
    void build_rider(Kind &kind, const std::string &id, const Mounted::Art &art);
    void build_beast(Kind &kind, const std::string &id);

    Node &layer;
    std::map<std::string, Kind> kinds;
    std::map<std::string, std::string> fallbacks;
    FacingEase facing;
    MountGait gaits;
};
