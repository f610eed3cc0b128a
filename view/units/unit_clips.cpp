#include "view/units/unit_clips.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "view/units/headings.h"
#include "view/units/unit_gait.h"

namespace {
constexpr double TURN_PER_STEP = 1.15, STRIKE_SLACK = 0.06, NEAR_M = 1.5;
constexpr int64_t ANSWER_STEPS = 3;
constexpr double AWAY_SQUARED = 0.04;  // nearer points have no direction

double modulo(double value, double by) {
    const double rest = std::fmod(value, by);
    return rest < 0.0 ? rest + by : rest;
}
double turn(double from, double to) { return wrapped(to - from); }

void face(double &facing, Vec2 from, std::optional<Vec2> to) {
    if (to && from.distance_squared_to(*to) > AWAY_SQUARED) facing = std::atan2(double(to->x) - from.x, double(to->z) - from.z);
}

// Neighbours don't move as one.
double phase_of(Ref unit) { return double((unit.slot * 5 + unit.generation * 3) & 7) * 0.125; }

// What a citizen does with his hands.
int work_clip(const MotionSpec &spec, const MatchState &match, size_t slot) {
    const char *name = "work";
    const int32_t target = match.task_target[slot];
    switch (match.task[slot]) {
    case Task::BUILD:
    case Task::REPAIR: name = "build"; break;
    case Task::FARM: name = "harvest"; break;
    case Task::GATHER:
        if (match.task_target_kind[slot] == TargetKind::FOREST) name = "chop";
        else if (size_t(target) < match.site_kind.size()) {
            constexpr const char *BY_SITE[] = {"pick", "hunt", "work", "mine", "mine", "mine"};
            name = BY_SITE[std::min<size_t>(match.site_kind[size_t(target)], 5)];
        }
        break;
    default: break;
    }
    const int found = spec.slot(name), work = spec.slot("work");
    return found >= 0 ? found : work >= 0 ? work : spec.by_animation[0];
}

// The nearest point of its walls; a field's worker stands in it and has none before him.
std::optional<Vec2> wall_before(const Snapshot &s, const std::vector<Vec2> &sizes, int32_t building, Vec2 here) {
    const std::optional<Vec2> middle = target_position(s, building_target(building));
    const size_t type = middle ? size_t(s.buildings.type[size_t(building)]) : sizes.size();
    if (type >= sizes.size()) return middle;
    const Vec2 half = sizes[type] / 2, low = *middle - half, high = *middle + half;
    const Vec2 wall{std::clamp(here.x, low.x, high.x), std::clamp(here.z, low.z, high.z)};
    return wall.distance_squared_to(here) < 0.01f ? middle : wall;
}

std::optional<Vec2> work_target(const Snapshot &s, const MapData *map, const std::vector<Vec2> &building_sizes, size_t slot) {
    const int32_t target = s.match.task_target[slot];
    if (target < 0) return {};
    switch (s.match.task_target_kind[slot]) {
    case TargetKind::FOREST:
        if (map && target < map->cell_count()) return map->cell_centre(target);
        return {};
    case TargetKind::SITE:
        if (size_t(target) < s.match.site_position.size()) return s.match.site_position[size_t(target)];
        return {};
    case TargetKind::BUILDING: return wall_before(s, building_sizes, target, s.position(int32_t(slot)));
    default: return {};
    }
}
}  // namespace

// A hash, so that the same unit does the same on every machine.
int64_t UnitClips::fidget_roll(int32_t slot, int32_t generation, int64_t step) {
    const auto times = [](int64_t a, uint64_t b) { return uint64_t(a) * b; };  // wraps
    int64_t h = int64_t(times(slot, 374761393) + times(generation, 668265263) + times(step, 1274126177));
    h = int64_t(times(h ^ h >> 15, 2246822519));
    h = int64_t(times(h ^ h >> 13, 3266489917));
    return (h ^ h >> 16) & 2147483647;
}
int64_t UnitClips::fidget_wait(int32_t slot, int32_t generation, int64_t step, int64_t from, int64_t to) {
    return from + fidget_roll(slot, generation, step) % (to - from + 1);
}

