#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

#include "engine/core/check.h"
#include "engine/core/numbers.h"
#include "engine/core/odd_number.h"
#include "engine/core/state.h"
#include "sim/known_target.h"
#include "sim/setup/match_settings.h"
#include "sim/setup/save_migration.h"
#include "sim/world.h"

// Everything that walks the whole match: snapshot, digest, save and restore. Their templates take seconds to compile,
// so they stand in this file alone.

SnapshotPtr World::snapshot() {
    ASSERT(!active, "Snapshots only at complete boundaries");
    Timed timed(profile(), Bucket::SNAPSHOT);
    // An older snapshot that nobody holds any more gives its buffers back.
    std::shared_ptr<Snapshot> s;
    for (const std::shared_ptr<Snapshot> &old : *given_out)
        if (old.use_count() == 1) s = old;
    if (!s) given_out->push_back(s = std::make_shared<Snapshot>());

    s->step = step_index;
    s->alive = alive;
    s->generation = generation;
    s->owner = owner;
    s->type = type;
    s->x = x;
    s->z = z;
    s->facing = facing;
    s->animation = animation;
    s->animation_start_step = animation_start_step;
    s->unit_order = unit_order;
    s->target = target;
    s->health_fraction.resize(alive.size());
    for (int32_t i = 0; i < slot_count(); ++i) {
        const double most = unit_improvements.hp_for(owner[i], type[i]);
        s->health_fraction[i] = alive[i] && most > 0.0 ? float(double(health[i]) / most) : 0.0f;
    }
    s->idle.resize(alive.size());
    for (int32_t i = 0; i < slot_count(); ++i) s->idle[i] = idle(i);
    s->idle_settling = movement.motion.settle_active;
    s->idle_settling.resize(alive.size());
    combat_state.charging(*this, s->charging);
    movement.motion.columns(slot_count(), step_index - 1, s->motion_speed, s->motion_accel, s->motion_turn);

    s->match = match_state;
    s->buildings = building_state;
    s->events = step_events(*this);
    s->improvement_points = unit_improvements.points;
    s->rearmed = unit_improvements.rearmed;
    s->dropped_cargo = economy.dropped;
    s->order_plans = order_queue.plans(*this);
    s->exploring = explore.slots();
    s->guarding = guard.links(*this);
    for (const std::pair<int32_t, int32_t> &link : s->guarding) {
        const auto known = std::find_if(s->order_plans.begin(), s->order_plans.end(),
                                        [&](const OrderQueue::Plan &plan) { return plan.slot == link.first; });
        if (known == s->order_plans.end()) s->order_plans.push_back({link.first, {position(link.second)}, {"guard"}});
    }
    s->market = market.snapshot(*this);
    s->trade_routes = trade.links(*this);
    s->sea = sea.active ? sea.snapshot() : Sea::View();
    s->sky = sky.active ? sky.snapshot() : Sky::View();
    s->fog_memory = fog_enabled ? fog.snapshot() : nullptr;
    return s;
}

std::string World::state_hash() const {
    ASSERT(!active, "a digest in the middle of a step");
    return state_digest(*this);
}

std::vector<World::Part> World::state_parts() const {
    ASSERT(!active, "a digest in the middle of a step");
    std::vector<Part> parts;
    members(*this, [&](const char *name, const auto &member) { parts.push_back({name, state_digest(member)}); });
    return parts;
}

std::string World::save() const {
    ASSERT(!active, "a save in the middle of a step");
    return save_state(*this);
}

// Of memory. The largest match takes 12 MB, and 2 MB more for each flow field of a group, finished or in the making.
constexpr size_t MOST_BYTES = 128 << 20;

static std::string take_over(World &w, std::string_view bytes, bool first_version) {
    World fresh = w;  // what an older save lacks keeps its value
    fresh.standstill = {};
    std::string fault = read_state(fresh, bytes, MOST_BYTES);
    if (!fault.empty()) return fault;
    fresh.standstill.fit(fresh.slot_count());
    fresh.rules = w.rules;
    fresh.measured = w.measured;
    if (first_version) SaveMigration::world(fresh, w);
    fault = fresh.fault();
    if (!fault.empty()) return fault;
    if (first_version) SaveMigration::finish(fresh);
    fresh.after_load();
    w = std::move(fresh);
    return "";
}

