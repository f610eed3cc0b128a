#include "view/units/unit_spread.h"

#include <algorithm>
#include <cmath>

#include "view/buildings/building_table.h"
#include "view/buildings/building_turn.h"
#include "view/draw_scale.h"
#include "view/units/facing_ease.h"
#include "view/units/unit_standin.h"
#include "world/match/height_field.h"

static Vec2 limited(Vec2 v, double length) { return double(v.length()) > length ? v.normalised() * length : v; }

void UnitSpread::setup(const std::vector<DrawEntry> &table, const MapData *ground, const Content *content) {
    map = ground;
    harbours.clear();
    for (int32_t type = 0; content && type < content->buildings().count(); ++type) {
        const std::string_view id = content->buildings().ids[size_t(type)];
        harbours.push_back(id == "dock" || id == "naval_yard" ? id : "");
    }
    offsets.clear();
    kinds.clear();
    for (const DrawEntry &entry : table) {
        Kind kind;
        if (entry.kind == DrawEntry::FOOT) kind = {0.32, 0.32, 1.0};
        if (entry.kind == DrawEntry::MOUNTED) kind = {1.1, 0.35, 2.0};
        if (entry.kind == DrawEntry::MACHINE) {
            const Standin::Machine *machine = Standin::machine(entry.machine_id);
            const double length = machine && machine->drawn_length_m > 0.0 ? machine->drawn_length_m * DrawScale::SHRINK : 4.0;
            kind = {length / 2, length / 4, 10.0};
        }
        if (entry.kind == DrawEntry::HULL && entry.lift != Hulls::IN_AIR) {
            const Hulls::Item &hull = *Hulls::item(entry.hull);
            const double size = DrawScale::DRAW_SCALE * Hulls::hull_scale(entry.hull) / 2;
            kind = {hull.long_side() * size, hull.short_side() * size, 20.0, entry.lift == Hulls::ON_WATER};
        }
        kind.aims = entry.kind == DrawEntry::MOUNTED || entry.aims_whole();
        kinds.push_back(kind);
    }
}

Vec2 UnitSpread::overlap(const Footprint &a, const Footprint &b, double margin) {
    const Vec2 way = b.middle - a.middle;
    const double reach_of_both = a.half_length + b.half_length + margin;
    if (way.length_squared() >= reach_of_both * reach_of_both) return {};
    if (a.half_length == a.half_width && b.half_length == b.half_width && way != Vec2()) return way.normalised() * (reach_of_both - way.length());
    const Vec2 a_beside = a.along.perpendicular(), b_beside = b.along.perpendicular();
    const double alike = std::abs(a.along.dot(b.along)), across = std::abs(a_beside.dot(b.along));
    const std::pair<Vec2, double> sides[] = {{a.along, a.half_length + b.half_length * alike + b.half_width * across},
                                             {a_beside, a.half_width + b.half_length * across + b.half_width * alike},
                                             {b.along, b.half_length + a.half_length * alike + a.half_width * across},
                                             {b_beside, b.half_width + a.half_length * across + a.half_width * alike}};
    double least = 1e300;
    Vec2 push;
    for (const auto &[axis, reach] : sides) {
        const double apart = way.dot(axis), depth = reach + margin - std::abs(apart);
        if (depth <= 0.0) return {};
        if (depth < least) least = depth, push = apart >= 0.0 ? axis : -axis;
    }
    if (way.length_squared() < 0.0001f) push = a.along.perpendicular();  // on one spot: side by side
    return push * least;
}

void UnitSpread::add(const Snapshot &latest, int32_t slot) {
    const size_t i = size_t(slot);
    Offset &offset = offsets[i];
    const Kind &kind = kinds[size_t(latest.type[i])];
    const bool is_first = offset.generation != latest.generation[i];
    if (is_first) offset = {latest.generation[i], {}, {}, {}};  // whoever had the slot before
    double facing = latest.facing[i];
    if (const auto target = kind.aims && latest.animation[i] == Anim::ATTACK ? target_position(latest, latest.target[i]) : std::nullopt) {
        const Vec2 way = *target - latest.position(slot);
        facing = std::atan2(way.x, way.z) + (kind.is_large() ? 0.0 : FacingEase::STANCE_RAD);
    }
    const Vec2 along{float(std::sin(facing)), float(std::cos(facing))};
    const bool stands = latest.motion_speed[i] == 0.0f;  // others go round him
    bodies.push_back({slot, latest.owner[i], latest.position(slot) + offset.now - offset.among, offset.among, {{}, along, kind.half_length, kind.half_width}, &kind, is_first && kind.is_large(), stands,
                      kind.weight * (stands ? 8.0 : 1.0)});
}

