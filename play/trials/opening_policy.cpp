/*
 * Plays the opening for one seat, from snapshots and through orders. A decision first clears out
 * what has gone stale and follows the building projects, then sees to the advance, the jobs and
 * the training; on every tenth step it also sees to the rally point, houses, settlements,
 * granaries and the second town centre. The snapshot stays the same during a decision, so
 * projects, assigned, farm_jobs and entered remember what was ordered but can't be seen yet.
 * Whatever couldn't be done leaves its reason in pending under a label, and an accepted order
 * clears it.
 */
#include "play/trials/opening_policy.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

#include "ai/town_ground.h"
#include "engine/core/contains.h"
#include "play/trials/records.h"
#include "sim/buildings/footprint.h"
#include "sim/buildings/standing.h"
#include "sim/world.h"

static constexpr double INFINITE = std::numeric_limits<double>::infinity();
static constexpr double FORAGE_METRES = 60, GRANARY_METRES = 60, HOUSE_METRES = 24, BESIDE_SITE_METRES = 8;
static constexpr int32_t NEW_TOWN_CITIZENS = 5;
// Also serves as a prefix: start_project appends the reason of a refused anchor, and house
// recognises a lack of room by how the text begins.
static const std::string NO_ROOM = "no_legal_anchor_in_reference_radius";

static double squared(Vec2 a, Vec2 b) { return double(a.distance_squared_to(b)); }

Command OpeningPolicy::about(Action type, Ref unit) {
    Command command;
    command.type = type;
    command.units = std::vector<Ref>{unit};
    return command;
}
Command OpeningPolicy::at_building(Action type, Ref building) {
    Command command;
    command.type = type;
    command.building = building;
    return command;
}

Value::Dict OpeningPolicy::pending_record() const {
    Value::Dict dict;
    for (const auto &entry : pending) dict[entry.key] = entry.value;
    return dict;
}
Value::Dict OpeningPolicy::projects_record() const {
    Value::Dict dict;
    for (const auto &entry : projects) {
        const Project &p = entry.value;
        dict[entry.key] = Value::Dict{{"id", p.id},     {"cell", p.cell}, {"builder", Records::of(p.builder)},
                                      {"step", p.step}, {"building", p.building.slot < 0 ? Value(Value::Dict()) : Records::of(p.building)}};
    }
    return dict;
}

// Looking.

OpeningPolicy::Slots OpeningPolicy::citizens(const Snapshot &s) const {
    Slots found;
    for (int32_t slot = 0; slot < s.unit_count(); ++slot)
        if (s.alive[size_t(slot)] && s.owner[size_t(slot)] == PLAYER && content->units().text(s.type[size_t(slot)], "role") == "citizen")
            found.push_back(slot);
    return found;
}

OpeningPolicy::Slots OpeningPolicy::buildings(const Snapshot &s, std::string_view id, bool finished) const {
    const Buildings &b = s.buildings;
    const int32_t kind = content->buildings().index_of(id);
    Slots found;
    // A negative kind ends the loop at once and gives an empty list. Slots come out in ascending
    // order, which assign and granary rely on when they look at the granaries from the back.
    for (int32_t slot = 0; kind >= 0 && slot < b.count(); ++slot)
        if (b.alive[size_t(slot)] && b.owner[size_t(slot)] == PLAYER && b.type[size_t(slot)] == kind && (!finished || b.finished(slot)))
            found.push_back(slot);
    return found;
}

// The resource a citizen is working for at the moment, read from his task and its target, or -1
// when he works for none. Builders of plots and idlers give -1 too.
int32_t OpeningPolicy::job(const Snapshot &s, int32_t unit) const {
    using OpeningRules::RESOURCE_OF;
    const MatchState &m = s.match;
    const size_t i = size_t(unit);
    const Task task = m.task[i];
    if (task == Task::FARM) return FOOD;
    if (task != Task::GATHER && task != Task::CARRY_BACK) return -1;
    // On the way back the load decides, not the target, which need not be the place the load came
    // from. Without a known load the target is consulted below, as for a gatherer.
    if (task == Task::CARRY_BACK && m.carried_kind[i] >= 0) return m.carried_kind[i];
    if (m.task_target_kind[i] == TargetKind::FOREST) return WOOD;
    const int32_t site = m.task_target[i];
    // Both the site's index and its kind are checked before they index an array; a target outside
    // the range counts as no job.
    const bool at_site = m.task_target_kind[i] == TargetKind::SITE && site >= 0 && size_t(site) < m.site_kind.size();
    return at_site && m.site_kind[size_t(site)] < std::size(RESOURCE_OF) ? RESOURCE_OF[m.site_kind[size_t(site)]] : -1;
}

