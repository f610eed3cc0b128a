#pragma once
#include <memory>
#include <unordered_map>

#include "view/units/body_registry.h"
#include "view/units/hint_models.h"
#include "view/units/unit_clips.h"
#include "view/units/unit_family.h"
#include "view/units/unit_props.h"
#include "view/units/unit_strokes.h"

// People on foot, with what they hold: a skinned body for each role, moved by baked clips.
class FootUnits : public UnitFamily {
public:
    FootUnits(UnitsScene &scene, Node &layer);

    void clear() override;
    void table_changed();
    void clear_prop_batches();
    void consume(const Snapshot &latest) override;
    bool renew() override;
    void fell(Corpse &corpse) override;
    void sort_begins() override;
    bool sort(int32_t slot, const DrawEntry &entry) override;
    void begin() override;
    void place(DrawnUnit &unit) override;
    void write(DrawnUnit &unit) override;
    void each_frame(double seconds) override;
    void report(Value::Dict &metrics) const override;

    void build_ends() { strokes.choose(clips); }
    bool answer(const std::vector<Ref> &units, Vec2 goal, Action kind, int64_t delay);
    int roles() const { return bodies.roles; }
    int32_t own_bodies() const { return own; }       // of the player, written in the last build
    int held(const Snapshot &snapshot, int32_t slot) const;  // Props::kind_number
    Value::Dict motion_of(int32_t slot) const;

    // The clips of everybody who plays them by role; riders' steeds have their own.
    FightMoves fights;
    std::optional<Vec2> listening;  // the middle of the picture, for the sounds of work

private:
    struct Held {                   // a prop and what is worn beside it
        UnitBatch *prop = nullptr;
        std::vector<UnitBatch *> extras;
    };
    int role_of(int32_t type, int32_t slot, int32_t generation);
    int worn(int role);
    UnitBatch &body(int role);
    UnitBatch marker_body();
    std::shared_ptr<Material> skin(int role) const;
    Box bounds(const Mesh &mesh, int role) const;
    Held &props(int role, int32_t type, int kind);
    UnitBatch *prop_batch(int role, const std::string &key, const std::string &kind, const std::string &asset, std::shared_ptr<Mesh> near,
                          std::shared_ptr<Mesh> far);

    bool is_ready(int role) const { return tried || BodyRegistry::is_ready(role); }

    Node &layer;
    std::optional<BodyBinding> tried;  // instead of the game's own
    std::optional<UnitMotion> tried_motion;
    const BodyBinding &bodies;
    const UnitMotion &motion;
    UnitClips clips;
    UnitStrokes strokes;
    std::shared_ptr<Texture> poses, moves;
    std::shared_ptr<Texture> atlas = Props::kit_atlas();  // held from the start: unpacking it takes a while
    std::vector<UnitBatch> batches;                   // by role, made when somebody wears it
    std::vector<std::vector<int32_t>> slots_by_role;  // as drawn in this step
    std::vector<int> wears = std::vector<int>(Hints::ROLE_COUNT, -1);  // whose body a role has; another's until its own has come
    std::vector<int> women;                           // role of a type's women; -1: none
    std::vector<int> own_props;                       // what a type holds without a task
    std::unordered_map<uint32_t, Held> held_props;    // by role, type and kind
    std::unordered_map<std::string, std::unique_ptr<UnitBatch>> prop_batches;
    int32_t own = 0, props_written = 0;
};
