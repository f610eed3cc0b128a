#include <cmath>
#include <cstdlib>
#include <limits>

#include "sim/movement/movement.h"
#include "sim/world.h"

bool Movement::line_open(const World &w, Vec2 a, Vec2 b, int32_t player) const {
    w.count(Work::CROSSING_CHECKS);
    if (w.topology.domain == AIR) return w.on_map(b);
    if (!w.on_map(b)) return false;
    const int32_t *mask = w.topology.movement_mask(w);
    const int32_t width = w.width, count = w.cell_count();
    int64_t looked = 0;
    const auto open = [&](int32_t cell) {
        ++looked;
        return cell >= 0 && cell < count && Topology::lets_in(mask[cell], player);
    };

    // The cells that the way crosses, one after the other. The first isn't asked: who stands on a closed cell may
    // still walk out of it.
    constexpr double NEVER = std::numeric_limits<double>::infinity();
    const auto row = [](float metres) { return int32_t(trunc_clamped(metres / CELL_SIZE, -1'000'000, 1'000'000)); };  // a save can say anything
    int32_t cx = row(a.x), cz = row(a.z);
    const int32_t tx = row(b.x), tz = row(b.z);
    bool free = open(tz * width + tx);
    // A long way over open ground is told by four numbers.
    if (free && std::abs(tx - cx) + std::abs(tz - cz) > 6 && w.on_map(a) &&
        w.topology.clear_between(w, w.topology.domain, cz * width + cx, tz * width + tx))
        return true;
    const Vec2 delta = b - a;
    const int32_t sx = (delta.x > 0.0f) - (delta.x < 0.0f), sz = (delta.z > 0.0f) - (delta.z < 0.0f);
    const double dx = sx ? std::fabs(CELL_SIZE / delta.x) : NEVER, dz = sz ? std::fabs(CELL_SIZE / delta.z) : NEVER;
    double nx = sx ? ((cx + (sx > 0)) * CELL_SIZE - a.x) / delta.x : NEVER;
    double nz = sz ? ((cz + (sz > 0)) * CELL_SIZE - a.z) / delta.z : NEVER;
    while (free && (cx != tx || cz != tz)) {
        if (cx == tx) nx = NEVER;
        if (cz == tz) nz = NEVER;
        if (std::fabs(nx - nz) < 0.000001) {
            if (!open(cz * width + cx + sx) || !open((cz + sz) * width + cx)) free = false;
            cx += sx;
            cz += sz;
            nx += dx;
            nz += dz;
        } else if (nx < nz) {
            cx += sx;
            nx += dx;
        } else {
            cz += sz;
            nz += dz;
        }
        free = free && open(cz * width + cx);
    }
    w.count(Work::MASK_CELLS, looked);
    return free;
}

bool Movement::can_cross(const World &w, Vec2 from, Vec2 to, int32_t player) const {
    w.count(Work::CROSSING_CHECKS);
    if (!w.on_map(to)) return false;
    const int32_t *mask = w.topology.movement_mask(w);
    const int32_t cell = w.cell_at(to), start = w.cell_at(from);
    w.count(Work::MASK_CELLS);
    if (!Topology::lets_in(mask[cell], player)) return false;
    if (cell == start) return true;
    const int32_t column = cell % w.width, start_column = start % w.width;
    if (column == start_column || cell - column == start - start_column) return true;
    w.count(Work::MASK_CELLS, 2);
    return Topology::lets_in(mask[cell - column + start_column], player) &&
           Topology::lets_in(mask[start - start_column + column], player);
}

namespace {

// The neighbour that a field's direction points to, diagonals included.
int32_t next_cell(const World &w, int32_t cell, Vec2 way) {
    return cell + (way.x > 0.0f) - (way.x < 0.0f) + ((way.z > 0.0f) - (way.z < 0.0f)) * w.width;
}

}  // namespace

Vec2 Movement::field_direction(World &w, int32_t i, int32_t goal) {
    Timed timed(w.profile(), Bucket::PATH_FIELDS);
    if (!w.group_fields.uses(w, i, goal)) return w.single_paths.direction(w, i, goal);
    const PathField *field = w.group_fields.field(w, goal, w.owner[i]);
    const Vec2 at = w.position(i);
    const int32_t cell = w.cell_at(at);
    if (!field || !field->reached(cell)) return {};
    const Vec2 way = field->direction(w, cell);
    if (way == Vec2{}) {
        if (cell != goal || at.distance_to(w.centre(goal)) <= 0.05) return {};
        return (w.centre(goal) - at).normalised();
    }
    const Vec2 next = w.centre(next_cell(w, cell, way));
    return line_open(w, at, next, w.owner[i]) ? (next - at).normalised() : Vec2{};
}

// A unit whose spot lies beside the goal cell reads the field beside itself, as if its spot were the goal: so a group
// keeps its shape on the way instead of squeezing onto one line.
Vec2 Movement::offset_direction(World &w, int32_t i, int32_t goal, Vec2 old, Vec2 desired, const PathField &field) {
    const auto plain = [&] { return field_direction(w, i, goal); };
    const Vec2 offset = desired - w.centre(goal);
    const Vec2 twin = old - offset;
    if (offset.length_squared() < 1.0f || !w.on_map(twin)) return plain();
    const int32_t cell = w.cell_at(twin);
    const Vec2 way = field.direction(w, cell);
    if (way == Vec2{}) return plain();
    const Vec2 aim = (w.centre(next_cell(w, cell, way)) - twin).normalised();
    if (aim.dot(desired - old) < 0.0f || !line_open(w, old, old + aim * CELL_SIZE, w.owner[i])) return plain();
    const int32_t here = w.cell_at(old);
    const Vec2 own = field.reached(here) ? field.direction(w, here) : Vec2{};
    return aim.dot(own) < 0.0f ? plain() : aim;
}

bool Movement::field_reached(const World &w, int32_t goal, Vec2 old, Vec2 desired, const PathField &field) const {
    if (field.complete) return true;
    if (!field.reached(w.cell_at(old))) return false;
    const Vec2 offset = desired - w.centre(goal);
    const Vec2 twin = old - offset;
    return offset.length() < 1.0f || !w.on_map(twin) || field.reached(w.cell_at(twin));
}

void Movement::wait_for_route(World &w, int32_t i, bool combat) {
    ++w.standstill.stands[i];
    if (!combat) w.set_animation(i, Anim::IDLE);
}