// A citizen counts as a constructor for as long as his project is in the list, whatever his task
// says. That keeps him out of the job counts, of new jobs, of other projects and of the move into
// the settlement.
bool OpeningPolicy::constructor(Ref unit) const {
    for (const auto &entry : projects)
        if (entry.value.builder == unit) return true;
    return false;
}

OpeningPolicy::Counts OpeningPolicy::job_counts(const Snapshot &s, const Slots &units) const {
    Counts counts{};
    for (const int32_t unit : units)
        if (const int32_t resource = job(s, unit); resource >= 0 && !constructor(OpeningOrders::unit(s, unit))) ++counts[size_t(resource)];
    return counts;
}

bool OpeningPolicy::known(const Snapshot &s, Vec2 at) const {
    // Sight is kept in tiles of 4 by 4 units. A position with x = 10 and z = 7 falls in tile 2, 1,
    // so with 64 tiles to a row its index is 1 * 64 + 2 = 66. Any value but zero counts as known,
    // and floor keeps slightly negative positions off tile 0.
    const int32_t x = int32_t(std::floor(at.x / 4)), z = int32_t(std::floor(at.z / 4)), tiles = s.match.sight_width;
    return x >= 0 && z >= 0 && x < tiles && z < tiles && s.match.sight[PLAYER][size_t(z * tiles + x)] != 0;
}

// Searches the seat's remembered sites, not the true ones, so the amount is the one last
// remembered. At equal distance the lower index wins. It gives -1 without fog memory, and callers
// depend on that: an index from here means that fog_memory may be read.
int32_t OpeningPolicy::nearest_site(const Snapshot &s, Vec2 origin, int32_t kind, bool nonempty) const {
    int32_t best = -1;
    double nearest = INFINITE;
    if (!s.fog_memory) return best;
    const std::vector<RememberedSite> &sites = s.fog_memory->sites[PLAYER];
    for (size_t i = 0; i < sites.size(); ++i) {
        const RememberedSite &site = sites[i];
        if (!site.known || site.kind != kind || (nonempty && site.amount <= 0)) continue;
        if (const double distance = squared(site.position, origin); distance < nearest) nearest = distance, best = int32_t(i);
    }
    return best;
}

int32_t OpeningPolicy::next_forage(const Snapshot &s, Vec2 origin, double radius) const {
    // Forage comes before herds at any distance, so a far forage site beats a near herd. Fish is
    // taken only when neither is known, and only within the radius.
    for (const int32_t kind : {MapData::FORAGE, MapData::HERD})
        if (const int32_t site = nearest_site(s, origin, kind); site >= 0) return site;
    const int32_t fish = nearest_site(s, origin, MapData::FISH);
    return fish >= 0 && squared(s.fog_memory->sites[PLAYER][size_t(fish)].position, origin) <= radius * radius ? fish : -1;
}

