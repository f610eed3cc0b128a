#include "view/battle/battle_timeline.h"

#include <algorithm>
#include <cmath>

#include "data/content.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "view/battle/shot_art_offsets.h"
#include "view/fog_policy.h"
#include "view/units/unit_table.h"
#include "view/units/unit_deaths.h"
#include "view/units/unit_motion.h"

using Rig = Timeline::Rig;

namespace {
struct Body {
    std::string_view rig;
    double blow_reach = 0.32, blow_height = 1.0;  // where it is struck: before its middle, above the ground
    double muzzle_ahead = 0.0;
    double wreck_size = 0.0;
    int64_t wreck_delay = 0;  // steps: a plane falls first
};
constexpr Body BODIES[] = {{""}, {"human", 0.32, 1.3, 0.55}, {"mounted", 0.6, 2.1, 0.9}, {"vehicle", 1.2, 1.0, 1.5, 3.0},
                           {"ship", 1.5, 1.3, 0.0, 3.8}, {"plane", 0.32, 1.0, 0.0, 3.4, 15}};
constexpr Body BUILDING{"building", 1.4, 1.2};
constexpr double MELEE_RANGE = 4.0;
constexpr Vec3 RIDER_MUZZLE{0.2, 2.25, 1.1};  // of a carbine that is raised to the cheek

const Body &body_of(Rig rig) { return BODIES[size_t(rig)]; }
Rig rig_of(std::string_view name) {
    for (size_t i = 1; i < std::size(BODIES); ++i)
        if (BODIES[i].rig == name) return Rig(i);
    return Rig::OTHER;
}
}  // namespace

Value::Dict Timeline::Observed::dict() const {
    return {{"shot", shot}, {"building_shot", building_shot}, {"hit", hit}, {"health_delta", health_delta}, {"attack", attack}, {"blow", blow},
            {"overflow", overflow}, {"malformed", malformed}, {"explicit_height", explicit_height}, {"height_rejected", height_rejected},
            {"building_lookup_failed", building_lookup_failed}, {"art_offset", art_offset}, {"art_fallback", art_fallback},
            {"muzzle_socket", muzzle_socket}};
}

const std::map<std::string, Vec3, std::less<>> &Timeline::baked_muzzles() {
    static const auto MUZZLES = [] {
        std::map<std::string, Vec3, std::less<>> found;
        const auto text = read_resource(std::string(UnitMotion::ROOT) + "motion.json");
        const std::optional<Value> manifest = text ? parse_json(*text) : std::nullopt;
        if (!manifest) return found;
        for (const Value::Entry &role : (*manifest)["roles"].dict()) {
            const Value &weapon = role.value["weapon"];
            const Value::List &at = weapon["muzzle"].list();
            const std::string &family = weapon["family"].text();
            if (at.size() == 3 && (family == "rifle" || family == "tube"))
                found[role.key] = Vec3{at[0].number(), at[1].number(), at[2].number()} * DrawScale::DRAW_SCALE;
        }
        return found;
    }();
    return MUZZLES;
}

void Timeline::setup(int32_t local_player, std::shared_ptr<const Content> given) {
    *this = Timeline();
    player = local_player;
    content = std::move(given);
    if (!content) return;
    const Content::Table &units = content->units();
    for (int32_t row = 0; row < units.count(); ++row) {
        const Value &unit = units.row(row);
        const std::string &weapon = unit["weapon"].text();
        const std::string_view art = UnitTable::art_of(*content, units.ids[size_t(row)]);
        Kind kind{.id = art, .weapon = &WeaponWords::of(weapon), .rig = rig_of(unit["rig_kind"].text()),
                  .instant_speed = WeaponWords::instant_speed(weapon), .strikes = false, .is_heavy = unit["armour_kind"].text() == "heavy",
                  .rams = art == "battering_ram" || art == "siege_ram", .muzzle = {}};
        kind.strikes = !WeaponWords::is_sim_flight(weapon) && kind.instant_speed <= 0.0 && unit["range"].number() <= MELEE_RANGE;
        if (const auto muzzle = baked_muzzles().find(kind.id); muzzle != baked_muzzles().end()) kind.muzzle = muzzle->second;
        else if (kind.rig == Rig::MOUNTED) kind.muzzle = RIDER_MUZZLE;
        if (kind.id.starts_with("railgun")) kind.weapon = &WeaponWords::of("railgun");
        if (const Hulls::Item *hull = Hulls::item(kind.id)) {
            kind.half_length = Hulls::drawn_length(kind.id) / 2;
            kind.half_width = kind.half_length * hull->short_side() / hull->long_side();
            const Hulls::Turret *turret = Hulls::turret(kind.id);
            if (turret && turret->turns)
                kind.gun_height = 1.1 * turret->pivot.y * Hulls::hull_scale(kind.id) * DrawScale::DRAW_SCALE, kind.gun_ahead = kind.half_length;
        }
        kinds.push_back(kind);
    }
}

