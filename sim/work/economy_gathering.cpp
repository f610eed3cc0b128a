#include <algorithm>

#include "engine/core/contains.h"
#include "sim/ways/cells_near.h"
#include "sim/work/citizen_reach.h"
#include "sim/work/economy.h"
#include "sim/world.h"

namespace {

constexpr double NOTHING_LEFT = 0.000001;
constexpr double FULL = 0.00000001;         // what a full load may lack
constexpr double LANE_PENALTY = 1000000.0;  // square metres: any other spot within a kilometre comes first

}  // namespace

bool Economy::update_citizen(World &w, int32_t slot) {
    w.count(Work::ECONOMY_UNIT_UPDATES);
    Timed timed(w.profile(), Bucket::ECONOMY);
    if (w.structures.tasks.update_citizen(w, slot)) return true;
    // A citizen fights only when he is sent to attack somebody.
    const bool works = source_kind[slot] != SourceKind::NONE;
    if (!is_citizen(w, slot) || (!works && w.unit_order[slot] == ATTACK)) return false;
    if (works) {
        update(w, slot);
        return true;
    }

    if (w.goal[slot] >= 0) transit(w, slot);
    else {
        if (w.unit_order[slot] != NO_ORDER) ++w.standstill.stands[slot];
        w.set_animation(slot, Anim::IDLE);
    }
    const Task task = w.match_state.task[slot];
    if (w.goal[slot] < 0 && (task == Task::MOVE || task == Task::FIGHT)) {
        w.set_task(slot, Task::IDLE);
        w.unit_order[slot] = NO_ORDER;
    }
    return true;
}

// One step of a citizen who has a source. Every economy walks through these questions, in this order.
void Economy::update(World &w, int32_t slot) {
    const SourceKind kind = source_kind[slot];
    const int32_t id = source[slot], player = w.owner[slot];
    const bool carrying = w.match_state.task[slot] == Task::CARRY_BACK;

    // Is his field still there? If not, he is free.
    if (kind == SourceKind::PLOT && !is_plot_of(w, player, id)) return release(w, slot);

    // Is he where he wants to be: beside his drop-off, or on a spot at his source?
    bool ready = false;
    if (carrying) {
        ready = at_dropoff(w, slot);
        if (ready) Reach::stop(w, slot);
    } else if (available(w, kind, id)) {
        ready = reach.adopt(w, slot);
    }

    // Did his walk end before his spot? Then he doesn't go on asking for ways, but looks for another spot below.
    const bool ended_short = !ready && !carrying && w.goal[slot] < 0 && points.is_probing(slot) &&
                             spots.of(slot, WorkSpots::WORK) >= 0;

    // Can the place that he walks to be reached after all, and is it still free? If not, the next one; after the last
    // he gives up. Beside a building that has just fallen there is none, but there may be another building.
    const bool fallen = carrying && !takes(w, player, dropoff[slot], w.match_state.carried_kind[slot]);
    if (!ready && !ended_short && !fallen && points.is_probing(slot) && !keep_probing(w, slot, carrying)) return give_up(w, slot);

    // Does he carry a load home?
    if (carrying) return update_carrier(w, slot);

    // Is anything left? If not, he brings home what he has, or looks for another source.
    if (!available(w, kind, id)) {
        if (cargo[slot] > 0.0) carry(w, slot);
        else assign(w, slot, kind, id);
        return;
    }

    // Is his load full?
    if (full(w, slot)) {
        carry(w, slot);
        return;
    }

    // Is he still on his way? One step, and perhaps he is there.
    if (w.goal[slot] >= 0) {
        transit(w, slot);
        ready = reach.adopt(w, slot);
        if (!ready) return;
    }

    // Does he stand somewhere else? Then another spot at the same source.
    if (!ready) return assign_elsewhere(w, slot);

    // Is somebody of his own side in his way as he is about to begin?
    if (w.animation[slot] != Anim::GATHER && w.movement.crowded_out(w, slot)) return assign_elsewhere(w, slot);

    gather(w, slot);
}

bool Economy::keep_probing(World &w, int32_t slot, bool carrying) {
    int32_t cell = points.poll(w, slot);
    while (cell >= 0 && !carrying && !spots.is_free(w, WorkSpots::key_at(points.selected_position(slot)), slot)) {
        points.pass_over(slot);
        cell = points.poll(w, slot);
    }
    if (cell < 0) return false;
    if (carrying) {
        dropoff[slot] = points.selected_target(slot);
        w.set_task(slot, Task::CARRY_BACK, TargetKind::BUILDING, dropoff[slot]);
        spots.claim_chosen(w, slot, WorkSpots::DROP);
    } else {
        take_point(slot, cell);
    }
    return true;
}

