/*
 * Calls a player's citizens to shelter at a building and later gives them back the work they had.
 * The list called has one entry per unit slot: ring() fills it before begin_shelter(), and
 * release() empties it and passes the remembered task, target and goal to end_shelter(). The
 * generation in an entry tells the unit that was called from a later one in the same slot.
 * validate() has to pass before apply(), which reads the building and clear unchecked.
 */
#include "sim/buildings/alarm_bell.h"

#include "sim/known_target.h"

namespace {

const Value &row_of(const World &w, int32_t building) {
    return w.content().buildings().row(w.building_state.type[building]);
}

}  // namespace

bool AlarmBell::has_bell(const World &w, int32_t building) {
    // The type is tested first because row_of() uses it as an index.
    return w.building_state.type[building] >= 0 && !row_of(w, building)["bell_radius"].is_null();
}

std::string_view AlarmBell::validate(const World &w, const Command &command) const {
    if (!command.building.right() || !command.clear.right()) return "invalid_command";
    if (!w.building_state.finished(command.building->slot)) return "need_buildings";
    return has_bell(w, command.building->slot) ? "" : "invalid_command";
}

void AlarmBell::apply(World &w, int32_t player, const Command &command) {
    if (*command.clear) all_clear(w, player, command.building->slot);
    else ring(w, player, command.building->slot);
}

// The mark of an earlier unit in the slot, or of a building that is gone, holds nobody.
bool AlarmBell::sheltered(const World &w, int32_t unit) const {
    const Call &call = called[size_t(unit)];
    return call.building >= 0 && w.building_state.alive[call.building] && call.generation == w.generation[unit];
}

void AlarmBell::ring(World &w, int32_t player, int32_t building) {
    // Has to come before the loop, since sheltered() indexes called by unit slot without a check.
    // New entries start with building -1.
    called.resize(size_t(w.slot_count()));
    const Value &row = row_of(w, building);
    const double radius = row["bell_radius"].number();
    const Vec2 centre = w.building_state.position[building];
    const MatchState &m = w.match_state;
    int32_t room = int32_t(row["shelter_capacity"].number());
    // Places go by slot order, not by distance: with room for 5 and 8 citizens in reach, the five
    // lowest slots are called.
    for (int32_t i = 0; i < w.slot_count() && room > 0; ++i) {
        if (!w.alive[i] || w.owner[i] != player || !w.economy.citizen[w.type[i]] || sheltered(w, i)) continue;
        if (double(w.position(i).distance_to(centre)) > radius) continue;
        called[size_t(i)] = {building, w.generation[i], m.task[i], m.task_target_kind[i], m.task_target[i], w.goal[i]};
        w.structures.tasks.begin_shelter(w, i, building);
        --room;
    }
    w.raise({.kind = EventKind::BELL_RUNG, .player = player, .building = building});
}

void AlarmBell::all_clear(World &w, int32_t player, int32_t building) {
    release(w, building);
    w.raise({.kind = EventKind::ALL_CLEAR, .player = player, .building = building});
}

// Also pulls back who was given other work meanwhile.
void AlarmBell::release(World &w, int32_t building) {
    for (int32_t i = 0; i < int32_t(called.size()); ++i) {
        if (called[size_t(i)].building != building) continue;
        const Call call = std::exchange(called[size_t(i)], {});
        if (w.alive[i] && call.generation == w.generation[i])
            w.structures.tasks.end_shelter(w, i, call.task, call.target, call.target_kind, call.goal);
    }
    // retire() clears alive before it calls release(), so a building that is going skips this.
    if (w.building_state.alive[building]) w.structures.set_entered(w, building, 0);
}

std::string AlarmBell::fault(const World &w) const {
    // Fewer entries than units is fine, because the list grows only when a bell rings.
    if (called.size() > w.alive.size()) return "it called more than there are";
    for (const Call &call : called) {
        if (call.building < -1 || call.building >= w.building_state.count()) return "it rang in no building";
        if (call.task > Task::RETURN || call.target_kind > TargetKind::UNIT || call.goal < -1 || call.goal >= w.cell_count())
            return "it remembers work that isn't any";
        if (!known_target(w, call.target_kind, call.target)) return "it remembers work at nothing";
    }
    return "";
}
