/*
 * Keeps track of which citizen holds which spot of ground, and lists the spots where one could
 * stand. A claim is written on two sides, in holder by spot and in work or drop by unit, and
 * counts only while both agree. claim gives up the unit's former spot and takes the new one
 * without asking who is there, so is_free has to be asked first, as claim_chosen does. ring and
 * around only fill the caller's list and claim nothing.
 */
#include "sim/work/work_spots.h"

#include <algorithm>

#include "sim/world.h"

void WorkSpots::fit(int32_t count) {
    if (int32_t(work.size()) >= count) return;
    work.resize(size_t(count), -1);
    drop.resize(size_t(count), -1);
    avoid.resize(size_t(count), -1);
    turning.resize(size_t(count), 0);
}

void WorkSpots::unit(int32_t slot) {
    fit(slot + 1);
    // When a slot is used again, old claims would come back to life with it, since is_free only
    // looks at whether the slot is alive.
    release_all(slot);
    avoid[slot] = -1;
    turning[slot] = 0;
}

int32_t WorkSpots::of(int32_t slot, Claim which) const {
    const std::vector<int32_t> &claims = which == WORK ? work : drop;
    return slot < int32_t(claims.size()) ? claims[slot] : -1;
}

bool WorkSpots::is_free(const World &w, int32_t key, int32_t slot) const {
    const int32_t *found = holder.find(key);
    if (!found || *found == slot) return true;
    return !w.alive[*found] || (work[*found] != key && drop[*found] != key);
}

void WorkSpots::claim(int32_t slot, int32_t key, Claim which) {
    fit(slot + 1);
    release(slot, which);
    if (key < 0) return;
    // This may overwrite a stale holder. When that one releases later, it finds another unit named
    // here and leaves the entry alone.
    holder[key] = slot;
    (which == WORK ? work : drop)[slot] = key;
}

void WorkSpots::claim_chosen(const World &w, int32_t slot, Claim which) {
    const WorkPoints &points = w.economy.points;
    int32_t key = -1;
    // The point (3.5, 7.5) is a centre, with key 7 * 32768 + 3 = 229379. The point (4, 7) isn't,
    // so the key stays -1 and the unit merely loses its former claim.
    if (points.has_choice(slot) && is_centre(points.selected_position(slot))) key = key_at(points.selected_position(slot));
    claim(slot, key >= 0 && is_free(w, key, slot) ? key : -1, which);
}

void WorkSpots::release(int32_t slot, Claim which) {
    const int32_t key = of(slot, which);
    if (key < 0) return;
    (which == WORK ? work : drop)[slot] = -1;
    // The entry stays if another unit has taken the spot since, or if this unit still holds it by
    // its other claim.
    if (holder.get(key, -1) == slot && of(slot, which == WORK ? DROP : WORK) != key) holder.erase(key);
}

void WorkSpots::release_all(int32_t slot) {
    release(slot, WORK);
    release(slot, DROP);
}

// Closed on both the left and the right, or both above and below. The map's left and right edges
// count as closed.
bool WorkSpots::in_lane(const World &w, int32_t key, int32_t player) {
    const int32_t cell = w.cell_at(point(key)), column = cell % w.width;
    const auto closed = [&](int32_t neighbour) { return !w.topology.is_open(w, neighbour, player); };
    return ((column == 0 || closed(cell - 1)) && (column + 1 == w.width || closed(cell + 1))) ||
           (closed(cell - w.width) && closed(cell + w.width));
}

void WorkSpots::ring(const CellRect &box, std::vector<int32_t> &out) {
    // Rounds to the nearest whole metre, so a small float error can't shift a side by a spot.
    const auto line = [](float metres) { return int32_t(std::floor(double(metres) + 0.5)); };
    const int32_t x0 = line(box.low.x), z0 = line(box.low.z), x1 = line(box.high.x), z1 = line(box.high.z);
    out.clear();
    // For a box from (4, 4) to (6, 6) both loops run from 3 to 6. That gives 16 spots, of which
    // the 4 inside are left out and 12 remain.
    for (int32_t z = std::max(0, z0 - 1); z <= z1; ++z)
        for (int32_t x = std::max(0, x0 - 1); x <= x1; ++x)
            if (x < x0 || x >= x1 || z < z0 || z >= z1) out.push_back(z * SPAN + x);
}

void WorkSpots::around(const World &w, Vec2 p, double nearest, double farthest, int32_t wanted, int32_t player,
                       std::vector<int32_t> &out) const {
    const int32_t last = int32_t(w.map_size) - 1;
    const auto first_line = [&](float at) { return std::max(0, int32_t(std::floor(double(at) - farthest))); };
    const auto last_line = [&](float at) { return std::min(last, int32_t(std::floor(double(at) + farthest))); };
    found->clear();
    for (int32_t z = first_line(p.z); z <= last_line(p.z); ++z) {
        for (int32_t x = first_line(p.x); x <= last_line(p.x); ++x) {
            const int32_t key = z * SPAN + x;
            const float distance_squared = point(key).distance_squared_to(p);
            if (double(distance_squared) < nearest * nearest || double(distance_squared) > farthest * farthest) continue;
            // A map cell is two spots wide and two deep, hence the halving.
            if (w.topology.is_open(w, z / 2 * w.width + x / 2, player)) found->push_back({distance_squared, key});
        }
    }
    std::sort(found->begin(), found->end(), [](const Found &a, const Found &b) {
        return a.distance_squared != b.distance_squared ? a.distance_squared < b.distance_squared : a.key < b.key;
    });
    out.clear();
    for (size_t i = 0; i < found->size(); ++i) {
        const Found &spot = (*found)[i];
        const bool enough = int32_t(i) >= wanted;
        // Past the wanted number, spots are added only while they are as far away as the one
        // before. From (4, 4) on open ground with 2 wanted, four spots share the squared distance
        // 0.5 and all four are returned.
        if (enough && (i == 0 || double(spot.distance_squared) - double((*found)[i - 1].distance_squared) > 0.0001)) break;
        out.push_back(spot.key);
    }
}

std::string WorkSpots::fault(const World &w) const {
    const size_t units = w.alive.size();
    if (work.size() != units || drop.size() != units || avoid.size() != units || turning.size() != units)
        return "spots of " + std::to_string(work.size()) + " units, not " + std::to_string(units);
    for (const auto &entry : holder)
        if (entry.value < 0 || entry.value >= w.slot_count()) return "a spot held by nobody";
    return "";
}
