/*
 * Watches a scripted opening step by step and gathers the evidence for a report. observe() is the
 * way in, once for each completed step: it passes the snapshot to the policy's orders, then
 * updates milestones, timeline, the watches for standstill and spacing, and the resource account.
 * Tracks, close pairs and the advance payments of the last step are carried over to the next, so
 * the steps must come in order and without gaps. report() changes nothing; it joins what was
 * gathered with the policy's own records.
 */
#include "play/trials/opening_observer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/core/check.h"
#include "engine/core/json.h"
#include "play/trials/records.h"
#include "sim/buildings/standing.h"

static double seconds_of(int64_t step) { return double(step) * DT; }

// Each number becomes a double, so integer and float columns come out alike in the record.
template <class Numbers> static Value listed(const Numbers &numbers) {
    Value::List list;
    for (const auto number : numbers) list.push_back(double(number));
    return list;
}

// Counts everything afresh from the snapshot and leaves the observer as it was, so it serves the
// timeline, the twentieth minute and the final state alike.
Value::Dict OpeningObserver::state(const Snapshot &s) const {
    const MatchState &m = s.match;
    // Whoever is_citizen turns down is counted as a soldier, whatever his kind.
    int64_t citizens = 0, soldiers = 0;
    for (size_t i = 0; i < size_t(s.unit_count()); ++i)
        if (s.alive[i] && s.owner[i] == PLAYER) ++(is_citizen(s.type[i]) ? citizens : soldiers);
    const Buildings &b = s.buildings;
    struct Count {
        int32_t finished = 0, foundations = 0, growing = 0;
    };
    OrderedMap<std::string, Count> counts;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        // The type indexes the table of ids below, so a building with a negative type has to be
        // passed over first.
        if (!b.alive[i] || b.owner[i] != PLAYER || b.type[i] < 0) continue;
        Count &count = counts[content->buildings().ids[size_t(b.type[i])]];
        ++(b.finished(slot) ? count.finished : count.foundations);
        // Growing is counted on top of the other two, not beside them: two finished houses of
        // which one grows give finished 2 and growing 1.
        count.growing += b.growth_started[i] != 0;
    }
    Value::Dict buildings;
    for (const auto &entry : counts)
        buildings[entry.key] =
            Value::Dict{{"finished", entry.value.finished}, {"foundations", entry.value.foundations}, {"growing", entry.value.growing}};
    // Cuts the player's own stretch out of a column that holds RESOURCES numbers for each player
    // in turn.
    const auto five = [](const auto &column) { return listed(std::span(column).subspan(size_t(PLAYER) * RESOURCES, RESOURCES)); };
    return {{"step", s.step},
            {"seconds", seconds_of(s.step)},
            {"citizens", citizens},
            {"soldiers", soldiers},
            {"population", m.population[PLAYER]},
            {"cap", m.population_limit[PLAYER]},
            {"resources", five(m.resources)},
            {"age", m.age[PLAYER]},
            {"buildings", std::move(buildings)},
            {"actual_citizens_per_resource", five(m.citizens_per_resource)},
            {"idle_citizens", m.idle_citizens[PLAYER]},
            {"advance_progress", double(m.advance_progress[PLAYER])}};
}

// The orders take in the snapshot before the milestones are marked, because mark_click() reads
// their ledger.
void OpeningObserver::observe(const Snapshot &s, OpeningPolicy &policy) {
    // A second call for the same step would count close pairs and paid births twice.
    ASSERT(s.step != last_step, "Observer consumes each completed boundary once");
    last_step = s.step;
    policy.orders.observe(s);
    mark_milestones(s, policy);
    // Step 0 qualifies too, so a run watched from its start has its opening state as the first
    // row.
    if (s.step % 300 == 0) {
        timeline.push_back(state(s));
        if (talks) std::printf("OPENING %s\n", write_json(timeline.back()).c_str());
    }
    // Taken on this one step alone; it stays empty when the run ends sooner.
    if (s.step == SPACING_WATCH_STEPS) minute20 = state(s);
    if (s.step <= STALL_WATCH_STEPS) monitor(s, policy);
    if (s.step <= SPACING_WATCH_STEPS) spacing(s);
    // Runs for the whole match, unlike the two watches above: births and reached ages show only in
    // the events of their own step, and a missed one would leave its price out of the sum for
    // good.
    resource_account(s);
}