std::string World::restore(std::string_view bytes) { return take_over(*this, bytes, false); }
std::string SaveMigration::restore(World &w, std::string_view bytes) { return take_over(w, bytes, true); }

// What today's content gives. To compile it takes longer than to read a save, which asks twice.
static const CombatTables &tables_of_today(const World &w) {
    struct Compiled {
        std::shared_ptr<const Content> content;
        bool canonical = false;
        CombatTables tables;
    };
    thread_local Compiled last;
    if (last.content != w.shared_content() || last.canonical != w.content_mode) {
        last = {w.shared_content(), w.content_mode, {}};
        last.tables.compile(*last.content, last.canonical);
    }
    return last.tables;
}

// Each member of a save's combat tables beside the one that today's content gives.
template <class Visit> static void beside_today(auto &saved_tables, const CombatTables &today, Visit &&visit) {
    CombatTables::members(saved_tables, [&](const char *name, auto &saved) {
        CombatTables::members(today, [&](const char *other, const auto &fresh) {
            if constexpr (std::is_same_v<std::remove_cvref_t<decltype(saved)>, std::remove_cvref_t<decltype(fresh)>>)
                if (std::strcmp(name, other) == 0) visit(name, saved, fresh);
        });
    });
}

// A column that was empty in the save, because it is younger than it, comes from the content of today.
void World::after_load() {
    economy.spots.fit(slot_count());
    single_paths.setup(*this);
    group_fields.setup(*this);
    const CombatTables &today = tables_of_today(*this);
    const bool before_bodies = combat_tables.body.empty() || combat_tables.wind_up.empty() ||
                               combat_tables.touches.empty() || combat_tables.turn_rate.empty();
    if (before_bodies) {
        combat_tables.wind_up = today.wind_up;
        combat_tables.body = today.body;
        combat_tables.touches = today.touches;
        combat_tables.start_seconds = today.start_seconds;
        combat_tables.stop_seconds = today.stop_seconds;
        combat_tables.turn_rate = today.turn_rate;
        combat_tables.turn_stop = today.turn_stop;
        combat_tables.turn_keep = today.turn_keep;
        combat_tables.landing_tolerance = today.landing_tolerance;
        combat_tables.soft_margin = today.soft_margin;
        combat_tables.march_radius = today.march_radius;
        combat_tables.march_ahead_pace = today.march_ahead_pace;
    }
    beside_today(combat_tables, today, [](const char *, auto &saved, const auto &fresh) {
        if constexpr (requires { saved.empty(); })
            if (saved.empty()) saved = fresh;
    });
    if (fog_enabled) fog.prepare(*this);
}

namespace {

// Collects the first thing that is wrong in columns that came from outside.
struct Inspection {
    std::string fault;

