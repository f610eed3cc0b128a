#pragma once
#include <memory>

#include "player/selection.h"
#include "view/match_layer.h"
#include "view/palette.h"
#include "view/units/foot_units.h"

// Draws every unit that the player may see, and those who died a while ago.
//
// Once a step the units are sorted into families: people on foot, riders, machines, hulls. Then, and whenever the camera
// has moved a few metres, each writes its units as instances of a few meshes. In all other frames the graphics card moves
// them on by itself, from where they stood a step ago to where they stand now.
class UnitsLayer : public MatchLayer {
public:
    explicit UnitsLayer(const UnitDiagnostics &diagnostics = {}) {
        name = "MatchUnits";
        scene.diagnostics = diagnostics;
    }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    // Right after that, with the same content. Until then only the first ages' people are drawn, and what rolls on wheels.
    void enable_step2_roster(std::shared_ptr<const Content> content);      // all other land units and the wild animals
    void enable_step3_sea_roster(std::shared_ptr<const Content> content);  // ships, vehicles and planes
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &previous, double fraction) override;
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;
    void set_selection(const Selection &selection) override;
    void answer_order(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay) override;
    Vec2 drawn_spread(int32_t slot) const override { return scene.drawn_spread(slot); }
    double drawn_lift(int32_t slot) const override;
    std::optional<double> drawn_facing(int32_t slot) const override;
    double wading_depth(int32_t slot) const;  // metres of its legs or wheels that are under water
    std::optional<Vec2> resting_place(Ref dead) const;  // where it comes to lie, if it is drawn
    // How far an animal must go to leave the hulls and machines that stand on it; it keeps to the side to which it leans.
    Vec2 way_out(Vec2 place, double radius, Vec2 leaning) const { return scene.spread.way_out(place, radius, leaning); }

    // Of a unit's slot or a corpse's key, as last written; nothing when it wasn't drawn.
    std::optional<Vec3> drawn_position(int32_t key) const;
    double death_clock(int32_t key) const;  // seconds; 0 for the living
    Value::Dict motion_of(int32_t slot) const { return foot->motion_of(slot); }  // what a person's limbs do; empty for others
    const std::string &prop_for(int32_t slot) const;                             // and what he holds; "" for nothing
    void clear_prop_batches();  // they are made anew, as their art is by now
    int32_t own_body_instances_in_view() const { return foot->own_bodies(); }

protected:
    void entered() override;

private:
    static constexpr double MOTION_MARGIN_M = 6.0, RING_M = 1.6;

    struct View {  // of the camera, as it was when everything was written
        Transform pose;
        double lens = 0.0;
        Point picture;
    };
    struct Written {
        int32_t key;
        Vec3 place, moved;
        double dead;
    };

    void build_families();
    UnitTable::Roles bodies() const { return {Hints::ROLES, size_t(foot->roles())}; }
    void table_changed();
    UnitFamily *family_of(const DrawEntry &entry) const { return families[entry.kind]; }
    void sort_units();
    bool needs_build(Camera *camera) const;
    void begin_batches();
    void build(Camera *camera);
    void draw(DrawnUnit &unit);
    void draw_marks(const DrawnUnit &unit);
    double gone(const DrawnUnit &unit);
    bool is_selected(int32_t slot) const;
    Colour owner_colour(int32_t owner) const;

    UnitsScene scene;
    FootUnits *foot = nullptr;                            // one of these:
    std::vector<std::unique_ptr<UnitFamily>> all_families;
    UnitFamily *families[DrawEntry::HULL + 1] = {};       // by kind; null: not drawn
    bool sea_roster = false;
    struct Travel {
        int32_t generation = -1;
        int64_t step = 0;
        double metres = 0.0;
    };
    std::vector<Travel> travels;                          // by slot; people count no metres
    std::vector<int32_t> drawn_slots;                     // of the newest step, rising
    UnitBatch rings, bars, contacts;
    double ground_min = 0.0;
    Palette::Colours palette = Palette::NORMAL;

    std::vector<Ref> selected;
    std::vector<uint8_t> selected_slots;

    // The last build.
    bool dirty = true;
    SnapshotPtr built_current, built_previous;
    std::optional<View> built_view;
    std::vector<Plane> planes;
    std::vector<Written> written;
    int64_t consumed_steps = 0;
    int32_t builds = 0, seen = 0, culled = 0, units = 0, dead = 0, ring_count = 0, bar_count = 0;
};
