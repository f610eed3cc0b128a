#include <algorithm>
#include <cmath>
#include <limits>

#include "sim/movement/movement.h"
#include "sim/world.h"

namespace {

// The spots given so far, filed by squares: each new one is only measured against those around it, also when thousands
// are sent off at once.
class GivenSpots {
public:
    GivenSpots(double farthest, size_t count) : square(farthest + 0.01) {  // no question reaches farther
        if (count == 0) return;
        size_t rows = 16;
        while (rows < count) rows *= 2;
        heads.assign(rows, -1);
        spots.reserve(count);
    }
    void add(Vec2 spot) {
        int32_t &head = heads[row(int32_t(spot.x / square), int32_t(spot.z / square))];
        spots.push_back({spot, head});
        head = int32_t(spots.size()) - 1;
    }
    bool crowd(Vec2 spot, double least_squared) const {
        if (spots.empty()) return false;
        const int32_t x = int32_t(spot.x / square), z = int32_t(spot.z / square);
        for (int32_t dz = -1; dz <= 1; ++dz)
            for (int32_t dx = -1; dx <= 1; ++dx)
                for (int32_t i = heads[row(x + dx, z + dz)]; i >= 0; i = spots[size_t(i)].next)
                    if (spots[size_t(i)].at.distance_squared_to(spot) < least_squared) return true;
        return false;
    }

private:
    struct Spot {
        Vec2 at;
        int32_t next;
    };
    size_t row(int32_t x, int32_t z) const { return size_t(x + z * 31) & (heads.size() - 1); }

    double square;
    std::vector<int32_t> heads;  // several squares may share one
    std::vector<Spot> spots;
};

}  // namespace

// Spots: in a formation, or as the group stands now, or in rings round the target for whoever is left.
void Movement::assign(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing) {
    for (const int32_t i : units) w.standstill.wake(i);
    w.formation.forget(units);
    if (formation == 0) return lay_out(w, units, position, destination);
    std::vector<Vec2> placed;
    const std::vector<int32_t> left = w.formation.place(w, units, position, formation, facing, placed);
    lay_rings(w, left, position, placed, destination);
}

void Movement::lay_out(const World &w, std::span<const int32_t> units, Vec2 position, std::vector<Vec2> &spots) const {
    std::vector<Vec2> placed;
    if (units.size() < 2) return lay_rings(w, units, position, placed, spots);
    const std::vector<int32_t> left = keep_shape(w, units, position, placed, spots);
    lay_rings(w, left, position, placed, spots);
}

std::vector<Vec2> Movement::spots_later(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing) const {
    std::vector<Vec2> spots(w.alive.size(), position);
    for (const Domain domain : {LAND, WATER, AIR}) {
        DomainSwitch in(w.topology, domain);
        std::vector<int32_t> group(units.begin(), units.end());
        std::erase_if(group, [&](int32_t i) { return w.domain_of(i) != domain; });
        if (formation == 0 || domain != LAND || group.empty()) {
            lay_out(w, group, position, spots);
            continue;
        }
        std::vector<Vec2> placed;
        const Vec2 forward = Formation::front(w, group, position, facing);
        const std::vector<int32_t> left = w.formation.line_up(w, group, position, formation, forward, placed, spots);
        lay_rings(w, left, position, placed, spots);
    }
    return spots;
}

void Movement::lay_rings(const World &w, std::span<const int32_t> left, Vec2 position, std::span<const Vec2> placed,
                         std::vector<Vec2> &spots) const {
    if (left.empty()) return;
    // The widest sets the distance, but nobody on foot stands as far apart as guns do.
    double spacing = 2.0, closest = std::numeric_limits<double>::infinity();
    for (const int32_t i : left) {
        const int32_t kind = w.type[i];
        const bool ship = w.sea.ship_kind(w, kind);
        spacing = std::max(spacing, ship ? spot_gap(w, kind) : 2.0 * w.combat_tables.span[kind] + 0.2);
        closest = std::min(closest, spot_gap(w, kind));
    }
    spacing = std::max(spacing, closest);
    GivenSpots given(spacing, placed.size());
    for (const Vec2 spot : placed) given.add(spot);
    const int32_t side = int32_t(std::ceil(std::sqrt(double(placed.size() + left.size()))));
    int32_t rings = std::min(w.width, side + 8);
    // Tanks need wide rings: sent between houses, the last of them would halt far out on the only open line and miss the
    // battle. They stand no farther from the target than people on foot would.
    if (!w.sea.ship_kind(w, w.type[left[0]])) rings = std::min(rings, std::max(side, int32_t(std::ceil(2.0 * rings / spacing))));
    size_t next = 0;
    for (int32_t r = 0; r < rings; ++r)
        for (int32_t dz = -r; dz <= r; ++dz)
            for (int32_t dx = -r; dx <= r; dx += std::abs(dz) == r ? 1 : 2 * r) {
                const Vec2 spot = position + Vec2{float(dx), float(dz)} * spacing;
                if (!line_open(w, position, spot, w.owner[left[next]])) continue;
                if (given.crowd(spot, spacing * spacing * 0.8)) continue;
                spots[left[next]] = spot;
                if (++next == left.size()) return;
            }
    for (; next < left.size(); ++next) spots[left[next]] = position;
}