    void length(const char *name, size_t has, size_t wanted) {
        if (fault.empty() && has != wanted)
            fault = std::string(name) + " has " + std::to_string(has) + " entries, not " + std::to_string(wanted);
    }
    // Every entry within [low, below).
    template <class Column> void range(const char *name, const Column &column, int64_t low, int64_t below) {
        if (!fault.empty()) return;
        for (size_t i = 0; i < column.size(); ++i) {
            if (int64_t(column[i]) >= low && int64_t(column[i]) < below) continue;
            fault = std::string(name) + " holds " + std::to_string(int64_t(column[i])) + " at " + std::to_string(i);
            return;
        }
    }
    void finite(const char *name, const std::vector<float> &column) {
        for (size_t i = 0; i < column.size() && fault.empty(); ++i)
            if (!std::isfinite(column[i])) fault = std::string(name) + " is no number at " + std::to_string(i);
    }
    // A little way off it is allowed: aircraft turn round beyond the border.
    void near_map(const char *name, const std::vector<float> &column, double size) {
        for (size_t i = 0; i < column.size() && fault.empty(); ++i)
            if (!within(column[i], -100.0, size + 100.0)) fault = std::string(name) + " lies far off the map at " + std::to_string(i);
    }
    void finite(const char *name, const std::vector<Vec2> &column) {
        for (size_t i = 0; i < column.size() && fault.empty(); ++i)
            if (!column[i].is_finite()) fault = std::string(name) + " is no point at " + std::to_string(i);
    }
    void require(bool holds, const char *what) {
        if (fault.empty() && !holds) fault = what;
    }
    // A save may come from before a change of balance: its numbers must be within ten times those of today's content.
    template <class T> void tuned(const char *name, const T &saved, const T &today) {
        const std::string wrong = std::string(name) + " is of no such content";
        if constexpr (std::is_arithmetic_v<T>) {
            require(double(saved) >= 0.0 && double(saved) <= 10.0 * std::max(1.0, double(today)), wrong.c_str());
        } else if constexpr (std::is_arithmetic_v<typename T::value_type>) {
            double least = std::numeric_limits<double>::infinity(), most = 10.0;
            for (const double value : today) least = std::min(least, value), most = std::max(most, value);
            bool sound = true;
            for (const double value : saved) sound &= value >= 0.1 * least && value <= 10.0 * most;
            require(sound, wrong.c_str());
        } else if constexpr (state::Is<typename T::value_type>::shared) {
            for (size_t i = 0; i < std::min(saved.size(), today.size()); ++i) tuned(name, saved[i], today[i]);
        }
    }
};

// The numbers by which units fight, beside those that today's content gives.
void check_tables(const World &w, Inspection &check) {
    const CombatTables &tables = w.combat_tables, &today = tables_of_today(w);
    check.require(tables.kinds() == today.kinds() && tables.building_count == today.building_count,
                  "the combat tables are of another content");
    beside_today(tables, today, [&](const char *name, const auto &saved, const auto &fresh) {
        if constexpr (requires { saved.empty(); })
            if (!saved.empty()) check.length(name, saved.size(), fresh.size());
        check.tuned(name, saved, fresh);
    });
    const auto &hits = tables.building_hits_by_age, &hits_today = today.building_hits_by_age;
    check.require(hits.empty() || std::equal(hits_today.begin(), hits_today.end(), hits.begin(), hits.end(),
                                             [](const Shared<float> &a, const Shared<float> &b) { return a.size() == b.size(); }),
                  "building_hits_by_age is for other kinds");
}

// Whose slot is free is dead, and so is who is away: his slot waits for him alone.
void check_free_slots(const World &w, Inspection &check) {
    std::vector<uint8_t> taken(w.alive.size());
    const auto take = [&](const char *name, const std::vector<int32_t> &slots, const char *fault) {
        check.range(name, slots, 0, int64_t(taken.size()));
        for (size_t i = 0; check.fault.empty() && i < slots.size(); ++i)
            check.require(!w.alive[slots[i]] && !std::exchange(taken[slots[i]], 1), fault);
    };
    take("free_slots", w.free_slots, "free_slots holds a slot that isn't free");
    take("away", w.away(), "somebody is away whose slot isn't kept");
}

bool is_in(int64_t value, int64_t low, int64_t below) { return value >= low && value < below; }

bool exists(const World &w, TargetCode target) {
    return target >= -1 ? target < w.slot_count() : building_of(target) < w.building_state.count();
}

void check_shot(const World &w, Inspection &check, const Projectile &shot) {
    const int64_t kinds = shot.from_building() ? w.content().buildings().count() : w.combat_tables.kinds();
    check.require(exists(w, shot.target) && shot.aim.is_finite(), "a shot flies nowhere");
    check.require(is_in(shot.owner, 0, w.player_count), "a shot is nobody's");
    check.require(is_in(shot.building, -1, w.building_state.count()), "a shot comes from no building");
    check.require(is_in(shot.type, 0, kinds), "a shot is of no kind");
    check.require(is_in(shot.slot, -1, w.slot_count()), "a shot comes from no unit");
}

bool is_sound(const World &w, const Event &e) {
    return e.kind <= EventKind::HIT && (e.player == ABSENT || is_in(e.player, -1, w.player_count)) && is_in(e.other, -1, w.player_count) &&
           is_in(e.resource, -1, RESOURCES) && is_in(e.slot, -1, w.slot_count()) && exists(w, e.target) &&
           is_in(e.building, e.kind == EventKind::BUILDING_DESTROYED ? 0 : -1, w.building_state.count()) &&
           is_in(e.site, -1, int64_t(w.match_state.site_position.size())) &&
           std::all_of(e.cells.begin(), e.cells.end(), [&](int32_t cell) { return is_in(cell, 0, w.cell_count()); });
}

void check_command(const World &w, Inspection &check, const CommandJob &job) {
    const bool for_units = kind_of(job.type).unit_order != NO_ORDER || job.type == Action::STOP || job.type == Action::GATHER;
    check.require(is_in(job.player, 0, w.player_count) && for_units && exists(w, job.target) && job.position.is_finite(),
                  "a command is unsound");
    const int64_t sources = job.source_kind == SourceKind::SITE ? int64_t(w.match_state.site_kind.size()) : w.cell_count();
    check.require(job.type != Action::GATHER || is_in(job.source, 0, sources), "a command gathers nothing");
}

}  // namespace

