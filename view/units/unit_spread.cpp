#include "view/units/unit_spread.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "sim/buildings/footprint.h"
#include "view/buildings/building_table.h"
#include "view/buildings/building_turn.h"
#include "view/draw_scale.h"
#include "view/height_field.h"
#include "view/units/headings.h"
#include "view/units/unit_blows.h"
#include "view/units/unit_standin.h"

static constexpr double BACK_M = 0.3;         // in a step, to its place

static Vec2 limited(Vec2 v, double length) { return v.length_squared() > length * length ? v.normalised() * length : v; }

// Where a crowd can't come apart, as before a wall, it would push itself to and fro for ever. So the longer somebody stands,
// the less he minds.
static Vec2 slow(Vec2 way, int32_t stood) {
    const double minds = std::min(0.15 + 0.006 * stood, 0.8);
    return way.length_squared() < minds * minds ? Vec2() : limited(way * 0.2f, 0.08);
}

void UnitSpread::setup(const std::vector<DrawEntry> &table, const MapData *ground, const Content *content) {
    map = ground;
    harbours.clear();
    house_sizes.clear();
    walked_on.clear(), built.clear();
    for (int32_t type = 0; content && type < content->buildings().count(); ++type) {
        const std::string_view id = content->buildings().ids[size_t(type)];
        harbours.push_back(id == "dock" || id == "naval_yard" ? id : "");
        walked_on.push_back(id == "farm_plot" || id == "wheat_plot" || id == "gate");
        const GridPoint cells = cells_of(content->buildings().row(type));
        house_sizes.push_back(Vec2{float(cells.x), float(cells.z)} * CELL_SIZE);
    }
    offsets.clear();
    kinds.clear();
    for (const DrawEntry &entry : table) {
        Kind kind;
        if (entry.kind == DrawEntry::FOOT) kind.radius = 0.42;
        if (entry.kind == DrawEntry::MOUNTED) kind.radius = entry.beast ? 0.4 : 0.6, kind.horse = entry.beast ? 0.4 : 0.9;
        if (kind.radius > 0.0 && content) kind.reach = Crowd::reach_of(content->units().text(int32_t(kinds.size()), "weapon"));
        if (entry.kind == DrawEntry::HULL) {
            const Hulls::Item &hull = *Hulls::item(entry.hull);
            const double size = DrawScale::DRAW_SCALE * Hulls::hull_scale(entry.hull) / 2;
            kind.half_length = hull.long_side() * size, kind.half_width = hull.short_side() * size;
            kind.farthest = kind.half_length;
            kind.sails = entry.lift == Hulls::ON_WATER, kind.flies = entry.lift == Hulls::IN_AIR, kind.keeps = true;
            kind.broadside = entry.broadside;
        }
        if (const Standin::Machine *machine = entry.kind == DrawEntry::MACHINE ? Standin::machine(entry.machine_id) : nullptr) {
            constexpr double WITH_HORSES_M = 4.7;  // chariots and carts, which state no length
            kind.half_length = (machine->drawn_length_m > 0.0 ? machine->drawn_length_m * DrawScale::SHRINK : WITH_HORSES_M) / 2;
            kind.half_width = 1.0;
            const bool shoots = machine->arm_swing != 0.0 || machine->kick != Vec3();
            kind.farthest = kind.half_length * (shoots ? 2 : 1);
        }
        kind.aims = entry.aims_whole();
        kinds.push_back(kind);
    }
}

UnitSpread::Pair UnitSpread::pair(const Footprint &a, const Footprint &b, int32_t first, int32_t second) {
    const double alike = std::abs(a.along.dot(b.along)), across = std::abs(a.along.perpendicular().dot(b.along));
    return {first, second, float(a.half_length + b.half_length + MARGIN_M),
            {float(a.half_length + b.half_length * alike + b.half_width * across + MARGIN_M),
             float(a.half_width + b.half_length * across + b.half_width * alike + MARGIN_M),
             float(b.half_length + a.half_length * alike + a.half_width * across + MARGIN_M),
             float(b.half_width + a.half_length * across + a.half_width * alike + MARGIN_M)}};
}