bool Timeline::visible(Vec2 point, const Snapshot &in) const { return Fog::sight_at(in, player, point) == Fog::IN_SIGHT; }

const Timeline::Kind *Timeline::kind_of(int32_t slot, const Snapshot &in) const {
    if (slot < 0 || slot >= in.unit_count()) return nullptr;
    const int32_t type = in.type[size_t(slot)];
    return type >= 0 && size_t(type) < kinds.size() ? &kinds[size_t(type)] : nullptr;
}

template <class Record> bool Timeline::add(std::vector<Record> &list, Record record) {
    if (list.size() >= LIMIT) return ++observed.overflow, false;
    list.push_back(std::move(record));
    return true;
}

void Timeline::add_hit(Vec2 position, double height) {
    if (add(hits, {position, last_step, height})) ++observed.hit;
}

// ---------- once a step ----------
void Timeline::consume(const SnapshotPtr &latest) {
    if (latest->step <= last_step) return;
    const SnapshotPtr before = std::exchange(snapshot, latest);
    last_step = latest->step;
    misses.clear();
    struck.clear();
    for (const StepEvent &event : latest->events)
        if (event.kind == EventKind::MISS) misses[event.subject.slot] = event.position;

    for (const StepEvent &event : latest->events) switch (event.kind) {
        case EventKind::SHOT: {
            Shot shot;
            shot.from = shot.launch = event.position;
            shot.to = event.raw.to;
            shot.due = event.raw.due_step;
            shot.shooter = event.subject.slot;
            shot.from_building = event.raw.from_building;
            if (!event.raw.id.empty()) shot.weapon = &WeaponWords::of(event.raw.id);
            add_shot(shot, event.raw, event.raw.target);
            break;
        }
        case EventKind::HIT:
            if (visible(event.position)) add_hit(event.position), struck.push_back(quarter(event.position));
            break;
        case EventKind::ATTACKED:
            if (attacked(event)) struck.push_back(quarter(event.position));
            break;
        case EventKind::UNIT_DIED: leave_wreck(event, before.get()); break;
        default: break;
    }
    if (before) find_hurt(*before);
    forget();
}

// Wounds that no event told of.
void Timeline::find_hurt(const Snapshot &before) {
    const Snapshot &s = *snapshot;
    std::sort(struck.begin(), struck.end());
    for (int32_t slot = 0, count = std::min(s.unit_count(), before.unit_count()); slot < count; ++slot) {
        const size_t i = size_t(slot);
        if (!(s.health_fraction[i] < before.health_fraction[i]) || !s.alive[i] || !before.lives({slot, s.generation[i]})) continue;
        const Vec2 at = s.position(slot);
        const bool is_told = std::binary_search(struck.begin(), struck.end(), quarter(at));
        if (is_told || !visible(at) || !visible(before.position(slot), before)) continue;
        const int64_t known = observed.hit;
        const Kind *kind = kind_of(slot);
        add_hit(at + beside_of(slot), kind && kind->rig == Rig::PLANE ? FLIGHT_HEIGHT : HIT_HEIGHT - depth_of(slot));
        observed.health_delta += observed.hit - known;
    }
}

