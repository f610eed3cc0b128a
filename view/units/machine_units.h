#pragma once
#include <map>

#include "view/units/facing_ease.h"
#include "view/units/ram_parts.h"
#include "view/units/unit_standin.h"

// Siege machines, carts and chariots. What moves in a way of its own, such as throwing arms, are meshes drawn with their
// bodies' records.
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
        UnitBatch body;
        std::vector<UnitBatch> moving;
        enum Form { OUTLINE, POST, RAM, REAL } form = OUTLINE;
        std::string awaits;  // a file that is still to come: until then it is a plain shape
    };
    Kind &kind(const DrawEntry &entry);
    Kind &build_ram(Kind &kind);
    std::string ram_source() const;

    Node &layer;
    std::map<std::string, Kind> kinds;  // by machine, or by silhouette
    std::map<std::string, std::string> fallbacks;
    mutable Value ram;  // what its eight parts are, once somebody asks
    FacingEase facing;
    int32_t written = 0;
};
