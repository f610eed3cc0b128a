/*
 * Lets a script in the web page play and observe the match. The page queues requests; poll() takes
 * one, handle() checks its shape, answer() carries it out, and the reply goes to the promise that
 * waits under the same id. Apart from that, completed() runs after each step: it drives the
 * FirstRun plan, if one was started, and collects events for later observations. Orders of the
 * page and of the plan both pass through order(), so the receipts hold both.
 */
#include "play/trials/tour_transport.h"

#include "engine/core/json.h"
#include "engine/core/numbers.h"
#include "engine/platform/page.h"
#include "play/match.h"
#include "play/trials/mouse_probe.h"
#include "play/trials/records.h"

static Value refused(const char *reason) { return Value::Dict{{"ok", false}, {"reason", reason}}; }
static const Value DONE = Value::Dict{{"ok", true}};

// The page and poll() share the queue and the map of waiting promises. A request without a reply
// after 30 s is rejected and its entry deleted, so a reply that comes later finds nothing and is
// dropped.
static constexpr const char *INSTALL = R"((() => {
    const queue = window.__tolvarTourQueue = [], pending = window.__tolvarTourPending = new Map();
    window.tolvarTour = {
        sequence: 0,
        request(message) {
            const id = ++this.sequence;
            return new Promise((resolve, reject) => {
                const timer = setTimeout(() => {
                    pending.delete(id);
                    reject(new Error("Tour transport timed out"));
                }, 30000);
                pending.set(id, reply => {
                    clearTimeout(timer);
                    resolve(reply);
                });
                queue.push({ id, payload: message });
            });
        },
    };
})())";

void TourTransport::entered() {
    // Starts with a new queue and a new map. Requests that still waited in earlier ones get no
    // reply and run into their timeout.
    Page::evaluate(INSTALL);
    match.completed_step.connect(*this, [this](const SnapshotPtr &snapshot) { completed(*snapshot); });
}

void TourTransport::poll() {
    if (!Page::exists()) return;
    // splice removes the request as it reads it, at most one a call, so none is handled twice and
    // a long queue is spread over several polls. Without an installed queue the fallback gives an
    // empty list.
    const std::optional<Value> taken = parse_json(Page::evaluate("JSON.stringify((window.__tolvarTourQueue || []).splice(0, 1))"));
    if (!taken || taken->list().empty()) return;
    const Value &request = taken->at(0);
    // The reply becomes JSON text here and a string literal below; JSON.parse in the page turns it
    // back into an object.
    const std::string reply = write_json(handle(request["payload"]));
    // Both are JSON, so nothing in them can be taken for a part of the script.
    Page::evaluate("((id, reply) => { const done = window.__tolvarTourPending.get(id);"
                   " if (done) { window.__tolvarTourPending.delete(id); done(reply); } })(" +
                   write_json(request["id"]) + ", JSON.parse(" + write_json(Value(reply)) + "))");
}

void TourTransport::completed(const Snapshot &s) {
    if (plan) {
        const RivalChannel channel{match.world.get(), [this](int32_t player, const Command &command) -> Verdict {
                                       // The plan can give orders for the local player only. For
                                       // another player it gets not_owned, and the order leaves no
                                       // receipt.
                                       if (player != match.local_player) return {"not_owned"};
                                       return order(command.to_value().dict());
                                   }};
        plan->completed(s, channel);
    }
    for (const StepEvent &event : s.events) {
        recent_events.push_back(Records::of(event));
        // The local player's events are kept in full, while recent_events holds those of everyone
        // but is cut to the latest RECENT_EVENTS.
        if (event.player == match.local_player) boundary_events.push_back(recent_events.back());
    }
    if (recent_events.size() > RECENT_EVENTS) recent_events.erase(recent_events.begin(), recent_events.end() - RECENT_EVENTS);
}