void Timeline::forget() {
    const auto is_past = [this](int64_t keep) { return [this, keep](const auto &record) { return last_step - record.step > keep; }; };
    std::erase_if(shots, [this](const Shot &shot) { return double(last_step - shot.birth) * DT > shot.kept() + 0.001; });
    std::erase_if(hits, is_past(HIT_KEEP_STEPS));
    std::erase_if(attacks, is_past(HIT_KEEP_STEPS));
    std::erase_if(blows, is_past(HIT_KEEP_STEPS));
    std::erase_if(blasts, [this](const Blast &blast) { return last_step - blast.step > (blast.lies ? WRECK_KEEP_STEPS : BLAST_KEEP_STEPS); });
}

// ---------- shots ----------
// `told` may say heights, `target` is whom it is meant for.
bool Timeline::add_shot(Shot shot, const Event &told, TargetCode target) {
    shot.birth = last_step;
    if (!shot.from.is_finite() || !shot.to.is_finite() || shot.due <= shot.birth) return ++observed.malformed, false;
    if (!visible(shot.from) || !visible(shot.to)) return false;
    const Kind *shooter = kind_of(shot.shooter);
    if (shooter && (!shot.weapon || shooter->weapon->shape == WeaponWords::RAIL)) shot.weapon = shooter->weapon;
    if (!shot.weapon) shot.weapon = &WeaponWords::of("");

    const Height source = source_height(told, shot.from_building);
    shot.source_height = source.metres, shot.source_origin = source.origin;
    if (shot.from_building) {
        if (source.origin != Origin::TOLD) shot.building = told.building;
        if (told.building >= 0 && told.building < snapshot->buildings.count())
            shot.wall = 0.7 * snapshot->buildings.radius[size_t(told.building)];
    }
    shot.target_height = bounded(told.target_height), shot.target_origin = Origin::TOLD;
    if (shot.target_height > 0.0) ++observed.explicit_height;
    else shot.target_height = UNIT_BODY_CENTRE, shot.target_origin = Origin::DEFAULT;

    if (shot.source_origin == Origin::DEFAULT && shooter && shooter->rig == Rig::PLANE)
        shot.source_height = FLIGHT_HEIGHT, shot.source_origin = Origin::PLANE;
    const Kind *victim = kind_of(target);
    if (shot.target_origin == Origin::DEFAULT && victim && victim->rig == Rig::PLANE)
        shot.target_height = FLIGHT_HEIGHT, shot.target_origin = Origin::PLANE;

    shot.launch += beside_of(shot.shooter);
    if (target >= 0) shot.to += beside_of(target), shot.target_height -= depth_of(target);
    if (shooter && shooter->rig == Rig::SHIP && !shot.from_building) leave_ship(shot, *shooter);
    if (shooter && shooter->gun_height > 0.0 && shot.source_origin == Origin::DEFAULT) shot.source_height = shooter->gun_height;
    shot.source_height -= depth_of(shot.shooter);
    shot.machine = machine_of(shot);
    if (!add(shots, shot)) return false;
    add_blast_of(shot, victim);
    ++observed.shot;
    observed.building_shot += shot.from_building;
    return true;
}

Vec2 Timeline::ahead_of(int32_t slot, const Snapshot &in) const {
    if (slot >= 0 && size_t(slot) < ahead.size() && ahead[size_t(slot)] != Vec2()) return ahead[size_t(slot)];
    const double facing = in.facing[size_t(slot)];
    return {float(std::sin(facing)), float(std::cos(facing))};
}

// Not from its middle, but over the rail; its guns stand in a row along that.
void Timeline::leave_ship(Shot &shot, const Kind &ship) const {
    const Vec2 way = shot.to - shot.launch;
    if (way.length() < 2 * ship.half_length) return;
    const Vec2 toward = way.normalised(), bow = ahead_of(shot.shooter, *snapshot), side = bow.perpendicular();
    const double along = std::abs(bow.dot(toward)), across = std::abs(side.dot(toward));
    const double rail = std::min(0.8 * ship.half_length / std::max(along, 0.01), 0.9 * ship.half_width / std::max(across, 0.01));
    shot.launch += toward * rail;
    if (shot.weapon->guns <= 1) return;
    shot.next_gun = (across > along ? bow : side * 0.4) * (1.1 * ship.half_length / shot.weapon->guns);
}