Vec2 UnitSpread::overlap(const Footprint &a, const Footprint &b, const Pair &pair) {
    const Vec2 way = b.middle - a.middle, a_beside = a.along.perpendicular(), b_beside = b.along.perpendicular();
    if (way.length_squared() >= pair.reach * pair.reach) return {};  // corners may touch
    const float ahead = way.dot(a.along), aside = way.dot(a_beside), b_ahead = way.dot(b.along), b_aside = way.dot(b_beside);
    const float deep = pair.near[0] - std::abs(ahead), deep_aside = pair.near[1] - std::abs(aside), b_deep = pair.near[2] - std::abs(b_ahead),
                b_deep_aside = pair.near[3] - std::abs(b_aside);
    const float least = std::min(std::min(deep, deep_aside), std::min(b_deep, b_deep_aside));
    if (least <= 0.0f) return {};
    if (way.length_squared() < 0.0001f) return a_beside * least;  // on one spot: side by side
    if (least == deep) return a.along * std::copysign(least, ahead);
    if (least == deep_aside) return a_beside * std::copysign(least, aside);
    return least == b_deep ? b.along * std::copysign(least, b_ahead) : b_beside * std::copysign(least, b_aside);
}

Vec2 UnitSpread::way_out(const Footprint &hull, Vec2 person, double radius, Vec2 leaning) {
    const Vec2 beside = hull.along.perpendicular(), way = person - hull.middle;
    const double length = hull.half_length + radius, width = hull.half_width + radius, ahead = way.dot(hull.along), aside = way.dot(beside);
    if (std::abs(ahead) >= length || std::abs(aside) >= width) return {};
    Vec2 best;
    double least = 1e300;
    for (const Vec2 out : {hull.along * (length - ahead), hull.along * (-length - ahead), beside * (width - aside), beside * (-width - aside)})
        if (const double far = out.length() + 0.5 * out.distance_to(leaning); far < least) least = far, best = out;
    return best;
}

Vec2 UnitSpread::way_out(Vec2 place, double radius, Vec2 leaning) const {
    Vec2 out;
    const double reach = longest + radius;
    auto near = std::lower_bound(by_x.begin(), by_x.end(), place.x - reach, [](const AtX &hull, double x) { return hull.x < x; });
    for (; near != by_x.end() && near->x < place.x + reach; ++near)
        out += way_out(hulls[size_t(near->hull)].print, place + out, radius, leaning - out);
    return out;
}

void UnitSpread::add_wreck(int32_t type, Vec2 place, double facing) {
    const Kind &kind = kinds[size_t(type)];
    if (kind.half_length > 0.0 && !kind.sails && !kind.flies)
        wrecks.push_back({place, {float(std::sin(facing)), float(std::cos(facing))}, kind.half_length, kind.half_width});
}

// A ship that breaks off a fight has shown its side until now. While it comes round it goes where its bow points, not
// sideways, and later finds back to its place.
static Vec2 along_its_keel(const Snapshot &latest, size_t ship, Vec2 among, std::optional<double> drawn) {
    constexpr double ASKEW = 0.25, BACK_SLOWLY_M = 0.06;
    if (!drawn || std::abs(wrapped(*drawn - latest.facing[ship])) < ASKEW) return among - limited(among, BACK_SLOWLY_M);
    const Vec2 bow{float(std::sin(*drawn)), float(std::cos(*drawn))};
    const Vec2 way = Vec2{float(std::sin(latest.facing[ship])), float(std::cos(latest.facing[ship]))} * float(latest.motion_speed[ship] * DT);
    return among - (way - bow * std::max(0.0f, way.dot(bow)));
}