// Milestones.

void OpeningObserver::mark(const std::string &name, const Snapshot &s, Ref ref) {
    // The first mark stands. Callers may therefore repeat it on each step for as long as the
    // condition holds. A ref with a negative slot, for a milestone that belongs to nobody, is
    // written as an empty dictionary.
    if (Value &milestone = milestones[name]; milestone.is_null())
        milestone =
            Value::Dict{{"seconds", seconds_of(s.step)}, {"event_step", s.step}, {"ref", ref.slot < 0 ? Value(Value::Dict()) : Records::of(ref)}};
}

// Dates the advance by the order and not by its arrival in the queue. With the order in the ledger
// at step 4000 and the advance first seen at 4003, seconds stands for 4000, while
// application_seconds and event_step stand for 4003.
void OpeningObserver::mark_click(const Snapshot &s, const OpeningPolicy &policy, Ref town) {
    // mark() stores under the same key, so this reference shows the new record after the call
    // below.
    Value &milestone = milestones["bronze_click"];
    if (!milestone.is_null()) return;
    mark("bronze_click", s, town);
    const auto &ledger = policy.orders.ledger;
    // Takes the earliest attempt in the ledger with an empty reason. The type is tested before the
    // building is dereferenced, since only an advance is expected to name one here.
    const auto click = std::find_if(ledger.begin(), ledger.end(), [town](const OpeningOrders::Attempt &attempt) {
        return attempt.reason.empty() && attempt.command.type == Action::ADVANCE && *attempt.command.building == town;
    });
    // With no such order the milestone keeps the step on which the advance was seen.
    if (click == ledger.end()) return;
    Value::Dict &record = *milestone.as<Value::Dict>();
    record["seconds"] = seconds_of(click->step);
    record["application_seconds"] = seconds_of(s.step);
    record["note"] = "Click confirmed by actual paid shared queue; FIFO arrival delay includes current citizen and any waiting citizen.";
}

// Runs on each step, and several signs may lead to one milestone; since mark() keeps the first,
// the order of the lines below decides which ref is recorded when two signs fall in the same step.
void OpeningObserver::mark_milestones(const Snapshot &s, const OpeningPolicy &policy) {
    const OpeningPolicy::Slots citizens = policy.citizens(s), towns = policy.buildings(s, "town_centre", true),
                               barracks = policy.buildings(s, "barracks", true);
    // Thresholds are tested one by one, so a first look at 23 citizens marks both 10 and 20. The
    // ref is the last citizen in the policy's list.
    for (const size_t count : {10, 20, 30})
        if (citizens.size() >= count) mark("citizens" + std::to_string(count), s, OpeningOrders::unit(s, citizens.back()));
    if (towns.size() >= 2) mark("second_tc", s, OpeningOrders::building(s, towns[1]));
    if (!barracks.empty()) mark("barracks", s, OpeningOrders::building(s, barracks[0]));
    // Comes before the events, so if age and event appear together the milestone has no ref.
    if (s.match.age[PLAYER] > OpeningRules::STONE_AGE) mark("bronze_arrival", s);
    for (const StepEvent &event : s.events) {
        if (event.player != PLAYER) continue;
        if (event.kind == EventKind::AGE_REACHED) mark("bronze_arrival", s, event.subject);
        if (event.kind == EventKind::SETTLEMENT_GREW) mark("second_tc", s, event.subject);
    }
    // Looks at each place of the queue, not just the front, so an advance that still waits behind
    // a citizen counts as clicked.
    for (const int32_t town : towns)
        for (size_t i = size_t(town * QUEUE_LENGTH); i < size_t((town + 1) * QUEUE_LENGTH); ++i)
            if (s.buildings.queue_kind[i] == QueueKind::ADVANCE) mark_click(s, policy, OpeningOrders::building(s, town));
    // A running advance that no queue above has shown is credited to the first finished town
    // centre.
    if (s.match.advance_progress[PLAYER] >= 0 && !towns.empty()) mark_click(s, policy, OpeningOrders::building(s, towns[0]));
}

// Who stands still or where nobody can.