// The nearest tree at the edge of a wood, where the woodcutter can stand beside it.
int32_t OpeningPolicy::forest(const RivalChannel &channel, const Snapshot &s, Vec2 origin, Ref unit) {
    if (!s.fog_memory) return -1;
    const SharedBlocks<float> &wood = s.fog_memory->forest_wood[PLAYER];
    static constexpr int32_t STEPS[][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    int32_t best = -1;
    double nearest = INFINITE;
    for (int32_t cell = 0; cell < width * width; ++cell) {
        // A cell qualifies if it is known, has remembered wood and has a known neighbour without
        // wood to which the menu lets this unit move. Only the four straight neighbours are asked.
        if (wood[size_t(cell)] <= 0 || !known(s, cell_pos(cell))) continue;
        bool edge = false;
        for (const auto &step : STEPS) {
            const int32_t x = cell % width + step[0], z = cell / width + step[1];
            if (x < 0 || z < 0 || x >= width || z >= width) continue;
            const int32_t beside = z * width + x;
            if (wood[size_t(beside)] > 0 || !known(s, cell_pos(beside))) continue;
            // The type given here doesn't matter, because choice overwrites it with the action
            // asked for. Each unavailable answer is added to the unavailable choices in orders, so
            // this scan raises those numbers without any order being sent.
            Command ask = about(Action::UNKNOWN, unit);
            ask.position = cell_pos(beside);
            edge |= orders.choice(channel, ask, Action::MOVE).available();
        }
        if (const double distance = squared(cell_pos(cell), origin); edge && distance < nearest) nearest = distance, best = cell;
    }
    return best;
}

// Counts the citizens who were sent to farm at this granary and are still at it: carrying food
// back to it, or building or farming one of its plots. Both the remembered job and the present
// task must agree, so a man who was sent elsewhere drops out.
int32_t OpeningPolicy::farm_workers(const Snapshot &s, int32_t granary, bool finished_only) const {
    const Buildings &b = s.buildings;
    const MatchState &m = s.match;
    int32_t count = 0;
    for (const int32_t unit : citizens(s)) {
        const size_t i = size_t(unit);
        const Ref *farm = farm_jobs.find(OpeningOrders::key(OpeningOrders::unit(s, unit)));
        const int32_t at = m.task_target[i];
        if (!farm || farm->slot != granary || !stands(s.buildings, *farm) || m.task_target_kind[i] != TargetKind::BUILDING) continue;
        if (m.task[i] == Task::CARRY_BACK) {
            count += at == granary && m.carried_kind[i] == FOOD;
        } else if ((m.task[i] == Task::BUILD || m.task[i] == Task::FARM) && at >= 0 && at < b.count() && b.alive[size_t(at)]) {
            // Slots are used again, so the generation is compared as well; otherwise plots of an
            // earlier building in the same slot would count for this granary.
            const bool its_plot = b.plot_granary[size_t(at)] == granary && b.plot_granary_generation[size_t(at)] == b.generation[size_t(granary)];
            // With finished_only, a man on an unfinished plot isn't counted. One who carries food
            // back is counted either way.
            count += its_plot && (!finished_only || b.finished(at));
        }
    }
    return count;
}

bool OpeningPolicy::granary_free(const RivalChannel &channel, const Snapshot &s, int32_t granary) const {
    const Buildings &b = s.buildings;
    if (granary < 0 || granary >= b.count() || !b.alive[size_t(granary)]) return false;
    int32_t finished = 0;
    // Unfinished plots of this granary that nobody is heading for. They start as all the
    // unfinished ones, and each that is the target of a living unit is struck out below.
    Slots left;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.alive[i] || b.plot_granary[i] != granary || b.plot_granary_generation[i] != b.generation[size_t(granary)]) continue;
        if (b.finished(slot)) ++finished;
        else left.push_back(slot);
    }
    for (size_t i = 0; i < size_t(s.unit_count()); ++i)
        if (s.alive[i] && s.match.task_target_kind[i] == TargetKind::BUILDING) std::erase(left, s.match.task_target[i]);
    // The building's own max_plots decides, with the general maximum as the fallback when its row
    // has none.
    const int32_t most = int32_t(content->buildings().row(b.type[size_t(granary)])["max_plots"].number(OpeningRules::GRANARY_PLOT_MAX));
    const bool ring = channel.world->granary_plots(PLAYER, b.cell[size_t(granary)]).ok();
    return OpeningRules::granary_has_free_place(ring, finished, farm_workers(s, granary, true), most, int32_t(left.size()));
}

// Ordering.

// `note`: the label under which a refusal is written down.
bool OpeningPolicy::send(const RivalChannel &channel, const Snapshot &s, const Command &command, const std::string &label, const std::string &note) {
    // The label guards against sending twice in a step, while the note is the key in pending. They
    // differ where many units share one note, as in move_in. A duplicate counts as a refusal here
    // and is noted like one.
    const Verdict verdict = orders.dispatch(channel, s, command, label);
    if (verdict.ok()) pending.erase(note);
    else pending[note] = verdict.reason;
    return verdict.ok();
}

