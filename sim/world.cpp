/*
 * Holds the simulation's modules together: it sets up the world, gives units their slots, takes in
 * orders and applies damage. Units live in parallel arrays indexed by slot. A death puts the slot
 * on free_slots, and spawn hands it out again under a higher generation, which tells the new unit
 * from the old. Content must be chosen before the first unit is born, and births happen between
 * steps. Many of the questions are simply passed on to the module that knows the answer.
 */
#include "sim/world.h"

#include "engine/core/check.h"
#include "engine/core/numbers.h"
#include "sim/setup/match_setup.h"

// The seed is cut to 31 bits, the range in which random_int keeps its state.
World::World(int32_t players, int64_t seed, std::shared_ptr<const Content> content)
    : player_count(players), rng_state(seed & 0x7FFFFFFF) {
    ASSERT(players >= 2 && players <= 9, "2 to 8 sides and the wild seat");
    // The content must be in place first, as the match state, the starting ages and the combat
    // tables below are all made from it.
    rules.value = content ? std::move(content) : Content::shipped();
    terrain.edit().assign(size_t(cell_count()), OPEN_GROUND);
    blocked.edit().assign(size_t(cell_count()), 0);
    topology.setup(cell_count());
    grid.setup(map_size);
    match_state.setup(players, width, this->content().technologies().count());
    match_state.age.assign(size_t(players), Setup::fixture_start_age(this->content()));
    combat_state.setup(players);
    compile_combat();
}

World World::create(const MapData &map, const WorldSettings &settings) {
    World world(int32_t(settings.players.size()), settings.seed, settings.content);
    Setup::configure(world, map, settings);
    return world;
}

// Calling this again does nothing. The flag is set before compile_combat, which reads it to decide
// whether the economy is compiled too.
void World::use_content() {
    if (content_mode) return;
    ASSERT(alive.empty(), "Choose content before spawning");
    content_mode = true;
    compile_combat();
    economy.configure(*this);
    sea.configure(*this);
    sky.configure(*this);
}

void World::compile_combat() {
    // Starting from empty tables keeps anything of an earlier compile from staying behind.
    combat_tables = CombatTables();
    combat_tables.compile(content(), content_mode);
    unit_improvements.setup(*this);
    if (content_mode) economy.compile(*this);
}

// A point off the map gives the nearest edge cell: a px of -3 falls in column 0. Whoever wants
// such points refused must check before, as passable does.
int32_t World::cell_at(double px, double pz) const {
    const int64_t column = trunc_clamped(px / CELL_SIZE, 0, width - 1);
    const int64_t row = trunc_clamped(pz / CELL_SIZE, 0, width - 1);
    return int32_t(row * width + column);
}

bool World::passable(double px, double pz, int32_t player) const {
    return within(px, 0.0, map_size) && within(pz, 0.0, map_size) && topology.is_open(*this, cell_at(px, pz), player);
}

// Planes are asked about first; whatever isn't one is left to the sea module.
Domain World::domain_of(int32_t slot) const {
    return sky.active && sky.is_plane(*this, slot) ? AIR : sea.domain_of(*this, slot);
}

// A citizen is judged by his task, and one who still has a goal to walk to isn't idle. For other
// units, orders, exploring, guarding, trading and work at sea all have to be over.
bool World::idle(int32_t slot) const {
    if (!alive[slot]) return false;
    if (economy.is_citizen(*this, slot)) return match_state.task[slot] == Task::IDLE && goal[slot] < 0;
    return OrderQueue::idle(*this, slot) && !explore.has(slot) && !guard.has(slot) && !trade.has(slot) && !sea.has_work(slot);
}

int32_t World::alive_count() const {
    int32_t count = 0;
    // Each entry is 0 or 1, so the sum is the count.
    for (const uint8_t lives : alive) count += lives;
    return count;
}