const char *OpeningObserver::misplaced(const Snapshot &s, Vec2 at, const std::set<int32_t> &solid) const {
    // The tests go from the map's edge inwards, and the first that fits gives the reason; null
    // means the place is fine.
    const float size = float(width * CELL_SIZE);
    // Written as a negation so that a coordinate that is not a number also counts as off the map.
    // It must come before the cell is worked out, which would otherwise index outside the terrain.
    if (!(at.x >= 0 && at.z >= 0 && at.x < size && at.z < size)) return "out_of_map";
    // Cells are 2 m wide and numbered row by row: with a width of 192, x 5 and z 3 give 1 * 192 +
    // 2 = 194.
    const int32_t cell = int32_t(at.z / 2) * width + int32_t(at.x / 2);
    const uint8_t ground = terrain[size_t(cell)];
    if (ground == MapData::DEEP || ground == MapData::ROCK) return "deep_water_or_rock";
    // A forest cell whose wood is used up may be walked on.
    if (ground == MapData::FOREST && s.match.forest_wood[size_t(cell)] > 0) return "live_forest";
    return solid.count(cell) ? "own_solid_footprint" : nullptr;
}

// Tells whether standing still has a good reason: rest, a fight, settling down, or work within
// reach of a target that still exists. monitor() restarts the unit's clock whenever this is true.
bool OpeningObserver::may_stand(const Snapshot &s, const OpeningPolicy &policy, int32_t unit) const {
    const size_t i = size_t(unit);
    const MatchState &m = s.match;
    const Buildings &b = s.buildings;
    const Task task = m.task[i];
    const Anim shown = s.animation[i];
    const int32_t target = m.task_target[i];
    const auto within = [at = s.position(unit)](Vec2 place, double metres) { return double(at.distance_to(place)) <= metres; };
    if ((task == Task::IDLE || task == Task::SHELTER) && shown == Anim::IDLE) return true;
    if (task == Task::FIGHT && shown == Anim::ATTACK) return true;
    // The column may be shorter than the list of units, hence the test of its size.
    if (i < s.idle_settling.size() && s.idle_settling[i]) return true;
    // From here on only work at a real target counts. A unit that shows walking or carrying is not
    // excused, whatever its task.
    if (shown != Anim::GATHER || target < 0) return false;
    const size_t t = size_t(target);
    switch (m.task_target_kind[i]) {
    case TargetKind::SITE:
        // The site must still hold something and lie within 8 m: work on an empty one, or from 9 m
        // away, is no excuse.
        return task == Task::GATHER && t < m.site_amount.size() && m.site_amount[t] > 0 && within(m.site_position[t], 8);
    case TargetKind::FOREST:
        return task == Task::GATHER && t < m.forest_wood.size() && m.forest_wood[t] > 0 && within(policy.cell_pos(target), 8);
    case TargetKind::BUILDING:
        // The generation makes sure that it is still the same building and not a later one in the
        // same slot. Reach grows with size: a radius of 3 m allows 7 m from the centre.
        return (task == Task::BUILD || task == Task::REPAIR || task == Task::FARM) && stands(s.buildings, {target, m.task_target_generation[i]}) &&
               within(b.position[t], double(b.radius[t]) + 4);
    default: return false;
    }
}