Value TourTransport::handle(const Value &message) {
    const Value::Dict &request = message.dict();
    const Value *action = request.find("action"), *payload = request.find("payload");
    // A null message is accepted and ends as observe, because it has no action. Otherwise the
    // message must be a dictionary, with text as action and a dictionary as payload where these
    // are given.
    const bool sound =
        (message.is<Value::Dict>() || message.is_null()) && (!action || action->is<std::string>()) && (!payload || payload->is<Value::Dict>());
    if (!sound) return refused("invalid_command");
    Value::Dict arguments = payload ? payload->dict() : Value::Dict();
    // JSON has no vectors, so a position comes as a list: [10, 20] is replaced by Vec2(10, 20) in
    // the copied arguments, since answer() looks for a Vec2. A list of another length, or with
    // something other than numbers, is refused.
    if (Value *position = arguments.find("position")) {
        const bool pair = position->list().size() == 2 && position->at(0).is_number() && position->at(1).is_number();
        if (!pair && !position->is<Vec2>()) return refused("invalid_command");
        if (pair) *position = Vec2{float(position->at(0).number()), float(position->at(1).number())};
    }
    return answer(action ? action->text() : "observe", arguments);
}

// A missing key gives -1. Numbers held as doubles are truncated and clamped; others are read as
// integers, with -1 as the fallback.
static int64_t whole(const Value::Dict &arguments, const char *key) {
    const Value *given = arguments.find(key);
    return given ? given->is<double>() ? trunc_clamped(given->number(), -1, INT32_MAX) : given->integer(-1) : -1;
}
// whole() doesn't bound integers, so the clamp has to come before the cast: 5000000000 gives
// 2147483647, and -7 gives -1.
static int32_t cell(const Value::Dict &arguments, const char *key) { return int32_t(std::clamp<int64_t>(whole(arguments, key), -1, INT32_MAX)); }

Value TourTransport::answer(const std::string &action, const Value::Dict &arguments) {
    InputWorld &world = match.presentation.input_world();
    const int32_t player = match.local_player;
    // A missing key reads as a null value, so the defaults at the calls below can apply. NONE is
    // static because a reference to it is returned.
    const auto given = [&](const char *key) -> const Value & {
        static const Value NONE;
        const Value *found = arguments.find(key);
        return found ? *found : NONE;
    };
    if (action.starts_with("first_run_")) return first_run(action);
    if (action == "observe") return observation();
    if (action == "order") return Value::Dict{{"reply", Records::of(order(arguments))}, {"step", match.current->step}};
    if (action == "commands_for") {
        Value::List entries;
        for (const CommandEntry &entry : world.commands_for(player, Command::parse(arguments))) entries.push_back(Records::of(entry));
        return Value::Dict{{"entries", std::move(entries)}};
    }
    if (action == "can_place") return Records::of(world.can_place(player, given("id").text(), cell(arguments, "cell")));
    if (action == "wall_cells") return Records::of(world.wall_cells(player, cell(arguments, "from"), cell(arguments, "to")));
    if (action == "granary_plots") return Records::of(world.granary_plots(player, cell(arguments, "cell")));
    const Vec2 *position = given("position").as<Vec2>();
    if (action == "pick") return Records::of(world.pick(player, position ? *position : Vec2(), given("radius").number(1.5)));
    if (action == "select") {
        const Command chosen = Command::parse(arguments);
        // Lists that were left out become empty ones, and a missing site becomes -1.
        match.orders->select({chosen.units.or_else({}), chosen.building.or_else({}), chosen.also.or_else({}), cell(arguments, "site")});
        return DONE;
    }
    if (action == "camera") {
        // Position and distance are independent: when one is left out, that part of the camera
        // isn't touched.
        if (position) match.camera->focus_position(match.camera_world_point(*position));
        if (given("distance").is_number()) match.camera->set_zoom(given("distance").number());
        return DONE;
    }
    if (action == "preview") {
        match.placement->choose(given("id").text("house"));
        return DONE;
    }
    if (action == "drawing_control") return match.drawing_control(arguments);
    return refused("tour_question_not_allowed");
}

// As if the player had given it himself: marked on the ground, heard, and answered in the interface.
Verdict TourTransport::order(const Value::Dict &arguments) {
    const Command command = Command::parse(arguments);
    const Verdict verdict = match.presentation.input_world().order(match.local_player, command);
    match.orders->order_result.emit({verdict.ok(), verdict.reason, command.type});
    // Refused orders get a receipt too, with the arguments as they were given and not as they were
    // parsed.
    receipts.push_back(Value::Dict{{"step", match.current->step},
                                   {"game_seconds", double(match.current->step) * DT},
                                   {"command", arguments},
                                   {"reply", Records::of(verdict)}});
    return verdict;
}