double Timeline::bounded(double height) {
    if (height >= ShotArt::MIN_HEIGHT && height <= ShotArt::MAX_HEIGHT) return height;
    ++observed.height_rejected;
    return std::isfinite(height) && height > ShotArt::MAX_HEIGHT ? ShotArt::MAX_HEIGHT : 0.0;
}

Timeline::Height Timeline::source_height(const Event &told, bool from_building) {
    if (const double height = bounded(told.source_height); height > 0.0) {
        ++observed.explicit_height;
        return {height, Origin::TOLD};
    }
    return from_building ? building_muzzle(told.building) : Height{UNIT_BIRTH_HEIGHT, Origin::DEFAULT};
}

Timeline::Height Timeline::building_muzzle(int32_t building) {
    const Buildings &b = snapshot->buildings;
    ShotArt::Muzzle muzzle;
    if (building < 0 || building >= b.count() || !b.alive[size_t(building)] || !content) ++observed.building_lookup_failed;
    else muzzle = ShotArt::muzzle(content->buildings().text(b.type[size_t(building)], "id"), b.look[size_t(building)]);
    ++(muzzle.known ? observed.art_offset : observed.art_fallback);
    return {muzzle.height, muzzle.known ? Origin::BUILDING_TABLE : Origin::BUILDING_FALLBACK};
}

// Catapults and mangonels throw the same stones.
std::string_view Timeline::machine_of(const Shot &shot) const {
    const Kind *shooter = kind_of(shot.shooter);
    return shot.weapon->machine == "catapult" && shooter && shooter->id == "mangonel" ? shooter->id : shot.weapon->machine;
}

void Timeline::add_blast_of(const Shot &shot, const Kind *victim) {
    const WeaponWords &weapon = *shot.weapon;
    if (weapon.blast_size <= 0.0 || blasts.size() >= LIMIT) return;
    double height = shot.target_origin == Origin::PLANE ? shot.target_height : 0.0;
    if (weapon.blast == WeaponWords::FLAK) height = std::max(height, 0.8 * FLIGHT_HEIGHT);
    blasts.push_back({shot.to, shot.due, weapon.blast_size, height, weapon.blast, &weapon});
    blasts.back().on_deck = victim && victim->rig == Rig::SHIP;
}

Vec3 Timeline::arc(const Shot &shot, double seconds, double start_y, double end_y) {
    static constexpr double LIFT[WeaponWords::SHAPES] = {1.7, 1.5, 1.4, 1, 1, 0, 1, 0, 0, 0.6, 0.3, 0, 0, 0.25, 0};
    const double u = std::clamp((seconds - double(shot.birth) * DT) / std::max(0.1, shot.duration()), 0.0, 1.0);
    const double x = shot.launch.x, z = shot.launch.z, dx = shot.to.x - x, dz = shot.to.z - z;
    double y = 0.0;
    if (shot.weapon->shape == WeaponWords::BOMB) y = start_y + (end_y - start_y) * u * u;  // it falls
    else {
        const double lift = std::clamp(std::sqrt(dx * dx + dz * dz) * 0.16, 0.6, 4.0) * LIFT[shot.weapon->shape] * shot.weapon->lift;
        y = start_y + (end_y - start_y) * u + 4 * lift * u * (1 - u);
    }
    return {x + dx * u, y, z + dz * u};
}

// ---------- who attacked ----------
bool Timeline::attacked(const StepEvent &event) {
    const int32_t slot = event.subject.slot;
    const Kind *kind = kind_of(slot);
    if (!kind) return false;
    if (!kind->rams) {
        make_up_shot(slot, *kind, event);
        return strike(slot, *kind, event);
    }
    const Vec2 from = snapshot->position(slot);
    if (visible(from) && visible(event.position) && add(attacks, {from, event.position, last_step, slot})) ++observed.attack;
    return false;
}

