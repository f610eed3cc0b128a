#include "sim/orders/explore.h"

#include <algorithm>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/world.h"

namespace {
constexpr double LOOK_AHEAD_M = 20.0;     // a leg leads so far beyond its tile
constexpr double DANGER_MARGIN_M = 10.0;
constexpr int32_t EXTRA_RINGS = 3;        // searched after the first that has a candidate
constexpr size_t MOST_CANDIDATES = 64, TRIED = 16, MOST_GIVEN_UP = 1024;
constexpr double WORTH_M = 1.2;           // for each unseen tile round a candidate
constexpr double HEADING_M = 10.0;        // for going straight on
constexpr int32_t STALL_STEPS = 60, REST_STEPS = 10, DANGER_STEPS = 10;
constexpr int32_t REGION_WORK = 1024, REGION_RINGS = 5;
constexpr int32_t ANY_REGION = -2, NO_REGION = -1;

Vec2 centre_of(int32_t tile, int32_t width) {
    const double half = FogState::TILE_METRES / 2.0;
    return {float(tile % width * FogState::TILE_METRES + half), float(tile / width * FogState::TILE_METRES + half)};
}

// The tiles of the square ring round a tile: above and below by turns, then left and right.
template <class Visit> void ring(int32_t column, int32_t row, int32_t radius, int32_t width, Visit &&visit) {
    const auto at = [&](int32_t x, int32_t z) {
        if (x >= 0 && z >= 0 && x < width && z < width) visit(z * width + x);
    };
    for (int32_t x = column - radius; x <= column + radius; ++x) at(x, row - radius), at(x, row + radius);
    for (int32_t z = row - radius + 1; z < row + radius; ++z) at(column - radius, z), at(column + radius, z);
}

int32_t unseen_round(const Shared<uint8_t> &sight, int32_t tile, int32_t width) {
    const int32_t column = tile % width, row = tile / width;
    int32_t unseen = 0;
    for (int32_t z = std::max(0, row - 2); z <= std::min(width - 1, row + 2); ++z)
        for (int32_t x = std::max(0, column - 2); x <= std::min(width - 1, column + 2); ++x)
            unseen += sight[z * width + x] == FogState::UNEXPLORED;
    return unseen;
}

// Metres that a kind of building shoots at those on the ground.
double ground_range(const Value &building) {
    const Value &attack = building["attack"];
    const Value::List &targets = attack["targets"].list();
    const bool ground = targets.empty() || std::any_of(targets.begin(), targets.end(), [](const Value &target) {
        return target.text() == "land" || target.text() == "ground";
    });
    return ground ? attack["range"].number() : 0.0;
}
}  // namespace

bool Explore::is_scout(const World &w, int32_t slot) {
    if (!w.content_mode || slot < 0 || slot >= w.slot_count()) return false;
    const Value &row = w.content().units().row(w.type[slot]);
    return row["role"].text() == "scout" || lists(row["roles"], "scout");
}

std::string_view Explore::reason(const World &w, const Command &command) const {
    if (command.unit_refs().empty()) return "invalid_command";
    for (const Ref unit : command.unit_refs())
        if (!is_scout(w, unit.slot) || w.domain_of(unit.slot) != LAND) return "invalid_command";
    return command.queue || !w.fog_enabled ? "not_implemented" : "";
}

void Explore::start(World &w, int32_t player, std::span<const int32_t> slots) {
    for (const int32_t slot : slots) {
        w.order_queue.direct(w, slot);
        Scout &scout = scouts[slot] = Scout();
        scout.generation = w.generation[slot];
        scout.player = player;
        scout.since = w.step_index;
    }
}

void Explore::tick(World &w) {
    if (scouts.empty()) return;
    if (regions->empty()) label(w, REGION_WORK);
    for (const int32_t slot : scouts.sorted_keys()) {
        Scout &scout = *scouts.find(slot);
        const int32_t player = scout.player;
        if (!MatchApi::valid_ref(w, {slot, scout.generation}) || w.owner[slot] != player) {
            scouts.erase(slot);
            continue;
        }
        if (scout.tile >= 0 ? goes_on(w, slot, scout) : w.step_index < scout.rest) continue;
        switch (next_leg(w, slot, scout)) {
            case Choice::SENT: break;
            case Choice::BLOCKED: scout.rest = w.step_index + REST_STEPS; break;
            case Choice::NONE_LEFT:
                scouts.erase(slot);
                w.emit({.kind = EventKind::REFUSED, .slot = slot, .player = player, .reason = "all_explored"});
                if (w.unit_order[slot] != NO_ORDER || w.target[slot] != -1)
                    w.command(player, std::span(&slot, 1), Action::STOP);
        }
    }
}