double World::fog_sight_radius(std::string_view table, int32_t kind) const {
    if (kind < 0) return 0.0;
    // Without content mode a unit's kind is a position in the combat palette. It has to be turned
    // into an index of the content table before the sight can be looked up.
    if (!content_mode && table == "units") kind = content().units().index_of(CombatTables::PALETTE[kind]);
    return content().number(table, "sight", kind);
}

PlacementVerdict World::can_place(int32_t player, std::string_view id, int32_t cell) const {
    return structures.can_place(*this, player, id, cell);
}
PlacementVerdict World::wall_cells(int32_t player, int32_t from, int32_t to) const {
    return api.wall_cells(*this, player, from, to);
}
PlacementVerdict World::granary_plots(int32_t player, int32_t cell) const {
    return structures.granary_plots(*this, player, cell);
}
std::string_view World::place_refusal(int32_t player, std::string_view id) const {
    return structures.placement.refusal_anywhere(*this, player, id);
}

std::vector<CommandEntry> World::commands_for(int32_t player, const Command &selection) const {
    CommandEntries entries;
    api.commands_for(*this, player, selection, entries);
    // A member of a local isn't moved by itself on return, so this saves a copy of the rows.
    return std::move(entries.rows);
}

std::optional<CommandEntry> World::command_entry(int32_t player, const Command &order) const {
    CommandEntries entries(order);
    api.commands_for(*this, player, order, entries);
    // Only the first row is the answer; an order that yields no row gives nothing.
    if (entries.rows.empty()) return std::nullopt;
    return std::move(entries.rows.front());
}

PickResult World::pick(int32_t player, Vec2 position, double radius) const {
    // The leading colons choose the free function; without them the name would mean this method.
    return ::pick(*this, player, position, radius);
}

int32_t World::spawn(int32_t player, std::string_view id, Vec2 position) {
    // Content comes first because the id is looked up as a content index. If units already live
    // and content was never chosen, the assertion in use_content stops this.
    use_content();
    return spawn(player, content().units().index_of(id), position);
}

int32_t World::spawn(int32_t player, int32_t kind, Vec2 position) {
    ASSERT(!active, "units are born between steps");
    ASSERT(player >= 0 && player < player_count, "no such seat");
    ASSERT(kind >= 0 && kind < combat_tables.kinds(), "no such kind of unit");
    const bool ship = sea.ship_kind(*this, kind);
    // Planes may appear over any ground. Ships need open water and all others open land.
    ASSERT(sky.kind_is_plane(*this, kind) || sea.open_at(*this, ship ? WATER : LAND, position, player), "nobody can stand there");
    sea.spawned(*this, kind);
    sky.spawned(*this, kind);

    int32_t i;
    // The slot freed last is reused first. Its arrays still hold the former unit's values until
    // the lines below and appear replace them.
    if (!free_slots.empty()) {
        i = free_slots.back();
        free_slots.pop_back();
    } else {
        i = slot_count();
        // All these arrays must grow together, since one slot number indexes every one of them.
        alive.push_back(0);
        generation.push_back(0);
        owner.push_back(0);
        type.push_back(0);
        x.push_back(0.0f);
        z.push_back(0.0f);
        facing.push_back(0.0f);
        animation.push_back(Anim::IDLE);
        animation_start_step.push_back(0);
        health.push_back(0.0f);
        unit_order.push_back(NO_ORDER);
        goal.push_back(-1);
        target.push_back(-1);
        target_generation.push_back(0);
        cooldown.push_back(0);
    }
    // Raised at birth and not at death, so a reference to a dead unit still matches until its slot
    // is used again. A new slot starts at 0, so its first unit has generation 1.
    ++generation[i];
    owner[i] = player;
    type[i] = kind;
    // Owner and kind must be set by now, because appear reads them from the slot.
    appear(i, position);
    ++total_spawned;
    // Counted here and not in appear, so a unit that comes back isn't counted a second time.
    if (content_mode) match_state.population[player] += economy.population_cost[kind];
    return i;
}