void UnitClips::clear() {
    states.clear();
    last_step = -1;
}

void UnitClips::advance(const Snapshot &snapshot, const MapData *map, const std::vector<std::vector<int32_t>> &slots_by_role) {
    const int64_t steps = last_step < 0 ? 1 : std::clamp<int64_t>(snapshot.step - last_step, 1, 10);
    last_step = snapshot.step;
    base = double(snapshot.step - 1) * DT;
    if (states.size() < size_t(snapshot.unit_count())) states.resize(size_t(snapshot.unit_count()));
    for (State &state : states)
        if (!std::exchange(state.live, false)) state.generation = -1;  // who comes back out of the fog begins anew
    for (size_t role = 0; role < slots_by_role.size(); ++role)
        if (const MotionSpec *spec = motion.of(int(role)))
            for (const int32_t slot : slots_by_role[role]) update(snapshot, map, *spec, slot, steps);
}

// Something to do while there is nothing to do. Whether the unit is at it; then the clip shows it.
static bool fidgets(UnitClips::State &state, const MotionSpec &spec, int32_t slot, int32_t generation, int64_t step, int &clip) {
    const auto is_fidget = [&](const MotionSpec::Fidget &fidget) { return fidget.slot == state.clip; };
    if (state.fidget_until > step && std::any_of(spec.fidgets.begin(), spec.fidgets.end(), is_fidget)) {
        clip = state.clip;
        return true;
    }
    if (state.fidget_next < 0) state.fidget_next = step + UnitClips::fidget_wait(slot, generation, step, 20, 160);
    if (step < state.fidget_next) return false;
    const MotionSpec::Fidget &fidget = spec.fidgets[size_t(UnitClips::fidget_roll(slot, generation, step)) % spec.fidgets.size()];
    clip = fidget.slot;
    state.fidget_until = step + fidget.steps;
    state.fidget_next = state.fidget_until + UnitClips::fidget_wait(slot, generation, step + 1, 60, 200);
    return true;
}

// Whoever has answered an order with a larger turn than the match makes in a step waits for it. Where he looks meanwhile.
static double turn_after_answer(UnitClips::State &state, Vec2 here, double wanted, double moved, int64_t step) {
    double goal = wanted;
    face(goal, here, state.answer_goal);
    if (std::abs(turn(state.facing, goal)) >= std::abs(turn(wanted, goal))) return wanted;
    if (moved < 0.01) state.answer_until = step + 1;  // it turns on the spot for more than a step
    return state.facing;
}