bool OpeningPolicy::assign(const RivalChannel &channel, const Snapshot &s, int32_t unit, int32_t resource) {
    const Ref ref = OpeningOrders::unit(s, unit);
    const std::string key = OpeningOrders::key(ref), label = "job:" + key;
    const auto without = [&](const char *reason) { return pending[label] = reason, false; };
    // After the Stone Age food means a place at a granary; before that it means forage, herds or
    // fish.
    const bool farms = resource == FOOD && s.match.age[PLAYER] > OpeningRules::STONE_AGE;
    Command command = about(farms ? Action::FARM : Action::GATHER, ref);
    if (farms) {
        const Slots granaries = buildings(s, "granary", true);
        // Granaries are tried from the highest slot down.
        const auto free = std::find_if(granaries.rbegin(), granaries.rend(), [&](int32_t granary) { return granary_free(channel, s, granary); });
        if (free == granaries.rend()) return without("no_finished_granary_with_free_place");
        command.building = OpeningOrders::building(s, *free);
    } else if (resource == WOOD) {
        const int32_t cell = forest(channel, s, s.position(unit), ref);
        if (cell < 0) return without("no_known_forest_edge");
        command.forest_cell = int64_t(cell);
    } else {
        const Slots towns = buildings(s, "town_centre", true);
        // Food is looked for from the first town centre, so that gatherers stay near it; the other
        // resources are looked for from where the citizen stands.
        const Vec2 from = resource == FOOD && !towns.empty() ? s.buildings.position[size_t(towns[0])] : s.position(unit);
        const int32_t kind = resource == STONE ? MapData::STONE : resource == GOLD ? MapData::GOLD : MapData::IRON;
        const int32_t site = resource == FOOD ? next_forage(s, from, FORAGE_METRES) : nearest_site(s, from, kind);
        if (site < 0) return without("no_known_nonempty_site");
        command.site = int64_t(site);
    }
    // The books change only once the order is accepted. Leaving the farm also erases the farm job,
    // or farm_workers could go on counting him for the old granary.
    if (!send(channel, s, command, label, label)) return false;
    assigned[key] = resource;
    if (farms) farm_jobs[key] = *command.building;
    else farm_jobs.erase(key);
    return true;
}

// First what he should do, then what else is lacking most.
void OpeningPolicy::try_resources(const RivalChannel &channel, const Snapshot &s, int32_t unit, Counts &counts, int32_t preferred) {
    // The preferred resource is moved to the front and the rest keep their order: wood, food, gold
    // with food preferred becomes food, wood, gold. Erasing it first keeps it from being tried
    // twice.
    std::vector<int32_t> order = OpeningRules::deficit_order(counts, s.match.age[PLAYER]);
    std::erase(order, preferred);
    order.insert(order.begin(), preferred);
    const std::string key = OpeningOrders::key(OpeningOrders::unit(s, unit)), label = "job:" + key;
    // Noted before the outcome is known, so that a failed round also has to wait its ten steps in
    // give_jobs.
    job_tries[key] = s.step;
    for (const int32_t resource : order) {
        if (assign(channel, s, unit, resource)) {
            // The caller's counts grow at once, so the next citizen in the same step sees this
            // one's job although the snapshot doesn't.
            ++counts[size_t(resource)];
            return;
        }
        // Every attempt uses the same label, so a refused one must be released; otherwise dispatch
        // would answer the next resource with policy_duplicate. After a success the label stays
        // and was_sent finds it.
        orders.sent.erase(label);
    }
    pending[label] = "all_eligible_resources_refused";
}

GridPoint OpeningPolicy::footprint(const std::string &id) const {
    return cells_of(content->buildings().row(id));
}

std::vector<OpeningPolicy::Anchor> OpeningPolicy::anchors(Vec2 origin, double radius, const std::string &id, double inner) const {
    const GridPoint size = footprint(id);
    std::vector<Anchor> found;
    for (int32_t cell = 0; cell < width * width; ++cell) {
        // Measured from the middle of the footprint, not from its anchor cell: a size of 3 by 3
        // shifts the point by 2 units on both axes. The distance stays squared.
        const double distance = squared(cell_pos(cell) + Vec2{float(size.x - 1), float(size.z - 1)}, origin);
        // The outer radius is included and the inner one is not, so rings that follow one another
        // share no anchor. A negative inner radius means a full disc.
        if (distance <= radius * radius && (inner < 0 || distance > inner * inner)) found.push_back({cell, distance});
    }
    // Stable, so anchors at equal distance stay in cell order and the same snapshot gives the same
    // choice.
    std::stable_sort(found.begin(), found.end(), [](const Anchor &a, const Anchor &b) { return a.distance < b.distance; });
    return found;
}

// Whether a citizen couldn't walk all the way round it.
bool OpeningPolicy::crowds(const RivalChannel &channel, Ref unit, const std::string &id, int32_t cell) {
    if (id == "wall" || id == "gate") return false;
    const GridPoint size = footprint(id);
    const int32_t left = cell % width, top = cell / width;
    // Walks the ring one cell wide around the footprint. For 3 by 3 it passes over 25 cells, skips
    // the 9 inside and asks about 16. A ring that leaves the map counts as crowded, and one cell
    // without an available move is enough.
    for (int32_t z = top - 1; z <= top + size.z; ++z)
        for (int32_t x = left - 1; x <= left + size.x; ++x) {
            if (x >= left && x < left + size.x && z >= top && z < top + size.z) continue;
            if (x < 0 || z < 0 || x >= width || z >= width) return true;
            Command ask = about(Action::UNKNOWN, unit);
            ask.position = cell_pos(z * width + x);
            if (!orders.choice(channel, ask, Action::MOVE).available()) return true;
        }
    return false;
}

