#include "view/battle/move_traces.h"

#include <algorithm>
#include <cmath>

#include "data/content.h"
#include "engine/core/contains.h"
#include "engine/core/numbers.h"
#include "view/battle/battle_effects.h"
#include "view/draw_scale.h"
#include "view/height_field.h"
#include "view/units/unit_table.h"

using B = BattleBatches;
using Rig = Timeline::Rig;

static constexpr double MOVE_MIN = 0.02;  // metres a step
static constexpr std::string_view TRACKED[] = {"medium_tank", "heavy_tank", "flak_halftrack", "heavy_artillery", "main_battle_tank",
    "heavy_battle_tank", "skyguard", "missile_launcher"},
                                  JETS[] = {"jet_fighter", "stealth_bomber", "drone_fighter", "orbital_bomber"};

static double life_of(MoveTraces::Kind kind) { return kind == MoveTraces::Kind::DUST ? 1.4 : kind == MoveTraces::Kind::RUT ? 8.0 : 2.4; }

MoveTraces::Look MoveTraces::look_of(std::string_view id, std::string_view role) {
    const auto is_in = [&](const auto &list) { return contains(list, id); };
    Look look;
    look.hull = id;
    look.engine = is_in(TRACKED) ? TRACKS : is_in(JETS) ? JET : id == "fighter" || id == "bomber" ? PROPELLERS : NONE;
    if (id == "fighter") look.ahead = 1.65, look.disc = 1.4;
    else if (id == "bomber") look.ahead = 0.9, look.disc = 0.7;
    else if (Hulls::has_art(id)) look.ahead = 0.42 * Hulls::drawn_length(id);
    else look.ahead = role == "fishing_boat" ? 1.6 : role == "transport" ? 2.2 : 3.2;
    return look;
}

void MoveTraces::setup(const MapData &land, std::shared_ptr<const Content> given) {
    *this = MoveTraces();
    map = &land;
    content = std::move(given);
    const Content::Table &units = content->units();
    for (int32_t row = 0; row < units.count(); ++row)
        looks.push_back(look_of(UnitTable::art_of(*content, units.ids[size_t(row)]), units.text(row, "role")));
}

// ---------- once a step ----------
void MoveTraces::consume(const SnapshotPtr &latest, const Timeline &timeline) {
    if (last && latest->step <= last->step) return;
    const SnapshotPtr before = std::exchange(last, latest);
    ships.clear(), propeller_planes.clear();
    std::erase_if(marks, [&](const Mark &mark) { return double(latest->step - mark.step) * DT > life_of(mark.kind); });
    if (!before) return;
    const Snapshot &s = *latest;
    for (int32_t slot = 0, count = std::min(s.unit_count(), before->unit_count()); slot < count; ++slot) {
        const size_t i = size_t(slot);
        const Timeline::Kind *kind = timeline.kind_of(slot);
        if (!kind || kind->rig == Rig::OTHER || kind->rig == Rig::HUMAN || !s.alive[i] || !before->lives({slot, s.generation[i]})) continue;
        const Vec2 beside = timeline.beside_of(slot), to = s.position(slot) + beside, from = before->position(slot) + beside;
        const double moved = from.distance_to(to);
        const Engine engine = looks[size_t(s.type[i])].engine;
        if ((moved <= MOVE_MIN && engine != PROPELLERS) || !timeline.visible(to)) continue;
        const Vec2 heading = moved > MOVE_MIN ? (to - from) / moved : Vec2{float(std::sin(s.facing[i])), float(std::cos(s.facing[i]))};
        const Mover mover{from, to, heading, moved / DT, s.type[i]};
        if (engine == PROPELLERS) propeller_planes.push_back(mover);
        else if (kind->rig == Rig::SHIP) ships.push_back(mover);
        else if (marks.size() < LIMIT) leave(mover, kind->rig, slot);
    }
}

void MoveTraces::leave(const Mover &mover, Rig rig, int32_t slot) {
    const double now = double(last->step) * DT;
    const Engine engine = looks[size_t(mover.type)].engine;
    if (rig == Rig::PLANE) {
        for (int k = 0; k < 2 && engine == JET; ++k)
            marks.push_back({Kind::CONTRAIL, mover.to - mover.heading * (1.6 + 0.5 * mover.speed * DT * k), mover.heading,
                last->step, frac(0.37 * slot + now + 0.5 * k), 1.0});
        return;
    }
    if (Height::surface_at(*map, mover.to) > Height::height_at(*map, mover.to) + 0.2) return;  // it wades
    const bool rides = rig == Rig::MOUNTED;
    marks.push_back({Kind::DUST, mover.to - mover.heading * (rides ? 0.8 : 1.6), mover.heading, last->step,
        frac(0.61 * slot + 0.3 * now), rides ? 1.0 : 1.4});
    if (engine == TRACKS && last->step % 2 == 0) marks.push_back({Kind::RUT, mover.to, mover.heading, last->step, frac(0.29 * slot), 1.0});
}

// ---------- every frame ----------
static Transform flat(Vec3 at, Vec2 heading, double wide, double along) {
    const Vec3 ahead = on_ground(heading);
    return {Vec3{ahead.z, 0, -ahead.x} * wide, {0, 1, 0}, ahead * along, at};
}