std::string World::fault() const {
    Inspection check;
    check.require(player_count >= 2 && player_count <= 9, "player_count is out of range");
    check.require(width >= 1 && width <= 1024 && map_size == width * CELL_SIZE, "the map's size is out of range");
    check.require(!active, "the step was not complete");
    check.require(step_index >= 0 && step_index <= 1000000000, "the step is out of range");  // many columns hold steps as int32
    check.require(wild_player >= -1 && wild_player < player_count, "wild_player is no seat");
    check.require(topology.domain == LAND, "the domain is switched");
    check.require(content_mode || (!sea.active && !sky.active), "ships or planes without their kinds");
    check.require(rng_state >= 0 && rng_state <= INT32_MAX, "rng_state is out of range");
    static constexpr std::string_view NOWHERE_YET[] = {"at", "came_from", "spot", "player", "generation"};
    OddNumber odd(NOWHERE_YET);
    odd.look("the match", *this);
    if (!odd.found.empty()) return std::string(odd.found) + " holds a number that is none, or too large";
    if (!check.fault.empty()) return check.fault;

    const size_t slots = alive.size(), cells = size_t(cell_count());
    check.length("generation", generation.size(), slots);
    check.length("owner", owner.size(), slots);
    check.length("type", type.size(), slots);
    check.length("x", x.size(), slots);
    check.length("z", z.size(), slots);
    check.length("facing", facing.size(), slots);
    check.length("animation", animation.size(), slots);
    check.length("animation_start_step", animation_start_step.size(), slots);
    check.length("health", health.size(), slots);
    check.length("unit_order", unit_order.size(), slots);
    check.length("goal", goal.size(), slots);
    check.length("target", target.size(), slots);
    check.length("target_generation", target_generation.size(), slots);
    check.length("cooldown", cooldown.size(), slots);
    check.length("terrain", terrain.size(), cells);
    check.length("blocked", blocked.size(), cells);
    check.length("ally_bits", ally_bits.size(), ally_bits.empty() ? 0 : size_t(player_count));
    if (generated_map->width != 0 || !generated_map->terrain.empty()) {  // not has_map(): a width below 0 is no missing map
        check.length("map_height", map_height.size(), cells);
        check.length("original_terrain", original_terrain.size(), cells);
        if (check.fault.empty()) check.fault = generated_map->fault();
        check.require(generated_map->width == width, "the map is of another size");
    }
    if (!check.fault.empty()) return check.fault;

    check_tables(*this, check);
    check.range("alive", alive, 0, 2);
    check.range("owner", owner, 0, player_count);
    check.range("type", type, 0, combat_tables.kinds());
    check.range("animation", animation, 0, 6);
    check.range("unit_order", unit_order, 0, 4);
    check.range("goal", goal, -1, int64_t(cells));
    check.near_map("x", x, map_size);
    check.near_map("z", z, map_size);
    for (const float angle : facing) check.require(within(angle, -1000.0, 1000.0), "somebody looks nowhere");
    for (const TargetCode code : target) check.require(exists(*this, code), "target names nobody");
    check_free_slots(*this, check);
    for (const Projectile &shot : projectiles) check_shot(*this, check, shot);
    for (const Event &event : events) check.require(is_sound(*this, event), "an event names nobody");
    for (const Event &event : pending_events) check.require(is_sound(*this, event), "an event names nobody");
    for (const Departure &left : *departures) check.require(left.owner >= 0 && left.owner < player_count, "nobody's unit has left");
    for (const CommandJob &job : commands) check_command(*this, check, job);
    if (!check.fault.empty()) return check.fault;

    // The state that others lean on first, then each module in its own words.
    if (std::string fault = match_state.fault(*this); !fault.empty()) return fault;
    if (std::string fault = building_state.fault(*this); !fault.empty()) return fault;
    members(*this, [&](const char *name, const auto &member) {
        if constexpr (requires { std::string(member.fault(*this)); })
            if (check.fault.empty())
                if (const std::string fault = member.fault(*this); !fault.empty()) check.fault = std::string(name) + ": " + fault;
    });
    return check.fault;
}

