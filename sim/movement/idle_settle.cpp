#include "sim/movement/idle_settle.h"

#include <algorithm>
#include <vector>

#include "engine/core/contains.h"
#include "sim/ways/cells_near.h"
#include "sim/world.h"

namespace {

constexpr double CLEAR_SQUARED = 0.36;  // 0.6 m: crowded, or not clear
constexpr double REACH_M = 3.0;         // of a spot about to be reached, and of the first search for a free cell
constexpr double FARTHEST_M = 48.0;     // of the last one

bool idle(const World &w, int32_t i) {
    return w.goal[i] < 0 && w.unit_order[i] == NO_ORDER && w.target[i] == -1 && w.match_state.task[i] == Task::IDLE;
}

// The units by the cell in which they stand, slots rising within one; the cells row by row.
class Standing {
public:
    explicit Standing(const World &w) : w(w) {
        for (int32_t i = 0; i < w.slot_count(); ++i)
            if (w.alive[i]) units.push_back({w.cell_at(w.position(i)), i});
        std::sort(units.begin(), units.end());
    }

    // Whether `found` holds for somebody in the cell of `at` or round it.
    template <class Found> bool any_near(Vec2 at, Found &&found) const {
        const int32_t cell = w.cell_at(at), column = cell % w.width, row = cell / w.width;
        for (int32_t z = std::max(0, row - 1); z <= std::min(w.width - 1, row + 1); ++z) {
            const int32_t first = z * w.width + std::max(0, column - 1), last = z * w.width + std::min(w.width - 1, column + 1);
            for (auto u = std::lower_bound(units.begin(), units.end(), std::pair(first, 0)); u != units.end() && u->first <= last; ++u)
                if (found(u->second)) return true;
        }
        return false;
    }

private:
    const World &w;
    std::vector<std::pair<int32_t, int32_t>> units;
};

// Who has been idle for longer stays, and of those since the same step the lowest slot.
bool blocked(const World &w, const Standing &standing, int32_t i) {
    const MovementState &m = w.movement.motion;
    const Vec2 at = w.position(i);
    return standing.any_near(at, [&](int32_t j) {
        return j != i && w.owner[j] == w.owner[i] && !m.settle_active[j] && m.idle_since[j] >= 0 && idle(w, j) &&
               w.position(j).distance_squared_to(at) <= CLEAR_SQUARED &&
               (m.idle_since[j] < m.idle_since[i] || (m.idle_since[j] == m.idle_since[i] && j < i));
    });
}

// The nearest one that it gets to. Where many were called to one point, that lies beyond all who came before.
int32_t free_cell(const World &w, const Standing &standing, const std::vector<int32_t> &reserved, int32_t i) {
    const SinglePaths::Start walks = w.single_paths.start_of(w, i);
    const auto is_free = [&](int32_t cell) {
        const Vec2 centre = w.centre(cell);
        const auto stands_there = [&](int32_t j) { return j != i && w.position(j).distance_squared_to(centre) <= CLEAR_SQUARED; };
        return walks.reaches(cell) && !contains(reserved, cell) && !standing.any_near(centre, stands_there);
    };
    int32_t cell = -1;
    for (double metres = REACH_M; cell < 0 && metres <= FARTHEST_M; metres *= 2.0)
        cell = nearest_near(w.width, w.cell_at(w.position(i)), metres, is_free);
    return cell;
}

// To the cell where its spot lies. It goes without an order; a way found only after the goal was lost gives the goal back
// without one, too.
void settle(World &w, int32_t i, int32_t cell) {
    MovementState &m = w.movement.motion;
    m.settle_active[i] = 1;
    m.settle_cell[i] = cell;
    w.group_fields.leave(w, i);
    w.goal[i] = cell;
    w.single_paths.route(w, i, cell, NO_ORDER);
}

// Of two whose ways would cross, each takes the other's spot.
void uncross(World &w, std::span<const int32_t> units) {
    std::vector<Vec2> &spots = w.movement.destination;
    const auto way = [&](int32_t unit, int32_t spot) { return w.position(unit).distance_squared_to(spots[spot]); };
    for (const int32_t i : units)
        for (const int32_t j : units)
            if (w.type[i] == w.type[j] && way(i, j) + way(j, i) < way(i, i) + way(j, j)) std::swap(spots[i], spots[j]);
}

}  // namespace

void IdleSettle::boundary(World &w) {
    if (!w.content_mode) return;
    MovementState &m = w.movement.motion;
    const int32_t step = int32_t(w.step_index);
    bool any = false;
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (m.settle_active[i]) {
            const bool walks = w.alive[i] && w.goal[i] == m.settle_cell[i] && w.unit_order[i] == NO_ORDER &&
                               w.target[i] == -1 && w.match_state.task[i] == Task::IDLE;
            if (walks) continue;
            m.settle_active[i] = 0;
            m.settle_cell[i] = -1;
        }
        if (!w.alive[i] || !idle(w, i)) {
            m.idle_since[i] = -1;
        } else if (m.idle_since[i] < 0) {
            m.idle_since[i] = step;
            m.settle_attempted[i] = 0;
            any = true;
        }
    }
    if (!any) return;

    const Standing standing(w);
    std::vector<int32_t> reserved;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (m.settle_active[i]) reserved.push_back(m.settle_cell[i]);
    for (int32_t i = w.slot_count() - 1; i >= 0; --i) {
        if (m.idle_since[i] != step || m.settle_attempted[i]) continue;
        m.settle_attempted[i] = 1;
        if (!blocked(w, standing, i)) continue;
        const DomainSwitch ground(w.topology, w.sea.domain_of(w, i));  // ships spread over water
        const int32_t cell = free_cell(w, standing, reserved, i);
        if (cell < 0) continue;
        reserved.push_back(cell);
        w.movement.assign(w, std::span(&i, 1), w.centre(cell));
        settle(w, i, cell);
    }
}

void IdleSettle::spread(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing) {
    w.movement.assign(w, units, position, formation, facing);
    if (formation == 0) uncross(w, units);
    for (const int32_t i : units) {
        settle(w, i, w.cell_at(w.movement.destination[i]));
        // They come ashore one in the other. Horses and tanks would hold each other fast there.
        w.standstill.hold_up(w, i, Standstill::THROUGH_STRANGERS.soldier);
    }
}

bool IdleSettle::arrives(const World &w, int32_t i) {
    return w.unit_order[i] == MOVE && w.goal[i] >= 0 && w.content_mode && w.match_state.task[i] == Task::MOVE &&
           w.position(i).distance_squared_to(w.movement.destination[i]) <= REACH_M * REACH_M;
}

bool IdleSettle::stands_on_spot_of(const World &w, int32_t i, int32_t j) {
    return w.owner[j] == w.owner[i] && idle(w, j) &&
           w.position(j).distance_squared_to(w.movement.destination[i]) <= CLEAR_SQUARED;
}
