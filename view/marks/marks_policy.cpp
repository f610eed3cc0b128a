#include "view/marks/marks_policy.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "sim/buildings/footprint.h"
#include "sim/buildings/standing.h"
#include "sim/types.h"
#include "sim/work/single_animal.h"
#include "view/buildings/building_table.h"
#include "view/fog_policy.h"

namespace {
using Kind = Mark::Kind;
using Given = MarksPolicy::Given;

constexpr Colour GOOD{0.12f, 0.85f, 0.25f, 0.42f}, BAD{0.95f, 0.12f, 0.08f, 0.42f};
constexpr Colour SELECTED{0.1f, 0.85f, 0.88f, 0.9f}, RALLY{0.95f, 0.85f, 0.25f, 0.85f};
constexpr Colour PLAN_ATTACK{0.95f, 0.25f, 0.15f, 0.75f}, PLAN_MOVE{0.1f, 0.85f, 0.88f, 0.7f};
constexpr Colour DEFENDED{1.0f, 0.8f, 0.32f, 0.3f};
constexpr float MARGIN = 0.35f;  // metres between a building and its square

Colour verdict(bool ok) { return ok ? GOOD : BAD; }
bool is_usable(const MapData &map, Vec2 p) {
    return p.is_finite() && p.x >= 0 && p.z >= 0 && p.x < float(map.size_m) && p.z < float(map.size_m);
}

Mark mark(Kind kind, Vec2 at, Colour colour) {
    Mark m;
    m.kind = kind, m.position = at, m.colour = colour;
    return m;
}
Mark line(Kind kind, Vec2 from, Vec2 to, Colour colour) {
    Mark m = mark(kind, to, colour);
    m.from = from;
    return m;
}

// A building as the player may see it: now, or as he remembers it.
struct Seen {
    Vec2 position;
    float radius = 0;
    int32_t owner = -1, slot = -1;
};
std::optional<Seen> building(const Given &g, Ref ref) {
    const Buildings &b = g.snapshot.buildings;
    const size_t i = size_t(ref.slot);
    if (ref.slot < 0 || ref.slot >= b.count()) return {};
    if (b.alive[i] && b.generation[i] == ref.generation && Fog::live_visible(g.snapshot, g.player, b.position[i], b.owner[i]))
        return Seen{b.position[i], b.radius[i], b.owner[i], ref.slot};
    for (const RememberedBuilding &r : Fog::remembered_buildings(g.snapshot, g.player))
        if (r.slot == ref.slot && r.generation == ref.generation) return Seen{r.position, r.radius, r.owner, ref.slot};
    return {};
}

Vec2 half_extent(const Given &g, const Seen &seen) {
    const std::span<const int32_t> cells = g.snapshot.buildings.cells(seen.slot);
    if (cells.empty()) return Vec2{1, 1} * std::max(seen.radius, 0.5f);
    const GridPoint size = box_of(cells, g.map.width).size();
    return Vec2{float(size.x), float(size.z)} * (0.5f * MapData::CELL_METRES);
}

std::optional<Mark> site(const Given &g, int32_t slot) {
    const MatchState &m = g.snapshot.match;
    const size_t i = size_t(slot);
    if (slot < 0 || i >= m.site_position.size()) return {};
    Mark found = mark(Kind::SELECTION, m.site_position[i], SELECTED);
    found.radius = m.site_kind[i] == MapData::HERD && is_single_animal(m.site_full_amount[i]) ? 1.2 : 3.0;
    if (Fog::sight_at(g.snapshot, g.player, found.position) == Fog::IN_SIGHT) {
        found.position = (*Fog::sites(g.snapshot, g.player))[i].position;
        return found;
    }
    for (const Fog::SiteMemory &memory : Fog::remembered_sites(g.snapshot, g.player)) {
        if (memory.site != slot) continue;
        found.position = memory.last.position;
        return found;
    }
    return {};
}

bool is_visible(const Given &g, const TargetRef &target) {
    const Snapshot &s = g.snapshot;
    const size_t i = size_t(target.ref.slot);
    if (target.kind == TargetRef::Kind::UNIT) return s.lives(target.ref) && Fog::live_visible(s, g.player, target.ref.slot);
    const Buildings &b = s.buildings;
    return target.kind == TargetRef::Kind::BUILDING && stands(b, target.ref) &&
           Fog::live_visible(s, g.player, b.position[i], b.owner[i]);
}

void add_selection(std::vector<Mark> &marks, const Given &g) {
    std::vector<Ref> chosen = g.selection.also;
    if (g.selection.has_building()) chosen.insert(chosen.begin(), g.selection.building);
    for (const Ref ref : chosen) {
        const std::optional<Seen> seen = building(g, ref);
        if (!seen || !is_usable(g.map, seen->position)) continue;
        Mark m = mark(Kind::SELECTION, seen->position, SELECTED);
        m.radius = std::max(1.0f, seen->radius + MARGIN);
        m.half = half_extent(g, *seen) + Vec2{MARGIN, MARGIN};
        const int32_t kind = g.snapshot.buildings.type[size_t(seen->slot)];
        m.in_crop = size_t(kind) < g.fields.size() && g.fields[size_t(kind)];
        marks.push_back(m);
    }
    if (const std::optional<Mark> m = site(g, g.selection.site); m && is_usable(g.map, m->position)) marks.push_back(*m);
}

void add_placement(std::vector<Mark> &marks, const Given &g) {
    const PlacementPreview &p = g.preview;
    if (p.is_idle()) return;
    const auto on_map = [&](int32_t cell) { return cell >= 0 && cell < g.map.cell_count(); };
    const auto add_cell = [&](Kind kind, int32_t cell, bool ok) {
        if (!on_map(cell)) return;
        Mark m = mark(kind, g.map.position(cell), verdict(ok));
        m.cell = cell, m.ok = ok;
        marks.push_back(m);
    };
    const size_t first = marks.size();
    for (size_t i = 0; i < p.cells.size(); ++i) add_cell(Kind::CELL, p.cells[i], i < p.verdicts.size() && p.verdicts[i].ok());
    const size_t end = marks.size();
    for (const PlacementPreview::PlotCell &plot : p.plot_ground) add_cell(Kind::PLOT_CELL, plot.cell, plot.ok);

    const bool wall = p.id == "wall";
    if (on_map(p.cell) && BuildingTable::kind_of(p.id) >= 0) {
        Mark ghost = mark(Kind::GHOST, g.map.position(p.cell), verdict(p.ok));
        const std::vector<int32_t> &ages = g.snapshot.match.age;
        ghost.id = p.id;
        ghost.look = size_t(g.player) < ages.size() ? ages[size_t(g.player)] : 0;
        ghost.cell = p.cell, ghost.ok = p.ok;
        if (wall) {
            for (size_t i = first; i < end; ++i) {
                ghost.position = marks[i].position, ghost.cell = marks[i].cell, ghost.ok = marks[i].ok, ghost.colour = marks[i].colour;
                marks.push_back(ghost);
            }
        } else {
            Vec2 low = ghost.position, high = low;
            for (size_t i = first; i < end; ++i) {
                low = {std::min(low.x, marks[i].position.x), std::min(low.z, marks[i].position.z)};
                high = {std::max(high.x, marks[i].position.x), std::max(high.z, marks[i].position.z)};
            }
            ghost.position = (low + high) * 0.5f;
            ghost.size = high - low + Vec2{MapData::CELL_METRES, MapData::CELL_METRES};
            marks.push_back(ghost);
        }
    }
    if (wall && p.from >= 0)
        for (size_t i = first + 1; i < end; ++i) marks.push_back(line(Kind::WALL_LINE, marks[i - 1].position, marks[i].position, marks[i].colour));
    if (p.id == "granary" && on_map(p.cell)) {
        Mark ring = mark(Kind::GRANARY_RING, g.map.position(p.cell), RALLY);
        ring.radius = 0.0;
        for (const int32_t plot : p.plot_cells)
            if (on_map(plot)) ring.radius = std::max(ring.radius, double((g.map.position(plot) - ring.position).length()));
        if (ring.radius > 0.0) ring.radius += 1.0, marks.push_back(ring);
    }
}

void add_rally(std::vector<Mark> &marks, const Given &g) {
    if (!g.rally || !is_usable(g.map, g.rally->position)) return;
    const std::optional<Seen> home = building(g, g.rally->building);
    if (!home || home->owner != g.player || !is_usable(g.map, home->position)) return;
    marks.push_back(line(Kind::RALLY_LINE, home->position, g.rally->position, RALLY));
    marks.push_back(mark(Kind::RALLY_FLAG, g.rally->position, RALLY));
}

// The ways that the chosen units still have before them. What several go alike is drawn once.
void add_plans(std::vector<Mark> &marks, const Given &g) {
    const Snapshot &s = g.snapshot;
    if (s.order_plans.empty()) return;
    std::set<std::array<int32_t, 4>> drawn;
    std::set<std::pair<float, float>> ends;
    int32_t units = 0;
    for (const Ref unit : g.selection.units) {
        if (units >= MarksPolicy::PLAN_UNITS) break;
        const auto plan = std::lower_bound(s.order_plans.begin(), s.order_plans.end(), unit.slot,
                                           [](const OrderQueue::Plan &p, int32_t slot) { return p.slot < slot; });
        if (plan == s.order_plans.end() || plan->slot != unit.slot || !s.lives(unit) || s.owner[size_t(unit.slot)] != g.player) continue;
        ++units;
        Vec2 from = s.position(unit.slot);
        for (size_t i = 0; i < plan->points.size(); ++i) {
            const Vec2 to = plan->points[i];
            const Action action = action_of(plan->kinds[i]);
            const bool works = kind_of(action).is_job() || action == Action::GUARD;
            const Colour colour = is_attack(action) ? PLAN_ATTACK : works ? RALLY : PLAN_MOVE;
            if (is_usable(g.map, from) && is_usable(g.map, to)) {
                const auto whole = [](float metres) { return int32_t(std::round(metres)); };
                if (drawn.insert({whole(from.x), whole(from.z), whole(to.x), whole(to.z)}).second) {
                    marks.push_back(line(Kind::PLAN_LINE, from, to, colour));
                    if (ends.insert({to.x, to.z}).second) marks.push_back(mark(Kind::PLAN_POINT, to, colour));
                }
            }
            from = to;
        }
    }
}

void add_orders(std::vector<Mark> &marks, const Given &g) {
    for (const OrderMark &order : g.orders) {
        const double birth = double(order.step) * DT;
        // In whole steps: the sums of tenths would sometimes miss the last one.
        const int64_t age = int64_t(std::round(g.seconds / DT)) - order.step;
        if (!is_usable(g.map, order.position) || age < 0 || age >= int64_t(std::round(MarksPolicy::ORDER_SECONDS / DT))) continue;
        if (order.target && !is_visible(g, *order.target)) continue;
        const Colour colour = is_attack(order.type) ? BAD : is_work(order.type) ? RALLY : SELECTED;
        Mark m = mark(Kind::ORDER, order.position, colour.with_alpha(0.9f));
        m.type = order.type, m.birth = birth, m.pulse = order.pulse;
        if (order.target) m.target = order.target->kind;
        marks.push_back(m);
    }
}
}  // namespace