std::string MatchState::fault(const World &w) const {
    Inspection check;
    const size_t units = w.alive.size(), seats = size_t(w.player_count), sites = site_kind.size();
    check.require(technology_count == w.content().technologies().count(), "technology_count is another content's");
    check.require(sight_width == (w.width + 1) / 2, "sight_width doesn't fit the map");
    check.require(winner >= -1 && winner < w.player_count, "winner is no seat");
    check.length("task", task.size(), units);
    check.length("task_target_kind", task_target_kind.size(), units);
    check.length("task_target", task_target.size(), units);
    check.length("task_target_generation", task_target_generation.size(), units);
    check.length("carried_kind", carried_kind.size(), units);
    check.length("carried_amount", carried_amount.size(), units);
    check.length("visible_to", visible_to.size(), units);
    check.length("stance", stance.size(), units);
    check.length("site_position", site_position.size(), sites);
    check.length("site_amount", site_amount.size(), sites);
    check.length("site_full_amount", site_full_amount.size(), sites);
    check.length("forest_wood", forest_wood.size(), size_t(w.cell_count()));
    check.length("resources", resources.size(), seats * RESOURCES);
    check.length("citizens_per_resource", citizens_per_resource.size(), seats * RESOURCES);
    check.length("technologies", technologies.size(), seats * size_t(technology_count));
    check.length("advance_progress", advance_progress.size(), seats);
    check.length("out", out.size(), seats);
    check.length("sight", sight.size(), seats);
    check.length("players", players.size(), players.empty() ? 0 : seats);
    for (const std::vector<int32_t> *column : {&population, &population_limit, &population_hardcap, &age, &idle_citizens,
                                               &idle_soldiers, &sight_revision})
        check.length("a side's column", column->size(), seats);
    for (const Shared<uint8_t> &seat : sight) {
        check.length("sight", seat.size(), size_t(sight_width) * size_t(sight_width));
        check.range("sight", seat, 0, 3);
    }
    check.range("technologies", technologies, 0, 2);
    check.range("out", out, 0, 2);
    for (const SeatEntry &seat : players) {
        const int32_t ages = w.content().ages().count();
        check.require(seat.start_age >= 0 && seat.start_age < ages && seat.end_age >= 0 && seat.end_age < ages, "a seat plays in unknown ages");
        check.require(seat.colour >= -1 && seat.colour < MatchSettings::COLOURS, "a seat has an unknown colour");
    }
    check.range("task", task, 0, 11);
    check.range("task_target_kind", task_target_kind, 0, 6);
    for (size_t i = 0; check.fault.empty() && i < units; ++i)
        check.require(known_target(w, task_target_kind[i], task_target[i]), "somebody works at nothing");
    check.range("carried_kind", carried_kind, -1, RESOURCES);
    check.range("stance", stance, 0, 4);
    check.range("site_kind", site_kind, 0, 6);
    check.range("age", age, 0, w.content().ages().count());
    check.finite("site_position", site_position);
    check.finite("resources", resources);
    return check.fault;
}

