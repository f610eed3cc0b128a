#include "play/trials/first_run.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>

#include "engine/core/json.h"
#include "play/trials/records.h"
#include "sim/world.h"

void FirstRun::configure(const MapData &map) {
    width = policy.width = observer.width = map.width;
    starts = map.starts;
}

void FirstRun::completed(const Snapshot &s, const RivalChannel &channel) {
    policy.decide(channel, s);
    const Slots citizens = policy.citizens(s), towns = policy.buildings(s, "town_centre", true);
    if (s.step % 10 == 0 && !towns.empty()) build_town(s, channel, citizens, towns[0]);
    policy.orders.observe(s);
    watch_stalls(s, citizens);
    if (s.step % 300 != 0) return;
    timeline.push_back(state(s));
    if (talks) std::printf("PLAY_FIRST_RUN %s\n", write_json(timeline.back()).c_str());
}

void FirstRun::build_town(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, int32_t town) {
    const Vec2 home = s.buildings.position[size_t(town)];
    const bool many = citizens.size() >= 30;
    const auto build = [&](const char *label, const char *id, double radius) { policy.start_project(channel, s, citizens, label, id, home, radius); };
    if (many && policy.buildings(s, "house").size() < 8) build("tour_house", "house", 24);
    if (s.match.age[PLAYER] <= OpeningRules::STONE_AGE) return;
    if (many) {
        forget_unfounded_wall(s);
        if (wall_goal_covered(s)) rescue_wall(s, channel, citizens);
        else try_wall(s, channel, citizens, home);
        if (policy.buildings(s, "gate").empty()) build("tour_gate", "gate", 28);
        if (policy.buildings(s, "tower").size() < 2) build("tour_tower", "tower", 28);
    }
    rearm(s, channel, town, "citizen");
    army(s, channel, citizens, home);
}

bool FirstRun::rearm(const Snapshot &s, const RivalChannel &channel, int32_t building, const std::string &line) {
    Command command = OpeningPolicy::at_building(Action::REARM, OpeningOrders::building(s, building));
    if (!policy.orders.choice(channel, command, Action::REARM, line).available()) return false;
    command.id = line;
    return policy.orders.dispatch(channel, s, command, "tour_upgrade:" + line).ok();
}

bool FirstRun::train(const Snapshot &s, const RivalChannel &channel, int32_t building, const std::string &id, const std::string &label) {
    Command command = OpeningPolicy::at_building(Action::TRAIN, OpeningOrders::building(s, building));
    if (!policy.orders.choice(channel, command, Action::TRAIN, id).available()) return false;
    command.id = id;
    return policy.orders.dispatch(channel, s, command, label).ok();
}

bool FirstRun::is_free(const Snapshot &s, int32_t citizen) const {
    const Task task = s.match.task[size_t(citizen)];
    return task != Task::BUILD && task != Task::FARM && task != Task::ENTER && !policy.constructor(OpeningOrders::unit(s, citizen));
}

// The wall.

bool FirstRun::wall_goal_covered(const Snapshot &s) const {
    return finished(s, "wall") >= WALL_TARGET_PIECES || wall_ordered_cells >= WALL_TARGET_CELLS;
}

