#pragma once
#include <map>

#include "view/units/facing_ease.h"
#include "view/units/unit_standin.h"

// Siege machines, carts and chariots. Throwing arms are meshes of their own, drawn with their bodies' records.
class MachineUnits : public UnitFamily {
public:
    MachineUnits(UnitsScene &scene, Node &layer) : UnitFamily(scene), layer(layer) {}

    void clear() override { facing.clear(); }
    bool renew() override;
    void fell(Corpse &corpse) override;
    bool sort(int32_t, const DrawEntry &entry) override { return kind(entry).body.exists(); }
    void begin() override;
    void place(DrawnUnit &unit) override;
    void write(DrawnUnit &unit) override;
    void report(Value::Dict &metrics) const override;

private:
    static constexpr double ARM_DOWN_S = 2.6;  // from the start of a throw, as the shader has it
    struct Kind {
        UnitBatch body, arm;
        bool real = false;
        std::string awaits;  // a file that is still to come: until then it is a plain shape
    };
    Kind &kind(const DrawEntry &entry);

    Node &layer;
    std::map<std::string, Kind> kinds;  // by machine, or by silhouette
    std::map<std::string, std::string> fallbacks;
    FacingEase facing;
    int32_t written = 0;
};