std::string Buildings::fault(const World &w) const {
    Inspection check;
    const size_t n = alive.size();
    const auto whole = [&](const char *name, const std::vector<int32_t> &column, int64_t low, int64_t below) {
        check.length(name, column.size(), n);
        check.range(name, column, low, below);
    };
    whole("generation", generation, 1, 2);
    whole("owner", owner, 0, w.player_count);
    whole("type", type, -1, w.content().buildings().count());
    whole("cell", cell, 0, w.cell_count());
    whole("look", look, 0, w.content().ages().count());
    whole("sheltering", sheltering, 0, w.slot_count() + 1);
    whole("moved_in", moved_in, 0, 1000);  // more than any side may have
    whole("plot_granary", plot_granary, -1, int64_t(n));
    check.length("health", health.size(), n);
    check.length("max_health", max_health.size(), n);
    check.length("progress", progress.size(), n);
    check.length("radius", radius.size(), n);
    check.length("solid", solid.size(), n);
    check.length("growth_elapsed", growth_elapsed.size(), n);
    check.length("growth_started", growth_started.size(), n);
    check.length("plot_granary_generation", plot_granary_generation.size(), n);
    check.length("rally_kind", rally_kind.size(), n);
    check.length("rally_target", rally_target.size(), n);
    check.length("rally_generation", rally_generation.size(), n);
    check.length("rally_position", rally_position.size(), n);
    check.length("position", position.size(), n);
    check.length("foundation_paid", foundation_paid.size(), n * RESOURCES);
    check.length("queue_kind", queue_kind.size(), n * QUEUE_LENGTH);
    check.length("queue_type", queue_type.size(), n * QUEUE_LENGTH);
    check.length("queue_progress", queue_progress.size(), n * QUEUE_LENGTH);
    check.length("queue_elapsed", queue_elapsed.size(), n * QUEUE_LENGTH);
    check.length("queue_duration", queue_duration.size(), n * QUEUE_LENGTH);
    check.length("queue_population", queue_population.size(), n * QUEUE_LENGTH);
    check.length("queue_paid", queue_paid.size(), n * QUEUE_LENGTH * RESOURCES);
    check.length("footprint_start", footprint_start.size(), n);
    check.length("footprint_count", footprint_count.size(), n);
    check.range("alive", alive, 0, 2);
    check.range("rally_kind", rally_kind, 0, 6);
    check.range("queue_kind", queue_kind, 0, 6);
    check.range("footprint_cells", footprint_cells, 0, w.cell_count());
    for (size_t i = 0; check.fault.empty() && i < n; ++i)
        check.require(w.on_map(position[i]) && within(radius[i], 0.0, w.map_size) && rally_position[i].is_finite(), "a building stands nowhere");
    if (!check.fault.empty()) return check.fault;

    int64_t start = 0;
    for (size_t i = 0; i < n; ++i) {
        check.require(footprint_start[i] == start && footprint_count[i] >= 0, "the footprints overlap");
        start += footprint_count[i];
    }
    check.length("footprint_cells", footprint_cells.size(), size_t(start));

    const int64_t units = w.combat_tables.kinds();
    const int64_t kinds[] = {0, units, w.content().technologies().count(), 2,
                             int64_t(w.content().source["upgrades"]["rearming"].list().size()), units * 5};
    for (size_t i = 0; i < queue_kind.size(); ++i) {
        const QueueKind kind = queue_kind[i];
        check.require(kind == QueueKind::EMPTY || (type[i / QUEUE_LENGTH] >= 0 && queue_type[i] >= 0 && queue_type[i] < kinds[size_t(kind)]),
                      "a queue makes something unknown");
    }
    for (size_t i = 0; i < n; ++i) {
        const int64_t sites = int64_t(w.match_state.site_kind.size());
        const int64_t below = rally_kind[i] == RallyKind::SITE ? sites : rally_kind[i] == RallyKind::FOREST ? w.cell_count() : int64_t(n);
        check.require(rally_kind[i] <= RallyKind::POSITION || (rally_target[i] >= 0 && rally_target[i] < below),
                      "a rally point leads nowhere");
    }
    return check.fault;
}

std::string MatchApi::fault(const World &w) const {
    for (const PendingOrder &order : pending)
        if (order.player < 0 || order.player >= w.player_count || order.command.type > Action::UNKNOWN)
            return "an order is nobody's";
    return "";
}