void FirstRun::try_wall(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, Vec2 home) {
    static constexpr int32_t OFFSETS[] = {14, 20, 26, 32, 8};
    static constexpr float HALF = 20;
    static constexpr int32_t FEWEST_CELLS = 6;
    if (wall_ordered_cells >= WALL_TARGET_CELLS || wall_pending) return;
    const auto cell_at = [this](Vec2 at) { return int32_t(std::floor(at.z / 2)) * width + int32_t(std::floor(at.x / 2)); };
    const auto on_map = [limit = float(width * 2)](Vec2 at) { return at.x >= 0 && at.z >= 0 && at.x < limit && at.z < limit; };
    const Content::Table &kinds = policy.content->buildings();
    const Value &cost = kinds.row("wall")["cost"];
    for (const bool right : {true, false})
        for (const int32_t offset : OFFSETS) {
            const std::string key = (right ? "right" : "down") + std::to_string(offset);
            const float away = float(offset);
            const Vec2 first = home + (right ? Vec2{-HALF, away} : Vec2{away, -HALF}), last = home + (right ? Vec2{HALF, away} : Vec2{away, HALF});
            if (wall_line_keys.count(key) || !on_map(first) || !on_map(last)) continue;
            const int32_t from = cell_at(first), to = cell_at(last);
            const PlacementVerdict answer = channel.world->wall_cells(PLAYER, from, to);
            const int32_t buildable = int32_t(std::count_if(answer.verdicts.begin(), answer.verdicts.end(), [](Verdict cell) { return cell.ok(); }));
            if (!answer.ok() || buildable < FEWEST_CELLS) continue;
            const std::vector<float> &stock = s.match.resources;
            if (double(stock[WOOD]) < cost["wood"].number() * buildable || double(stock[STONE]) < cost["stone"].number() * buildable) return;
            const auto worker = std::find_if(citizens.begin(), citizens.end(), [&](int32_t unit) { return is_free(s, unit); });
            if (worker == citizens.end()) return;

            wall_line_keys.insert(key);
            wall_endpoints = {{"from", from}, {"to", to}, {"key", key}, {"buildable", buildable}, {"query", Records::of(answer)}};
            Command command = OpeningPolicy::about(Action::WALL, OpeningOrders::unit(s, *worker));
            command.from = int64_t(from);
            command.to = int64_t(to);
            if (!policy.orders.dispatch(channel, s, command, "tour_wall").ok()) return;
            wall_ordered_cells += buildable;
            wall_lines.push_back({key, s.step, buildable, from, to, int32_t(policy.buildings(s, "wall").size())});
            wall_pending = true;
            return;
        }
}

// An accepted line can still find its ground taken: then it is free to be tried again.
void FirstRun::forget_unfounded_wall(const Snapshot &s) {
    static constexpr int64_t PATIENCE_STEPS = 20;
    if (!wall_pending || s.step < wall_lines.back().step + PATIENCE_STEPS) return;
    wall_pending = false;
    const WallLine &line = wall_lines.back();
    if (int32_t(policy.buildings(s, "wall").size()) > line.before) return;
    wall_line_keys.erase(line.key);
    wall_ordered_cells -= line.buildable;
    wall_lines.pop_back();
}

void FirstRun::rescue_wall(const Snapshot &s, const RivalChannel &channel, const Slots &citizens) {
    static constexpr int64_t PATIENCE_STEPS = 200;
    if (finished(s, "wall") >= WALL_TARGET_PIECES || s.step < wall_rescue_step + PATIENCE_STEPS) return;
    const Slots walls = policy.buildings(s, "wall");
    const auto piece = std::find_if(walls.begin(), walls.end(), [&](int32_t slot) { return !s.buildings.finished(slot); });
    if (piece == walls.end()) return;
    double sum = 0.0;
    for (const int32_t slot : walls) sum += double(s.buildings.progress[size_t(slot)]);
    if (sum > wall_progress + 0.0001) wall_progress = sum, wall_progress_step = s.step;
    const MatchState &m = s.match;
    const bool building = std::any_of(citizens.begin(), citizens.end(), [&](int32_t unit) {
        const size_t i = size_t(unit);
        return m.task[i] == Task::BUILD && m.task_target_kind[i] == TargetKind::BUILDING &&
               std::binary_search(walls.begin(), walls.end(), m.task_target[i]);
    });
    if (s.step < wall_progress_step + PATIENCE_STEPS && building) return;
    int32_t helper = -1;
    float nearest = INFINITY;
    for (const int32_t unit : citizens) {
        if (!is_free(s, unit) || wall_rescued.count(OpeningOrders::key(OpeningOrders::unit(s, unit)))) continue;
        const float distance = s.position(unit).distance_squared_to(s.buildings.position[size_t(*piece)]);
        if (distance < nearest) nearest = distance, helper = unit;
    }
    if (helper < 0) return;
    const Ref ref = OpeningOrders::unit(s, helper);
    Command command = OpeningPolicy::about(Action::HELP, ref);
    command.building = OpeningOrders::building(s, *piece);
    policy.orders.dispatch(channel, s, command, "tour_wall_rescue");
    wall_rescue_step = s.step;
    wall_rescued.insert(OpeningOrders::key(ref));
}

