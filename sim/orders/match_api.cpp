#include "sim/orders/match_api.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "data/lists.h"
#include "engine/core/contains.h"
#include "sim/realm/tribute.h"
#include "sim/work/site_admission.h"
#include "sim/world.h"

using Rules = OrderKind::Rules;

bool MatchApi::valid_ref(const World &w, Ref ref, bool building) {
    const std::vector<uint8_t> &alive = building ? w.building_state.alive : w.alive;
    const std::vector<int32_t> &generation = building ? w.building_state.generation : w.generation;
    return ref.slot >= 0 && ref.slot < int32_t(alive.size()) && alive[ref.slot] && generation[ref.slot] == ref.generation;
}

std::string_view MatchApi::validate(const World &w, int32_t player, const Command &command) const {
    if (const std::string_view reason = validate_subject(w, player, command); !reason.empty()) return reason;
    if (const std::string_view reason = validate_action(w, player, command); !reason.empty()) return reason;
    const auto full = [&](Ref unit) { return w.order_queue.full(w, unit.slot); };
    const std::vector<Ref> &units = command.unit_refs();
    return command.queue && kind_of(command.type).may_queue() && std::any_of(units.begin(), units.end(), full) ? "orders_full" : "";
}

std::string_view MatchApi::validate_subject(const World &w, int32_t player, const Command &command) const {
    if (player < 0 || player >= w.player_count) return "invalid_player";
    if (command.type == Action::UNKNOWN) return "unknown_command";
    if (w.match_state.out[player] && command.type != Action::RESIGN) return "already_out";
    if (command.units.given() && !command.units.right()) return "invalid_command";
    for (const Ref unit : command.unit_refs()) {
        if (!valid_ref(w, unit)) return "stale_ref";
        if (w.owner[unit.slot] != player) return "not_yours";
    }
    // In a group, planes that are being armed take the order, too, and follow when they are ready.
    const std::vector<Ref> &units = command.unit_refs();
    const auto is_landed = [&](Ref unit) { return w.sky.landed(w, unit.slot); };
    if (!units.empty() && std::all_of(units.begin(), units.end(), is_landed)) return "rearming";
    if (command.building.given()) {
        if (!command.building.right() || !valid_ref(w, *command.building, true)) return "stale_ref";
        if (w.building_state.owner[command.building.value.slot] != player) return "not_yours";
    }
    return "";
}

std::string_view MatchApi::validate_action(const World &w, int32_t player, const Command &command) const {
    const Action type = command.type;
    const OrderKind &kind = kind_of(type);
    if (kind.rules == Rules::REALM) return w.progression.validate(w, player, command);
    if (kind.rules == Rules::BUILDINGS) return w.structures.validate(w, player, command);
    switch (type) {
        case Action::IMPROVE:
            if (!command.building.given() && !command.id.given() && !command.attribute.given()) return "not_implemented";
            return w.unit_improvements.reason(w, player, command);
        case Action::LOAD:
        case Action::UNLOAD: return w.sea.active ? w.sea.reason(w, player, command) : "not_a_transport";
        case Action::TRIBUTE: return Tribute::reason(w, player, command);
        case Action::TRADE: return w.market.reason(w, player, command);
        case Action::EXPLORE: return w.explore.reason(w, command);
        case Action::GUARD: return w.guard.reason(w, player, command);
        case Action::TRADE_ROUTE: return w.trade.reason(w, player, command);
        default: break;
    }

    if (command.queue && !kind.may_queue()) return "not_implemented";
    if (type == Action::STANCE) {
        const bool known = contains(CombatState::STANCES, command.stance.or_else(""));
        return !known || command.unit_refs().empty() ? "invalid_command" : "";
    }
    if (type == Action::GATHER) return gather_reason(w, player, command);
    if (command.unit_refs().empty()) return "invalid_command";
    if (type == Action::ATTACK) return attack_reason(w, player, command);
    return type == Action::STOP ? "" : destination_reason(w, player, command);
}