Value TourTransport::first_run(const std::string &action) {
    if (action == "first_run_start") {
        if (match.local_player != FirstRun::PLAYER) return refused("tour_requires_player_zero");
        if (plan) return refused("tour_already_started");
        plan = std::make_unique<FirstRun>(match.content);
        plan->configure(match.map);
        plan_start_step = match.current->step;
        const RivalChannel channel{match.world.get(), [this](int32_t, const Command &command) { return order(command.to_value().dict()); }};
        // The plan is shown the current snapshot at once, so its first orders don't wait for the
        // next completed step. It needs the map from configure() before that.
        plan->completed(*match.current, channel);
        return Value::Dict{{"ok", true}, {"start_step", plan_start_step}};
    }
    if (action == "first_run_report") {
        if (!plan) return refused("tour_not_started");
        Value::Dict report = plan->report(*match.current);
        report["start_step"] = plan_start_step;
        return report;
    }
    if (action != "first_run_stop") return refused("tour_question_not_allowed");
    // The report goes with the plan, so it has to be fetched before stopping. Afterwards a new
    // start is possible; stopping without a plan also answers ok.
    plan.reset();
    return DONE;
}

// Where the explored land ends: tiles of 4 m that have an unseen one beside them.
static Value::List fog_edges(const MatchState &m, int32_t player) {
    Value::List edges;
    const int32_t width = m.sight_width;
    if (size_t(player) >= m.sight.size()) return edges;
    const Shared<uint8_t> &sight = m.sight[size_t(player)];
    const auto unseen = [&](int32_t x, int32_t z) { return sight[size_t(z * width + x)] == FogState::UNEXPLORED; };
    // The outermost tiles are left out so that all four neighbours lie inside the grid. The point
    // is the middle of the tile in metres: x = 3, z = 5 gives (14, 22).
    for (int32_t z = 1; z + 1 < width; ++z)
        for (int32_t x = 1; x + 1 < width; ++x)
            if (!unseen(x, z) && (unseen(x - 1, z) || unseen(x + 1, z) || unseen(x, z - 1) || unseen(x, z + 1)))
                edges.push_back(Vec2{float(4 * x + 2), float(4 * z + 2)});
    return edges;
}

Value::Dict TourTransport::observation() const {
    const Snapshot &s = *match.current;
    const MatchState &m = s.match;
    const Buildings &b = s.buildings;
    const size_t player = size_t(match.local_player);
    Value::List health, out;
    // Dead buildings are skipped, so a place in this list says nothing about the slot, which is
    // written into the row instead. A type below 0 has no row in the content and gets an empty id.
    for (size_t i = 0; i < size_t(b.count()); ++i)
        if (b.alive[i])
            health.push_back(Value::Dict{{"slot", int64_t(i)},
                                         {"owner", b.owner[i]},
                                         {"id", b.type[i] < 0 ? std::string() : match.content->buildings().ids[size_t(b.type[i])]},
                                         {"hp", double(b.health[i])},
                                         {"max_hp", double(b.max_health[i])},
                                         {"progress", double(b.progress[i])},
                                         {"position", b.position[i]}});
    for (const uint8_t gone : m.out) out.push_back(int(gone));
    // The probe's record is the base, and a key set below replaces one of the same name.
    Value::Dict record = MouseProbe::collect(match);
    record["game_seconds"] = double(s.step) * DT;
    record["population"] = m.population[player];
    record["population_limit"] = m.population_limit[player];
    record["advance_progress"] = double(m.advance_progress[player]);
    record["receipts"] = receipts;
    record["boundary_events"] = boundary_events;
    record["recent_events"] = recent_events;
    record["winner"] = m.winner;
    record["out"] = std::move(out);
    record["building_health"] = std::move(health);
    record["view"] = ViewBridge::canonical(match.view) ? "world" : "flat";
    record["width"] = match.map.width;
    record["fog_edges"] = fog_edges(m, match.local_player);
    record["camera"] =
        Value::Dict{{"position", Vec2{float(match.camera->target.x), float(match.camera->target.z)}}, {"distance", match.camera->distance}};
    return record;
}
