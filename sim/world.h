#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "engine/core/shared.h"
#include "mapgen/map_data.h"
#include "sim/buildings/building_core.h"
#include "sim/buildings/building_state.h"
#include "sim/combat/combat.h"
#include "sim/combat/combat_state.h"
#include "sim/combat/combat_tables.h"
#include "sim/combat/healing.h"
#include "sim/combat/projectile.h"
#include "sim/craft/sea.h"
#include "sim/craft/sky.h"
#include "sim/event.h"
#include "sim/match_state.h"
#include "sim/movement/formation.h"
#include "sim/movement/movement.h"
#include "sim/movement/standstill.h"
#include "sim/orders/command.h"
#include "sim/orders/explore.h"
#include "sim/orders/guard.h"
#include "sim/orders/match_api.h"
#include "sim/orders/order_queue.h"
#include "sim/realm/age_state.h"
#include "sim/realm/market.h"
#include "sim/realm/trade.h"
#include "sim/realm/unit_improvements.h"
#include "sim/sight/fog_state.h"
#include "sim/sight/match_picking.h"
#include "sim/snapshot.h"
#include "sim/step_profile.h"
#include "sim/types.h"
#include "sim/ways/group_fields.h"
#include "sim/ways/single_paths.h"
#include "sim/ways/spatial_grid.h"
#include "sim/ways/topology.h"
#include "sim/work/economy.h"
#include "sim/work/herd_drift.h"

struct WorldSettings {
    std::vector<SeatEntry> players;
    int64_t seed = 600;
    int32_t start_age = -1, end_age = -1;  // -1: the content's own
    int32_t population_cap = 0;
    std::string resource_level = "standard";
    std::string reveal = "normal";
    std::string victory = "conquest";
    bool bare = false;  // for scenarios: no towns, units or animals at the start
    std::shared_ptr<const Content> content;
};

// An order on its way to the units: made by orders, queues and standing orders, carried out once a step.
struct CommandJob {
    Action type = Action::MOVE;  // or ATTACK_MOVE, ATTACK, STOP, GATHER
    std::vector<Ref> units{};
    int32_t player = -1;
    Vec2 position{};
    TargetCode target = -1;
    int32_t target_generation = -1;
    bool run = false;          // each at its own pace
    int32_t formation = 0;     // 0 free, 1 line, 2 column
    Vec2 facing{};
    SourceKind source_kind = SourceKind::NONE;
    int32_t source = -1;
    int32_t forest_click = -1; // the clicked cell when another one is felled
    MEMBERS(type, units, player, position, target, target_generation, run, formation, facing, source_kind, source,
            forest_click)
};

// A match: its units as columns, its map, and one object of each module. Modules hold no pointer to each other; the
// world is handed in.
//
//     World w = World::create(map, settings);
//     w.order(0, command);
//     w.step();                       // or begin_step(), then run_slice() until it answers true
//     SnapshotPtr s = w.snapshot();
class World {
public:
    // Units, one entry a slot. A slot once made stays; a free one is taken again by the next birth.
    std::vector<uint8_t> alive;
    std::vector<int32_t> generation;  // how many units have lived in the slot
    std::vector<int32_t> owner, type;
    std::vector<float> x, z, facing;
    std::vector<Anim> animation;
    std::vector<int32_t> animation_start_step;
    std::vector<float> health;
    std::vector<UnitOrder> unit_order;
    std::vector<int32_t> goal;        // cell, -1 none
    std::vector<TargetCode> target;
    std::vector<int32_t> target_generation;
    std::vector<int32_t> cooldown;    // steps until the next blow
    std::vector<int32_t> free_slots;  // a stack

    // The map. `terrain` holds a CellCode, `blocked` 1 where nobody walks (written by the topology alone).
    int32_t player_count = 0;         // seats, the wild one included
    double map_size = 384.0;
    int32_t width = 192;
    Shared<uint8_t> terrain, blocked, original_terrain;
    Shared<float> map_height;
    Unhashed<MapData> generated_map;  // our own copy: woods are felled in it. Width 0 without a map
    std::vector<int32_t> ally_bits;   // empty: everyone is everyone's enemy
    int32_t wild_player = -1;

