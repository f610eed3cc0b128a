#include "sim/movement/formation.h"

#include <algorithm>
#include <cmath>

#include "data/lists.h"
#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {

constexpr double FILE_M = 1.5, ROW_M = 1.7;            // least gap in a row, least depth of one
constexpr double FILE_ROOM_M = 0.5, ROW_ROOM_M = 0.7;  // between wide and between long bodies
constexpr double LINE_WIDE = 1.6;                      // files per square root of the count
constexpr int32_t LINE_FILES_MIN = 2, LINE_FILES_MAX = 14;
constexpr double WING_GAP_M = 1.2;

constexpr double ON_SPOT_M = 0.3;      // farther off, a member is sent back
constexpr double SETTLE_M = 1.5;       // and still turned when that has failed
constexpr double CLOSE_M = 8.0;        // farther off, it is let go
constexpr double FACED_RAD = 0.02;
constexpr int32_t CLOSE_WAIT_STEPS = 6, CLOSE_TRIES = 6;

struct Gaps {
    float file = 0.0f, row = 0.0f;
};
Gaps gaps_of(const World &w, const std::vector<int32_t> &units) {
    double wide = 0.0, deep = 0.0;
    for (const int32_t i : units) {
        wide = std::max(wide, double(w.combat_tables.side[w.type[i]]));
        deep = std::max(deep, double(w.combat_tables.span[w.type[i]]));
    }
    return {float(std::max(FILE_M, 2.0 * wide + FILE_ROOM_M)), float(std::max(ROW_M, 2.0 * deep + ROW_ROOM_M))};
}

}  // namespace

Formation::Rank Formation::class_of(const World &w, int32_t kind) const {
    if (!w.content_mode || kind < 0) return FRONT;
    ranks->resize(size_t(w.content().units().count()), -1);
    int8_t &known = (*ranks)[size_t(kind)];
    if (known < 0) {
        const Value &row = w.content().units().row(kind), &roles = row["roles"];
        const std::string &armour_class = row["armour_class"].text();
        known = row["role"].text() == "citizen"                                  ? REAR
                : row["rig_kind"].text() == "mounted" || lists(roles, "mounted") ? MOUNTED
                : armour_class == "siege"                                        ? SIEGE
                : lists(roles, "ordinary_ranged") || armour_class == "ranged"    ? RANGED
                : lists(roles, "anti_mounted")                                   ? SPEAR
                                                                                 : FRONT;
    }
    return Rank(known);
}

int32_t Formation::files_for(int32_t formation, int32_t count) {
    if (formation == COLUMN) return count <= 16 ? 2 : count <= 48 ? 3 : 4;
    return std::clamp(int32_t(std::ceil(std::sqrt(double(count)) * LINE_WIDE)), LINE_FILES_MIN, LINE_FILES_MAX);
}

// Spots as (to the right, back from the front row), one a unit in the order in which they were given.
struct Formation::Layout {
    std::vector<std::pair<int32_t, Vec2>> spots;
    double depth = 0.0;
};