std::vector<Mark> MarksPolicy::plan(const Given &given) {
    std::vector<Mark> marks;
    add_selection(marks, given);
    add_placement(marks, given);
    add_rally(marks, given);
    add_plans(marks, given);
    add_orders(marks, given);
    return marks;
}

void MarksPolicy::add_defender_rings(std::vector<Mark> &marks, const Given &g, const std::vector<uint8_t> &centres,
                                     const std::vector<uint8_t> &wild) {
    const Snapshot &s = g.snapshot;
    const Buildings &b = s.buildings;
    std::vector<Vec2> homes;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (b.working(slot) && b.owner[i] == g.player && b.type[i] >= 0 && centres[size_t(b.type[i])] && is_usable(g.map, b.position[i]))
            homes.push_back(b.position[i]);
    }
    if (homes.empty()) return;
    const std::vector<SeatEntry> &seats = s.match.players;
    const auto team = [&](int32_t seat) {
        return size_t(seat) < seats.size() && seats[size_t(seat)].team >= 0 ? seats[size_t(seat)].team : 100 + seat;
    };
    std::vector<uint8_t> near(homes.size());
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        if (!s.alive[i] || s.owner[i] < 0 || s.owner[i] == g.player || wild[size_t(s.type[i])]) continue;
        for (size_t home = 0; home < homes.size(); ++home) {
            const Vec2 way = s.position(slot) - homes[home];
            if (near[home] || way.x * way.x + way.z * way.z > float(DEFENDER_RADIUS * DEFENDER_RADIUS)) continue;
            near[home] = team(s.owner[i]) != team(g.player) && Fog::live_visible(s, g.player, slot);
        }
    }
    for (size_t home = 0; home < homes.size(); ++home) {
        if (!near[home]) continue;
        Mark ring = mark(Mark::Kind::DEFENDER_RING, homes[home], DEFENDED);
        ring.radius = DEFENDER_RADIUS;
        marks.push_back(ring);
    }
}