    // The step.
    int64_t step_index = 0;           // steps completed; while one runs, its own number is one higher
    int64_t rng_state = 0;
    int64_t total_spawned = 0, deaths = 0;
    bool active = false;
    int32_t phase = 0, cursor = 0;
    bool paths_done = false;
    std::vector<Event> events, pending_events;
    std::vector<CommandJob> commands;
    std::vector<Projectile> projectiles;
    OrderedMap<int64_t, PathField> fields;  // by goal cell * player_count + player
    std::vector<int64_t> field_keys;
    int32_t topology_revision = 0;
    bool content_mode = false;
    bool fog_enabled = false;
    // Who left his slot in this step. A birth at its end may already live there when the events are told.
    struct Departure {
        int32_t slot = -1, generation = 0, owner = -1;
        Vec2 position;
        int32_t event = 0;            // the first event that is not about him
        MEMBERS(slot, generation, owner, position, event)
    };
    Unhashed<std::vector<Departure>> departures;

    MatchState match_state;
    MatchApi api;
    Buildings building_state;
    BuildingCore structures;
    AgeState progression;
    Economy economy;
    UnitImprovements unit_improvements;
    Topology topology;
    SpatialGrid grid;
    SinglePaths single_paths;
    GroupFields group_fields;
    Movement movement;
    Standstill standstill;
    CombatTables combat_tables;
    Combat combat_runtime;
    CombatState combat_state;
    FogState fog;
    Sea sea;
    Sky sky;
    OrderQueue order_queue;
    Explore explore;
    Guard guard;
    Market market;
    Trade trade;
    Formation formation;
    Healing healing;
    HerdDrift herds;

    explicit World(int32_t players = 4, int64_t seed = 600, std::shared_ptr<const Content> content = nullptr);
    static World create(const MapData &map, const WorldSettings &settings);
    void use_content();

    const Content &content() const { return *rules.value; }
    const std::shared_ptr<const Content> &shared_content() const { return rules.value; }
    void set_content(std::shared_ptr<const Content> content) { rules.value = std::move(content); }
    StepProfile *profile() const { return measured.value; }
    void set_profile(StepProfile *profile) { measured.value = grid.profile.value = profile; }
    void count(Work kind, int64_t amount = 1) const {
        if (measured.value) measured.value->add_work(kind, amount);
    }

    // Questions.
    int32_t slot_count() const { return int32_t(alive.size()); }
    int32_t cell_count() const { return width * width; }
    Vec2 position(int32_t slot) const { return {x[slot], z[slot]}; }
    Vec2 position_of(TargetCode code) const {
        return is_building_target(code) ? building_state.position[building_of(code)] : position(code);
    }
    // Whether the unit or building is still there, and whose it is.
    bool stands(TargetCode code) const {
        if (!is_building_target(code)) return code >= 0 && code < slot_count() && alive[code];
        return building_of(code) < building_state.count() && building_state.alive[building_of(code)];
    }
    int32_t owner_of(TargetCode code) const {
        return is_building_target(code) ? building_state.owner[building_of(code)] : owner[code];
    }
    Ref ref(int32_t slot) const { return {slot, generation[slot]}; }
    int32_t cell_at(double px, double pz) const;
    int32_t cell_at(Vec2 p) const { return cell_at(p.x, p.z); }
    Vec2 centre(int32_t cell) const { return {float(2 * (cell % width) + 1), float(2 * (cell / width) + 1)}; }
    bool on_map(Vec2 p) const { return p.x >= 0 && p.z >= 0 && p.x < map_size && p.z < map_size; }
    bool passable(double px, double pz, int32_t player = -1) const;
    bool passable(Vec2 p, int32_t player = -1) const { return passable(p.x, p.z, player); }
    bool hostile(int32_t a, int32_t b) const {
        return a != b && (ally_bits.empty() || (ally_bits[a] >> b & 1) == 0);
    }
    bool wild(int32_t slot) const { return wild_player >= 0 && owner[slot] == wild_player; }
    bool has_map() const { return generated_map->width > 0; }
    Domain domain_of(int32_t slot) const;
    int32_t alive_count() const;
    double fog_sight_radius(std::string_view table, int32_t kind) const;
    // Nothing to do, nobody to fight and no standing order: whom the player finds by the keys for idle people.
    bool idle(int32_t slot) const;
    bool valid_target(int32_t slot) const { return combat_runtime.valid(*this, slot); }

