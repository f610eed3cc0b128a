#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "mapgen/map_data.h"
#include "view/units/unit_blows.h"
#include "view/units/unit_deaths.h"
#include "view/units/unit_diagnostics.h"
#include "view/units/unit_renderer.h"
#include "view/units/unit_spread.h"

// What all ways of drawing units share: the newest two steps, and what was noticed in them.
struct UnitsScene {
    const MapData *map = nullptr;  // null: the ground is level, and there is no water
    std::shared_ptr<const Content> content;
    int32_t player = 0;
    UnitDiagnostics diagnostics;
    std::vector<DrawEntry> table;  // one a row of the units table
    SnapshotPtr current, previous;
    UnitBlows blows;
    UnitDeaths deaths;
    UnitSpread spread;
    double alpha = 1.0;            // the share of the last step that is drawn
    std::optional<Vec3> eye;       // of the camera, while everything is written

    double seconds() const { return double(current->step) * DT; }  // when the newest step ended
    double ground(Vec2 at) const;
    double water(Vec2 at) const;   // its surface; the ground where there is none
    double footing(Vec2 at) const; // the ground, or not too deep in the water: nobody wades over his head
    double under_water(Vec2 at, double y) const;  // metres from this height up to the surface, 0 on land
    bool is_far(Vec3 place) const; // drawn in a lighter form
    Vec2 drawn_spread(int32_t slot) const;  // how far beside its real place it is drawn
};

// One unit or corpse on its way to the card. The layer fills in where it stands; its family turns, lifts and writes it.
struct DrawnUnit {
    const DrawEntry *entry = nullptr;
    const Corpse *corpse = nullptr;  // null: it lives
    int32_t slot = -1, generation = 0, type = 0;  // for a corpse, those it had
    Vec2 at, before;                 // on the ground now and a step ago
    double facing = 0.0, facing_before = 0.0;
    double y = 0.0, y_before = 0.0;
    double dead = 0.0, dead_before = 0.0;  // seconds since its death, now and a step ago

    Box local;                       // of its mesh, before scaling
    Box reach;                       // where its moves take parts of it beyond that
    std::optional<Vec3> shade;       // where the ground is softly darkened, from its place; none: nowhere
    Vec3 shade_moved;                // what that has changed in the last step
    double shade_size = 1.0;         // less, and fainter, for what flies
    double mark_lift = 0.0;          // up to the water on which its marks lie
    double bar_height = 2.15 * DrawScale::DRAW_SCALE;

    UnitInstance instance;           // filled before write(), with the unit's own animation as its clip
    Box box;                         // what write() tells its batch
};

// One way of drawing units: people on foot, riders, machines, hulls.
class UnitFamily {
public:
    explicit UnitFamily(UnitsScene &scene) : scene(scene) {}
    virtual ~UnitFamily() = default;

    virtual void clear() {}                 // a new match begins
    virtual void consume(const Snapshot & /*latest*/) {}  // a new step, already the scene's current one
    // Forgets one stand-in whose own model has come since. False when there is none.
    virtual bool renew() { return false; }
    virtual void fell(Corpse &) {}          // note what must outlive the slot
    // Asked for every drawn unit once a step, after sort_begins(): whether it can be drawn. Batches are made here.
    virtual void sort_begins() {}
    virtual bool sort(int32_t slot, const DrawEntry &entry) = 0;

    // A build: begin, then for each unit place and, if it is seen, write.
    virtual void begin() = 0;
    virtual void place(DrawnUnit &unit) = 0;
    virtual void write(DrawnUnit &unit) = 0;

    virtual void each_frame(double /*seconds*/) {}
    virtual double drawn_lift(int32_t /*slot*/) const { return 0.0; }  // above the ground
    virtual std::optional<double> drawn_facing(int32_t /*slot*/) const { return {}; }  // where that isn't the match's own
    virtual void report(Value::Dict & /*metrics*/) const {}

protected:
    UnitsScene &scene;
};