void UnitSpread::consume(const Snapshot &latest, const Facing &facing) {
    if (offsets.size() < size_t(latest.unit_count())) offsets.resize(size_t(latest.unit_count()));
    hulls.clear(), planes.clear();
    for (int32_t slot = 0; slot < latest.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        const Kind &kind = kinds[size_t(latest.type[i])];
        if (!latest.alive[i] || kind.half_length == 0.0 || !latest.position(slot).is_finite()) continue;
        if (kind.flies) {
            planes.push_back(slot);
            continue;
        }
        const Vec2 base = latest.position(slot);
        Vec2 ahead{float(std::sin(latest.facing[i])), float(std::cos(latest.facing[i]))};
        const bool turns = kind.aims || (kind.broadside && latest.motion_speed[i] == 0.0f);
        if (const auto target = turns && latest.animation[i] == Anim::ATTACK ? target_position(latest, latest.target[i]) : std::nullopt)
            if (const Vec2 way = *target - base; way != Vec2()) ahead = kind.broadside ? way.normalised().perpendicular() : way.normalised();
        const Offset offset = of(slot, latest.generation[i]);
        Vec2 among = offset.now - offset.off_shore;
        if (!kind.keeps && latest.motion_speed[i] != 0.0f) among -= limited(among, BACK_M);
        if (kind.broadside && latest.motion_speed[i] != 0.0f) among = along_its_keel(latest, i, among, facing(slot));
        hulls.push_back({slot, &kind, base, {base + among, ahead, kind.half_length, kind.half_width}, {}, false});
    }
    find_neighbours();
    push_apart(1);
    keep_ashore(latest);
    keep_off_walls(latest);
    for (Hull &hull : hulls) hull.among = hull.print.middle - hull.base;
    float_off(latest);
    for (Hull &hull : hulls) {
        const bool is_new = offsets[size_t(hull.slot)].generation != latest.generation[size_t(hull.slot)];
        Offset &offset = offset_of(latest, hull.slot);
        offset.before = offset.now;
        const Vec2 among = offset.now - offset.off_shore, off_shore = hull.print.middle - hull.base - hull.among;
        offset.off_shore += limited(off_shore - offset.off_shore, STEP_M);
        offset.stood = latest.motion_speed[size_t(hull.slot)] == 0.0f ? offset.stood + 1 : 0;
        const bool is_free = hull.kind->keeps && !hull.held;
        offset.now = among + (is_free ? limited(hull.among - among, STEP_M) : slow(hull.among - among, offset.stood)) +
                     offset.off_shore;
        if (is_new) offset.before = offset.now;
        hull.print.middle = hull.base + offset.now;
    }
    for (const Footprint &wreck : wrecks) {
        hulls.push_back({-1, nullptr, wreck.middle, wreck, {}, true});
        longest = std::max(longest, wreck.half_length);
    }
    lead_people_out(latest, facing);
    fly(latest);
}

// Who is new doesn't take over what a former one had.
UnitSpread::Offset &UnitSpread::offset_of(const Snapshot &latest, int32_t slot) {
    Offset &offset = offsets[size_t(slot)];
    if (offset.generation != latest.generation[size_t(slot)]) offset = Offset(), offset.generation = latest.generation[size_t(slot)];
    return offset;
}

void UnitSpread::fly(const Snapshot &latest) {
    constexpr double ASIDE_M = 0.8;
    sky.begin(latest.unit_count());
    for (size_t plane = 0; plane < planes.size(); ++plane) {
        const int32_t slot = planes[plane];
        Offset &offset = offset_of(latest, slot);
        offset.before = offset.now;
        // On its way it finds back to its place.
        offset.now = latest.motion_speed[size_t(slot)] == 0.0f ? circled(latest, plane) : offset.now * 0.85 - limited(offset.now, 0.05);
        sky.add({slot, latest.position(slot) + offset.now, {}, float(0.7 * kinds[size_t(latest.type[size_t(slot)])].half_length)});
    }
    sky.come_apart();
    for (const Crowd::Body &plane : sky.bodies) {
        Offset &offset = offsets[size_t(plane.slot)];
        offset.now += limited(plane.at - latest.position(plane.slot) - offset.now, ASIDE_M);
        offset.radius = offset.now.length();
        if (offset.radius > 0.0) offset.turn = std::atan2(offset.now.x, offset.now.z);
    }
}