void Economy::update_carrier(World &w, int32_t slot) {
    if (!takes(w, w.owner[slot], dropoff[slot], w.match_state.carried_kind[slot])) {
        carry(w, slot);
    } else if (!Reach::building(w, slot, dropoff[slot])) {
        if (w.goal[slot] < 0) {
            carry(w, slot);
            return;
        }
        transit(w, slot);
        w.set_animation(slot, Anim::CARRY);
        if (!Reach::building(w, slot, dropoff[slot])) {
            if (reach.stalled(w, slot)) carry(w, slot, true);
            return;
        }
    }
    if (at_dropoff(w, slot)) deliver(w, slot);
}

void Economy::gather(World &w, int32_t slot) {
    const SourceKind kind = source_kind[slot];
    const int32_t id = source[slot], player = w.owner[slot];
    const TechnologyEffects &effects = w.progression.effects;
    const double rate = effects.gather[player * TechnologyEffects::SOURCES + yield(w, kind, id)];
    const double left = remaining(w, kind, id), free = effects.carry[player] - cargo[slot];
    const double amount = std::min(rate * DT, kind == SourceKind::PLOT ? free : std::min(free, left));
    cargo[slot] += amount;
    w.match_state.carried_kind[slot] = resource(w, kind, id);
    w.match_state.carried_amount[slot] = float(cargo[slot]);

    if (w.animation[slot] != Anim::GATHER) spots.turning[slot] = 1;
    if (spots.turning[slot] && w.movement.face(w, slot, position(w, kind, id))) spots.turning[slot] = 0;
    w.set_animation(slot, Anim::GATHER);
    if (kind != SourceKind::PLOT) take_from(w, slot, left - amount);
}

// Others who work at an exhausted source notice it when their turn comes.
void Economy::take_from(World &w, int32_t slot, double left) {
    const int32_t id = source[slot];
    left = left < NOTHING_LEFT ? 0.0 : left;
    if (source_kind[slot] == SourceKind::FOREST) {
        w.match_state.forest_wood.set(size_t(id), float(left));
        w.fog.wood_changed(id);
        if (left > 0.0) {
            forest_remaining[id] = left;
        } else {
            forest_remaining.erase(id);
            w.topology.clear_forest(w, id);
        }
        return;
    }
    site_remaining[id] = left;
    w.match_state.site_amount[id] = float(left);
    if (left > 0.0) return;
    w.emit({.kind = EventKind::SITE_EMPTY, .player = w.owner[slot], .site = id});
    if (!w.topology.site_blocked.empty()) w.topology.block_site(w, w.cell_at(w.match_state.site_position[id]), false);
}

double Economy::remaining(const World &w, SourceKind kind, int32_t id) const {
    if (kind == SourceKind::SITE) return site_remaining[id];
    if (kind == SourceKind::PLOT) return 0.0;
    const double *begun = forest_remaining.find(id);
    return begun ? *begun : double(w.match_state.forest_wood[id]);
}

bool Economy::full(const World &w, int32_t slot) const {
    return cargo[slot] >= w.progression.effects.carry[w.owner[slot]] - FULL;
}

bool Economy::assign(World &w, int32_t slot, SourceKind kind, int32_t id, int32_t forest_click) {
    w.count(Work::ECONOMY_ASSIGNS);
    // Whoever was sent to a wood by a click keeps to the neighbourhood of that click.
    int32_t origin = -1;
    if (kind == SourceKind::FOREST) {
        if (forest_click >= 0) origin = forest_click;
        else if (forest_click == KEEP_ORIGIN && source_kind[slot] == SourceKind::FOREST) origin = forest_origin[slot];
    }
    if (cargo[slot] > 0.0 && w.match_state.carried_kind[slot] != resource(w, kind, id)) discard(w, slot);
    release(w, slot);
    forest_origin[slot] = origin;

    int32_t cell = -1;
    const auto try_source = [&](int32_t at) {
        if (at < 0) return;
        id = at;
        cell = work_point(w, slot, kind, id);
    };
    if (origin >= 0) {
        try_source(reach.forest_source(w, slot, origin));
    } else {
        try_source(has_room(w, kind, id) ? id : alternative(w, slot, kind, id));
        // No free spot at all round this cell: others of the wood may have one.
        if (cell < 0 && kind == SourceKind::FOREST && !points.had_choices(slot)) try_source(alternative(w, slot, kind, id));
    }
    if (cell < 0) {
        forest_origin[slot] = -1;
        w.halt(slot);
        return false;
    }

    source_kind[slot] = kind;
    source[slot] = id;
    ++reservations[key(kind, id)];
    take_point(slot, cell);
    show_work(w, slot);
    if (full(w, slot)) carry(w, slot);
    else route(w, slot, cell, work_position[slot]);
    return true;
}