bool Explore::goes_on(World &w, int32_t slot, Scout &scout) {
    const Vec2 here = w.position(slot);
    const double distance = here.distance_to(scout.goal);
    if (distance < scout.best - 1.0) {
        scout.best = distance;
        scout.since = w.step_index;
    }
    if (w.fog.sight[scout.player][scout.tile] != FogState::UNEXPLORED) return false;
    if ((w.step_index + slot) % DANGER_STEPS == 0) {
        find_dangers(w, scout.player);
        if (in_danger(scout.goal) || crosses_danger(here, scout.goal)) return false;
    }
    const bool stalled = w.step_index - scout.since >= STALL_STEPS;
    if (!stalled) {
        if (w.unit_order[slot] == MOVE && w.goal[slot] >= 0) return true;
        // It does something else, such as fighting back: it is sent on its way again.
        if (w.unit_order[slot] != NO_ORDER &&
            w.command(scout.player, std::span(&slot, 1), Action::MOVE, scout.goal)) {
            w.standstill.wake(slot);
            return true;
        }
    }
    give_up(w, scout, scout.tile, true);
    return false;
}

Explore::Choice Explore::next_leg(World &w, int32_t slot, Scout &scout) {
    const Vec2 here = w.position(slot);
    const int32_t width = w.fog.sight_width;
    const auto row_of = [&](float metres) {
        return int32_t(trunc_clamped(metres / FogState::TILE_METRES, 0, width - 1));
    };
    const int32_t region = region_near(w, row_of(here.z) * width + row_of(here.x));
    find_dangers(w, scout.player);
    find_candidates(w, here, scout, region);
    if (candidates->empty()) return Choice::NONE_LEFT;

    int32_t fallback = -1;
    Vec2 fallback_point;
    for (const Candidate &candidate : *candidates) {
        const Vec2 point = leg_point(w, scout.player, here, candidate.tile, region);
        if (!point.is_finite()) {
            give_up(w, scout, candidate.tile, false);
        } else if (crosses_danger(here, point)) {
            // Taken when no safe leg is found: standing still would be worse.
            if (fallback < 0) fallback = candidate.tile, fallback_point = point;
        } else if (send(w, slot, scout, candidate.tile, point)) {
            return Choice::SENT;
        }
    }
    return fallback >= 0 && send(w, slot, scout, fallback, fallback_point) ? Choice::SENT : Choice::BLOCKED;
}

// The best unseen tiles, the best first. Rings round the scout are searched until enough are found.
void Explore::find_candidates(const World &w, Vec2 here, const Scout &scout, int32_t region) {
    candidates->clear();
    if (region == NO_REGION) return;
    const int32_t width = w.fog.sight_width;
    const Shared<uint8_t> &sight = w.fog.sight[scout.player];
    const int32_t column = int32_t(trunc_clamped(here.x / FogState::TILE_METRES, 0, width - 1));
    const int32_t row = int32_t(trunc_clamped(here.z / FogState::TILE_METRES, 0, width - 1));
    const int32_t last = std::max({column, width - 1 - column, row, width - 1 - row});
    passed_over->resize(size_t(width) * size_t(width));
    for (const int32_t tile : scout.given_up) (*passed_over)[tile] = 1;
    int32_t until = last;
    for (int32_t r = 1; r <= until && candidates->size() < MOST_CANDIDATES; ++r) {
        ring(column, row, r, width, [&](int32_t tile) {
            if (sight[tile] != FogState::UNEXPLORED || (*passed_over)[tile] || region_of(w, tile) != region) return;
            const Vec2 centre = centre_of(tile, width);
            if (in_danger(centre)) return;
            const Vec2 way = centre - here;
            candidates->push_back({double(way.length()) - WORTH_M * unseen_round(sight, tile, width) -
                                       HEADING_M * double(scout.heading.dot(way.normalised())),
                                   tile});
        });
        if (!candidates->empty() && until == last) until = std::min(last, r + EXTRA_RINGS);
    }
    for (const int32_t tile : scout.given_up) (*passed_over)[tile] = 0;
    std::sort(candidates->begin(), candidates->end(), [](const Candidate &a, const Candidate &b) {
        return a.score != b.score ? a.score < b.score : a.tile < b.tile;
    });
    if (candidates->size() > TRIED) candidates->resize(TRIED);
}