void UnitSpread::gather(const Snapshot &latest) {
    constexpr int SQUARE_M = 4, SQUARES = 256;
    constexpr float HAND_TO_HAND_M = 2.0f;
    const auto square = [](Vec2 at) {
        return std::clamp(int(at.z) / SQUARE_M, 1, SQUARES - 2) * SQUARES + std::clamp(int(at.x) / SQUARE_M, 1, SQUARES - 2);
    };
    const auto each = [&](auto &&visit) {
        for (int32_t slot = 0; slot < latest.unit_count(); ++slot)
            if (latest.alive[size_t(slot)] && latest.position(slot).is_finite()) visit(slot, kinds[size_t(latest.type[size_t(slot)])]);
    };
    bodies.clear();
    crowded.assign(SQUARES * SQUARES, 0);
    const auto crowd = [&](Vec2 at) {
        for (int row = -SQUARES; row <= SQUARES; row += SQUARES) std::fill_n(crowded.begin() + square(at) + row - 1, 3, 1);
    };
    each([&](int32_t slot, const Kind &kind) {
        const TargetCode target = latest.animation[size_t(slot)] == Anim::ATTACK ? latest.target[size_t(slot)] : -1;
        if (kind.is_large()) {
            add(latest, slot);
            if (!kind.sails) crowd(bodies.back().base + bodies.back().offset);
        } else if (target >= 0 && latest.position(slot).distance_to(latest.position(target)) < HAND_TO_HAND_M) {
            crowd(latest.position(slot));
        }
    });
    each([&](int32_t slot, const Kind &kind) {
        if (kind.is_large() || kind.weight == 0.0) return;
        const Offset beside = of(slot, latest.generation[size_t(slot)]);
        const bool is_aside = beside.now != Vec2() || beside.before != Vec2();
        if (is_aside || crowded[size_t(square(latest.position(slot)))]) add(latest, slot);
        // Who walks on finds back to his place; who stands stays where he was pushed.
        if (is_aside && !bodies.back().stands) bodies.back().offset -= limited(beside.among, BACK_M);
    });
}

void UnitSpread::consume(const Snapshot &latest) {
    if (offsets.size() < size_t(latest.unit_count())) offsets.resize(size_t(latest.unit_count()));
    gather(latest);
    find_neighbours();
    for (int round = 0; round < ROUNDS && !neighbours.empty(); ++round)
        if (!push_apart()) break;
    find_quays(latest);
    for (Body &body : bodies) {
        Offset &offset = offsets[size_t(body.slot)];
        const double most = body.stands ? SHUFFLE_M : body.kind->is_large() ? STEP_M : ASIDE_M;
        const auto follow = [&](Vec2 &now, Vec2 wanted) {
            const Vec2 way = wanted - now;
            if (!body.stands || way.length() > REST_M) now += limited(way, most);
        };
        offset.before = offset.now;
        follow(offset.among, body.offset);
        body.print.middle = latest.position(body.slot) + offset.among;
        follow(offset.now, offset.among + (body.kind->sails ? to_open_water(body.print) : Vec2()));
        if (body.is_new) offset.before = offset.now;  // it appears in its place; people come here long after their birth
    }
}

// Each two that touch or may soon, once: a body meets those that come after it in its own square and the four beyond it.
void UnitSpread::find_neighbours() {
    double reach = 0.0;
    for (const Body &body : bodies) reach = std::max(reach, body.print.half_length);
    constexpr double SOON_M = 0.4;
    constexpr int64_t ROW = 1000000;
    const double side = 2 * reach + ARM_M + SOON_M;
    for (Body &body : bodies) {
        body.print.middle = body.base + body.offset;
        body.square = int64_t(std::floor(body.print.middle.z / side)) * ROW + int64_t(std::floor(body.print.middle.x / side));
    }
    std::sort(bodies.begin(), bodies.end(), [](const Body &a, const Body &b) { return a.square < b.square; });
    neighbours.clear();
    size_t below = 0;  // the first in the next row
    for (size_t i = 0; i < bodies.size(); ++i) {
        const Body &a = bodies[i];
        const auto meet = [&](size_t from, int64_t last_square) {
            for (size_t k = from; k < bodies.size() && bodies[k].square <= last_square; ++k) {
                const Body &b = bodies[k];
                const double near = a.print.half_length + b.print.half_length + a.room(b) + SOON_M;
                if (a.kind->sails == b.kind->sails && a.print.middle.distance_squared_to(b.print.middle) < near * near)
                    neighbours.push_back({int32_t(i), int32_t(k)});
            }
        };
        while (below < bodies.size() && bodies[below].square < a.square + ROW - 1) ++below;
        meet(i + 1, a.square + 1);
        meet(below, a.square + ROW + 1);
    }
}