void MoveTraces::render(BattleBatches &batches, double seconds, double alpha) const {
    for (const Mark &mark : marks)
        if (const double age = seconds - double(mark.step) * DT; age >= 0.0 && age <= life_of(mark.kind)) draw(batches, mark, age);
    for (const Mover &ship : ships) draw_bow(batches, ship, seconds, alpha);
    for (const Mover &plane : propeller_planes) draw_propellers(batches, plane, seconds, alpha);
}

void MoveTraces::draw(BattleBatches &batches, const Mark &mark, double age) const {
    const double u = age / life_of(mark.kind);
    const Vec3 ground = on_ground(mark.at, Height::surface_at(*map, mark.at));
    const auto puff = [](Vec3 at, double size) { return Transform{{size, 0, 0}, {0, size, 0}, {0, 0, size}, at}; };
    switch (mark.kind) {
        case Kind::DUST: {
            const double size = mark.size * (0.8 + 1.4 * u), risen = std::min(age / 0.2, 1.0);  // each step leaves one: none may pop up
            batches[B::BLAST].add(puff(ground + Vec3{0, 0.45 * size + 0.2, 0} + BattleEffects::SMOKE_DRIFT * (0.6 * age), size),
                {0.8f, 0.73f, 0.6f, float(0.62 * (1 - u) * risen)}, mark.seed, u);
            break;
        }
        case Kind::RUT:
            for (const int side : {-1, 1}) {
                const Vec3 at = ground + Vec3{0, 0.04, 0} + on_ground(mark.heading.perpendicular()) * (0.85 * side);
                batches[B::SCORCH].add(flat(at, mark.heading, 0.42, 2.3), {0.22f, 0.18f, 0.13f, float(0.32 * (1 - u))},
                    frac(mark.seed + 0.21 * side));
            }
            break;
        case Kind::CONTRAIL: {
            // Drawn out along its way until it meets the next one.
            const double size = 0.3 + 0.7 * u;
            const Vec3 at = ground + Vec3{0, Timeline::FLIGHT_HEIGHT + 0.2 + 0.3 * u, 0};
            batches[B::SMOKE].add({{size, 0, 0}, {0, size, 0}, on_ground(mark.heading) * 1.5, at},
                {0.96f, 0.97f, 0.98f, float(0.4 * (1 - u))});
            break;
        }
    }
}

void MoveTraces::draw_bow(BattleBatches &batches, const Mover &ship, double seconds, double alpha) const {
    const double strength = std::clamp(ship.speed / 6, 0.25, 1.0), bow = looks[size_t(ship.type)].ahead, grown = 0.7 + 0.5 * strength;
    const Vec2 at = ship.from + (ship.to - ship.from) * alpha + ship.heading * bow;
    const double water = Height::surface_at(*map, at);
    for (int k = 0; k < 4; ++k) {
        const double phase = frac(1.3 * seconds + 0.5 * (k / 2)), side = k % 2 ? -1.0 : 1.0;
        const double aside = side * (0.25 + 0.5 * phase) * (0.6 + 0.4 * strength);
        const Vec2 spot = at - ship.heading * (phase * bow * 0.9) + ship.heading.perpendicular() * aside;
        batches[B::SCORCH].add(flat(on_ground(spot, water + 0.06), ship.heading, (0.5 + 0.5 * phase) * grown, (1.2 + 0.8 * phase) * grown),
                               {0.95f, 0.98f, 1.0f, float(0.7 * strength * (1 - phase))}, frac(0.41 * k + 0.1 * seconds), phase);
    }
    if (strength <= 0.5) return;
    const double size = 0.35 + 0.3 * strength;
    batches[B::BLAST].add({{size, 0, 0}, {0, size, 0}, {0, 0, size}, on_ground(at, water + 0.35)},
        {0.95f, 0.98f, 1.0f, float(0.5 * strength)}, frac(0.7 * seconds), 0.3);
}

// They turn where the model has them, upright across its way.
void MoveTraces::draw_propellers(BattleBatches &batches, const Mover &plane, double seconds, double alpha) const {
    const Look &look = looks[size_t(plane.type)];
    const Hulls::Spin *spin = Hulls::spin(look.hull);
    if (!spin) return;
    const double size = Hulls::hull_scale(look.hull) * DrawScale::DRAW_SCALE;
    const Vec2 middle = plane.from + (plane.to - plane.from) * alpha;
    const Vec3 ahead = on_ground(plane.heading), aside = on_ground(plane.heading.perpendicular());
    const Vec3 nose = on_ground(middle, Height::surface_at(*map, middle) + Timeline::FLIGHT_HEIGHT) + ahead * look.ahead;
    for (const Hulls::Hub &hub : spin->hubs) {
        const Vec3 at = nose + Vec3{0, hub.at.y * size, 0} - aside * (hub.at.z * size);
        batches[B::BLAST].add({aside * look.disc, {0, look.disc, 0}, ahead, at}, {0.86f, 0.86f, 0.84f, 0.32f},
            frac(9 * seconds + hub.at.z), 0.15);
    }
}