void OpeningPolicy::start_project(const RivalChannel &channel, const Snapshot &s, const Slots &units, const std::string &label,
                                  const std::string &id, Vec2 origin, double radius, int32_t forced_cell, double inner) {
    // One project to a label at a time. Callers may therefore ask again every second without
    // starting a second building.
    if (project(label)) return;
    int32_t builder = -1;
    double nearest = INFINITE;
    for (const int32_t unit : units) {
        // Only woodcutters are taken, so the other resources lose nobody to building. A builder
        // chosen earlier in this step still looks like a woodcutter in the snapshot; constructor
        // is what keeps him from being chosen twice.
        if (job(s, unit) != WOOD || s.match.task[size_t(unit)] == Task::ENTER || constructor(OpeningOrders::unit(s, unit))) continue;
        if (const double distance = squared(s.position(unit), origin); distance < nearest) nearest = distance, builder = unit;
    }
    if (builder < 0) {
        pending[label] = "no_available_woodcutter";
        return;
    }
    const Ref ref = OpeningOrders::unit(s, builder);
    Command command = about(Action::BUILD, ref);
    // The menu is asked before any ground is searched, since the search would be wasted if the
    // building isn't available.
    if (const CommandEntry offer = orders.choice(channel, command, Action::BUILD, id); !offer.available()) {
        pending[label] = offer.reason;
        return;
    }
    int32_t cell = forced_cell;
    // A forced cell skips both the placement and the crowding test, so the caller has to have
    // chosen it with care. Otherwise the nearest anchor that passes both is taken.
    if (cell < 0) {
        std::string reason = NO_ROOM;
        for (const Anchor &anchor : anchors(origin, radius, id, inner)) {
            const PlacementVerdict verdict = channel.world->can_place(PLAYER, id, anchor.cell);
            if (verdict.ok() && !crowds(channel, ref, id, anchor.cell)) {
                cell = anchor.cell;
                break;
            }
            reason = NO_ROOM + ":" + std::string(verdict.reason);
        }
        if (cell < 0) {
            pending[label] = reason;
            return;
        }
    }
    command.id = id;
    command.cell = int64_t(cell);
    // The building's reference stays empty until follow_projects sees the foundation.
    if (send(channel, s, command, label, label)) projects[label] = {id, cell, ref, s.step, {}};
}

void OpeningPolicy::follow_projects(const RivalChannel &channel, const Snapshot &s) {
    const Buildings &b = s.buildings;
    for (const std::string &label : projects.keys()) {
        Project &p = *projects.find(label);
        if (p.building.slot < 0) {
            // The order brought back no reference, so the foundation is recognised by its type and
            // anchor cell.
            for (const int32_t slot : buildings(s, p.id))
                if (b.cell[size_t(slot)] == p.cell) p.building = OpeningOrders::building(s, slot);
            // An order sent at step 40 is carried out at the start of 41, so a foundation may
            // still be absent at 41. If it isn't there at 42, the project is dropped and a later
            // decision can start it anew.
            if (p.building.slot >= 0 || s.step <= p.step + 1) continue;
            pending[label] = "foundation_not_observed_after_boundary";
            projects.erase(label);
        } else if (!stands(s.buildings, p.building)) {
            pending[label] = "building_dead_or_stale";
            projects.erase(label);
        } else if (b.finished(p.building.slot)) {
            // The builder goes back to the trees if he still lives. This comes before the erase,
            // because p refers to the entry that is about to go.
            if (s.lives(p.builder)) assign(channel, s, p.builder.slot, WOOD);
            projects.erase(label);
        } else if (s.step > p.step + 100) {
            // Only a note: the project stays, and its builder with it, until the building is
            // finished or gone.
            pending[label] = "actual_foundation_unfinished; citizen_construction_dependency_if_baseline_S4_core";
        }
    }
}

// A decision.