// Stage by stage, each overruling the ones before it. Their order matters.
void UnitClips::update(const Snapshot &snapshot, const MapData *map, const MotionSpec &spec, int32_t slot, int64_t steps) {
    const size_t i = size_t(slot);
    const int32_t generation = snapshot.generation[i];
    const int64_t step = snapshot.step;
    const Vec2 here = snapshot.position(slot);
    State &state = states[i];
    const bool known = state.generation == generation;
    if (!known) state = State();
    state.role = spec.role;
    const int idle = spec.by_animation[0], jog = spec.by_animation[1];
    const double jog_speed = spec.speeds[size_t(jog)];

    // What the match says.
    int clip = spec.by_animation[std::min<size_t>(size_t(snapshot.animation[i]), 5)];
    if (clip < 0) clip = work_clip(spec, snapshot.match, i);
    const auto shown = sheet.find(slot);
    const bool on_sheet = shown != sheet.end();
    if (on_sheet) clip = shown->second;
    double start = double(snapshot.animation_start_step[i] - 1) * DT;
    double wanted = snapshot.facing[i];
    bool on_time = on_sheet;

    // An order that the match will carry out in a moment.
    const bool answers = state.answer_until >= 0;
    if (answers && (step > state.answer_until || clip != idle)) state.answer_until = -1;
    else if (answers) {
        clip = jog;
        on_time = true;
        face(wanted, here, state.answer_goal);
    }

    const bool idles = clip == idle && !on_sheet && !spec.fidgets.empty();
    if (!idles) state.fidget_next = -1;
    bool busy = idles && fidgets(state, spec, slot, generation, step, clip);  // while this holds, only a reaction replaces the clip

    // A blow is drawn so that it lands when the match says.
    UnitBlows::Landing landing;
    if (clip == spec.strike) landing = blows.landing(slot, generation, step);
    const FightMoves::Strike strike = FightMoves::blow(spec.fight, spec.contact, clip, known ? state.clip : -1, slot, generation, landing.step);
    clip = strike.clip;
    const bool striking = clip == spec.strike || spec.fight.is_blow(clip), announced = landing.step >= 0;

    // Until it is announced the fighter stands as after his last one. Else he would strike the air, or shoot no arrow.
    if (striking && !announced && strike.contact >= 0.0 && !on_sheet) start = base - spec.length(clip);

    // Fighters look at their enemy, workers at their work.
    if (!striking) state.foe = Foe();
    else if (announced) state.foe = landing.foe;
    if (striking) face(wanted, here, state.foe.position(snapshot));
    else if (spec.work >> clip & 1) face(wanted, here, work_target(snapshot, map, building_sizes, i));

    const double moved = known ? double(state.position.distance_to(here)) / double(steps) : 0.0;
    state.position = here;
    const UnitGait::Choice gait = UnitGait::pick(clip, spec.ready.gait_of(state.clip), state.still, moved, known,
                                                 {idle, jog, spec.by_animation[5], spec.walk}, on_time ? 0.0 : jog_speed);
    clip = gait.clip, state.still = known ? gait.still : 0;

    const bool walks = snapshot.animation[i] == Anim::WALK || snapshot.animation[i] == Anim::CARRY;
    if (!known) state.facing = wanted;
    else if (walks && answers) wanted = turn_after_answer(state, here, wanted, moved, step);
    else if (walks && (spec.is_gait(state.clip) || state.still > 0)) wanted = bent(state.facing, wanted);
    const double turn_limit = TURN_PER_STEP * double(steps), way = std::clamp(turn(state.facing, wanted), -turn_limit, turn_limit);
    state.facing_before = state.facing;
    state.facing = wrapped(state.facing + way);

    // Feet that stand don't slide round.
    if ((clip == idle || state.still > 0) && !busy && !on_sheet && jog_speed > 0.0 && UnitGait::turn_step(way)) {
        clip = spec.walk >= 0 ? spec.walk : jog;
        on_time = true;
    }

    const bool engaged = is_fight(snapshot.unit_order[i]) || snapshot.target[i] != -1;
    const WeaponReady::Choice ready = WeaponReady::pick(clip, spec.ready, engaged, !known, state.ready_until, step);
    clip = ready.clip, state.ready_until = ready.until;

    const FightMoves::Reaction reaction = fights.react(spec.fight, slot, generation, step, clip, moved, landing.step);
    clip = reaction.clip, busy |= reaction.reacting;

    // From here on the clip is settled: does it go on, or begin anew?
    bool anew = !known || clip != state.clip || reaction.begins;  // thrown down once more
    double phase = on_sheet ? 0.0 : phase_of({slot, generation});
    if (busy) start = base, phase = 0.0;
    else if (announced && strike.contact >= 0.0) {
        const double contact_at = base + double(landing.step - step) * DT, off = std::abs(into(state, contact_at) - strike.contact);
        anew |= std::min(off, std::abs(spec.length(clip) - off)) > STRIKE_SLACK;
        start = contact_at - strike.contact, phase = 0.0;
    }
    play(state, spec, clip, anew, start, phase, step);
    state.generation = generation;
    state.live = true;
    state.on_time = on_time;
    state.advance = spec.is_gait(clip) ? UnitGait::advance(moved, spec.speeds[size_t(clip)], on_time) : DT;
    set_code(state, step);
}