void Timeline::make_up_shot(int32_t slot, const Kind &kind, const StepEvent &event) {
    if (kind.instant_speed <= 0.0) return;
    const auto miss = misses.find(slot);
    Shot shot;
    shot.from = shot.launch = snapshot->position(slot);
    shot.to = miss != misses.end() ? miss->second : event.position;
    shot.shooter = slot;
    shot.weapon = kind.weapon;
    if (!shot.from.is_finite() || !shot.to.is_finite()) return;
    const double distance = shot.from.distance_to(shot.to);
    shot.due = last_step + std::max<int64_t>(1, int64_t(std::ceil(distance / kind.instant_speed / 0.1)));
    // Who is missed is no target: what flies past a plane comes down.
    if (!add_shot(shot, Event(), miss != misses.end() ? -1 : event.raw.target)) return;

    Shot &made = shots.back();
    const Vec2 ahead = (shot.to - shot.from).normalised();
    if (kind.muzzle && made.source_origin == Origin::DEFAULT && distance > 1.0) {
        made.launch += ahead * kind.muzzle->z + ahead.perpendicular() * kind.muzzle->x;
        made.source_height = kind.muzzle->y - depth_of(slot), made.source_origin = Origin::MUZZLE;
        ++observed.muzzle_socket;
    } else if (const double reach = std::max(body_of(kind.rig).muzzle_ahead, kind.gun_ahead); reach > 0.0 && distance > 2 * reach)
        made.launch += ahead * reach;
}

bool Timeline::strike(int32_t slot, const Kind &kind, const StepEvent &event) {
    const Vec2 from = snapshot->position(slot), at = event.position;
    if (!kind.strikes || !from.is_finite() || !visible(at)) return false;
    const Kind *victim = kind_of(event.raw.target);
    const bool is_unit = event.raw.target >= 0 && event.raw.target < snapshot->unit_count();
    const Body &body = !is_unit ? BUILDING : body_of(victim ? victim->rig : Rig::HUMAN);
    const bool is_hard = victim && (victim->is_heavy || victim->rig == Rig::VEHICLE || victim->rig == Rig::SHIP);

    const double gap = from.distance_to(at);
    Vec2 point = at;
    if (gap > 0.01) {  // on the side of whoever strikes; a house's middle is far off, so it is met from there
        const Vec2 toward = (at - from) / gap;
        point = is_unit ? at - toward * std::min(body.blow_reach, 0.5 * gap) : from + toward * std::min(0.6 * gap, body.blow_reach);
    }
    if (is_unit) point += beside_of(event.raw.target);
    if (!add(blows, {point, from, last_step, body.blow_height - depth_of(event.raw.target), is_hard})) return false;
    ++observed.blow;
    return true;
}

// Somebody new may have his slot already. Then the step before knows what he was.
void Timeline::leave_wreck(const StepEvent &death, const Snapshot *before) {
    const Ref unit = death.subject;
    const auto has = [&](const Snapshot *in) {
        return in && kind_of(unit.slot, *in) && in->generation[size_t(unit.slot)] == unit.generation;
    };
    const Snapshot *in = has(snapshot.get()) ? snapshot.get() : has(before) ? before : nullptr;
    if (!in) return;
    const Kind *kind = kind_of(unit.slot, *in);
    const Body &body = body_of(kind->rig);
    const Vec2 at = in->position(unit.slot);
    if (body.wreck_size <= 0.0 || !visible(at)) return;
    Blast wreck{at + beside_of(unit.slot), last_step + body.wreck_delay, body.wreck_size, 0.0, WeaponWords::FIRE, nullptr};
    wreck.is_wreck = true, wreck.lies = kind->rig == Rig::VEHICLE;
    if (kind->rig == Rig::VEHICLE && kind->half_length == 0.0) wreck.breaks = true, wreck.lies = false;
    if (kind->rig == Rig::PLANE) wreck.glide = ahead_of(unit.slot, *in) * UnitDeaths::GLIDE_M, wreck.position += wreck.glide;
    if (kind->rig == Rig::SHIP) wreck.bow = ahead_of(unit.slot, *in) * kind->half_length;
    if (const std::optional<Vec2> place = resting_place ? resting_place(unit) : std::nullopt) wreck.position = *place;
    add(blasts, wreck);
}