std::string_view MatchApi::gather_reason(const World &w, int32_t player, const Command &command) const {
    const std::vector<Ref> &units = command.unit_refs();
    const auto boats = std::count_if(units.begin(), units.end(), [&](Ref unit) { return w.sea.is_fishing_boat(w, unit.slot); });
    if (boats > 0) return size_t(boats) == units.size() ? w.sea.fish_reason(w, command) : "invalid_command";
    for (const Ref unit : units)
        if (!w.economy.is_citizen(w, unit.slot)) return "not_implemented";
    if (units.empty() || command.site.given() == command.forest_cell.given()) return "invalid_command";
    const Given<int64_t> &source = command.site.given() ? command.site : command.forest_cell;
    if (!source.right() || *source < 0 || *source > INT32_MAX) return "invalid_command";
    const SourceKind kind = command.site.given() ? SourceKind::SITE : SourceKind::FOREST;
    const int32_t number = int32_t(*source);
    if (!w.economy.available(w, kind, number)) return "invalid_command";
    if (kind == SourceKind::FOREST) return forest_edge.source(w, player, number) < 0 ? "unreachable" : "";
    std::vector<int32_t> slots;
    for (const Ref unit : units) slots.push_back(unit.slot);
    // Who was sent there since the last step takes his place, too.
    for (const PendingOrder &earlier : pending)
        if (earlier.command.type == Action::GATHER && earlier.command.site.or_else(-1) == number)
            for (const Ref unit : earlier.command.unit_refs()) slots.push_back(unit.slot);
    return SiteAdmission::plan(w, slots, number).reason;
}

std::string_view MatchApi::destination_reason(const World &w, int32_t player, const Command &command) const {
    if (!command.position.right()) return "invalid_command";
    if (command.formation.given() && (!command.formation.right() || *command.formation < 0 || *command.formation > 2))
        return "invalid_command";
    if (command.facing.given() && (!command.facing.right() || !command.facing->is_finite())) return "invalid_command";

    // Ships and soldiers may be sent together to where only one of the two can go.
    const Vec2 at = *command.position;
    bool goes[3] = {};
    for (const Ref unit : command.unit_refs()) goes[w.domain_of(unit.slot)] = true;
    const bool open = (goes[LAND] && w.sea.open_at(w, LAND, at, player)) ||
                      (goes[WATER] && w.sea.open_at(w, WATER, at, player)) || (goes[AIR] && w.on_map(at));
    return open ? "" : "cannot_move_here";
}

std::string_view MatchApi::attack_reason(const World &w, int32_t player, const Command &command) const {
    if (!command.target.right() || command.target->kind == TargetRef::Kind::OTHER) return "invalid_command";
    const bool building = command.target->kind == TargetRef::Kind::BUILDING;
    const Ref victim = command.target->ref;
    if (!valid_ref(w, victim, building)) return "stale_ref";
    if (!w.hostile(player, building ? w.building_state.owner[victim.slot] : w.owner[victim.slot])) return "not_enemy";
    const int32_t kind = building ? w.building_state.type[victim.slot] : w.type[victim.slot];
    const bool harms = std::any_of(command.unit_refs().begin(), command.unit_refs().end(), [&](Ref unit) {
        return w.combat_tables.amount(w.type[unit.slot], kind, building) > 0.0;
    });
    return harms ? "" : "cannot_harm";  // swords against ships: they would stand there and do nothing
}

std::string_view MatchApi::order(World &w, int32_t player, const Command &command) {
    const std::string_view reason = validate(w, player, command);
    if (reason.empty()) pending.push_back({player, command});
    return reason;
}

// Units that can't get there stand until a way opens. Their player hears why.
static void tell_if_cut_off(World &w, int32_t player, const std::vector<int32_t> &units, Vec2 to) {
    const auto cut_off = [&](int32_t slot) {
        return w.sea.open_at(w, w.domain_of(slot), to, player) && !w.single_paths.reaches(w, slot, w.cell_at(to));
    };
    if (!units.empty() && std::all_of(units.begin(), units.end(), cut_off))
        w.emit({.kind = EventKind::REFUSED, .player = player, .reason = "unreachable"});
}