// Keeps one track for each of the player's units: where it stood, and since when nothing has
// excused it. Good reasons move the start of the track to the present step, so the age of a track
// is the length of the standstill.
void OpeningObserver::monitor(const Snapshot &s, const OpeningPolicy &policy) {
    const Buildings &b = s.buildings;
    const MatchState &m = s.match;
    // Gathered once per step, ahead of the units, because each of them is looked up in it.
    std::set<int32_t> solid;
    const int32_t gate = content->buildings().index_of("gate");  // solid, but open to its own people
    for (int32_t slot = 0; slot < b.count(); ++slot)
        if (b.alive[size_t(slot)] && b.owner[size_t(slot)] == PLAYER && b.solid[size_t(slot)] && b.type[size_t(slot)] != gate)
            for (const int32_t cell : b.cells(slot)) solid.insert(cell);
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        if (!s.alive[i] || s.owner[i] != PLAYER) continue;
        const Vec2 at = s.position(slot);
        const Ref ref = OpeningOrders::unit(s, slot);
        const std::string key = OpeningOrders::key(ref);
        // A unit gives a new row for each step it stays in a wrong place, until MOST_RECORDS is
        // reached.
        if (const char *reason = misplaced(s, at, solid); reason && invalid_positions.size() < MOST_RECORDS)
            invalid_positions.push_back(Value::Dict{{"step", s.step}, {"ref", Records::of(ref)}, {"position", at},
                                                    {"cell", int32_t(at.z / 2) * width + int32_t(at.x / 2)}, {"reason", reason}});
        const Task task = m.task[i];
        const double cargo = double(m.carried_amount[i]);
        const Track now{at, s.step, task, m.task_target[i], cargo};
        // A unit seen for the first time only starts its track; there is nothing yet to compare it
        // with.
        Track *track = tracks.find(key);
        if (!track) {
            tracks[key] = now;
            continue;
        }
        const Anim shown = s.animation[i];
        // A carrier who stands still while his load shrinks is emptying it, and that is not a
        // stall.
        const bool unloads = task == Task::CARRY_BACK && shown == Anim::IDLE && cargo < track->cargo;
        // A standing unit counts as wanting to move when its task is work or travel, even if its
        // animation does not show it.
        const bool means_to_move =
            shown == Anim::WALK || shown == Anim::CARRY || (task != Task::IDLE && task != Task::FIGHT && task != Task::SHELTER);
        // Measured from where the track began, not from the last step, so slow creeping adds up:
        // 0.02 m a step passes 0.05 m on the third step and restarts the track.
        const bool moved = double(at.distance_to(track->position)) >= 0.05 || task != track->task || m.task_target[i] != track->target;
        if (moved || unloads || !means_to_move || may_stand(s, policy, slot)) *track = now;
        // Refreshed even when the rest of the track is kept, since the test for unloading compares
        // with the step before.
        track->cargo = cargo;
        const double seconds = seconds_of(s.step - track->since);
        longest_stall = std::max(longest_stall, seconds);
        // The half rounds to the nearest whole step, so that a quotient of 29.9999 gives 30 and
        // not 29. The standstill has to be longer than the limit, not equal to it.
        if (s.step - track->since <= int64_t(STALL_SECONDS / DT + 0.5)) continue;
        // One record for each unit, written again on each step past the limit. Its seconds keep
        // the longest standstill, while the other fields tell of the latest one.
        Stall &stall = stalls[key];
        stall.seconds = std::max(stall.seconds, seconds);
        const OpeningOrders::Intent *intent = policy.orders.intents.find(key);
        stall.record = {{"ref", Records::of(ref)},
                        {"seconds", stall.seconds},
                        {"step", s.step},
                        {"start_step", track->since},
                        {"position", at},
                        {"task", int(task)},
                        {"target_kind", int(m.task_target_kind[i])},
                        {"target", m.task_target[i]},
                        {"target_generation", m.task_target_generation[i]},
                        {"animation", int(shown)},
                        {"intent", intent ? Value(Value::Dict{{"step", intent->step}, {"command", intent->command.to_value()}}) : Value(Value::Dict())},
                        {"reason", "unexplained_mover_stagnation"}};
    }
}