void OpeningPolicy::decide(const RivalChannel &channel, const Snapshot &s) {
    // A second call for the same step does nothing.
    if (s.step == last_step) return;
    last_step = s.step;
    // Both come before the jobs are given, so whoever was turned away or has lost his project can
    // get work in this same step. Projects are followed even when no town centre is left.
    forget_entered(s);
    follow_projects(channel, s);
    const Slots units = citizens(s), towns = buildings(s, "town_centre", true);
    if (towns.empty()) {
        pending["tc"] = "no_finished_town_centre";
        return;
    }
    const Vec2 home = s.buildings.position[size_t(towns[0])];
    const int32_t age = s.match.age[PLAYER];
    advance(channel, s, towns[0]);
    give_jobs(channel, s, units);
    train(channel, s, units, towns);
    if (s.step % 10 != 0) return;  // the rest once a second

    rally(channel, s, towns[0]);
    house(channel, s, units, home);
    // With a width of 128 the radius is about 362, which reaches right across the map, so distance
    // alone rules out no anchor.
    if (units.size() >= 12 && buildings(s, "barracks").empty())
        start_project(channel, s, units, "barracks", "barracks", home, width * 2 * std::sqrt(2.0));
    if (units.size() >= 16) settlement(channel, s, units, towns, home, MapData::GOLD, "gold");
    if (OpeningRules::stone_settlement_allowed(age)) settlement(channel, s, units, towns, home, MapData::STONE, "stone");
    if (age > OpeningRules::STONE_AGE) granary(channel, s, units, home);
    if (age > OpeningRules::STONE_AGE && units.size() >= 30) move_in(channel, s, units, home);
}

void OpeningPolicy::forget_entered(const Snapshot &s) {
    for (const std::string &key : entered.keys()) {
        const Entry &e = *entered.find(key);
        // An entry is kept for one step of grace, because the task changes only when the order is
        // carried out. After that a living unit that isn't entering was turned away and may be
        // chosen again. One that no longer lives in the snapshot keeps its entry until the
        // building is gone.
        const bool turned_away = s.lives(e.unit) && s.step > e.step + 1 && s.match.task[size_t(e.unit.slot)] != Task::ENTER;
        if (turned_away || !stands(s.buildings, e.building)) entered.erase(key);
    }
}

void OpeningPolicy::advance(const RivalChannel &channel, const Snapshot &s, int32_t home) {
    const bool advancing = s.match.advance_progress[PLAYER] >= 0;
    // The flag bridges the time between the order and the first sign of it in the snapshot;
    // without it the advance would be ordered again at the next step.
    if (s.match.age[PLAYER] == OpeningRules::STONE_AGE && !advancing && !advance_submitted) {
        const Command command = at_building(Action::ADVANCE, OpeningOrders::building(s, home));
        const CommandEntry offer = orders.choice(channel, command, Action::ADVANCE);
        if (offer.available()) advance_submitted = send(channel, s, command, "advance", "advance");
        else pending["advance"] = offer.reason;
    }
    const bool refused = std::any_of(s.events.begin(), s.events.end(), [](const StepEvent &event) {
        return event.kind == EventKind::REFUSED && event.player == PLAYER;
    });
    const std::vector<QueueKind> &queues = s.buildings.queue_kind;
    // The refusal isn't matched to its order, so any refusal for this seat puts the flag to the
    // test. It stays up only if the advance is running or stands in a queue; otherwise the advance
    // can be ordered again.
    if (refused) advance_submitted &= advancing || contains(queues, QueueKind::ADVANCE);
}

void OpeningPolicy::give_jobs(const RivalChannel &channel, const Snapshot &s, const Slots &units) {
    Counts counts = job_counts(s, units);
    for (const int32_t unit : units) {
        const Ref ref = OpeningOrders::unit(s, unit);
        const std::string key = OpeningOrders::key(ref);
        const Task task = s.match.task[size_t(unit)];
        // Numbers citizens in the order in which they are first seen. The key holds the
        // generation, so a newcomer in a used slot gets a number of his own.
        if (!births.contains(key)) births[key] = ++birth_count;
        if (constructor(ref) || task == Task::ENTER || entered.contains(key) || orders.was_sent(s, "job:" + key)) continue;
        if (const int32_t *resource = assigned.find(key)) {
            // Whoever has had a job is left alone until he is idle, and then tried again with that
            // same resource first, on every tenth step.
            if (task == Task::IDLE && s.step % 10 == 0) try_resources(channel, s, unit, counts, *resource);
            continue;
        }
        const bool busy = task == Task::GATHER || task == Task::CARRY_BACK || task == Task::BUILD || task == Task::FARM;
        // The default of -1000 lets a citizen who was never tried pass even at step 0; after a try
        // he waits ten steps.
        if (busy || s.step - job_tries.get(key, -1000) < 10) continue;
        const int32_t birth = births.get(key);
        // The first five go to food, numbers six to nine to wood, and from the tenth on each goes
        // where the counts are furthest behind.
        const int32_t preferred = birth <= 5   ? int32_t(FOOD)
                                  : birth <= 9 ? int32_t(WOOD)
                                               : OpeningRules::furthest_deficit(counts, s.match.age[PLAYER]);
        try_resources(channel, s, unit, counts, preferred);
    }
}