void MatchApi::apply(World &w) {
    // What an order sets off may give further orders: those wait for the next step.
    std::vector<PendingOrder> orders = std::move(pending);
    pending.clear();
    for (PendingOrder &order : orders) {
        const int32_t player = order.player;
        Command &command = order.command;
        std::vector<Ref> living;  // each once
        std::vector<uint8_t> seen(w.alive.size());
        for (const Ref unit : command.unit_refs())
            if (valid_ref(w, unit) && !std::exchange(seen[unit.slot], 1)) living.push_back(unit);
        command.units = std::move(living);
        // An earlier order of this step may have spent the gold or killed the target.
        if (const std::string_view reason = validate(w, player, command); !reason.empty()) {
            w.emit({.kind = EventKind::REFUSED, .player = player, .reason = std::string(reason)});
            continue;
        }
        std::vector<int32_t> slots;
        for (const Ref unit : command.unit_refs()) slots.push_back(unit.slot);
        const bool waits = command.queue && kind_of(command.type).may_queue();
        if (command.type != Action::STANCE) {
            for (const int32_t slot : slots) {
                w.explore.stop(slot);
                w.guard.stop(slot);
                w.trade.stop(slot);
                if (!waits) w.sea.ordered(w, slot, command.type);
            }
        }
        const Rules rules = kind_of(command.type).rules;
        if (rules == Rules::REALM) {
            w.progression.apply(w, player, command);
            continue;
        }
        if (rules == Rules::BUILDINGS) {
            w.structures.apply(w, player, command);
            continue;
        }
        switch (command.type) {
            case Action::EXPLORE: w.explore.start(w, player, slots); break;
            case Action::TRADE_ROUTE: w.trade.start(w, player, slots, command.target->ref.slot); break;
            case Action::GUARD:
                tell_if_cut_off(w, player, slots, w.position(command.target->ref.slot));
                w.guard.start(w, player, slots, command.target->ref.slot);
                break;
            case Action::IMPROVE: w.unit_improvements.apply(w, player, command); break;
            case Action::LOAD:
            case Action::UNLOAD: w.sea.apply(w, player, command); break;
            case Action::TRIBUTE: Tribute::apply(w, player, command); break;
            case Action::TRADE: w.market.apply(w, player, command); break;
            case Action::STANCE: w.combat_state.set_stance(w, slots, *command.stance); break;
            case Action::GATHER: apply_gather(w, player, command, slots); break;
            default: apply_movement(w, player, command, slots); break;
        }
    }
}

void MatchApi::apply_gather(World &w, int32_t player, const Command &command, const std::vector<int32_t> &slots) {
    if (!slots.empty() && w.sea.is_fishing_boat(w, slots.front())) {
        for (const int32_t slot : slots) w.order_queue.direct(w, slot);
        return w.sea.fish(w, slots, int32_t(*command.site));
    }
    OrderQueue::Entry entry;
    entry.job.type = Action::GATHER;
    entry.job.site = command.site;
    entry.job.forest_cell = command.forest_cell;
    CommandJob job{.type = Action::GATHER, .units = w.order_queue.split_job(w, command, entry), .player = player};
    if (job.units.empty()) return;
    if (command.site.given()) {
        job.source_kind = SourceKind::SITE;
        job.source = int32_t(*command.site);
    } else {
        const int32_t clicked = int32_t(*command.forest_cell);
        job.source_kind = SourceKind::FOREST;
        job.source = forest_edge.source(w, player, clicked);
        if (job.source != clicked) job.forest_click = clicked;
    }
    w.commands.push_back(std::move(job));
}

void MatchApi::apply_movement(World &w, int32_t player, const Command &command, const std::vector<int32_t> &slots) {
    const bool forms_up = is_walk(kind_of(command.type).unit_order) && slots.size() > 1;
    const int32_t formation = forms_up ? int32_t(command.formation.or_else(0)) : 0;
    Vec2 facing = formation > 0 ? command.facing.or_else({}) : Vec2{};
    if (formation > 0 && command.queue && facing == Vec2{}) facing = *command.position - w.order_queue.end_of_way(w, slots);
    std::vector<int32_t> ready;
    std::vector<Vec2> spots;
    const auto entry_for = [&](int32_t slot) {
        if (spots.empty()) spots = w.movement.spots_later(w, slots, command.position.or_else({}), formation, facing);
        return w.order_queue.entry_for(w, slot, command, spots[slot], formation, facing);
    };
    for (const int32_t slot : slots) {
        if (command.queue && (w.order_queue.busy(w, slot) || w.order_queue.citizen_busy(w, slot))) {
            // The work that he would go back to never ends, and this order's turn would never come.
            if (w.economy.is_citizen(w, slot)) w.order_queue.drop_resume(w, slot);
            w.order_queue.add(w, slot, entry_for(slot));
            continue;
        }
        w.order_queue.direct(w, slot);
        if (!w.sky.returns(slot)) ready.push_back(slot);
        else if (command.type != Action::STOP) w.order_queue.add(w, slot, entry_for(slot));
    }
    if (command.queue || command.type == Action::PATROL) {
        for (const int32_t slot : ready) w.order_queue.issue(w, slot, entry_for(slot));
        return;
    }
    const TargetCode target = command.type == Action::ATTACK ? command.target->code() : -1;
    if (command.type == Action::MOVE) tell_if_cut_off(w, player, ready, *command.position);
    w.command(player, ready, command.type, command.position.or_else({}), target, command.run, formation, facing);
}