// Finds pairs of the player's units that stay closer than 0.3 m. Passing contact is only measured;
// a spell of SPELL_STEPS makes a violation, counted once however long it goes on.
void OpeningObserver::spacing(const Snapshot &s) {
    // The small margin keeps a pair that stands at 0.3 m, give or take rounding, from counting as
    // close.
    static constexpr double CLOSE = 0.3 * 0.3 - 0.000001;  // squared metres
    static constexpr int64_t SPELL_STEPS = 30;
    struct Body {
        Vec2 at;
        bool works = false;
        Ref ref;
    };
    std::vector<Body> bodies;
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        const size_t i = size_t(slot);
        if (!s.alive[i] || s.owner[i] != PLAYER) continue;
        const Task task = s.match.task[i];
        // The range relies on the order of the Task values: whatever lies between GATHER and FARM
        // counts as work. Only citizens can be exempt, so a soldier with such a task is still
        // measured.
        const bool works = (task >= Task::GATHER && task <= Task::FARM) || task == Task::ENTER;
        bodies.push_back({s.position(slot), works && is_citizen(s.type[i]), OpeningOrders::unit(s, slot)});
    }
    OrderedMap<std::string, Pair> close;
    // Kept in metres between steps and squared here, so that the loop needs no square root for
    // each pair.
    double least = minimum_spacing * minimum_spacing;
    // Each pair is met once, b always being after a; 50 units make 1225 pairs a step.
    for (size_t a = 0; a < bodies.size(); ++a)
        for (size_t b = a + 1; b < bodies.size(); ++b) {
            const double squared = double(bodies[a].at.distance_squared_to(bodies[b].at));
            // Comes before the exemption, so the least distance includes people at work.
            least = std::min(least, squared);
            if (bodies[a].works || bodies[b].works) {
                // Counts pairs with a worker on each step, near or far, as the distance has not
                // been tested yet.
                ++spacing_exempt_pairs;
                continue;
            }
            if (squared >= CLOSE) continue;
            const std::string first = OpeningOrders::key(bodies[a].ref), second = OpeningOrders::key(bodies[b].ref);
            // The smaller key goes first, so a pair keeps its name when its units change places in
            // the list.
            const std::string key = std::min(first, second) + "|" + std::max(first, second);
            Pair pair{s.step, s.step, false};
            // A spell goes on only if the pair was close in the step just before; otherwise it
            // starts anew. The counted flag goes along, or a long spell would be a new violation
            // on each step.
            if (const Pair *before = pairs.find(key); before && before->last_step == s.step - 1)
                pair.since = before->since, pair.counted = before->counted;
            const double seconds = seconds_of(s.step - pair.since);
            ++spacing_raw_frames;
            spacing_longest_seconds = std::max(spacing_longest_seconds, seconds);
            // A spell that starts at step 100 is counted at step 130. The count goes on after the
            // list of records is full.
            if (s.step - pair.since >= SPELL_STEPS && !pair.counted) {
                pair.counted = true;
                ++spacing_violation_count;
                if (spacing_violations.size() < MOST_RECORDS)
                    spacing_violations.push_back(Value::Dict{{"step", s.step},
                                                             {"first", Records::of(bodies[a].ref)},
                                                             {"second", Records::of(bodies[b].ref)},
                                                             {"metres", std::sqrt(squared)},
                                                             {"seconds", seconds}});
            }
            close[key] = pair;
        }
    minimum_spacing = std::sqrt(least);
    // Only pairs that are close now are kept. One that parted is forgotten, which ends its spell
    // and keeps the map small.
    pairs = std::move(close);
}