void OpeningPolicy::train(const RivalChannel &channel, const Snapshot &s, const Slots &units, const Slots &towns) {
    const Buildings &b = s.buildings;
    const int32_t age = s.match.age[PLAYER];
    std::vector<QueueKind> queues;
    // Citizens alive plus those still in the queues of the finished town centres, so that those on
    // their way count against the cap.
    int32_t reserved = int32_t(units.size());
    for (const int32_t town : towns)
        for (size_t i = size_t(town * QUEUE_LENGTH); i < size_t((town + 1) * QUEUE_LENGTH); ++i) {
            queues.push_back(b.queue_kind[i]);
            reserved += b.queue_kind[i] == QueueKind::TRAINING && content->units().text(b.queue_type[i], "role") == "citizen";
        }
    const int32_t cap = OpeningRules::train_cap(age, OpeningRules::advance_confirmed(age, queues));
    for (const int32_t town : towns) {
        if (reserved >= cap) return;
        const std::string label = "train:" + std::to_string(town);
        Command command = at_building(Action::TRAIN, OpeningOrders::building(s, town));
        CommandEntry offer;
        if (age != OpeningRules::STONE_AGE) offer = orders.choice(channel, command, Action::TRAIN, "farmer");
        // After the Stone Age the farmer is asked for first and the forager is the fallback; in
        // the Stone Age only the forager is asked for.
        if (age == OpeningRules::STONE_AGE || !offer.available()) offer = orders.choice(channel, command, Action::TRAIN, "forager");
        if (!offer.available()) {
            pending[label] = offer.reason;
            continue;
        }
        command.id = offer.id;
        // An accepted order adds one, so the next town centre in the loop sees it and the cap
        // holds within the step.
        reserved += send(channel, s, command, label, label);
    }
}

void OpeningPolicy::rally(const RivalChannel &channel, const Snapshot &s, int32_t home) {
    const Buildings &b = s.buildings;
    const int32_t site = next_forage(s, b.position[size_t(home)], FORAGE_METRES);
    // Nothing is sent when the rally point already lies on that site, or the same order would go
    // out every second.
    if (site < 0 || (b.rally_kind[size_t(home)] == RallyKind::SITE && b.rally_target[size_t(home)] == site)) return;
    Command command = at_building(Action::RALLY, OpeningOrders::building(s, home));
    command.site = int64_t(site);
    command.position = s.fog_memory->sites[PLAYER][size_t(site)].position;
    orders.dispatch(channel, s, command, "rally");
}

void OpeningPolicy::house(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home) {
    const std::string label = "house";
    // A house is due when two places or fewer are left: at a limit of 20 it waits with 17 people
    // and builds with 18.
    if (project(label) || s.match.population_limit[PLAYER] - s.match.population[PLAYER] > 2) return;
    for (const int32_t slot : buildings(s, "house"))
        if (!s.buildings.finished(slot)) return;
    double inner = -1;
    for (const double radius : TownGround::radii(HOUSE_METRES)) {
        start_project(channel, s, units, label, "house", home, radius, -1, inner);
        // Only a lack of room is worth a wider search. Any other reason, such as no woodcutter,
        // would be the same at every radius. The next pass then leaves out the disc already
        // searched.
        if (project(label) || !pending.get(label).starts_with(NO_ROOM)) return;
        inner = radius;
    }
}

void OpeningPolicy::settlement(const RivalChannel &channel, const Snapshot &s, const Slots &units, const Slots &towns, Vec2 home,
                               int32_t kind, const std::string &prefix) {
    const std::string label = prefix + "_settlement";
    // Emptied sites count too. move_in asks in the same way, so both mean the same gold site as
    // long as the seat's memory of the sites doesn't change.
    const int32_t site = nearest_site(s, home, kind, false);
    if (site < 0) {
        pending[label] = "no_known_nonempty_site";
        return;
    }
    const Vec2 at = s.fog_memory->sites[PLAYER][size_t(site)].position;
    Slots near = buildings(s, "settlement");
    near.insert(near.end(), towns.begin(), towns.end());
    // A town centre beside the site serves as well as a settlement, so the one made by move_in
    // doesn't call for another.
    for (const int32_t slot : near)
        if (squared(s.buildings.position[size_t(slot)], at) <= BESIDE_SITE_METRES * BESIDE_SITE_METRES) return;
    start_project(channel, s, units, label, "settlement", at, BESIDE_SITE_METRES);
}