// Where a leg to the tile ends: beyond it, so that the scout sees new land all the way, or nearer where it can't stand there.
Vec2 Explore::leg_point(const World &w, int32_t player, Vec2 here, int32_t tile, int32_t region) const {
    const Vec2 centre = centre_of(tile, w.fog.sight_width);
    const Vec2 way = (centre - here).normalised();
    for (const double ahead : {LOOK_AHEAD_M, LOOK_AHEAD_M / 2.0, 0.0}) {
        const Vec2 at = centre + way * ahead;
        if (!w.on_map(at) || in_danger(at)) continue;
        const int32_t there = w.fog.tile_at(at);
        if (region_of(w, there) != region) continue;
        const Vec2 middle = centre_of(there, w.fog.sight_width);
        for (const Vec2 off : {Vec2{0, 0}, Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}})
            if (w.passable(middle + off, player)) return middle + off;
    }
    return NOWHERE;
}

// Sends it on a new leg, or gives the tile up when the world refuses.
bool Explore::send(World &w, int32_t slot, Scout &scout, int32_t tile, Vec2 point) {
    if (!w.command(scout.player, std::span(&slot, 1), Action::MOVE, point)) {
        give_up(w, scout, tile, false);
        return false;
    }
    w.standstill.wake(slot);
    const Vec2 way = point - w.position(slot);
    scout.goal = point;
    scout.tile = tile;
    scout.best = way.length();
    scout.since = w.step_index;
    scout.heading = way.normalised();
    return true;
}

void Explore::give_up(const World &w, Scout &scout, int32_t tile, bool wide) {
    const int32_t width = w.fog.sight_width, around = wide ? 1 : 0;
    std::vector<int32_t> &list = scout.given_up;
    for (int32_t dz = -around; dz <= around; ++dz) {
        for (int32_t dx = -around; dx <= around; ++dx) {
            const int32_t x = tile % width + dx, z = tile / width + dz;
            if (x < 0 || z < 0 || x >= width || z >= width) continue;
            if (!contains(list, z * width + x)) list.push_back(z * width + x);
        }
    }
    if (list.size() > MOST_GIVEN_UP) list.erase(list.begin(), list.end() - MOST_GIVEN_UP);
    scout.tile = -1;
}

// A circle round each finished enemy building that is remembered and shoots at those on the ground.
void Explore::find_dangers(const World &w, int32_t player) {
    dangers->clear();
    const Content::Table &buildings = w.content().buildings();
    for (const RememberedBuilding &known : w.fog.remembered) {
        if (!known.known || known.player != player || known.progress < 1.0f || known.type < 0) continue;
        if (!w.hostile(player, known.owner)) continue;
        const double range = ground_range(buildings.row(known.type));
        if (range > 0.0) dangers->push_back({known.position, range + double(known.radius) + DANGER_MARGIN_M});
    }
}

bool Explore::in_danger(Vec2 at) const {
    return std::any_of(dangers->begin(), dangers->end(), [&](const Danger &danger) {
        return double(danger.centre.distance_squared_to(at)) <= danger.radius * danger.radius;
    });
}

// Whether the way leads through a danger. A scout that stands in one may walk out, if that leads hardly nearer to the middle.
bool Explore::crosses_danger(Vec2 from, Vec2 to) const {
    const Vec2 way = to - from;
    return std::any_of(dangers->begin(), dangers->end(), [&](const Danger &danger) {
        const double along = double((danger.centre - from).dot(way)) / std::max(0.0001, double(way.length_squared()));
        const double nearest = (from + way * clamped(along, 0.0, 1.0)).distance_to(danger.centre);
        const double start = from.distance_to(danger.centre);
        return nearest < (start > danger.radius ? danger.radius : std::min(danger.radius - 8.0, start - 1.0));
    });
}