// For a unit that left the map and kept its slot. The generation isn't raised, so references to it
// still match. The stance is carried across because appear sets the slot up as for a newborn.
void World::bring_back(int32_t slot, Vec2 position) {
    ASSERT(!active && !alive[slot], "who comes back was away, and comes between steps");
    const Stance stance = match_state.stance[slot];
    appear(slot, position);
    match_state.stance[slot] = stance;
}

// A unit comes onto the map: every module forgets who was in the slot before.
void World::appear(int32_t i, Vec2 position) {
    const int32_t player = owner[i], kind = type[i];
    movement.motion.unit(*this, i);
    standstill.unit(i);
    sky.unit(i);
    single_paths.unit(*this, i);
    group_fields.unit(*this, i);
    alive[i] = 1;
    // The longest step among the units that have appeared so far. It isn't lowered here when a
    // fast unit is gone.
    movement.maximum_step = std::max(movement.maximum_step, unit_improvements.speed_for(player, kind) * DT);
    movement.spawned(*this, i, kind, sea.ship_kind(*this, kind));
    x[i] = position.x;
    z[i] = position.z;
    movement.born(*this, i);
    health[i] = float(unit_improvements.hp_for(player, kind));
    unit_order[i] = NO_ORDER;
    goal[i] = -1;
    target[i] = -1;
    cooldown[i] = 0;
    combat_state.unit(*this, i);
    animation[i] = Anim::IDLE;
    animation_start_step[i] = int32_t(step_index);
    match_state.unit(i, player);
    economy.unit(*this, i);
    // Each step counts anew; this keeps the numbers right for those who come after the count.
    if (content_mode) ++(economy.citizen[kind] ? match_state.idle_citizens : match_state.idle_soldiers)[player];
    // The event waits in the pending list, from which move_last_spawn can take it.
    emit_pending({.kind = EventKind::SPAWNED, .slot = i, .generation = generation[i]});
}

int32_t World::add_content_building(int32_t player, std::string_view id, int32_t cell) {
    return Setup::add_building(*this, player, id, cell);
}

void World::route_unit(int32_t slot, int32_t cell) { route_unit(slot, cell, centre(cell)); }

void World::route_unit(int32_t slot, int32_t cell, Vec2 desired) {
    // A point that isn't finite is replaced by the centre of the cell, so it never reaches the
    // movement module.
    if (!desired.is_finite()) desired = centre(cell);
    // The unit leaves its group's field before it gets a route of its own.
    group_fields.leave(*this, slot);
    unit_order[slot] = MOVE;
    goal[slot] = cell;
    target[slot] = -1;
    movement.assign(*this, std::span(&slot, 1), desired);
    single_paths.route(*this, slot, cell, MOVE);
}

// True means that the order was queued, not that it was carried out. Gathering is refused here.
bool World::command(int32_t player, std::span<const int32_t> slots, Action action, Vec2 position,
                    TargetCode victim, bool run, int32_t formed, Vec2 face) {
    if (player < 0 || player >= player_count || action == Action::GATHER) return false;
    // The position matters only for orders that walk, so others may carry one off the map.
    if (is_walk(kind_of(action).unit_order) && !on_map(position)) return false;
    CommandJob job{.type = action, .player = player, .position = position, .target = victim, .run = run,
                   .formation = formed, .facing = face};
    // Slots that are out of range, dead or another player's are dropped without a word. The order
    // fails only if nobody is left.
    for (const int32_t slot : slots)
        if (slot >= 0 && slot < slot_count() && alive[slot] && owner[slot] == player) job.units.push_back(ref(slot));
    if (job.units.empty()) return false;
    // Stored with the job so that a later unit in the same slot can be told from the one that was
    // meant.
    if (victim >= 0 && victim < slot_count()) job.target_generation = generation[victim];
    if (action == Action::ATTACK && (!stands(victim) || !hostile(player, owner_of(victim)))) return false;
    commands.push_back(std::move(job));
    return true;
}

