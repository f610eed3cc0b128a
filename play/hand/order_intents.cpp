#include <algorithm>

#include "play/hand/orders.h"
#include "ui/cursors.h"
#include "ui/texts/strings.h"

// What a click on the map means for what is chosen.

const Value &Orders::unit_row(int32_t slot) const {
    static const Value NONE;
    return slot >= 0 && slot < snapshot->unit_count() ? content->units().row(snapshot->type[size_t(slot)]) : NONE;
}

std::string_view Orders::role(int32_t slot) const { return unit_row(slot)["role"].text(); }

std::string_view Orders::building_id(int32_t slot) const {
    const Buildings &b = snapshot->buildings;
    if (slot < 0 || slot >= b.count()) return "";
    const int32_t type = b.type[size_t(slot)];
    const std::vector<std::string> &ids = content->buildings().ids;
    return type >= 0 && size_t(type) < ids.size() ? std::string_view(ids[size_t(type)]) : "";
}

bool Orders::all_have_role(std::string_view wanted) const {
    const std::vector<Ref> units = selected_units();
    return !units.empty() && std::all_of(units.begin(), units.end(), [&](Ref unit) { return role(unit.slot) == wanted; });
}

bool Orders::has_builders() const {
    const std::vector<Ref> units = selected_units();
    return std::any_of(units.begin(), units.end(), [&](Ref unit) { return role(unit.slot) == "citizen"; });
}

bool Orders::has_room(int32_t ship) const {
    const Value &row = unit_row(ship);
    const int64_t room = row["rig_kind"].text() == "ship" ? row["transport_capacity"].integer() : 0;
    int64_t aboard = 0;
    for (const Sea::Cargo &cargo : snapshot->sea.cargo)
        if (cargo.transport == ship) aboard = int64_t(cargo.kinds.size());
    return room > aboard;
}

// The granary that an own field belongs to: who is called to a field farms there.
Ref Orders::granary_of(const PickResult &picked) const {
    const Buildings &b = snapshot->buildings;
    if (picked.kind != Kind::BUILDING || b.owner[size_t(picked.slot)] != player) return {};
    const Ref granary{b.plot_granary[size_t(picked.slot)], b.plot_granary_generation[size_t(picked.slot)]};
    const bool stands = granary.slot >= 0 && b.alive[size_t(granary.slot)] && b.generation[size_t(granary.slot)] == granary.generation;
    return stands ? granary : Ref();
}

Command Orders::rally_intent(Command command, const PickResult &picked) const {
    command.type = Action::RALLY;
    const Buildings &b = snapshot->buildings;
    const Ref building{picked.slot, picked.generation};
    const bool of_ships = chosen.has_building() && content->buildings().row(b.type[size_t(chosen.building.slot)])["placement"].text() == "shore";
    const bool fish = picked.kind == Kind::SITE && snapshot->match.site_kind[size_t(picked.slot)] == MapData::FISH;
    if (of_ships && !fish) return command;  // on land there is nothing to do for them
    if (picked.kind == Kind::SITE) command.site = int64_t(picked.slot);
    else if (picked.kind == Kind::FOREST) command.forest_cell = int64_t(picked.cell);
    else if (const Ref granary = granary_of(picked); granary.slot >= 0) command.granary = granary;
    else if (picked.kind == Kind::BUILDING && b.owner[size_t(picked.slot)] == player && !b.finished(picked.slot)) command.foundation = building;
    else if (picked.kind == Kind::BUILDING && building_id(picked.slot) == "granary") command.granary = building;
    else if (picked.kind == Kind::BUILDING && building_id(picked.slot) == "market" && building_id(chosen.building.slot) == "market")
        command.position = b.position[size_t(picked.slot)];  // not the ground behind its roof: carts shall trade there
    return command;
}