// The army.

Value::Dict FirstRun::Battle::record() const {
    return {{"barracks", barracks},         {"soldiers", soldiers}, {"workshop", workshop},         {"rams", rams},
            {"attack_moves", attack_moves}, {"attacks", attacks},   {"enemy_target", enemy_target}, {"blocked", blocked}};
}

void FirstRun::army(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, Vec2 home) {
    static constexpr size_t STRENGTH = 12;
    static constexpr float SPARE_FOOD = 25;
    static constexpr double RADIUS = 26;
    const Slots barracks = policy.buildings(s, "barracks", true);
    if (barracks.empty()) {
        if (citizens.size() >= 20 && policy.buildings(s, "barracks").empty())
            policy.start_project(channel, s, citizens, "tour_barracks", "barracks", home, RADIUS);
        return;
    }
    battle.barracks = 1;
    Slots soldiers;
    battle.rams = 0;
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        if (!s.alive[size_t(slot)] || s.owner[size_t(slot)] != PLAYER) continue;
        const std::string &role = policy.content->units().text(s.type[size_t(slot)], "role");
        if (role != "citizen") soldiers.push_back(slot);
        battle.rams += role == "wall_breaker";
    }
    battle.soldiers = int32_t(soldiers.size());
    rearm(s, channel, barracks[0], "melee");
    rearm(s, channel, barracks[0], "anti_mounted");
    if (soldiers.size() < STRENGTH && s.match.resources[FOOD] > SPARE_FOOD) {
        const std::string id = ARMY_UNITS[soldiers.size() % std::size(ARMY_UNITS)];
        train(s, channel, barracks[0], id, "tour_train:" + id);
    }
    if (soldiers.size() >= STRENGTH) march(s, channel, soldiers);
    else if (battle.blocked.empty()) battle.blocked = "soldiers_" + std::to_string(soldiers.size());

    if (worked_plots(s) < OpeningRules::GRANARY_PLOT_MAX || finished(s, "tower") < 2) {
        if (battle.blocked.empty()) battle.blocked = "waiting_1a_walls";
        return;
    }
    if (policy.buildings(s, "siege_workshop").empty())
        return policy.start_project(channel, s, citizens, "tour_workshop", "siege_workshop", home, RADIUS);
    battle.workshop = 1;
    const Slots workshops = policy.buildings(s, "siege_workshop", true);
    if (!ram_ordered && !workshops.empty()) ram_ordered = train(s, channel, workshops[0], "battering_ram", "tour_ram");
}