// A tile is walkable when one of its cells is: buildings and woods come and go, the shape of the land doesn't.
static bool is_walkable(const World &w, int32_t tile) {
    const int32_t width = w.fog.sight_width, x = tile % width * 2, z = tile / width * 2;
    for (int32_t row = z; row < std::min(z + 2, w.width); ++row)
        for (int32_t column = x; column < std::min(x + 2, w.width); ++column) {
            const int32_t cell = row * w.width + column;
            if (!w.topology.terrain_blocked[cell] && !w.topology.slope_blocked[cell]) return true;
        }
    return false;
}

void Explore::label(const World &w, int32_t work) {
    const int32_t width = w.fog.sight_width, tiles = width * width;
    Labelling &l = *labelling;
    if (l.labels.empty()) {
        l.labels.assign(size_t(tiles), NO_REGION);
        l.walkable.assign(size_t(tiles), 0);
    }
    for (; work > 0; --work) {
        if (!l.classified) {
            l.classified = l.cursor == tiles;
            if (l.classified) l.cursor = 0;
            else l.walkable[l.cursor] = is_walkable(w, l.cursor), ++l.cursor;
            continue;
        }
        if (l.next < int32_t(l.queue.size())) {
            const int32_t tile = l.queue[l.next++], column = tile % width, row = tile / width;
            const auto join = [&](int32_t neighbour) {
                if (!l.walkable[neighbour] || l.labels[neighbour] != NO_REGION) return;
                l.labels[neighbour] = l.labels[tile];
                l.queue.push_back(neighbour);
            };
            if (column > 0) join(tile - 1);
            if (column < width - 1) join(tile + 1);
            if (row > 0) join(tile - width);
            if (row < width - 1) join(tile + width);
            continue;
        }
        while (l.cursor < tiles && (!l.walkable[l.cursor] || l.labels[l.cursor] != NO_REGION)) ++l.cursor;
        if (l.cursor == tiles) {
            *regions = std::move(l.labels);
            l = Labelling();
            return;
        }
        l.labels[l.cursor] = l.cursor;
        l.queue.assign(1, l.cursor);
        l.next = 0;
    }
}

int32_t Explore::region_of(const World &w, int32_t tile) const {
    if (!regions->empty()) return (*regions)[tile];
    return is_walkable(w, tile) ? ANY_REGION : NO_REGION;
}

// A scout at the edge of a wood or on a pier belongs to the land beside it.
int32_t Explore::region_near(const World &w, int32_t tile) const {
    const int32_t width = w.fog.sight_width;
    int32_t region = region_of(w, tile);
    for (int32_t r = 1; r <= REGION_RINGS && region == NO_REGION; ++r)
        ring(tile % width, tile / width, r, width, [&](int32_t other) {
            if (region == NO_REGION) region = region_of(w, other);
        });
    return region;
}

std::string Explore::fault(const World &w) const {
    const int64_t tiles = int64_t(w.fog.sight_width) * w.fog.sight_width;
    const auto sound = [&](const std::vector<int32_t> &list, int32_t low) {
        return std::all_of(list.begin(), list.end(), [&](int32_t tile) { return tile >= low && tile < tiles; });
    };
    if (!scouts.empty() && !w.fog_enabled) return "scouts explore a land without fog";
    for (const auto &scout : scouts) {
        const Scout &s = scout.value;
        if (scout.key < 0 || scout.key >= w.slot_count() || s.player < 0 || s.player >= w.player_count)
            return "a scout is nobody's";
        if (s.tile < -1 || s.tile >= tiles || !s.goal.is_finite() || !s.heading.is_finite() || !sound(s.given_up, 0))
            return "a scout walks off the map";
    }
    if (!regions->empty() && (int64_t(regions->size()) != tiles || !sound(*regions, NO_REGION)))
        return "the regions don't fit the map";
    const Labelling &l = *labelling;
    if (l.labels.size() != l.walkable.size() || (!l.labels.empty() && int64_t(l.labels.size()) != tiles) ||
        l.cursor < 0 || l.cursor > int64_t(l.labels.size()) || l.next < 0 || l.next > int64_t(l.queue.size()) ||
        !sound(l.labels, NO_REGION) || !sound(l.queue, 0))
        return "the labelling of the regions is unsound";
    return "";
}
