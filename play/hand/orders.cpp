#include "play/hand/orders.h"

#include <algorithm>
#include <utility>

#include "engine/platform/clock.h"
#include "sim/buildings/standing.h"
#include "view/fog_policy.h"

// This file: the selection, and the road from a command to the match. What a click means stands in order_intents.cpp,
// what mouse and keys do in order_gestures.cpp.

void Orders::configure(InputWorld &simulation, int32_t local, CameraProjection &projection, const MapData &ground,
                       std::shared_ptr<const Content> tables) {
    world = &simulation;
    player = local;
    camera = &projection;
    map = &ground;
    content = std::move(tables);
    picking.configure(local, projection, ground, content);
    if (!clock) clock = seconds_now;
}

void Orders::entered() {
    Layer &layer = make<Layer>(5);  // above the land, below the interface
    layer.name = "hand";
    overlay = Weak<RectangleOverlay>(&layer.make<RectangleOverlay>());
    cue = Weak<HoverCue>(&layer.make<HoverCue>(*this));
}

void Orders::set_snapshot(SnapshotPtr next) {
    snapshot = std::move(next);
    picking.set_snapshot(snapshot);
    Selection left = cleaned(chosen);
    if (cue) cue->refresh_soon();
    if (left == chosen) return;
    // An armed command stays armed when some of its units fall.
    std::optional<Command> waiting = std::move(armed_);
    set_selection(std::move(left));
    if (owned_subject()) armed_ = std::move(waiting);
}

bool Orders::lives(Ref building) const { return stands(snapshot->buildings, building); }

Selection Orders::cleaned(const Selection &from) const {
    Selection left;
    if (!snapshot) return left;
    for (const Ref unit : from.units)
        if (snapshot->lives(unit) && snapshot->match.visible_to[size_t(unit.slot)] >> player & 1) left.units.push_back(unit);
    for (const Ref building : from.also)
        if (Fog::shows(*snapshot, player, building)) left.also.push_back(building);
    if (Fog::shows(*snapshot, player, from.building)) left.building = from.building;
    else if (!left.also.empty()) left.building = left.also.front(), left.also.erase(left.also.begin());
    if (size_t(from.site) < snapshot->match.site_position.size()) left.site = from.site;
    return left;
}

void Orders::select(Selection value) {
    set_selection(cleaned(value));
    called.emit(chosen);
}

// Whatever changes the selection also disarms a command that waits for its target.
void Orders::set_selection(Selection next) {
    chosen = std::move(next);
    disarm();
    if (cue) cue->refresh_soon();
    selection_changed.emit(chosen);
}

void Orders::select_type(std::string_view unit_id) {
    const int32_t type = content->units().index_of(unit_id);
    Selection next;
    for (const Ref unit : chosen.units)
        if (type >= 0 && snapshot->lives(unit) && snapshot->type[size_t(unit.slot)] == type) next.units.push_back(unit);
    select(std::move(next));
}

std::vector<Ref> Orders::selected_units() const {
    std::vector<Ref> own;
    for (const Ref unit : chosen.units)
        if (snapshot->lives(unit) && owns(unit)) own.push_back(unit);
    return own;
}

bool Orders::owned_subject() const {
    if (!snapshot) return false;
    const std::vector<Ref> own = selected_units();
    if (!own.empty()) return own.size() == chosen.units.size();
    return lives(chosen.building) && snapshot->buildings.owner[size_t(chosen.building.slot)] == player;
}

Command Orders::subjects() const {
    Command command;
    if (chosen.has_building()) command.building = chosen.building;
    else command.units = selected_units();
    return command;
}

std::optional<Vec2> Orders::ground(Point screen) {
    const std::optional<Vec3> at = camera ? camera->ground_point(screen) : std::nullopt;
    if (!at) return {};
    return at->ground();
}

// Where an order leads. Beyond the map's edge, where land and sea seem to go on, the nearest place on the map is meant.
std::optional<Vec2> Orders::destination(Point screen) {
    const std::optional<Vec2> on_map = ground(screen);
    if (on_map || !camera || !camera->camera()) return on_map;
    const Ray ray = camera->camera()->ray(screen);
    const std::optional<double> level = ray.hit_level(0.0);
    if (!level) return {};
    const Vec3 at = ray.at(*level);
    const double last = map->size_m - 1;
    return Vec2{float(std::clamp(at.x, 1.0, last)), float(std::clamp(at.z, 1.0, last))};
}

// The selection with the command's own keys over it. Without a place it is asked about the ground under the pointer.
Command Orders::query(Command command) {
    const Command selected = chosen.as_command();
    if (!command.units.given()) command.units = selected.units;
    if (!command.building.given()) command.building = selected.building;
    if (!command.also.given()) command.also = selected.also;
    if (!command.site.given()) command.site = selected.site;
    if (!command.position.given())
        if (const std::optional<Vec2> at = destination(pointer_)) command.position = *at;
    return command;
}

std::vector<CommandEntry> Orders::commands() {
    if (!owned_subject()) return {};  // others' people and buildings may be looked at, not ordered about
    return world->commands_for(player, query({}));
}