void Orders::unit_intent(Command &command, const PickResult &picked) const {
    const Ref ref{picked.slot, picked.generation};
    const auto becomes = [&](Action type) { command.type = type; };
    if (picked.kind == Kind::SITE) {
        becomes(Action::GATHER);
        command.site = int64_t(picked.slot);
    } else if (picked.kind == Kind::FOREST) {
        becomes(Action::GATHER);
        command.forest_cell = int64_t(picked.cell);
    } else if (picked.kind == Kind::BUILDING) {
        const Buildings &b = snapshot->buildings;
        const size_t slot = size_t(picked.slot);
        const bool finished = b.finished(picked.slot);
        if (finished && building_id(picked.slot) == "market" && all_have_role("trader")) {
            becomes(Action::TRADE_ROUTE);
            command.target = TargetRef{TargetRef::Kind::BUILDING, ref};
        } else if (b.owner[slot] != player) {
            becomes(Action::ATTACK);
            command.target = TargetRef{TargetRef::Kind::BUILDING, ref};
        } else if (!finished || b.health[slot] < b.max_health[slot]) {
            becomes(Action::HELP);
            command.building = ref;
        } else if (building_id(picked.slot) == "granary") {
            becomes(Action::FARM);
            command.building = ref;
        } else if (const Ref granary = granary_of(picked); granary.slot >= 0 && all_have_role("citizen")) {
            becomes(Action::FARM);  // with soldiers among them it may as well be a way across the field
            command.building = granary;
        }
    } else if (picked.kind == Kind::UNIT) {
        std::vector<Ref> units = selected_units();
        const auto is = [&](std::string_view rig) { return [this, rig](Ref unit) { return unit_row(unit.slot)["rig_kind"].text() == rig; }; };
        std::erase_if(units, is("plane"));  // they can't board, and mustn't keep the others from it
        const bool on_land = !units.empty() && std::none_of(units.begin(), units.end(), is("ship"));
        if (snapshot->owner[size_t(picked.slot)] != player) {
            becomes(Action::ATTACK);
            command.target = TargetRef{TargetRef::Kind::UNIT, ref};
        } else if (on_land && has_room(picked.slot)) {
            becomes(Action::LOAD);
            command.units = std::move(units);
            command.ship = ref;
        }
    }
}

// The match refuses work that not everybody in the group can do. So only those who can are sent: a box round a young town
// holds its scout, too. When nobody can do it, all walk there.
void Orders::keep_workers(Command &command) const {
    if (!kind_of(command.type).is_job()) return;
    const auto with_role = [&](std::string_view wanted) {
        std::vector<Ref> found;
        for (const Ref unit : *command.units)
            if (role(unit.slot) == wanted) found.push_back(unit);
        return found;
    };
    const bool fish = command.site.given() && snapshot->match.site_kind[size_t(*command.site)] == MapData::FISH;
    std::vector<Ref> workers = fish ? with_role("fishing_boat") : std::vector<Ref>();
    if (workers.empty()) workers = with_role("citizen");  // they can fish from the shore
    if (workers.empty()) {
        const Given<std::vector<Ref>> all = command.units;
        command = {};
        command.type = Action::MOVE;
        command.units = all;
    } else {
        command.units = std::move(workers);
    }
}

// Who of a group goes to a source without room for all: those without work, if there are any, and the nearest first.
std::vector<Ref> Orders::first_to_go(const Command &command) const {
    const MatchState &m = snapshot->match;
    const Vec2 site = m.site_position[size_t(*command.site)];
    std::vector<Ref> all = *command.units;
    const auto has_work = [&](Ref unit) { return m.task[size_t(unit.slot)] != Task::IDLE; };
    if (!std::all_of(all.begin(), all.end(), has_work)) std::erase_if(all, has_work);
    const auto way = [&](Ref unit) { return std::pair(snapshot->position(unit.slot).distance_squared_to(site), unit.slot); };
    std::sort(all.begin(), all.end(), [&](Ref a, Ref b) { return way(a) < way(b); });
    return all;
}

// The match refuses a group for which a source has too few places. So only as many are sent as it has room for.
void Orders::keep_as_many_as_fit(Command &command) {
    std::vector<Ref> all = first_to_go(command);
    do command.units = all;
    while (!entry(command).available() && (all.pop_back(), !all.empty()));
}

// To a source that is out of sight, and that the player remembers, his people only walk. This is the work to queue behind that.
std::optional<Command> Orders::work_on_arrival(const Command &walk, Point screen) {
    if (walk.type != Action::MOVE || !walk.units.given()) return {};
    const ScreenPicking::Thing last = meant_by_order(screen);
    if (last.in_sight) return {};
    Command work;
    work.type = Action::GATHER;
    work.units = walk.units;
    unit_intent(work, last.what);
    keep_workers(work);
    if (work.type != Action::GATHER) return {};
    work.queue = true;
    return work;
}