void MatchApi::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {
    w.structures.commands_for(w, player, selection, out);
    w.progression.commands_for(w, player, selection, out);

    Command asked = selection;
    asked.type = Action::MOVE;
    std::string_view subject;
    bool subject_known = false;
    for (int32_t i = 0; i < int32_t(Action::UNKNOWN); ++i) {
        const Action type = Action(i);
        const Rules rules = kind_of(type).rules;
        if (rules != Rules::ALL_UNITS && rules != Rules::SOME_UNITS) continue;
        if (type == Action::IMPROVE && selection.building.given()) continue;           // listed unit by unit
        if (!out.wants(type, selection.id.or_else(""))) continue;
        if (!subject_known) subject = validate_subject(w, player, asked), subject_known = true;
        CommandEntry row;
        if (type == Action::IMPROVE) {
            const CommandEntry next = w.unit_improvements.plan(w, player, selection.id.or_else(""));
            row.cost = next.cost;
            row.time = next.time;
        }
        asked.type = type;
        row.type = type;
        row.id = selection.id.or_else("");
        row.reason = subject.empty() ? validate_action(w, player, asked) : subject;
        out.add(std::move(row));
    }
}

std::string_view MatchApi::unit_trainable(const World &w, int32_t player, std::string_view id) const {
    if (player < 0 || player >= w.player_count) return "invalid_player";
    const Content::Table &units = w.content().units();
    const int32_t kind = units.index_of(id);
    if (kind < 0) return "unknown_data_id";
    const Value &row = units.row(kind);
    const int32_t age = w.content().ages().index_of(row["age"].text("stone"));
    const int32_t now = w.match_state.age[player];
    const bool hidden = contains(HIDDEN_UNIT_IDS, id);
    const bool ends = row["upgrades_to"].text().empty() && !row["line_lasts"].boolean();
    if (age > now || (age < now && (hidden || ends))) return "need_age";
    if (age > AGE_CEILING || hidden) return "not_implemented";
    const Content::Table &buildings = w.content().buildings();
    if (!lists(buildings.row(row["building"].text())["trains"], id)) return "not_implemented";
    return w.progression.line_reason(w, player, kind);
}

std::string_view MatchApi::building_buildable(const World &w, int32_t player, std::string_view id) const {
    if (player < 0 || player >= w.player_count) return "invalid_player";
    const int32_t kind = w.content().buildings().index_of(id);
    if (kind < 0) return "unknown_data_id";
    if (contains(DIRECT_ONLY_BUILDINGS, id)) return "not_implemented";
    const Value &row = w.content().buildings().row(kind);
    const Content::Table &ages = w.content().ages();
    const int32_t now = w.match_state.age[player];
    const int32_t until = row["until_age"].is_null() ? -1 : ages.index_of(row["until_age"].text());
    if (until >= 0 && now > until) return "not_implemented";
    return ages.index_of(row["age"].text("stone")) > now ? "need_age" : "";
}

// From one cell to the other without a diagonal step; on an equal error it goes along x.
std::vector<int32_t> MatchApi::wall_line(const World &w, int32_t from, int32_t to) {
    std::vector<int32_t> line;
    if (from < 0 || to < 0 || from >= w.cell_count() || to >= w.cell_count()) return line;
    const int64_t ax = from % w.width, az = from / w.width, bx = to % w.width, bz = to / w.width;
    const int64_t dx = bx - ax, dz = bz - az;
    const int64_t sx = (dx > 0) - (dx < 0), sz = (dz > 0) - (dz < 0);
    int64_t cx = ax, cz = az;
    line.push_back(from);
    while (cx != bx || cz != bz) {
        const int64_t by_x = std::abs((cx + sx - ax) * dz - (cz - az) * dx);
        const int64_t by_z = std::abs((cx - ax) * dz - (cz + sz - az) * dx);
        if (cx != bx && (cz == bz || by_x <= by_z)) cx += sx;
        else cz += sz;
        line.push_back(int32_t(cz * w.width + cx));
    }
    return line;
}

PlacementVerdict MatchApi::wall_cells(const World &w, int32_t player, int32_t from, int32_t to) const {
    return w.structures.wall_verdict(w, player, wall_line(w, from, to));
}