// What is on the map, in stores and on backs, and what was paid, must add up to what there was.
void OpeningObserver::resource_account(const Snapshot &s) {
    // The order must be that of the resource indexes, as the price of resource r is read under
    // NAMES[r].
    static constexpr const char *NAMES[] = {"cost.food", "cost.wood", "cost.stone", "cost.gold", "cost.iron"};
    static constexpr double TOLERANCE = 0.001;
    const MatchState &m = s.match;
    const Buildings &b = s.buildings;
    // Four places where goods can be, each summed over all players, because sites and forest
    // belong to nobody.
    Amounts natural{}, cargo{}, stored{}, dropped{};
    for (size_t i = 0; i < m.site_amount.size(); ++i) natural[size_t(OpeningRules::RESOURCE_OF[m.site_kind[i]])] += double(m.site_amount[i]);
    for (size_t i = 0; i < m.forest_wood.size(); ++i) natural[WOOD] += double(m.forest_wood[i]);
    bool farming = false;
    for (size_t i = 0; i < size_t(s.unit_count()); ++i) {
        if (!s.alive[i]) continue;
        // Set by a single farmer of either side, and anew on each step, so the verdict follows the
        // latest step.
        farming |= m.task[i] == Task::FARM;
        // A negative kind means that the unit carries nothing.
        if (m.carried_kind[i] >= 0) cargo[size_t(m.carried_kind[i])] += double(m.carried_amount[i]);
    }
    // The remainder folds the players' columns together: with five resources, entry 7 is the
    // second player's resource 2.
    for (size_t i = 0; i < m.resources.size(); ++i) stored[i % RESOURCES] += double(m.resources[i]);
    for (size_t i = 0; i < s.dropped_cargo.size(); ++i) dropped[i % RESOURCES] += s.dropped_cargo[i];

    // The first call sets the total that later steps are measured against. Nothing may have been
    // paid by then, since payments are not part of it and would show as a surplus. The units alive
    // now are remembered so that they are not charged as bought.
    if (!accounted) {
        accounted = true;
        for (size_t r = 0; r < RESOURCES; ++r) initial_total[r] = natural[r] + stored[r] + cargo[r] + dropped[r];
        for (int32_t slot = 0; slot < s.unit_count(); ++slot)
            if (s.alive[size_t(slot)]) initial_units.insert(OpeningOrders::key(OpeningOrders::unit(s, slot)));
    }
    for (const StepEvent &event : s.events) {
        if (s.step < 1) break;
        // A finished advance has left the queue and taken its payment with it, so the sum held
        // there one step earlier is moved to what is paid for good.
        if (event.kind == EventKind::AGE_REACHED)
            for (size_t r = 0; r < RESOURCES; ++r) completed_paid[r] += previous_advance_paid[r];
        // A trained unit has left its queue as well and is charged at its price, unless it was
        // there from the start.
        if (event.kind != EventKind::UNIT_TRAINED || initial_units.count(OpeningOrders::key(event.subject))) continue;
        // The id in the event comes first; the living unit is asked only when the table does not
        // know that id.
        int32_t type = content->units().index_of(event.raw.id);
        if (type < 0 && s.lives(event.subject)) type = s.type[size_t(event.subject.slot)];
        for (size_t r = 0; r < RESOURCES; ++r) completed_paid[r] += content->units().number(NAMES[r], type);
    }
    // Starts from what is paid for good and adds what living buildings still hold for their
    // foundations and queues.
    Amounts paid = completed_paid, advances{};
    for (size_t i = 0; i < size_t(b.count()); ++i) {
        if (!b.alive[i]) continue;
        for (size_t r = 0; r < RESOURCES; ++r) {
            paid[r] += double(b.foundation_paid[i * RESOURCES + r]);
            // Each queue place holds RESOURCES numbers in a row: with five resources, place 7
            // keeps its wood, resource 1, at entry 36.
            for (size_t q = i * QUEUE_LENGTH; q < (i + 1) * QUEUE_LENGTH; ++q) {
                const double held = double(b.queue_paid[q * RESOURCES + r]);
                paid[r] += held;
                if (b.queue_kind[q] == QueueKind::ADVANCE) advances[r] += held;
            }
        }
    }
    // Kept for the next step, when an advance may be gone from its queue. It must be set after the
    // events are handled, which need the older sum.
    previous_advance_paid = advances;

    Amounts residual{};
    double worst = 0.0;
    for (size_t r = 0; r < RESOURCES; ++r) {
        // Above zero, goods have vanished; below zero, they came from nowhere. From 1000 wood at
        // the start, 700 in the forest, 150 stored, 20 carried and 130 paid leave 0.
        residual[r] = initial_total[r] - natural[r] - stored[r] - cargo[r] - dropped[r] - paid[r];
        worst = std::max(worst, std::abs(residual[r]));
    }
    // Never goes down, so one step out of balance keeps the verdict from passing later. Farming is
    // asked about before the error, because wheat adds food that no site ever held.
    conservation_max_error = std::max(conservation_max_error, worst);
    conservation = {{"natural_remaining", listed(natural)},
                    {"stored", listed(stored)},
                    {"cargo", listed(cargo)},
                    {"dropped", listed(dropped)},
                    {"initial_physical_total", listed(initial_total)},
                    {"actual_paid_foundations_and_queues_and_event_births", listed(paid)},
                    {"residual", listed(residual)},
                    {"max_abs_error", worst},
                    {"maximum_error_over_run", conservation_max_error},
                    {"verdict", farming ? "WHEAT_INCOME_NOT_FINITE_SITE_CONSERVATION" : conservation_max_error <= TOLERANCE ? "PASS" : "FAIL"},
                    {"tolerance", TOLERANCE},
                    {"note", "Both players accounted; no cancellations/deaths in reference. Permanent wheat generates food and is reported separately, "
                             "never called finite-site conservation."}};
}

// The report.