// Whoever asks what a click means gets what has the lowest number in his column, the nearest of several, and looks through
// what has none. So own people and whole houses, which are asked for nothing, don't hide the mine or the enemy behind them.
Orders::Ranks Orders::ranks(const ScreenPicking::Thing &thing) const {
    constexpr Ranks //     choosing, working, walking, entering
        STRANGER           {1, 1, 1, 0},
        SHIP_WITH_ROOM     {1, 1, 1, 0},
        OWN_UNIT           {1, 0, 0, 0},
        STRANGE_BUILDING   {2, 2, 2, 1},
        TREE               {4, 3, 0, 0},
        BUILDING_TO_MEND   {2, 4, 0, 1},  // or to finish
        GRANARY_OR_FIELD   {2, 5, 0, 1},
        MARKET             {2, 0, 3, 1},
        OWN_BUILDING       {2, 0, 0, 1},
        SITE               {3, 6, 4, 0},
        REMEMBERED_SOURCE  {0, 7, 5, 0};
    const Buildings &b = snapshot->buildings;
    const int32_t slot = thing.what.slot;
    if (!thing.in_sight) return REMEMBERED_SOURCE;
    if (thing.what.kind == Kind::SITE) return SITE;
    if (thing.what.kind == Kind::FOREST) return TREE;
    if (thing.what.kind == Kind::UNIT) return snapshot->owner[size_t(slot)] != player ? STRANGER : has_room(slot) ? SHIP_WITH_ROOM : OWN_UNIT;
    if (b.owner[size_t(slot)] != player) return STRANGE_BUILDING;
    if (!b.finished(slot) || b.health[size_t(slot)] < b.max_health[size_t(slot)]) return BUILDING_TO_MEND;
    const std::string_view id = building_id(slot);
    return id == "granary" || id == "farm_plot" ? GRANARY_OR_FIELD : id == "market" ? MARKET : OWN_BUILDING;
}

ScreenPicking::Thing Orders::meant(Point screen, int8_t Ranks::*asker) {
    ScreenPicking::Thing best;
    int8_t lowest = 0;
    for (const ScreenPicking::Thing &thing : picking.under(screen)) {
        const int8_t rank = ranks(thing).*asker;
        if (rank > 0 && (lowest == 0 || rank < lowest)) best = thing, lowest = rank;
    }
    return best;
}

ScreenPicking::Thing Orders::meant_by_order(Point screen) {
    return meant(screen, chosen.has_building() || has_builders() ? &Ranks::working : &Ranks::walking);
}

std::optional<Command> Orders::intent(Point screen) {
    const std::optional<Vec2> at = owned_subject() ? destination(screen) : std::nullopt;
    if (!at) return {};
    const ScreenPicking::Thing under = meant_by_order(screen);
    Command command = subjects();
    command.type = Action::MOVE;
    if (chosen.has_building()) {
        command.position = *at;
        return rally_intent(std::move(command), under.what);
    }
    if (under.in_sight) unit_intent(command, under.what);
    keep_workers(command);
    if (command.type == Action::MOVE) command.position = *at;
    return command;
}

Point Orders::aimed(Point finger, float beside) {
    const bool orders = !selected_units().empty();  // to enemies; else one's own people are chosen
    if (armed_ ? kind_of(armed_->type).aim != Aim::ENEMY : chosen.has_building()) return finger;
    const PickResult::Kind touched = pick(finger).kind;
    if (touched == Kind::UNIT || touched == Kind::BUILDING) return finger;
    if (const std::optional<Command> work = armed_ || !orders ? std::nullopt : intent(finger); work && work->type != Action::MOVE) return finger;
    return picking.beside(finger, beside, !orders).value_or(finger);
}

// What there is to work at, and for how many.
std::string Orders::room_line(const PickResult &under, const Command &order) const {
    const bool hidden = under.kind == Kind::UNIT || under.kind == Kind::BUILDING;  // an order may still find a site behind it
    const int32_t site = under.kind == Kind::SITE ? under.slot : hidden ? int32_t(order.site.or_else(-1)) : -1;
    if (site >= 0) return Strings::site_line(*snapshot, site, player, content.get());
    const Buildings &b = snapshot->buildings;
    const Ref farmed = granary_of(under);
    const int32_t granary = farmed.slot >= 0 ? farmed.slot : under.slot;
    if (under.kind != Kind::BUILDING || building_id(granary) != "granary") return "";
    if (b.owner[size_t(granary)] != player || !b.finished(granary)) return "";
    const BuildingQuestions::Farmers farmers = world->farmers(granary);
    return Strings::format_text("granary_farmers", farmers.now, farmers.room);
}

std::string Orders::hover_text(Point screen) {
    if (!snapshot) return "";
    const PickResult under = pick(screen);
    const std::optional<Command> command = armed_ ? armed_ : intent(screen);
    std::string text;
    if (armed_) {
        text = Strings::text(name_of(armed_->type));  // which the next click gives
    } else if (command) {
        // The pointer still lies on the building that was just chosen: a refusal would look like the player's mistake.
        const bool over_chosen = under.kind == Kind::BUILDING && Ref{under.slot, under.generation} == chosen.building;
        if (over_chosen && !command->site.given() && !command->forest_cell.given()) return "";
        text = Strings::text(work_on_arrival(*command, screen) ? "intent_move_gather" : "intent_" + std::string(name_of(command->type)));
        Command asked = *command;
        // Of a group, as many go to a mine as find room there.
        if (asked.type == Action::GATHER && asked.site.given() && entry(asked).reason == "no_space")
            asked.units = std::vector{first_to_go(asked).front()};
        if (!entry(asked).available()) text += Strings::text("intent_unavailable");
    }
    const std::string room = room_line(under, command.value_or(Command{}));
    return text.empty() || room.empty() ? text + room : text + "\n" + room;
}