bool UnitSpread::push_apart() {
    bool moved = false;
    for (const auto &[first, second] : neighbours) {
        Body &a = bodies[size_t(first)], &b = bodies[size_t(second)];
        const Vec2 push = overlap(a.print, b.print, a.room(b));
        if (push == Vec2()) continue;
        const double share = a.weight / (a.weight + b.weight);
        a.push -= push * (1.0 - share), b.push += push * share;
        ++a.pushes, ++b.pushes;
        moved = true;
    }
    for (Body &body : bodies) {
        if (body.pushes == 0) continue;
        body.offset = limited(body.offset + body.push / body.pushes, body.kind->farthest());
        body.push = {}, body.pushes = 0;
        body.print.middle = body.base + body.offset;
    }
    return moved;
}

void UnitSpread::find_quays(const Snapshot &latest) {
    quays.clear();
    const Buildings &b = latest.buildings;
    const bool any_ships = std::any_of(bodies.begin(), bodies.end(), [](const Body &body) { return body.kind->sails; });
    for (size_t i = 0; any_ships && map && i < size_t(b.count()); ++i) {
        const std::string_view id = b.alive[i] && b.type[i] >= 0 ? harbours[size_t(b.type[i])] : "";
        if (id.empty()) continue;
        const Vec2 size = BuildingTable::footprint(id);
        const BuildingTurn turn = BuildingTurns::of(*map, id, b.position[i], size);
        const double scale = turn.basis.z.length(), pier = BuildingTable::has_pier(id, b.look[i]) ? BuildingTable::PIER : 0.0;
        const Vec2 front = turn.basis.z.ground().normalised();
        quays.push_back({b.position[i] + turn.offset + front * (pier * scale / 2), front, (size.z + pier) * scale / 2, size.x * scale / 2});
    }
}

bool UnitSpread::is_afloat(Vec2 at) const {
    constexpr double DEPTH_M = 0.3;
    return !map || map->water_surface_metres(map->cell_at(at)) - Height::height_at(*map, at) >= DEPTH_M;
}

// To the water before a quay or on either side of it, whatever is nearest.
Vec2 UnitSpread::off_quay(const Footprint &quay, const Footprint &ship) const {
    const Vec2 way = ship.middle - quay.middle, beside = quay.along.perpendicular();
    const double alike = std::abs(quay.along.dot(ship.along)), across = std::abs(beside.dot(ship.along));
    const double front = quay.half_length + ship.half_length * alike + ship.half_width * across;
    const double side = quay.half_width + ship.half_length * across + ship.half_width * alike;
    const double ahead = way.dot(quay.along), aside = way.dot(beside);
    if (std::abs(ahead) >= front || std::abs(aside) >= side) return {};
    Vec2 least = quay.along * (front - ahead);
    for (const Vec2 out : {beside * (side - aside), beside * (-side - aside)})
        if (out.length() < least.length() && is_afloat(ship.middle + out)) least = out;
    return least;
}

// The way from a quay, or off the beach: near a shore a ship is longer than its place in the match.
Vec2 UnitSpread::to_open_water(Footprint ship) const {
    constexpr double TRY_M = 0.4;
    const Vec2 place = ship.middle, ahead = ship.along * (ship.half_length * 0.8), beside = ship.along.perpendicular() * ship.half_width;
    for (const Footprint &quay : quays) ship.middle += off_quay(quay, ship);
    for (int tries = 0; tries < 8; ++tries) {
        Vec2 off;
        for (const Vec2 end : {ahead, -ahead, beside, -beside})
            if (!is_afloat(ship.middle + end)) off -= end.normalised();
        if (off.length_squared() < 0.01f) break;
        ship.middle += off.normalised() * TRY_M;
    }
    return ship.middle - place;
}