void OpeningPolicy::granary(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home) {
    const Slots granaries = buildings(s, "granary", true);
    bool under_way = false;
    for (const auto &entry : projects) under_way |= entry.value.id == "granary";
    // Only the last granary in the list is asked for a free place; the earlier ones aren't looked
    // at here.
    const bool free = granaries.empty() || granary_free(channel, s, granaries.back());
    if (!OpeningRules::extra_granary_needed(!granaries.empty(), free, under_way)) return;
    // Numbered by the finished granaries: the first project is granary0 and the next, once that
    // one stands, granary1.
    const std::string label = "granary" + std::to_string(granaries.size());
    if (project(label)) return;
    if (units.empty()) {
        pending[label] = "no_woodcutter";
        return;
    }
    // Any citizen will do for this question. It spares the search for a spot when no granary can
    // be had, and start_project asks again for the actual builder.
    const CommandEntry offer = orders.choice(channel, about(Action::UNKNOWN, OpeningOrders::unit(s, units[0])), Action::BUILD, "granary");
    if (!offer.available()) {
        pending[label] = offer.reason;
        return;
    }
    const int32_t cell = granary_spot(channel, home);
    if (cell < 0) pending[label] = "no_legal_granary_spot_within_60m";
    else start_project(channel, s, units, label, "granary", home, GRANARY_METRES, cell);
}

int32_t OpeningPolicy::granary_spot(const RivalChannel &channel, Vec2 home) const {
    std::vector<OpeningRules::Spot> spots;
    // Anchors come nearest first, and each legal one is kept with the number of plots that could
    // be laid around it. The first with a full set ends the search, since those after it are no
    // nearer and need no comparing. The caller takes a negative cell to mean that there is no
    // spot.
    for (const Anchor &anchor : anchors(home, GRANARY_METRES, "granary")) {
        if (!channel.world->can_place(PLAYER, "granary", anchor.cell).ok()) continue;
        int32_t fields = 0;
        for (const Verdict field : channel.world->granary_plots(PLAYER, anchor.cell).verdicts) fields += field.ok();
        spots.push_back({anchor.cell, anchor.distance, fields});
        if (fields >= OpeningRules::GRANARY_PLOT_MAX) break;
    }
    return OpeningRules::choose_granary_spot(spots).cell;
}

// Five who live in the settlement at the gold make a second town centre of it.
void OpeningPolicy::move_in(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home) {
    const Buildings &b = s.buildings;
    const int32_t site = nearest_site(s, home, MapData::GOLD, false);
    if (site < 0) return;
    const Vec2 at = s.fog_memory->sites[PLAYER][size_t(site)].position;
    const Slots settlements = buildings(s, "settlement", true);
    const auto chosen = std::find_if(settlements.begin(), settlements.end(), [&](int32_t slot) {
        return squared(b.position[size_t(slot)], at) <= BESIDE_SITE_METRES * BESIDE_SITE_METRES;
    });
    if (chosen == settlements.end()) return;
    const MatchState &m = s.match;
    // Those already inside and those on their way count together: with two inside and one walking,
    // two more are sent to make five.
    int32_t moving = b.moved_in[size_t(*chosen)];
    for (const int32_t unit : units) {
        const size_t i = size_t(unit);
        moving += m.task[i] == Task::ENTER && m.task_target_kind[i] == TargetKind::BUILDING && m.task_target[i] == *chosen;
    }
    const Ref building = OpeningOrders::building(s, *chosen);
    for (const int32_t unit : units) {
        if (moving >= NEW_TOWN_CITIZENS) return;
        const Ref ref = OpeningOrders::unit(s, unit);
        const std::string key = OpeningOrders::key(ref);
        const Task task = m.task[size_t(unit)];
        // Builders and farmers stay at their work. The rest are taken in slot order, whatever they
        // gather.
        if (constructor(ref) || entered.contains(key) || task == Task::BUILD || task == Task::FARM || task == Task::ENTER) continue;
        Command command = about(Action::MOVE_IN, ref);
        command.building = building;
        // The entry keeps give_jobs from sending him elsewhere before the snapshot shows him
        // entering, and from the loop here choosing him again.
        if (send(channel, s, command, "enter:" + key, "move_in")) entered[key] = {building, ref, s.step}, ++moving;
    }
}