std::string_view Orders::hover_cursor(Point screen) {
    if (!snapshot) return "pointer";
    if (!armed_) return Cursors::for_intent(intent(screen), *snapshot);
    return kind_of(armed_->type).task == Task::FIGHT ? "attack" : "pointer";
}

// Citizens and traders walk as they like; a formation needs soldiers, and more than one.
bool Orders::forms_up(const Command &command) const {
    if (formation > 0 && command.type == Action::UNLOAD) return true;  // the army that is aboard lines up on the beach
    if (formation <= 0 || !is_walk(kind_of(command.type).unit_order)) return false;
    const std::vector<Ref> &units = command.unit_refs();
    return units.size() >= 2 &&
           std::any_of(units.begin(), units.end(), [&](Ref unit) { return role(unit.slot) != "citizen" && role(unit.slot) != "trader"; });
}

// Adds what an armed command was waiting for.
void Orders::complete(Command &command, const PickResult &picked, Vec2 at) const {
    const Ref ref{picked.slot, picked.generation};
    switch (kind_of(command.type).aim) {
    case Aim::PLACE:
        command.position = at;
        if (command.type == Action::RALLY) command = rally_intent(std::move(command), picked);
        break;
    case Aim::BUILDING:
        if (picked.kind == Kind::BUILDING) command.building = ref;
        break;
    case Aim::SOURCE:
        if (picked.kind == Kind::SITE) command.site = int64_t(picked.slot);
        if (picked.kind == Kind::FOREST) command.forest_cell = int64_t(picked.cell);
        break;
    case Aim::ENEMY:
        if (picked.kind == Kind::BUILDING) command.target = TargetRef{TargetRef::Kind::BUILDING, ref};
        [[fallthrough]];
    case Aim::FRIEND:
        if (picked.kind == Kind::UNIT) command.target = TargetRef{TargetRef::Kind::UNIT, ref};
        if (command.type == Action::GUARD)  // of a group, all those who can: nobody guards himself
            std::erase_if(command.units.value, [&](Ref unit) {
                return unit == ref || role(unit.slot) == "citizen" || unit_row(unit.slot)["rig_kind"].text() == "plane";
            });
        break;
    default: break;
    }
}

void Orders::target_click(Point at, bool queue) {
    const std::optional<Vec2> place = destination(at);
    if (!place) return;  // a click into the sky
    const Aim aim = kind_of(armed_->type).aim;
    const PickResult picked = aim == Aim::BUILDING ? meant(at, &Ranks::entering).what : aim == Aim::FRIEND ? pick(at) : meant_by_order(at).what;
    if (armed_->type == Action::MOVE_IN) {
        const std::string_view id = picked.kind == Kind::BUILDING ? building_id(picked.slot) : "";
        if (id != "settlement" && id != "town_centre" && id != "granary") {
            refuse("invalid_command");
            return;
        }
    }
    fulfil(*armed_, picked, *place, queue);
}

// An order that waited for its target is sent, with what was clicked.
Orders::Result Orders::fulfil(Command command, const PickResult &picked, Vec2 place, bool queue) {
    disarm();
    const Command own = subjects();
    if (!command.units.given()) command.units = own.units;
    if (!command.building.given()) command.building = own.building;
    complete(command, picked, place);
    if (command.units.given()) command.queue = queue;
    if (forms_up(command)) command.formation = int64_t(formation);
    return send(command);
}

void Orders::finish_facing(Point at) {
    Command command = std::move(*facing);
    facing.reset();
    if (overlay) overlay->show_arrow({});
    // The match would refuse the order if it still named somebody who fell during the drag.
    std::erase_if(command.units.value, [&](Ref unit) { return !snapshot->lives(unit); });
    const std::optional<Vec2> end = at.distance_to(facing_start) >= FACING_PIXELS ? destination(at) : std::nullopt;
    const Vec2 front = end ? *end - command.position.value : Vec2{};
    // The match ignores a facing shorter than a metre, so a short one is sent longer.
    if (const double length = front.length(); length >= 0.5) command.facing = length < 1.0 ? front * (2.0 / length) : front;
    send(command);
}