// The group as it stands, carried to the target and drawn together when it stands too wide. Answers who finds no spot.
std::vector<int32_t> Movement::keep_shape(const World &w, std::span<const int32_t> units, Vec2 position, std::vector<Vec2> &placed,
                                          std::vector<Vec2> &spots) const {
    const std::vector<int32_t> all(units.begin(), units.end());
    Vec2 centre, low = w.position(units[0]), high = low;
    double widest = 2.0;
    for (const int32_t i : units) {
        const Vec2 at = w.position(i);
        centre += at;
        low = {std::min(low.x, at.x), std::min(low.z, at.z)};
        high = {std::max(high.x, at.x), std::max(high.z, at.z)};
        if (w.sea.ship_kind(w, w.type[i])) widest = std::max(widest, spot_gap(w, w.type[i]));
    }
    centre = centre / double(units.size());
    // Sent into its own midst, a group gathers instead.
    const Vec2 margin{2.0f, 2.0f};
    low -= margin;
    high += margin;
    if (position.x >= low.x && position.z >= low.z && position.x < high.x && position.z < high.z) return all;

    double spread = 0.0, farthest = 0.0;
    for (const int32_t i : units) {
        spread = std::max(spread, double(w.position(i).distance_to(centre)));
        farthest = std::max(farthest, spot_gap(w, w.type[i]));
    }
    const double limit = (2.0 + 1.5 * std::sqrt(double(units.size()))) * widest / 2.0;
    const double scale = spread <= limit ? 1.0 : limit / spread;
    GivenSpots given(farthest, units.size());
    std::vector<int32_t> left;
    for (const int32_t i : units) {
        const Vec2 spot = position + (w.position(i) - centre) * scale;
        const double least = spot_gap(w, w.type[i]);
        if (line_open(w, position, spot, w.owner[i]) && !given.crowd(spot, least * least)) {
            spots[i] = spot;
            placed.push_back(spot);
            given.add(spot);
        } else {
            left.push_back(i);
        }
    }
    if (2 * left.size() <= units.size()) return left;
    placed.clear();
    return all;
}

// March groups: who was ordered off together arrives together.

void Movement::march(World &w, std::span<const int32_t> units, int32_t goal, bool run) {
    for (const int32_t i : units) march_group[i] = -1;
    if (run || units.size() < 2) return;
    double slowest = walking_speed(w, units[0]);
    for (const int32_t i : units) slowest = std::min(slowest, walking_speed(w, i));
    const int32_t group = march_next++;
    March &march = marches[group];
    march.goal = goal;
    march.speed = slowest;
    for (const int32_t i : units) march_group[i] = group;
    *march_step = -1;
}

void Movement::march_pass(World &w) {
    *march_step = w.step_index;
    for (auto &entry : marches) {
        March &march = entry.value;
        *march.count = 0;
        *march.centre = {};
        *march.remain = 0.0;
    }
    for (int32_t i = 0; i < w.slot_count(); ++i) {
        if (march_group[i] < 0) continue;
        March *march = marches.find(march_group[i]);
        const bool walks = w.alive[i] && is_walk(w.unit_order[i]);
        if (!march || !walks || w.goal[i] != march->goal) {
            march_group[i] = -1;
            continue;
        }
        const Vec2 at = w.position(i);
        const double accel = kind_of(w, i).rates.accel;
        *march->accel = *march->count == 0 ? accel : std::min(*march->accel, accel);
        *march->centre += at;
        *march->remain += at.distance_to(destination[i]);
        ++*march->count;
    }
    bool forsaken = false;
    for (auto &entry : marches) {
        March &march = entry.value;
        forsaken |= *march.count == 0;
        if (*march.count == 0) continue;
        *march.centre = *march.centre / double(*march.count);
        *march.remain /= *march.count;
    }
    if (forsaken) forget_empty_marches();
}

void Movement::forget_empty_marches() {
    for (const int32_t group : marches.keys())
        if (*marches.find(group)->count == 0) marches.erase(group);
}

const Movement::March *Movement::march_of(World &w, int32_t i) {
    if (march_group[i] < 0) return nullptr;
    if (*march_step != w.step_index) march_pass(w);
    return march_group[i] < 0 ? nullptr : marches.find(march_group[i]);
}

// The group's pace near its centre; ahead of it a little less, behind it the unit's own, to catch up.
double Movement::pace(World &w, int32_t i, Vec2 at, double own) {
    const March *march = march_of(w, i);
    if (!march) return own;
    if (at.distance_to(*march->centre) <= w.combat_tables.march_radius) return std::min(own, march->speed);
    if (at.distance_to(destination[i]) < *march->remain) return std::min(own, march->speed * w.combat_tables.march_ahead_pace);
    return own;
}

double Movement::march_accel(World &w, int32_t i, double own) {
    const March *march = march_of(w, i);
    return march ? std::min(own, *march->accel) : own;
}