    // Orders, and the questions of those who give them.
    Verdict order(int32_t player, const Command &command) { return {api.order(*this, player, command)}; }
    Verdict check_order(int32_t player, const Command &command) const { return {api.validate(*this, player, command)}; }
    PlacementVerdict can_place(int32_t player, std::string_view id, int32_t cell) const;
    PlacementVerdict wall_cells(int32_t player, int32_t from, int32_t to) const;
    PlacementVerdict granary_plots(int32_t player, int32_t cell) const;
    std::string_view place_refusal(int32_t player, std::string_view id) const;
    // What a selection can do; or the first such row with an order's action, and its id if it has one. Rivals and the
    // pointer ask the second all the time: it weighs no other row.
    std::vector<CommandEntry> commands_for(int32_t player, const Command &selection) const;
    std::optional<CommandEntry> command_entry(int32_t player, const Command &order) const;
    PickResult pick(int32_t player, Vec2 position, double radius) const;

    // Changes that modules make through the world.
    int32_t spawn(int32_t player, int32_t kind, Vec2 position);  // only between steps
    int32_t spawn(int32_t player, std::string_view id, Vec2 position);
    int32_t add_content_building(int32_t player, std::string_view id, int32_t cell);
    void route_unit(int32_t slot, int32_t cell);
    void route_unit(int32_t slot, int32_t cell, Vec2 desired);
    bool command(int32_t player, std::span<const int32_t> slots, Action type, Vec2 position = {},
                 TargetCode target = -1, bool run = false, int32_t formation = 0, Vec2 facing = {});
    void set_animation(int32_t slot, Anim value);
    // What a unit is shown to be busy with, and at what.
    void set_task(int32_t slot, Task task, TargetKind kind = TargetKind::NONE, int32_t at = -1);
    // Ends a unit's order: it stands, without a way, a goal or a target.
    void halt(int32_t slot);
    void hurt(TargetCode victim, double amount, TargetCode attacker = -1);
    // Takes a unit off the map that goes aboard or into a building: no death. His slot waits for him, so he comes back as
    // the same man: to the player's groups, and with his stance.
    void remove_unit(int32_t slot);
    void bring_back(int32_t slot, Vec2 position);  // only between steps
    std::vector<int32_t> away() const;             // whose slots wait
    void free_slot(int32_t slot) { free_slots.push_back(slot); }  // he doesn't come back
    void remember_departure(int32_t slot);
    int64_t random_int();

    // Events of the running step, of the next one, and of whichever it is.
    void emit(Event event) { events.push_back(std::move(event)); }
    void emit_pending(Event event) { pending_events.push_back(std::move(event)); }
    void raise(Event event) { active ? emit(std::move(event)) : emit_pending(std::move(event)); }
    // A birth at the end of a step belongs to this step.
    void move_last_spawn();

    // One step: whole, or in slices of an allowance of work. Whatever the slicing, the same state comes out.
    void begin_step();
    bool run_slice(int64_t allowance);
    void step();

    // Between steps only.
    SnapshotPtr snapshot();
    std::string state_hash() const;
    struct Part {
        std::string name, digest;
    };
    std::vector<Part> state_parts() const;
    std::string save() const;
    std::string restore(std::string_view bytes);  // "" or what is wrong, and then this world is as it was
    std::string fault() const;
    void after_load();

    Memo<std::shared_ptr<const Content>> rules;
    Memo<StepProfile *> measured;
    Memo<std::vector<std::shared_ptr<Snapshot>>> given_out;  // their buffers are used again

    MEMBERS(alive, generation, owner, type, x, z, facing, animation, animation_start_step, health, unit_order, goal,
            target, target_generation, cooldown, free_slots, player_count, map_size, width, terrain, blocked,
            original_terrain, map_height, generated_map, ally_bits, wild_player, step_index, rng_state,
            total_spawned, deaths, active, phase, cursor, paths_done, events, pending_events, commands, projectiles,
            fields, field_keys, topology_revision, content_mode, fog_enabled, departures, match_state, api,
            building_state, structures, progression, economy, unit_improvements, topology, grid, single_paths,
            group_fields, movement, standstill, combat_tables, combat_runtime, combat_state, fog, sea, sky, order_queue, explore,
            guard, market, trade, formation, healing, herds, rules, measured, given_out)

private:
    void appear(int32_t slot, Vec2 position);
    int64_t next_item(int64_t allowance);
    int64_t enter(int32_t next);
    void carry_out_orders();
    void complete_step();
    void update_unit(int32_t slot);
    void update_body(int32_t slot);
    void land_swing(int32_t slot);
    void compile_combat();
};