bool Economy::assign_plot(World &w, int32_t slot, int32_t building) {
    if (!w.alive[slot] || !is_citizen(w, slot) || !is_plot_of(w, w.owner[slot], building)) return false;
    if (room(SourceKind::PLOT, building) >= rules.capacity[WHEAT]) return false;
    assign(w, slot, SourceKind::PLOT, building);
    return source_kind[slot] == SourceKind::PLOT;
}

void Economy::assign_elsewhere(World &w, int32_t slot) {
    spots.avoid[slot] = spots.of(slot, WorkSpots::WORK);
    if (!assign(w, slot, source_kind[slot], source[slot])) give_up(w, slot);
}

void Economy::give_up(World &w, int32_t slot) {
    release(w, slot);
    w.emit({.kind = EventKind::REFUSED, .slot = slot, .player = w.owner[slot], .reason = "unreachable"});
}

// Another source of the same kind near a full or exhausted one: the nearest to the citizen that has a spot for him.
int32_t Economy::alternative(const World &w, int32_t slot, SourceKind kind, int32_t id) const {
    const Vec2 from = position(w, kind, id), unit = w.position(slot);
    const double radius_squared = rules.retarget_radius * rules.retarget_radius + 0.00001;
    candidates->clear();
    const auto offer = [&](int32_t other) {
        const Vec2 at = position(w, kind, other);
        if (other == id || double(at.distance_squared_to(from)) > radius_squared || !has_room(w, kind, other)) return;
        candidates->push_back({at.distance_squared_to(unit), other});
    };
    if (kind == SourceKind::FOREST) {
        cells_near(w.width, id, rules.retarget_radius, [&](int32_t cell, int32_t) { offer(cell); });
    } else if (kind == SourceKind::SITE) {
        for (int32_t site = 0; site < int32_t(site_remaining.size()); ++site)
            if (w.match_state.site_kind[site] == w.match_state.site_kind[id]) offer(site);
    }
    const auto farther = [](const Candidate &a, const Candidate &b) {
        return a.distance_squared != b.distance_squared ? a.distance_squared > b.distance_squared : a.id > b.id;
    };
    std::make_heap(candidates->begin(), candidates->end(), farther);
    while (!candidates->empty()) {
        const int32_t nearest = candidates->front().id;
        if (!reach.options(w, slot, kind, nearest).empty()) return nearest;
        std::pop_heap(candidates->begin(), candidates->end(), farther);
        candidates->pop_back();
    }
    return -1;
}

int32_t Economy::work_point(World &w, int32_t slot, SourceKind kind, int32_t id, bool preserve) {
    WorkPointChoice choice;
    for (const EconomyReach::Option &option : reach.options(w, slot, kind, id, preserve)) {
        if (choice.has_cell(option.cell)) continue;
        choice.add({option.cell, option.position});
        if (choice.full()) break;
    }
    return points.choose(w, slot, choice);
}

// The chosen place becomes his, and its spot too.
void Economy::take_point(int32_t slot, int32_t cell) {
    work_cell[slot] = cell;
    work_position[slot] = points.selected_position(slot);
    spots.claim(slot, WorkSpots::key_at(work_position[slot]), WorkSpots::WORK);
}

