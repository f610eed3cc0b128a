#pragma once
#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/gfx/vec3.h"
#include "sim/snapshot.h"
#include "view/battle/weapon_words.h"
#include "view/draw_scale.h"

class Content;

// What the match tells of fighting, as records that can be drawn between steps: what flies, what was struck, what burst.
// Only what the player saw when it happened gets here. Step n ends at n * 0.1 seconds.
//
// The match flies arrows and stones itself and tells when they leave and land. Guns strike at once: their shots are made
// up here, so that something is seen to fly.
class Timeline {
public:
    static constexpr size_t LIMIT = 4096;  // records of each kind
    static constexpr double FLIGHT_HEIGHT = 9.0;  // of planes, for the shots that they fire and receive
    static constexpr double HIT_HEIGHT = 1.25;
    static constexpr double UNIT_BIRTH_HEIGHT = 1.9 * DrawScale::SHRINK, UNIT_BODY_CENTRE = 1.5 * DrawScale::SHRINK;
    static constexpr int64_t SHOT_KEEP_STEPS = 4, HIT_KEEP_STEPS = 5, BLAST_KEEP_STEPS = 90, WRECK_KEEP_STEPS = 280;

    enum class Rig : uint8_t { OTHER, HUMAN, MOUNTED, VEHICLE, SHIP, PLANE };
    // How a height was found.
    enum class Origin : uint8_t { TOLD, DEFAULT, PLANE, BUILDING_TABLE, BUILDING_FALLBACK, MUZZLE };

    struct Shot {
        Vec2 from, to, launch;   // launch: where it is drawn to leave, before the shooter
        int64_t birth = 0, due = 0;
        const WeaponWords *weapon = nullptr;
        double source_height = 0.0, target_height = 0.0;  // above the ground
        Origin source_origin = Origin::DEFAULT, target_origin = Origin::DEFAULT;
        bool from_building = false;
        int32_t shooter = -1;    // slot of a unit
        int32_t building = -1;   // or of a building
        double wall = 0.0;       // metres from its middle to where its smoke comes out
        Vec2 next_gun{};         // of a ship that fires several: from one to the next
        std::string_view machine{};  // the model that fires it, "" for people

        double duration() const { return double(due - birth) * DT; }
        int guns() const { return next_gun == Vec2() ? 1 : weapon->guns; }
        // The clouds of cannon outlast what flew from them.
        double kept() const { return std::max(duration() + double(SHOT_KEEP_STEPS) * DT, weapon->smoke.size > 1.0 ? weapon->smoke.life : 0.0); }
    };
    struct Hit {
        Vec2 position;
        int64_t step;
        double height;           // above the ground
    };
    struct Blow {
        Vec2 at, from;
        int64_t step;
        double height;
        bool is_spark;           // on iron; else it raises dust
    };
    struct Attack {              // of a ram
        Vec2 from, to;
        int64_t step;
        int32_t shooter;
    };
    struct Blast {
        Vec2 position;
        int64_t step;            // may lie ahead
        double size, height;
        WeaponWords::BlastKind kind;
        const WeaponWords *weapon;  // null for a wreck
        bool is_wreck = false, lies = false;  // lies: it stays for a while
        Vec2 bow{};                 // of a ship that sinks: from its middle to its bow
        Vec2 glide{};               // of a plane, from where it was hit to where it strikes the ground at that step
        bool breaks = false;        // what is of wood falls apart in dust, without a fire
        bool on_deck = false;       // a shell that strikes a ship: no water is thrown up
    };

    // What is read of a row of the units table.
    struct Kind {
        std::string_view id;
        const WeaponWords *weapon;
        Rig rig;
        double instant_speed;    // 0: the match flies its shots, or there are none
        bool strikes;            // hand to hand
        bool is_heavy, rams;
        std::optional<Vec3> muzzle;  // across, up and ahead of the body
        double half_length = 0.0, half_width = 0.0;  // of a hull, as drawn
        double gun_height = 0.0, gun_ahead = 0.0;    // where its barrel ends; 0: as for all of its sort
    };

    struct Observed {
        int64_t shot = 0, building_shot = 0, hit = 0, health_delta = 0, attack = 0, blow = 0, overflow = 0, malformed = 0,
                explicit_height = 0, height_rejected = 0, building_lookup_failed = 0, art_offset = 0, art_fallback = 0, muzzle_socket = 0;
        Value::Dict dict() const;
    };

    void setup(int32_t local_player, std::shared_ptr<const Content> content);
    void consume(const SnapshotPtr &latest);  // one that isn't later than the last is ignored
    bool visible(Vec2 point, const Snapshot &in) const;
    bool visible(Vec2 point) const { return visible(point, *snapshot); }  // now

    // Where a shot is, between absolute heights.
    static Vec3 arc(const Shot &shot, double seconds, double start_y, double end_y);
    // Where the guns of bodies with baked moves end, by the unit's id.
    static const std::map<std::string, Vec3, std::less<>> &baked_muzzles();

    std::vector<Shot> shots;
    std::vector<Hit> hits;
    std::vector<Blow> blows;
    std::vector<Attack> attacks;
    std::vector<Blast> blasts;
    std::vector<Kind> kinds;     // a row of the units table each
    std::vector<Vec2> beside;    // how far beside its place a unit is drawn, by slot
    std::vector<Vec2> ahead;     // and where a ship's bow points
    std::function<std::optional<Vec2>(Ref)> resting_place;  // of who has just died, as drawn
    std::function<double(int32_t)> wading_depth;  // how deep a slot's unit is drawn in the water; heights go by its surface
    SnapshotPtr snapshot;        // the newest
    int64_t last_step = -1;
    Observed observed;

    const Kind *kind_of(int32_t slot) const { return kind_of(slot, *snapshot); }  // null for no unit
    Vec2 beside_of(int32_t slot) const { return slot >= 0 && size_t(slot) < beside.size() ? beside[size_t(slot)] : Vec2(); }
    double depth_of(int32_t slot) const { return wading_depth && kind_of(slot) ? wading_depth(slot) : 0.0; }
    Vec2 ahead_of(int32_t slot, const Snapshot &in) const;

private:
    struct Height {
        double metres;
        Origin origin;
    };

    const Kind *kind_of(int32_t slot, const Snapshot &in) const;
    template <class Record> bool add(std::vector<Record> &list, Record record);
    void add_hit(Vec2 position, double height = HIT_HEIGHT);

    bool add_shot(Shot shot, const Event &told, TargetCode target);
    void leave_ship(Shot &shot, const Kind &ship) const;
    void add_blast_of(const Shot &shot, const Kind *victim);
    double bounded(double height);
    Height source_height(const Event &told, bool from_building);
    Height building_muzzle(int32_t building);
    std::string_view machine_of(const Shot &shot) const;

    bool attacked(const StepEvent &event);  // whether a blow shows it
    void make_up_shot(int32_t slot, const Kind &kind, const StepEvent &event);
    bool strike(int32_t slot, const Kind &kind, const StepEvent &event);
    void leave_wreck(const StepEvent &death, const Snapshot *before);
    void find_hurt(const Snapshot &before);
    void forget();

    // Neighbours within a quarter of a metre count as one struck place.
    static std::pair<int, int> quarter(Vec2 at) { return {int(std::floor(double(at.x) * 4)), int(std::floor(double(at.z) * 4))}; }

    int32_t player = 0;
    std::shared_ptr<const Content> content;
    std::map<int32_t, Vec2> misses;           // of this step, by shooter
    std::vector<std::pair<int, int>> struck;  // places where something of this step is shown already
};