// Out of its middle in a spiral that begins as it flew. Those with the same middle find their places behind the first of them.
Vec2 UnitSpread::circled(const Snapshot &latest, size_t plane) {
    constexpr double PACE_M = 1.2, RADIUS_M = 9.0, FURTHER_M = 7.0, SAME_M = 12.0;
    constexpr int ABREAST = 6;
    const int32_t slot = planes[plane];
    const auto is_near = [&](int32_t other) {
        return latest.motion_speed[size_t(other)] == 0.0f && latest.position(other).distance_squared_to(latest.position(slot)) < SAME_M * SAME_M;
    };
    const auto own_place = planes.begin() + ptrdiff_t(plane), first = std::find_if(planes.begin(), own_place, is_near);
    const int before = int(std::count_if(first, own_place, is_near));
    const Offset &offset = offsets[size_t(slot)];
    const double from = offset.radius > 0.0 ? offset.turn : double(latest.facing[size_t(slot)]);
    const double behind = before ? wrapped(offsets[size_t(*first)].turn - 2 * std::numbers::pi / ABREAST * before - from) : 0.0;
    const double turn = from + PACE_M / RADIUS_M * (1.0 + std::clamp(behind, -0.4, 0.4)),
                 radius = offset.radius + std::clamp(RADIUS_M + FURTHER_M * (before / ABREAST) - offset.radius, -0.5, 0.9);
    return Vec2{float(std::sin(turn)), float(std::cos(turn))} * radius;
}

void UnitSpread::sort_by_x() {
    by_x.clear();
    for (size_t i = 0; i < hulls.size(); ++i) by_x.push_back({hulls[i].print.middle.x, int32_t(i)});
    std::sort(by_x.begin(), by_x.end(), [](const AtX &a, const AtX &b) { return a.x < b.x; });
}

void UnitSpread::find_neighbours() {
    constexpr double SOON_M = 0.4;
    longest = 0.0;
    for (const Hull &hull : hulls) longest = std::max(longest, hull.print.half_length);
    sort_by_x();
    found.clear();
    for (auto west = by_x.begin(); west != by_x.end(); ++west) {
        const Hull &a = hulls[size_t(west->hull)];
        const float last = west->x + float(a.print.half_length + longest + MARGIN_M + SOON_M);
        for (auto east = west + 1; east != by_x.end() && east->x <= last; ++east) {
            const Hull &b = hulls[size_t(east->hull)];
            if (a.kind->sails != b.kind->sails) continue;  // neither makes room where the other belongs
            const double near = a.print.half_length + b.print.half_length + MARGIN_M + SOON_M;
            if (a.print.middle.distance_squared_to(b.print.middle) < near * near)
                found.push_back(int64_t(std::min(west->hull, east->hull)) << 32 | std::max(west->hull, east->hull));
        }
    }
    std::sort(found.begin(), found.end());
    neighbours.clear();
    for (const int64_t both : found) {
        const int32_t first = int32_t(both >> 32), second = int32_t(both);
        neighbours.push_back(pair(hulls[size_t(first)].print, hulls[size_t(second)].print, first, second));
    }
}

void UnitSpread::push_apart(double times) {
    bool moved = !neighbours.empty();
    for (int round = 0; round < ROUNDS && moved; ++round) {
        moved = false;
        for (size_t k = 0; k < neighbours.size();) {
            const int32_t first = neighbours[k].first;
            const Footprint a = hulls[size_t(first)].print;  // as it lies when its turn begins
            for (; k < neighbours.size() && neighbours[k].first == first; ++k) {
                Footprint &b = hulls[size_t(neighbours[k].second)].print;
                const Vec2 push = overlap(a, b, neighbours[k]);
                if (push == Vec2()) continue;
                hulls[size_t(first)].print.middle -= push / 2;
                b.middle += push / 2;
                moved = true;
            }
        }
        if (moved)
            for (Hull &hull : hulls) {
                hull.print.middle = hull.base + limited(hull.print.middle - hull.base, times * hull.kind->farthest);
            }
    }
}