bool Economy::carry(World &w, int32_t slot, bool rotate) {
    if (!rotate) reach.unit(slot);
    const int32_t player = w.owner[slot], resource = w.match_state.carried_kind[slot];
    takers->clear();
    for (const int32_t building : dropoffs)
        if (takes(w, player, building, resource)) takers->push_back(building);

    WorkPointChoice options = drop_options(w, slot, *takers, reach.skipped_cells(slot));
    if (options.count == 0 && !reach.skipped_cells(slot).empty()) {
        // Every way has got stuck once: all of them may be tried again.
        reach.unit(slot);
        options = drop_options(w, slot, *takers);
    }
    const int32_t cell = drop_route(w, slot, options);
    if (cell < 0) {
        if (takers->empty()) release(w, slot);
        else give_up(w, slot);
        return false;
    }
    dropoff[slot] = points.selected_target(slot);
    w.set_task(slot, Task::CARRY_BACK, TargetKind::BUILDING, dropoff[slot]);
    route(w, slot, cell, points.selected_position(slot));
    w.set_animation(slot, Anim::CARRY);
    return true;
}

WorkPointChoice Economy::drop_options(const World &w, int32_t slot, std::span<const int32_t> buildings,
                                      std::span<const int32_t> skipped) const {
    const Vec2 from = w.position(slot);
    const int32_t player = w.owner[slot];
    const SinglePaths::Start start = w.single_paths.start_of(w, slot);
    const auto closed = [&](int32_t cell) { return contains(skipped, cell) || !start.reaches(cell); };
    scored->clear();
    for (const int32_t building : buildings) {
        const CellRect *box = points.box(w, building);
        for (const int32_t spot : points.ring(w, building)) {
            const Vec2 at = WorkSpots::point(spot);
            if (!w.on_map(at)) continue;
            const int32_t cell = w.cell_at(at);
            if (spot == spots.avoid[slot] || closed(cell) || !spots.is_free(w, spot, slot)) continue;
            const Vec2 beside = box->nearest(at);
            if (beside.x != at.x && beside.z != at.z) {
                // A corner can only be entered past one of the two walls that meet there.
                const CellRect inner{{box->low.x + 0.5f, box->low.z + 0.5f}, {box->high.x - 0.5f, box->high.z - 0.5f}};
                const Vec2 near = inner.nearest(at);
                if (!w.topology.is_open(w, w.cell_at(at.x, near.z), player) &&
                    !w.topology.is_open(w, w.cell_at(near.x, at.z), player))
                    continue;
            }
            const double penalty = WorkSpots::in_lane(w, spot, player) ? LANE_PENALTY : 0.0;
            scored->push_back({double(from.distance_squared_to(at)) + penalty, spot, building, cell});
        }
    }
    std::sort(scored->begin(), scored->end(), [](const Scored &a, const Scored &b) {
        if (a.score != b.score) return a.score < b.score;
        return a.spot != b.spot ? a.spot < b.spot : a.building < b.building;
    });
    WorkPointChoice choice;
    for (const Scored &option : *scored) {
        if (choice.has_cell(option.cell)) continue;
        choice.add({option.cell, WorkSpots::point(option.spot), option.building});
        if (choice.full()) break;
    }
    if (choice.count > 0) return choice;

    // Every spot is taken: the cells along the walls.
    scored->clear();
    for (const int32_t building : buildings)
        for (const int32_t cell : points.perimeter(w, slot, building))
            if (!closed(cell)) scored->push_back({double(from.distance_squared_to(w.centre(cell))), 0, building, cell});
    std::sort(scored->begin(), scored->end(), [](const Scored &a, const Scored &b) {
        if (a.score != b.score) return a.score < b.score;
        return a.cell != b.cell ? a.cell < b.cell : a.building < b.building;
    });
    for (size_t i = 0; i < scored->size() && !choice.full(); ++i)
        choice.add({(*scored)[i].cell, w.centre((*scored)[i].cell), (*scored)[i].building});
    return choice;
}

int32_t Economy::drop_route(World &w, int32_t slot, const WorkPointChoice &options) {
    const int32_t cell = points.choose(w, slot, options);
    spots.claim_chosen(w, slot, WorkSpots::DROP);
    return cell;
}

bool Economy::at_dropoff(const World &w, int32_t slot) const {
    return takes(w, w.owner[slot], dropoff[slot], w.match_state.carried_kind[slot]) && Reach::building(w, slot, dropoff[slot]);
}

// Hands the load in and goes back to where he worked.
void Economy::deliver(World &w, int32_t slot) {
    const SourceKind kind = source_kind[slot];
    const int32_t id = source[slot];
    Reach::stop(w, slot);
    reach.unit(slot);
    spots.release(slot, WorkSpots::DROP);
    store(w, slot, 1.0 + drop_bonus(w, dropoff[slot], kind, id));

    if (!available(w, kind, id) || !w.topology.is_open(w, work_cell[slot], w.owner[slot])) {
        assign(w, slot, kind, id);
        return;
    }
    show_work(w, slot);
    const int32_t cell = work_point(w, slot, kind, id, true);
    if (cell < 0) return give_up(w, slot);
    take_point(slot, cell);
    route(w, slot, cell, work_position[slot]);
}