Formation::Layout Formation::lay_out(const World &w, std::span<const int32_t> units, int32_t formation, Vec2 centre,
                                     Vec2 forward, Vec2 right) const {
    // Most along `way` first.
    const auto sort_along = [&](std::vector<int32_t> &members, Vec2 way) {
        std::sort(members.begin(), members.end(), [&](int32_t a, int32_t b) {
            const float along_a = (w.position(a) - centre).dot(way), along_b = (w.position(b) - centre).dot(way);
            return along_a != along_b ? along_a > along_b : a < b;
        });
    };

    std::array<std::vector<int32_t>, 6> ranks_of;
    for (const int32_t i : units) ranks_of[size_t(class_of(w, w.type[i]))].push_back(i);
    std::vector<int32_t> riders;
    if (formation != COLUMN && ranks_of[MOUNTED].size() == units.size()) std::swap(ranks_of[FRONT], ranks_of[MOUNTED]);
    if (formation != COLUMN) std::swap(riders, ranks_of[MOUNTED]);
    const int32_t files = files_for(formation, int32_t(units.size() - riders.size()));

    Layout layout;
    double half = 0.0, last_row = -1.0;
    for (const Rank rank : {MOUNTED, FRONT, SPEAR, RANGED, SIEGE, REAR}) {
        std::vector<int32_t> &members = ranks_of[rank];
        sort_along(members, forward);
        const Gaps gaps = gaps_of(w, members);
        const size_t a_row = size_t(std::max(1, std::min(files, int32_t(std::floor(files * FILE_M / gaps.file)))));
        for (size_t first = 0; first < members.size(); first += a_row) {
            std::vector<int32_t> row(members.begin() + first, members.begin() + std::min(members.size(), first + a_row));
            if (last_row >= 0.0) layout.depth += 0.5 * (last_row + gaps.row);
            last_row = gaps.row;
            const double middle = 0.5 * double(row.size() - 1);
            half = std::max(half, middle * gaps.file);
            sort_along(row, -right);
            for (size_t k = 0; k < row.size(); ++k)
                layout.spots.push_back({row[k], {float((k - middle) * gaps.file), float(layout.depth)}});
        }
    }

    sort_along(riders, -right);
    const Gaps gaps = gaps_of(w, riders);
    const size_t left_wing = (riders.size() + 1) / 2;
    for (const double side : {-1.0, 1.0}) {
        std::vector<int32_t> wing = side < 0.0 ? std::vector<int32_t>(riders.begin(), riders.begin() + left_wing)
                                               : std::vector<int32_t>(riders.begin() + left_wing, riders.end());
        sort_along(wing, forward);
        const size_t columns = size_t(std::clamp(int32_t(std::ceil(std::sqrt(double(wing.size())))), 1, 4));
        for (size_t k = 0; k < wing.size(); ++k) {
            const double across = half + WING_GAP_M + gaps.file * (0.5 + double(k % columns));
            const double back = gaps.row * double(k / columns);
            layout.spots.push_back({wing[k], {float(side * across), float(back)}});
            layout.depth = std::max(layout.depth, back);
        }
    }
    std::sort(layout.spots.begin(), layout.spots.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
    return layout;
}

static Vec2 centre_of(const World &w, std::span<const int32_t> units) {
    Vec2 centre;
    for (const int32_t i : units) centre += w.position(i);
    return centre / double(units.size());
}

Vec2 Formation::front(const World &w, std::span<const int32_t> units, Vec2 position, Vec2 facing) {
    Vec2 forward = facing.is_finite() && facing.length_squared() >= 0.000001 ? facing : position - centre_of(w, units);
    if (forward.length_squared() < 1.0f) forward = DetMath::sin_cos(w.facing[units[0]]);
    return forward.normalised();
}

std::vector<int32_t> Formation::line_up(const World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 forward,
                                        std::vector<Vec2> &placed, std::vector<Vec2> &spots) const {
    const Vec2 right{-forward.z, forward.x};  // perpendicular() points the other way
    const Layout layout = lay_out(w, units, formation, centre_of(w, units), forward, right);
    const double middle = 0.5 * layout.depth;
    std::vector<int32_t> left;
    for (const int32_t i : units) {
        const auto found = std::lower_bound(layout.spots.begin(), layout.spots.end(), i,
                                            [](const auto &entry, int32_t slot) { return entry.first < slot; });
        const Vec2 local = found->second;
        const Vec2 spot = position + right * local.x - forward * (double(local.z) - middle);
        if (w.movement.line_open(w, position, spot, w.owner[i])) {
            spots[i] = spot;
            placed.push_back(spot);
        } else {
            left.push_back(i);
        }
    }
    return left;
}

std::vector<int32_t> Formation::place(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing,
                                      std::vector<Vec2> &placed) {
    const Vec2 forward = front(w, units, position, facing);
    std::vector<Vec2> &spots = w.movement.destination;
    const std::vector<int32_t> left = line_up(w, units, position, formation, forward, placed, spots);
    ++marches;
    for (const int32_t i : units) members_of[i] = {w.generation[i], Motion::heading_of(forward), spots[i], marches, 0, -1, formation};
    for (const int32_t i : left) members_of.find(i)->spot = NOWHERE;
    return left;
}

void Formation::forget(std::span<const int32_t> units) {
    if (members_of.empty()) return;
    for (const int32_t i : units) members_of.erase(i);
}

bool Formation::rooted(const World &w, int32_t i) const {
    const Member *member = members_of.find(i);
    return member && member->generation == w.generation[i] && member->spot.is_finite() &&
           w.position(i).distance_to(member->spot) <= ON_SPOT_M && w.combat_tables.turn_keep[w.type[i]] > 0.0f;
}

void Formation::tick(World &w) {
    if (members_of.empty()) return;
    const int64_t step = w.step_index;
    auto &[walkers, done, returning, busy] = *care;
    for (std::vector<int32_t> *list : {&walkers, &done, &returning, &busy}) list->clear();
    for (const auto &entry : members_of)
        if (entry.key < w.slot_count() && w.alive[entry.key] && w.goal[entry.key] >= 0) walkers.push_back(entry.key);
    const auto walked_over = [&](int32_t i, Vec2 spot) {
        return std::any_of(care->walkers.begin(), care->walkers.end(), [&](int32_t j) {
            const double reach = double(w.combat_tables.body[w.type[i]]) + w.combat_tables.body[w.type[j]];
            return w.position(j).distance_squared_to(spot) < reach * reach;
        });
    };

    for (auto &entry : members_of) {
        const int32_t i = entry.key;
        Member &member = entry.value;
        const auto keeps_busy = [&] {  // who was placed together stands together here
            if (care->busy.empty() || care->busy.back() != member.march) care->busy.push_back(member.march);
        };
        if (i >= w.slot_count() || !w.alive[i] || w.generation[i] != member.generation || w.unit_order[i] == ATTACK) {
            done.push_back(i);
            continue;
        }
        if (w.goal[i] >= 0) {
            keeps_busy();
            continue;
        }
        if (w.target[i] != -1) continue;
        const double off = member.spot.is_finite() ? double(w.position(i).distance_to(member.spot)) : 0.0;
        if (off > CLOSE_M) {
            done.push_back(i);
            continue;
        }
        if (off > ON_SPOT_M && member.tries < CLOSE_TRIES) {
            keeps_busy();
            if (walked_over(i, member.spot)) member.since = -1;
            else if (member.since < 0) member.since = int32_t(step);
            else if (step - member.since >= CLOSE_WAIT_STEPS) returning.push_back(i);
            continue;
        }
        if (off > SETTLE_M) {
            done.push_back(i);
            continue;
        }
        const double bend = Motion::wrap(member.angle - w.facing[i]);
        if (std::fabs(bend) <= FACED_RAD) continue;
        keeps_busy();
        const double most = w.combat_tables.turn_rate[w.type[i]] * DT;
        const double turn = clamped(bend, -most, most);
        w.facing[i] = float(Motion::wrap(w.facing[i] + turn));
        MovementState &motion = w.movement.motion;
        motion.moved(i, step, motion.speed_before(i, step), 0.0, turn);
    }

    for (const int32_t i : done) members_of.erase(i);
    for (const int32_t i : returning) {
        Member member = *members_of.find(i);
        ++member.tries;
        member.since = -1;
        w.route_unit(i, w.cell_at(member.spot), member.spot);  // which makes us forget it
        members_of[i] = member;
        // Whom the others keep out squeezes past them, or the rank would stay open.
        if (member.tries > 1) w.standstill.hold_up(w, i, Standstill::THROUGH_STRANGERS.soldier);
    }
    // A march ends as a whole, once nobody in it walks, waits or turns any more.
    done.clear();
    std::sort(busy.begin(), busy.end());
    for (const auto &entry : members_of)
        if (!std::binary_search(busy.begin(), busy.end(), entry.value.march)) done.push_back(entry.key);
    for (const int32_t i : done) members_of.erase(i);
}

std::string Formation::fault(const World &w) const {
    for (const auto &entry : members_of)
        if (entry.key < 0 || entry.key >= w.slot_count()) return "it holds a place for a unit that isn't there";
    return "";
}