void FirstRun::march(const Snapshot &s, const RivalChannel &channel, const Slots &soldiers) {
    Command command;
    std::vector<Ref> refs;
    for (const int32_t slot : soldiers) refs.push_back(OpeningOrders::unit(s, slot));
    command.units = std::move(refs);
    if (!battle.attack_moves) {
        if (starts.size() < 2) return;
        command.type = Action::ATTACK_MOVE;
        command.position = starts[1];
        const Verdict verdict = policy.orders.dispatch(channel, s, command, "tour_attack_move");
        if (verdict.ok()) battle.attack_moves = 1;
        else battle.blocked = "attack_move:" + std::string(verdict.reason);
        return;
    }
    if (battle.attacks) return;
    const int32_t tiles = s.match.sight_width;
    for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
        if (!s.alive[size_t(slot)] || s.owner[size_t(slot)] == PLAYER) continue;
        const Vec2 at = s.position(slot);
        const int32_t x = int32_t(std::floor(at.x / 4)), z = int32_t(std::floor(at.z / 4));
        if (x < 0 || z < 0 || x >= tiles || z >= tiles || s.match.sight[PLAYER][size_t(z * tiles + x)] != FogState::VISIBLE) continue;
        command.type = Action::ATTACK;
        command.target = TargetRef{TargetRef::Kind::UNIT, OpeningOrders::unit(s, slot)};
        const Verdict verdict = policy.orders.dispatch(channel, s, command, "tour_attack");
        if (verdict.ok()) battle.attacks = 1, battle.enemy_target = "unit:" + std::to_string(slot);
        else battle.blocked = "attack:" + std::string(verdict.reason);
        return;
    }
    battle.blocked = "no_visible_enemy";
}

// Who stands although he shows that he is on his way.
void FirstRun::watch_stalls(const Snapshot &s, const Slots &citizens) {
    static constexpr double MOVED_METRES = 0.12, PATIENCE_SECONDS = 3.0;
    for (const int32_t unit : citizens) {
        const size_t i = size_t(unit);
        const std::string key = OpeningOrders::key(OpeningOrders::unit(s, unit));
        const Task task = s.match.task[i];
        const bool walks = s.animation[i] == Anim::WALK || s.animation[i] == Anim::CARRY;
        const bool has_a_way = (task >= Task::MOVE && task <= Task::BUILD) || task == Task::ENTER;
        if (!walks || !has_a_way) {
            motion.erase(key);
            continue;
        }
        const Vec2 at = s.position(unit);
        Motion *since = motion.find(key);
        if (!since || double(at.distance_to(since->position)) > MOVED_METRES) {
            motion[key] = {at, s.step};
            continue;
        }
        const double seconds = double(s.step - since->step) * DT;
        if (seconds <= PATIENCE_SECONDS + 1e-9 || seconds <= stalls.get(key).seconds) continue;
        Stall &stall = stalls[key];
        stall = {seconds, activity(s, unit)};
        stall.record["stationary_seconds"] = seconds;
        const OpeningOrders::Intent *intent = policy.orders.intents.find(key);
        stall.record["last_order"] = intent ? Value::Dict{{"step", intent->step}, {"command", intent->command.to_value()}} : Value::Dict();
    }
}

// Reports.

int32_t FirstRun::worked_plots(const Snapshot &s) const {
    int32_t most = 0;
    for (const int32_t granary : policy.buildings(s, "granary", true)) most = std::max(most, policy.farm_workers(s, granary, true));
    return most;
}

Value::List FirstRun::wall_records() const {
    Value::List list;
    for (const WallLine &line : wall_lines)
        list.push_back(Value::Dict{{"key", line.key}, {"step", line.step}, {"buildable", line.buildable}, {"from", line.from}, {"to", line.to}});
    return list;
}

Value::Dict FirstRun::state(const Snapshot &s) const {
    Value::Dict record = observer.state(s);
    const int32_t plots = worked_plots(s);
    record["wall_lines"] = wall_records();
    record["wall_ordered_cells"] = wall_ordered_cells;
    record["worked_plots"] = plots;
    record["tour_battle"] = battle.record();
    const bool reached[] = {policy.citizens(s).size() >= 30,
                            finished(s, "house") >= 8,
                            finished(s, "town_centre") >= 2,
                            s.match.age[PLAYER] > OpeningRules::STONE_AGE,
                            plots >= OpeningRules::GRANARY_PLOT_MAX,
                            finished(s, "wall") >= WALL_TARGET_PIECES && finished(s, "gate") >= 1 && finished(s, "tower") >= 2};
    Value::Dict goals;
    for (size_t i = 0; i < std::size(GOALS); ++i) goals[GOALS[i]] = reached[i];
    record["tour_goals"] = std::move(goals);
    return record;
}