// Setting the animation that already plays doesn't restart it. A new one counts from the next
// step: set in step 40, it starts at 41.
void World::set_animation(int32_t slot, Anim value) {
    if (animation[slot] == value) return;
    animation[slot] = value;
    animation_start_step[slot] = int32_t(step_index + 1);
}

void World::set_task(int32_t slot, Task task, TargetKind kind, int32_t at) {
    MatchState &m = match_state;
    m.task[slot] = task;
    m.task_target_kind[slot] = kind;
    m.task_target[slot] = at;
    // Only buildings have their generation recorded, other targets get 0. Without a target the old
    // number stays and means nothing.
    if (kind != TargetKind::NONE)
        m.task_target_generation[slot] = kind == TargetKind::BUILDING ? building_state.generation[at] : 0;
}

void World::remember_departure(int32_t slot) {
    // The number of events so far marks where in their order the unit went.
    departures->push_back({slot, generation[slot], owner[slot], position(slot), int32_t(events.size())});
}

// Takes a unit off the map without a death: no event is sent and the slot isn't freed. Nobody else
// can be born in it, so bring_back can use it again.
void World::remove_unit(int32_t slot) {
    remember_departure(slot);
    alive[slot] = 0;
}

// First those aboard ships, then those inside buildings.
std::vector<int32_t> World::away() const {
    std::vector<int32_t> slots = sea.slots_aboard();
    for (const auto &building : structures.inside) slots.insert(slots.end(), building.value.begin(), building.value.end());
    return slots;
}

// The victim's code stands for either a building or a unit slot. Buildings are dealt with first
// and return early.
void World::hurt(TargetCode victim, double amount, TargetCode attacker) {
    if (is_building_target(victim)) {
        Buildings &b = building_state;
        const int32_t building = building_of(victim);
        const float before = b.health[building];
        // A building already at zero returns here, so it can't be destroyed twice.
        if (!(before > 0.0f)) return;
        // Health stops at zero: 30 hit for 45 leaves 0, not -15.
        b.health[building] = float(std::max(0.0, double(before) - amount));
        // A very small amount can vanish when rounded to float, and then there is no change to
        // report.
        if (b.health[building] != before) fog.building_changed(building);
        if (b.health[building] > 0.0f) return;
        b.alive[building] = 0;
        topology.remove(*this, building);
        emit({.kind = EventKind::DIED, .building = building});
        return;
    }
    if (victim < 0 || !alive[victim]) return;
    health[victim] = float(std::max(0.0, double(health[victim]) - amount));
    // Called before the check for death, so a fatal blow goes through it as well.
    combat_state.fight_back(*this, victim, attacker);
    if (health[victim] > 0.0f) return;
    // The unit's work is given up while it still counts as alive; the flag is cleared only
    // afterwards.
    if (content_mode) economy.release(*this, victim, true);
    alive[victim] = 0;
    if (sea.active) sea.died(*this, victim);
    combat_state.died(*this, victim);
    unit_order[victim] = NO_ORDER;
    goal[victim] = -1;
    set_animation(victim, Anim::DIE);
    // Births are kept out of a running step by the assertion in spawn, so the slot can't be filled
    // again before that step is over.
    free_slots.push_back(victim);
    ++deaths;
    emit({.kind = EventKind::DIED, .slot = victim, .generation = generation[victim]});
    remember_departure(victim);
}

// The state stays below 2^31, so the product is exact in 64 bits.
int64_t World::random_int() { return rng_state = (rng_state * 1103515245 + 12345) & 0x7FFFFFFF; }

// Moves the newest birth from the waiting list to the events. It takes whichever came last, so it
// must follow its spawn before another unit appears.
void World::move_last_spawn() {
    ASSERT(!pending_events.empty(), "nobody was born");
    events.push_back(std::move(pending_events.back()));
    pending_events.pop_back();
}