// Leads the clip to the base, or begins another there.
void UnitClips::play(State &state, const MotionSpec &spec, int clip, bool anew, double start, double phase, int64_t step) {
    const bool was_gait = spec.is_gait(state.clip);
    const double old_length = spec.length(state.clip), length = spec.length(clip);
    const double reached = was_gait ? modulo(state.into + state.advance, old_length) : into(state, base);
    if (!anew) {
        state.into = reached;
        return;
    }
    if (state.generation < 0) state.previous = clip;  // nobody saw him before
    else {
        // A change that began a step ago hardly shows yet: he goes on from where he still is.
        if (state.changed == step - 1) state.previous_into += DT;
        else state.previous_into = reached, state.previous = state.clip;
        state.changed = step;
    }
    state.clip = clip;
    state.start = start;
    state.phase = phase;
    // From gait to gait the stride goes on.
    state.into = spec.is_gait(clip) ? modulo((was_gait ? reached / old_length : phase) * length, length) : into(state, base);
}

double UnitClips::into(const State &state, double at) const {
    const MotionSpec &spec = *motion.of(state.role);
    const double length = spec.length(state.clip);
    if (spec.is_gait(state.clip)) return modulo(state.into + std::clamp((at - base) / DT, 0.0, 1.0) * state.advance, length);
    const double elapsed = at - state.start;
    if (spec.once >> state.clip & 1) return std::min(elapsed, length);  // below 0 it is about to begin
    return modulo(elapsed + state.phase * length, length);
}

void UnitClips::set_code(State &state, int64_t step) {
    const int64_t since = step - state.changed;
    state.code = ClipCode::pack(state.clip, since >= 0 && since < ClipCode::BLEND_STEPS ? int(since) + 1 : 0, state.previous, state.on_time);
}

bool UnitClips::answer(const Snapshot &snapshot, Ref unit, Vec2 goal, double range_m, bool fights_there, double alpha, int64_t delay) {
    if (!live(unit.slot) || states[size_t(unit.slot)].generation != unit.generation) return false;
    State &state = states[size_t(unit.slot)];
    const Vec2 here = snapshot.position(unit.slot);
    const double distance = here.distance_to(goal);
    if (distance < 0.2) return false;
    // While an order travels, whoever is busy goes on, and so does who need not leave his place.
    const bool near = distance <= std::max(NEAR_M, range_m);
    if (delay > 0 && (near || snapshot.animation[size_t(unit.slot)] != Anim::IDLE)) return false;

    // What is shown at this moment stays; the rest of the step completes the turn.
    const double left = std::max(0.05, 1.0 - alpha), shown = state.facing_before + turn(state.facing_before, state.facing) * alpha;
    const double limit = TURN_PER_STEP * left,
                 way = std::clamp(turn(shown, std::atan2(double(goal.x) - here.x, double(goal.z) - here.z)), -limit, limit);
    state.facing = shown + way;
    state.facing_before = state.facing - way / left;
    if (near) return true;

    const MotionSpec &spec = *motion.of(state.role);
    int clip = spec.by_animation[1];
    if (fights_there) {
        const WeaponReady::Choice ready = WeaponReady::pick(clip, spec.ready, true, false, state.ready_until, snapshot.step);
        clip = ready.clip, state.ready_until = ready.until;
    }
    state.answer_until = snapshot.step + std::max(ANSWER_STEPS, delay + 1);
    state.answer_goal = goal;
    if (state.clip == clip) return true;
        state.previous_into = into(state, base);
    state.previous = state.clip;
    state.changed = snapshot.step;
    state.clip = clip;
    state.start = base + alpha * DT;
    state.phase = phase_of(unit);
    state.into = state.phase * spec.length(clip);
    state.on_time = true;
    state.advance = DT;
    state.still = 0;
    set_code(state, snapshot.step);
    return true;
}