void Economy::store(World &w, int32_t slot, double times) {
    write_stock(w, w.owner[slot], w.match_state.carried_kind[slot], cargo[slot] * times);
    cargo[slot] = 0.0;
    w.match_state.carried_amount[slot] = 0.0f;
}

bool Economy::hand_in(World &w, int32_t slot, int32_t building) {
    if (cargo[slot] <= 0.0 || !takes(w, w.owner[slot], building, w.match_state.carried_kind[slot])) return false;
    store(w, slot, 1.0);
    return true;
}

double Economy::drop_bonus(const World &w, int32_t building, SourceKind kind, int32_t id) const {
    const Buildings &b = w.building_state;
    if (building < 0 || building >= b.count() || b.moved_in[building] == 0) return 0.0;
    const int32_t type = b.type[building], inside = b.moved_in[building];
    if (kind == SourceKind::PLOT) return type == rules.granary && inside >= rules.granary_citizens ? rules.granary_bonus : 0.0;
    if (kind != SourceKind::SITE || w.match_state.site_kind[id] < MapData::STONE) return 0.0;
    if (type != rules.settlement && type != rules.town_centre) return 0.0;
    const double distance = b.position[building].distance_to(w.match_state.site_position[id]);
    return distance - double(b.radius[building]) > rules.mine_bonus_reach ? 0.0 : mine_bonus(rules.mine_bonus, inside);
}

double Economy::mine_bonus(std::span<const Bonus> points, int32_t inside) {
    if (points.empty() || inside < points.front().citizens) return 0.0;
    for (size_t i = 1; i < points.size(); ++i) {
        const Bonus &low = points[i - 1], &high = points[i];
        if (inside > high.citizens) continue;
        return low.share + (high.share - low.share) * double(inside - low.citizens) / double(high.citizens - low.citizens);
    }
    return points.back().share;
}

void Economy::release(World &w, int32_t slot, bool drop_cargo) {
    points.cancel(slot);
    reach.unit(slot);
    spots.release_all(slot);
    // As `World::halt`, but he stays in his group: the order that takes him from his work has just put him there.
    w.single_paths.cancel(w, slot);
    w.goal[slot] = w.target[slot] = -1;
    w.unit_order[slot] = NO_ORDER;
    if (source_kind[slot] != SourceKind::NONE) {
        const int32_t at = key(source_kind[slot], source[slot]);
        if (--reservations[at] <= 0) reservations.erase(at);
    }
    source_kind[slot] = SourceKind::NONE;
    source[slot] = forest_origin[slot] = work_cell[slot] = dropoff[slot] = -1;
    w.set_task(slot, Task::IDLE);
    if (is_citizen(w, slot)) w.set_animation(slot, Anim::IDLE);
    if (drop_cargo) discard(w, slot);
}

void Economy::discard(World &w, int32_t slot) {
    int32_t &kind = w.match_state.carried_kind[slot];
    if (kind >= 0) dropped[w.owner[slot] * RESOURCES + kind] += cargo[slot];
    kind = -1;
    cargo[slot] = 0.0;
    w.match_state.carried_amount[slot] = 0.0f;
}

void Economy::show_work(World &w, int32_t slot) {
    const SourceKind kind = source_kind[slot];
    w.set_task(slot, kind == SourceKind::PLOT ? Task::FARM : Task::GATHER, TargetKind(kind), source[slot]);
}

void Economy::route(World &w, int32_t slot, int32_t cell) { route(w, slot, cell, w.centre(cell)); }

void Economy::route(World &w, int32_t slot, int32_t cell, Vec2 desired) {
    w.route_unit(slot, cell, desired);
    w.standstill.stands[slot] = 0;
    w.set_animation(slot, Anim::WALK);
}

void Economy::transit(World &w, int32_t slot) {
    w.count(Work::ECONOMY_TRANSITS);
    Timed timed(w.profile(), Bucket::MOVEMENT_SEPARATION);
    if (w.movement.need_move(w, slot, {}, false)) return w.movement.update(w, slot, {}, false);
    ++w.standstill.stands[slot];
    w.set_animation(slot, Anim::IDLE);
}