// A tank that waits on the beach isn't pushed into the sea. One that waits in the surf, where ships sail, is drawn ashore; at a
// ford there is no shore so near.
void UnitSpread::keep_ashore(const Snapshot &latest) {
    constexpr double WET_M = 0.2;
    for (Hull &hull : hulls) {
        if (hull.kind->sails || !map || depth(hull.print.middle) < WET_M) continue;
        Vec2 aside = hull.print.middle - hull.base;
        if (depth(hull.base) < WET_M) {
            for (int halved = 0; halved < 3 && depth(hull.base + aside) >= WET_M; ++halved) aside = aside * 0.5;
        } else if (latest.motion_speed[size_t(hull.slot)] == 0.0f) {
            aside += way_ashore(hull.print.middle, WET_M);
        } else {
            continue;
        }
        hull.print.middle = hull.base + aside;
        hull.held = true;
    }
}

Vec2 UnitSpread::way_ashore(Vec2 from, double wet) const {
    constexpr double FAR_M = 5.0;
    for (double far = 1.0; far <= FAR_M; far += 0.5)
        for (const Vec2 toward : {Vec2{0, -1}, Vec2{-1, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{-0.7f, -0.7f}, Vec2{0.7f, -0.7f}, Vec2{-0.7f, 0.7f}, Vec2{0.7f, 0.7f}})
            if (depth(from + toward * far) < wet) return toward * far;
    return {};
}

// Nobody is pushed into a house, nor a ram through the wall that it strikes.
void UnitSpread::keep_off_walls(const Snapshot &latest) {
    constexpr double WIDEST_M = 8.0, TOUCHING_M = 0.3;
    const Buildings &b = latest.buildings;
    for (Hull &hull : hulls) {
        Footprint &print = hull.print;
        if (hull.kind->sails || print.middle.distance_squared_to(hull.base) < 0.0001f) continue;
        if (hull.kind->aims && latest.animation[size_t(hull.slot)] == Anim::ATTACK)
            print.middle -= print.along * std::max(0.0f, (print.middle - hull.base).dot(print.along));
        const Vec2 along = print.along, beside = along.perpendicular();
        const Vec2 reach{float(std::abs(along.x) * print.half_length + std::abs(beside.x) * print.half_width),
                         float(std::abs(along.z) * print.half_length + std::abs(beside.z) * print.half_width)};
        const double near = hull.kind->farthest + print.half_length + WIDEST_M;
        for (size_t i = 0; i < size_t(b.count()); ++i) {
            if (!b.alive[i] || b.type[i] < 0 || b.position[i].distance_squared_to(hull.base) > near * near) continue;
            const Vec2 house = house_sizes[size_t(b.type[i])] / 2, touches = house + reach, place = hull.base - b.position[i],
                       now = print.middle - b.position[i];
            if (std::abs(now.x) > touches.x - TOUCHING_M || std::abs(now.z) > touches.z - TOUCHING_M) continue;
            hull.held = true;
            // Out on the side where it really is, and no farther than to there.
            const auto out = [](float place, float now, float touches) {
                const float side = std::copysign(1.0f, place);
                return side * std::max(0.0f, std::min(touches, place * side) - now * side);
            };
            if (std::abs(place.x) - house.x > std::abs(place.z) - house.z) print.middle.x += out(place.x, now.x, touches.x);
            else print.middle.z += out(place.z, now.z, touches.z);
        }
    }
    // Who is wedged in with them can't give way either.
    const auto stands = [&](const Hull &hull) { return latest.motion_speed[size_t(hull.slot)] == 0.0f; };
    for (bool more = true; more;) {
        more = false;
        for (const Pair &pair : neighbours) {
            Hull &a = hulls[size_t(pair.first)], &b = hulls[size_t(pair.second)];
            if (a.held != b.held && stands(a) && stands(b)) a.held = b.held = more = true;
        }
    }
}

// Who picks berries stands before the bushes, not among them.
static Vec2 out_of_bushes(const Snapshot &latest, size_t unit) {
    constexpr float THICKET_M = 1.9f;
    const int32_t site = latest.match.task_target[unit];
    if (latest.match.task_target_kind[unit] != TargetKind::SITE || site < 0 || latest.match.site_kind[size_t(site)] != MapData::FORAGE) return {};
    const Vec2 way = latest.position(int32_t(unit)) - latest.match.site_position[size_t(site)];
    return way.normalised() * std::max(0.0f, THICKET_M - way.length());
}

Crowd::Body UnitSpread::person(const Snapshot &latest, int32_t slot, const Facing &facing) const {
    const size_t i = size_t(slot);
    const Kind &kind = kinds[size_t(latest.type[i])];
    const Vec2 place = latest.position(slot);
    const bool walks = latest.motion_speed[i] != 0.0f;
    // Who works stays at his work.
    if (latest.animation[i] == Anim::GATHER) return {slot, place + out_of_bushes(latest, i), {}, 0.0f, 0.0f, 0.001f};
    const double size = walks && kind.horse == 0.0 ? 0.8 : 1.0;  // on the way people may pass close by each other
    Crowd::Body body{slot, place, {}, float(kind.radius * size), kind.reach, walks ? 1.0f : 0.15f, latest.target[i]};
    const Vec2 aside = of(slot, latest.generation[i]).now;
    body.at += walks ? aside * 0.9 - limited(aside, 0.03) : aside;
    if (kind.horse > 0.0) {
        const double ahead = facing(slot).value_or(latest.facing[i]);
        body.along = Vec2{float(std::sin(ahead)), float(std::cos(ahead))} * kind.horse, body.length = float(kind.horse);
    }
    return body;
}

void UnitSpread::find_houses(const Snapshot &latest) {
    constexpr int64_t EVERY = 10;  // steps
    if (!map || (!built.empty() && latest.step % EVERY != 0)) return;
    built.assign(size_t(map->cell_count()), 0);
    const Buildings &b = latest.buildings;
    for (size_t i = 0; i < size_t(b.count()); ++i) {
        if (!b.alive[i] || b.type[i] < 0 || walked_on[size_t(b.type[i])]) continue;
        const Vec2 half = house_sizes[size_t(b.type[i])] / 2, at = b.position[i];
        for (float z = at.z - half.z + 1; z < at.z + half.z; z += CELL_SIZE)
            for (float x = at.x - half.x + 1; x < at.x + half.x; x += CELL_SIZE) built[size_t(map->cell_at({x, z}))] = 1;
    }
}

void UnitSpread::lead_people_out(const Snapshot &latest, const Facing &facing) {
    constexpr double FARTHEST_M = 1.2;
    sort_by_x();
    find_houses(latest);
    people.begin(latest.unit_count());
    for (int32_t slot = 0; slot < latest.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        if (!latest.alive[i] || kinds[size_t(latest.type[i])].radius == 0.0 || !latest.position(slot).is_finite()) continue;
        Offset &offset = offset_of(latest, slot);
        offset.before = offset.now;
        people.add(person(latest, slot, facing));
    }
    people.come_apart();
    for (const Crowd::Body &body : people.bodies) {
        const size_t i = size_t(body.slot);
        const Vec2 place = latest.position(body.slot);
        Offset &offset = offsets[i];
        Vec2 aside = limited(body.at - place, FARTHEST_M + 2 * body.length);
        const Vec2 out = hulls.empty() ? Vec2() : way_out(place + aside, kinds[size_t(latest.type[i])].radius, offset.now - aside);
        aside += out;
        if (is_in_house(place + aside) && !is_in_house(place)) aside = is_in_house(place + offset.now) ? Vec2() : offset.now;
        const double pace = std::abs(double(latest.motion_speed[i])) * DT;
        offset.stood = pace > 0.0 ? 0 : offset.stood + 1;
        // As with hulls: else a crowd that finds no room would push itself to and fro.
        const double minds = pace > 0.0 ? 0.0 : std::min(0.03 + 0.002 * offset.stood, 0.25);
        const Vec2 change = aside - offset.now;
        const double haste = out != Vec2() ? 1.0 : body.length > 0.0f ? 0.8 : 0.5;
        if (change.length_squared() >= minds * minds) offset.now += limited(change * haste, ASIDE_M + pace);
    }
}

// Ships that would lie on land push those before them out to sea. Who sails on finds back to his place.
void UnitSpread::float_off(const Snapshot &latest) {
    constexpr double LENGTHS = 3;  // half ones, and no farther
    const auto sails = [](const Hull &hull) { return hull.kind->sails; };
    if (!map || std::none_of(hulls.begin(), hulls.end(), sails)) return;
    find_quays(latest);
    for (Hull &hull : hulls) {
        const size_t i = size_t(hull.slot);
        const Vec2 off = of(hull.slot, latest.generation[i]).off_shore;
        hull.print.middle += latest.motion_speed[i] == 0.0f ? off : off - limited(off, BACK_M);
    }
    const auto launch = [&] {
        bool any = false;
        for (Hull &hull : hulls) {
            const Vec2 off = sails(hull) ? to_open_water(hull.print) : Vec2();
            hull.print.middle = hull.base + limited(hull.print.middle + off - hull.base, LENGTHS * hull.print.half_length);
            any |= off != Vec2();
        }
        return any;
    };
    for (int round = 0; round < ROUNDS && launch(); ++round) {
        find_neighbours();
        std::erase_if(neighbours, [&](const Pair &pair) { return !sails(hulls[size_t(pair.first)]); });
        push_apart(LENGTHS);
    }
    launch();  // rather two hulls in each other than one on land
}

void UnitSpread::find_quays(const Snapshot &latest) {
    quays.clear();
    const Buildings &b = latest.buildings;
    for (size_t i = 0; i < size_t(b.count()); ++i) {
        const std::string_view id = b.alive[i] && b.type[i] >= 0 ? harbours[size_t(b.type[i])] : "";
        if (id.empty()) continue;
        const Vec2 size = BuildingTable::footprint(id);
        const BuildingTurn turn = BuildingTurns::of(*map, id, b.position[i], size);
        const double scale = turn.basis.z.length(), pier = BuildingTable::has_pier(id, b.look[i]) ? BuildingTable::PIER : 0.0;
        const Vec2 front = turn.basis.z.ground().normalised();
        quays.push_back({b.position[i] + turn.offset + front * (pier * scale / 2), front, (size.z + pier) * scale / 2, size.x * scale / 2});
    }
}

double UnitSpread::depth(Vec2 at) const { return map->water_surface_metres(map->cell_at(at)) - Height::height_at(*map, at); }

bool UnitSpread::is_afloat(Vec2 at) const {
    constexpr double DEPTH_M = 0.8;
    return !map || depth(at) >= DEPTH_M;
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
    constexpr int FAR = 6;  // half widths
    const Vec2 place = ship.middle, ahead = ship.along * ship.half_length, beside = ship.along.perpendicular() * ship.half_width;
    for (const Footprint &quay : quays) ship.middle += off_quay(quay, ship);
    for (int tries = 0; tries < 8; ++tries) {
        Vec2 off;
        for (const Vec2 end : {ahead, -ahead, beside, -beside})
            if (!is_afloat(ship.middle + end)) off -= end.normalised();
        if (off.length_squared() < 0.01f && !is_afloat(ship.middle + ahead))  // across a bay: out of it sideways
            for (int far = 1; far <= FAR && off == Vec2(); ++far)
                for (const Vec2 side : {beside * far, beside * -far})
                    if (is_afloat(ship.middle + side + ahead) || is_afloat(ship.middle + side - ahead)) off = side;
        if (off.length_squared() < 0.01f) break;
        ship.middle += off.normalised() * TRY_M;
    }
    return ship.middle - place;
}