Value::Dict FirstRun::activity(const Snapshot &s, int32_t unit) const {
    const size_t i = size_t(unit);
    const MatchState &m = s.match;
    return {{"ref", Records::of(OpeningOrders::unit(s, unit))},
            {"id", policy.content->units().ids[size_t(s.type[i])]},
            {"step", s.step},
            {"game_seconds", double(s.step) * DT},
            {"position", s.position(unit)},
            {"task", int(m.task[i])},
            {"target_kind", int(m.task_target_kind[i])},
            {"target", m.task_target[i]},
            {"target_generation", m.task_target_generation[i]},
            {"animation", int(s.animation[i])},
            {"cargo_kind", m.carried_kind[i]},
            {"cargo", double(m.carried_amount[i])}};
}

Value::List FirstRun::own_buildings(const Snapshot &s) const {
    const Buildings &b = s.buildings;
    Value::List list;
    for (int32_t slot = 0; slot < b.count(); ++slot) {
        const size_t i = size_t(slot);
        if (!b.alive[i] || b.owner[i] != PLAYER) continue;
        Value::List queue;
        for (size_t place = 0; place < QUEUE_LENGTH; ++place) {
            const size_t q = i * QUEUE_LENGTH + place;
            if (b.queue_kind[q] == QueueKind::EMPTY) continue;
            queue.push_back(Value::Dict{{"index", int64_t(place)},
                                        {"kind", int(b.queue_kind[q])},
                                        {"type_index", b.queue_type[q]},
                                        {"progress", double(b.queue_progress[q])},
                                        {"elapsed", b.queue_elapsed[q]},
                                        {"duration", b.queue_duration[q]},
                                        {"population_reserved", b.queue_population[q]}});
        }
        list.push_back(Value::Dict{{"ref", Records::of(OpeningOrders::building(s, slot))},
                                   {"id", b.type[i] < 0 ? std::string() : policy.content->buildings().ids[size_t(b.type[i])]},
                                   {"position", b.position[i]},
                                   {"progress", double(b.progress[i])},
                                   {"moved_in", b.moved_in[i]},
                                   {"growth_started", b.growth_started[i] != 0},
                                   {"growth_elapsed", b.growth_elapsed[i]},
                                   {"queue", std::move(queue)}});
    }
    return list;
}

Value::Dict FirstRun::report(const Snapshot &s) const {
    const Value::Dict now = state(s);
    Value::List unreached, people;
    for (const Value::Entry &goal : now.find("tour_goals")->dict())
        if (!goal.value.boolean()) unreached.push_back(goal.key);
    for (const int32_t unit : policy.citizens(s)) people.push_back(activity(s, unit));
    Value::Dict stood;
    for (const auto &entry : stalls) stood[entry.key] = entry.value.record;
    return {{"provenance", "The ordinary match of seed 600 on an explored map of 384 m, from the Stone Age on, stepped by the match's clock; the "
                           "scripted opening and what follows it; nothing but orders that any player could give."},
            {"status", unreached.empty() ? "reached" : "diagnostic_incomplete"},
            {"state", now},
            {"unreached", std::move(unreached)},
            {"pending_public_choices", policy.pending_record()},
            {"projects", policy.projects_record()},
            {"route_stall_candidates", std::move(stood)},
            {"citizens", std::move(people)},
            {"own_buildings", own_buildings(s)},
            {"timeline", timeline},
            {"orders", policy.orders.report()},
            {"wall_query", wall_endpoints},
            {"wall_lines", wall_records()},
            {"wall_ordered_cells", wall_ordered_cells},
            {"not_started_note", "A later goal for which no order was sent waits for what it needs: that is no refusal. This is a bounded look at a match, "
                                 "not a deadline of six minutes of play."}};
}