CommandEntry Orders::entry(const Command &command) {
    std::optional<CommandEntry> found = world->command_entry(player, query(command));
    if (found) return std::move(*found);
    CommandEntry none;
    none.type = command.type;
    none.reason = "unknown_command";
    return none;
}

Orders::Result Orders::tell(Result result) {
    order_result.emit(result);
    return result;
}

Orders::Result Orders::refuse(std::string_view reason) { return tell({false, reason}); }

bool Orders::ends_match(const Command &command) const {
    if (command.type != Action::DELETE || !command.building.right()) return false;
    std::vector<Ref> all;
    if (*command.building == chosen.building) all = chosen.also;
    all.push_back(*command.building);
    return world->lost_without(player, all);
}

std::optional<Action> Orders::awaited() const {
    if (armed_) return armed_->type;
    return warned_at ? std::optional(Action::DELETE) : std::nullopt;
}

// One command to one group of subjects.
Orders::Result Orders::give(Command command) {
    command.queue &= kind_of(command.type).may_queue();  // what can't wait in a queue is done at once
    CommandEntry allowed = entry(command);
    if (allowed.reason == "no_space" && command.type == Action::GATHER && command.site.given()) {
        keep_as_many_as_fit(command);
        allowed = entry(command);
    }
    if (!allowed.available()) return {false, allowed.reason};
    const Verdict verdict = world->order(player, command);
    if (!verdict.ok()) return {false, verdict.reason};
    return {true, "", command.type, int32_t(command.site.or_else(-1))};
}

Orders::Result Orders::send(const Command &command) {
    const bool sure = std::exchange(warned_at, {}).has_value();
    if (!owned_subject()) return refuse("not_yours");
    const bool of_selection = command.building.or_else({}) == chosen.building;
    const std::vector<Ref> others = of_selection ? chosen.also : std::vector<Ref>();
    if (!sure && ends_match(command)) {
        warned_at = clock();
        return refuse("last_town");
    }
    Command first = command;
    // The match itself spreads units to train, and those to cancel, over all producers.
    if (!others.empty() && (command.type == Action::TRAIN || command.unit.given())) first.also = others;
    Result result = give(first);
    if (command.type == Action::RALLY || command.type == Action::DELETE)
        for (const Ref other : others) {
            Command next = command;
            next.building = other;
            const Result later = give(next);
            if (!result.ok && later.ok) result = later;
        }
    return tell(result);
}

// On the minimap, too: an armed attack-move goes there as one, not as a walk.
Orders::Result Orders::order_ground(Vec2 point, bool queue) {
    Command walk;
    walk.type = chosen.has_building() ? Action::RALLY : Action::MOVE;
    return fulfil(armed_for_ground() ? *armed_ : walk, {}, point, queue);
}

Orders::Result Orders::cancel_queue(int32_t index) {
    if (!chosen.has_building()) return refuse("invalid_command");
    Command command;
    command.type = Action::CANCEL;
    command.building = chosen.building;
    command.queue_index = int64_t(index);
    return send(command);
}

Orders::Result Orders::unqueue(std::string_view unit_id, int32_t count) {
    if (!chosen.has_building()) return refuse("invalid_command");
    Command command;
    command.type = Action::CANCEL;
    command.building = chosen.building;
    command.unit = std::string(unit_id);
    command.count = int64_t(count);
    return send(command);
}

// Asked for the next age once more, it says that the side is on its way, not that the order is wrong.
static std::string_view reason_of(const CommandEntry &entry) { return entry.advancing ? "advancing_now" : std::string_view(entry.reason); }

Orders::Result Orders::validate(const WarInput::Request &request) {
    if (!owned_subject()) return refuse("not_yours");
    const auto allowed = [&](const CommandEntry &entry) { return entry.available() || WarInput::awaits_place(entry, !chosen.units.empty()); };
    if (!allowed(request.entry)) return refuse(reason_of(request.entry));
    const CommandEntry now = entry(WarInput::command(request));  // the button may be older than this step
    return allowed(now) ? Result{true, ""} : refuse(reason_of(now));
}

WarInput::Request Orders::request(Action type) {
    Command command = subjects();
    command.type = type;
    WarInput::Request made;
    made.entry = entry(command);
    return made;
}

Orders::Result Orders::activate(const WarInput::Request &request) {
    Command command = WarInput::command(request);
    // The match refuses these until they have the target that the player is about to click.
    const Aim aim = kind_of(command.type).aim;
    const bool waits = aim == Aim::BUILDING ? all_have_role("citizen") : WarInput::is_for_soldiers(command.type);
    if (!(waits && owned_subject() && !selected_units().empty()))
        if (const Result verdict = validate(request); !verdict.ok) return verdict;
    // Buildings and walls are ordered by placement.
    if (aim == Aim::FREE_GROUND) return refuse("not_implemented");
    if (aim != Aim::NOTHING) {
        disarm();
        armed_ = std::move(command);
        return {true, ""};
    }
    const Command own = subjects();
    if (!command.units.given()) command.units = own.units;
    if (!command.building.given()) command.building = own.building;
    if (command.type == Action::DELETE && request.by_finger) {
        if (!warned_at && !ends_match(command)) return warned_at = clock(), Result{};
        if (warned_at && clock() - *warned_at <= DOUBLE_PRESS) return {};  // too soon after the warning to have read it
    }
    return send(command);
}
