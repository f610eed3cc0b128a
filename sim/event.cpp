#include "sim/event.h"

#include "sim/world.h"

std::string_view name_of(EventKind kind) {
    static constexpr std::string_view NAMES[] = {
        "spawned", "died", "boarded", "lost_at_sea", "shot_fired", "attacked", "charge", "miss", "splash", "swing",
        "knocked_down", "refused", "building_placed", "building_finished", "building_destroyed", "settlement_grew",
        "research_done", "age_reached", "rearmed", "player_out", "match_over", "site_empty", "forest_cells_cleared",
        "bell_rung", "all_clear", "trade", "trade_income", "trade_route_lost", "tribute", "improved",
        "unit_trained", "unit_landed", "unit_died", "unit_boarded", "shot", "hit"};
    static_assert(std::size(NAMES) == size_t(EventKind::HIT) + 1);
    return NAMES[size_t(kind)];
}

namespace {

// Who was in a slot when an event was written down. The columns tell who is there now, and a birth at the end of the
// step takes the slot that was freed last.
class Occupants {
public:
    struct Unit {
        int32_t owner, generation;
        Vec2 position;
    };

    explicit Occupants(const World &w) : w(w) {
        if (w.departures->empty()) return;
        for (int32_t i = 0; i < int32_t(w.events.size()); ++i)
            if (w.events[size_t(i)].kind == EventKind::SPAWNED) births.push_back(i);
    }

    // With a generation that unit; without one the one of event number `index`.
    Unit at(int32_t slot, int32_t generation, int32_t index) const {
        for (const World::Departure &left : *w.departures) {
            if (left.slot != slot) continue;
            if (generation == ABSENT ? index < next_birth(left) : generation == left.generation)
                return {left.owner, left.generation, left.position};
        }
        return {w.owner[slot], w.generation[slot], w.position(slot)};
    }

private:
    // Until then the slot is his, dead or alive: a shot may strike after the archer's death.
    int32_t next_birth(const World::Departure &left) const {
        for (const int32_t birth : births)
            if (birth >= left.event && w.events[size_t(birth)].slot == left.slot) return birth;
        return int32_t(w.events.size());
    }

    const World &w;
    std::vector<int32_t> births;  // numbers of the events that tell them
};

EventKind public_kind(const Event &e) {
    switch (e.kind) {
        case EventKind::SPAWNED:
            if (e.building >= 0) return e.kind;  // he only comes out of it
            return e.landed ? EventKind::UNIT_LANDED : EventKind::UNIT_TRAINED;
        case EventKind::BOARDED: return EventKind::UNIT_BOARDED;
        case EventKind::DIED: return e.building >= 0 ? EventKind::BUILDING_DESTROYED : EventKind::UNIT_DIED;
        case EventKind::SHOT_FIRED: return EventKind::SHOT;
        default: return e.kind;
    }
}

StepEvent translated(const World &w, const Occupants &occupants, const Event &e, int32_t index) {
    const Buildings &b = w.building_state;
    StepEvent out;
    out.kind = public_kind(e);
    out.step = w.step_index;
    out.subject = {e.slot, 0};
    if (e.slot >= 0) {
        const Occupants::Unit unit = occupants.at(e.slot, e.generation, index);
        out.subject.generation = e.generation != ABSENT ? e.generation : unit.generation;
        out.position = unit.position;
        out.player = unit.owner;
    }
    if (e.player != ABSENT) out.player = e.player;

    const bool attacked = out.kind == EventKind::ATTACKED;
    if (e.target >= 0 && e.target < w.slot_count()) {
        const Occupants::Unit victim = occupants.at(e.target, ABSENT, index);
        out.target = {e.target, victim.generation};
        if (attacked) out.player = victim.owner;
        if (attacked || out.kind == EventKind::CHARGE) out.position = victim.position;
    } else if (is_building_target(e.target)) {
        const int32_t building = building_of(e.target);
        out.target = {building, b.generation[building]};
        if (attacked) out.player = b.owner[building], out.position = b.position[building];
    }

    switch (out.kind) {
        case EventKind::BUILDING_DESTROYED:
            out.subject = {e.building, b.generation[e.building]};
            out.player = b.owner[e.building];
            out.position = b.position[e.building];
            break;
        case EventKind::BELL_RUNG:
        case EventKind::ALL_CLEAR:  // heard, and shown, where the bell hangs
            if (e.building < 0) break;
            out.subject = {e.building, b.generation[e.building]};
            out.position = b.position[e.building];
            break;
        case EventKind::SITE_EMPTY:
            if (e.site >= 0) out.position = w.match_state.site_position[e.site];
            break;
        case EventKind::BUILDING_PLACED:
        case EventKind::BUILDING_FINISHED:
        case EventKind::SETTLEMENT_GREW:
        case EventKind::AGE_REACHED:
        case EventKind::RESEARCH_DONE:
            out.subject = {e.building, e.building_generation};
            out.position = e.position;
            break;
        case EventKind::SHOT: out.position = e.position; break;
        case EventKind::MISS:
        case EventKind::SPLASH:
            out.position = e.position;
            out.amount = e.amount;
            break;
        case EventKind::CHARGE:
        case EventKind::KNOCKED_DOWN:
        case EventKind::TRADE: out.amount = e.amount; break;
        case EventKind::TRADE_INCOME: out.amount = e.gold; break;
        case EventKind::FOREST_CELLS_CLEARED:
            if (!e.cells.empty()) out.position = w.centre(e.cells.front());
            break;
        default: break;
    }
    out.raw = e;
    return out;
}

}  // namespace

std::vector<StepEvent> step_events(const World &w) {
    std::vector<StepEvent> result;
    result.reserve(w.events.size());
    const Occupants occupants(w);
    for (int32_t i = 0; i < int32_t(w.events.size()); ++i) result.push_back(translated(w, occupants, w.events[i], i));
    return result;
}