static Value::List missing_reasons(const OrderedMap<std::string, Value> &milestones, const OpeningPolicy &policy) {
    // The policy's pending note for a label, or the given words when it has none.
    const auto why = [&](const std::string &label, const char *otherwise) { return policy.pending.get(label, otherwise); };
    // If several kinds of training are pending, the last one in the map is quoted.
    std::string training = "running";
    for (const auto &entry : policy.pending)
        if (entry.key.starts_with("train:")) training = entry.value;
    Value::List reasons;
    for (const auto &entry : milestones) {
        if (!entry.value.is_null()) continue;
        const std::string &name = entry.key;
        if (name.starts_with("citizens"))
            reasons.push_back("living threshold not reached; training=" + training + "; housing=" + why("house", "no_pending_house"));
        else if (name == "barracks")
            reasons.push_back("no finished barracks; living12 threshold/building=" + why("barracks", "threshold_not_reached"));
        else if (name == "second_tc")
            reasons.push_back("no actual finished second TC; living30/gold settlement/5 actual entries/30s growth not observed; entry=" +
                              why("move_in", "threshold_or_building_pending"));
        else reasons.push_back("no actual paid advance/age arrival; public advance=" + why("advance", "in_queue_or_running"));
    }
    return reasons;
}

Value::Dict OpeningObserver::report(const Snapshot &s, const OpeningPolicy &policy) const {
    // Sorts pointers and not the records; they stay good because stalls does not change in here.
    // Equal stalls keep the order of the map.
    std::vector<const Stall *> longest;
    for (const auto &entry : stalls) longest.push_back(&entry.value);
    std::stable_sort(longest.begin(), longest.end(), [](const Stall *a, const Stall *b) { return a->seconds > b->seconds; });
    // The smaller of the two sizes, so that a short list is not filled up with null pointers,
    // which the next loop would follow.
    longest.resize(std::min(longest.size(), MOST_STALLS));
    Value::List stall_records, constructors;
    for (const Stall *stall : longest) stall_records.push_back(stall->record);

    // Citizens set apart as constructors are listed by ref and left out of the split, as are those
    // without a job or on their way into a building.
    std::array<int32_t, RESOURCES> split{};
    for (const int32_t unit : policy.citizens(s)) {
        const Ref ref = OpeningOrders::unit(s, unit);
        if (policy.constructor(ref)) constructors.push_back(Records::of(ref));
        else if (const int32_t job = policy.job(s, unit); job >= 0 && s.match.task[size_t(unit)] != Task::ENTER) ++split[size_t(job)];
    }
    Value::Dict reached, births;
    for (const auto &entry : milestones) reached[entry.key] = entry.value;
    for (const auto &entry : policy.births) births[entry.key] = entry.value;
    // A run that ends sooner cannot pass, even with no stall on record.
    const bool ten_minutes = s.step >= STALL_WATCH_STEPS;
    // The windows are capped because the watches stop there: a run of 900 seconds reports 600 for
    // standstill and 900 for spacing. To pass takes the full ten minutes, no stall, no wrong place
    // and no spacing violation.
    Value::Dict no_stuck{{"window_seconds", std::min(seconds_of(s.step), 600.0)},
                         {"complete_ten_minutes", ten_minutes},
                         {"limit_seconds", STALL_SECONDS},
                         {"longest_stall_seconds", longest_stall},
                         {"stalls", std::move(stall_records)},
                         {"invalid_positions", invalid_positions},
                         {"spacing_violations", spacing_violations},
                         {"spacing_exempt_pairs", spacing_exempt_pairs},
                         {"minimum_spacing_metres", minimum_spacing},
                         {"spacing_raw_pair_frames", spacing_raw_frames},
                         {"spacing_violation_count", spacing_violation_count},
                         {"spacing_longest_seconds", spacing_longest_seconds},
                         {"spacing_window_seconds", std::min(seconds_of(s.step), 1200.0)},
                         {"spacing_complete_window", s.step >= SPACING_WATCH_STEPS},
                         {"pass", ten_minutes && stalls.empty() && invalid_positions.empty() && spacing_violation_count == 0},
                         {"method", "public task/clip/position + policy intents; no private goals; walking build/gather/carry never excluded"}};
    // The final state is counted anew from s, while the resource account dates from the last
    // observe(), so s should be the snapshot that was observed last.
    return {{"policy_active_split_counts", listed(split)},
            {"policy_constructor_exemptions", std::move(constructors)},
            {"final", state(s)},
            {"minute20", minute20},
            {"milestones", std::move(reached)},
            {"missing_milestone_reasons", missing_reasons(milestones, policy)},
            {"timeline", timeline},
            {"policy_pending", policy.pending_record()},
            {"actual_projects", policy.projects_record()},
            {"birth_ordinal_refs", std::move(births)},
            {"commands", policy.orders.report()},
            {"no_stuck", std::move(no_stuck)},
            {"resources", conservation}};
}
