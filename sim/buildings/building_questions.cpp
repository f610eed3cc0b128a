/*
 * Answers what a building or a group of builders may be told to do, and keeps the fields that
 * belong to a granary. commands_for fills the menu: rows that depend on the selection go through
 * entry, which puts a copy of it to the world's order check and keeps the reason. An empty reason
 * means yes throughout. granary_plots judges the ring of places, and both farmers and place_plot
 * build on its verdicts. Which field belongs to which granary stands in the plot_granary column,
 * which place_plot and take_over_plots write.
 */
#include "sim/buildings/building_questions.h"

#include <algorithm>
#include <cstdlib>

#include "sim/buildings/building_population.h"
#include "sim/world.h"

namespace {

// Fields of three by three cells, in a ring round a granary of the same size.
constexpr GridPoint PLOTS[] = {{-3, -3}, {0, -3}, {3, -3}, {3, 0}, {3, 3}, {0, 3}, {-3, 3}, {-3, 0}};
// Also the step between neighbouring places in PLOTS, so fields touch the granary and each other
// without overlapping.
constexpr int32_t PLOT_CELLS = 3;

// A harbour gathers its ships on the water.
bool rally_on_water(const World &w, const Command &command) {
    // A building of type -1 has no row in the content, so this is tested before the row is read.
    const int32_t type = w.building_state.type[command.building->slot];
    if (type < 0 || !w.topology.sails(w, w.cell_at(*command.position))) return false;
    const Value::List &trains = w.content().buildings().row(type)["trains"].list();
    // One ship among the units it trains is enough. An id that the content doesn't know gives a
    // negative index and is passed over.
    return std::any_of(trains.begin(), trains.end(), [&](const Value &unit) {
        const int32_t kind = w.content().units().index_of(unit.text());
        return kind >= 0 && w.sea.ship_kind(w, kind);
    });
}

// Counts living fields, finished or not, so a foundation takes up a place too. The slot alone is
// compared, which is enough because building slots are never used again.
int32_t plots_of(const World &w, int32_t granary) {
    const Buildings &b = w.building_state;
    int32_t own = 0;
    for (int32_t i = 0; i < b.count(); ++i) own += b.alive[i] && b.plot_granary[i] == granary;
    return own;
}
// The row's own limit, with the eight places of the ring to fall back on.
int32_t most_plots(const World &w, int32_t granary) {
    return int32_t(w.content().buildings().row(w.building_state.type[granary])["max_plots"].number(std::size(PLOTS)));
}

// The range is tested in 64 bits, before callers narrow the number to 32: a huge value can't wrap
// round into a valid index.
bool number_in(const Given<int64_t> &number, int64_t below) { return number.right() && *number >= 0 && *number < below; }

}  // namespace

// Returns the first reason against the rally point, or "" when it may be set. The building's slot
// is read without a test, so the caller must have checked that reference.
std::string_view BuildingQuestions::rally_check(const World &w, int32_t player, const Command &command) {
    const Buildings &b = w.building_state;
    if (!b.finished(command.building->slot)) return "need_buildings";
    const bool foundation = command.foundation.given() || command.cancel_foundation.given();
    // Each given target counts as one, and the two foundation fields count as one together. A site
    // with a granary makes 2 and is refused; a position isn't counted, as it may go with any of
    // them.
    if (command.site.given() + command.granary.given() + command.forest_cell.given() + foundation > 1) return "invalid_command";
    // Whatever the target, the point is kept as well.
    if (command.position.given() && (!command.position.right() || !w.on_map(*command.position))) return "invalid_command";

    if (command.granary.given()) {
        const Ref granary = *command.granary;
        if (!command.granary.right() || !MatchApi::valid_ref(w, granary, true)) return "stale_ref";
        if (b.owner[granary.slot] != player) return "not_yours";
        // A granary still under construction can't be farmed from yet, so it is refused like a
        // building of another type.
        return b.finished(granary.slot) && b.type[granary.slot] == w.economy.rules.granary ? "" : "need_buildings";
    }
    if (command.site.given()) {
        // The index must lie inside the table before it is cast and looked up.
        const bool there = number_in(command.site, int64_t(w.match_state.site_kind.size()));
        return there && w.economy.available(w, SourceKind::SITE, int32_t(*command.site)) ? "" : "invalid_command";
    }
    if (command.forest_cell.given()) {
        const bool there = number_in(command.forest_cell, w.cell_count());
        return there && w.economy.available(w, SourceKind::FOREST, int32_t(*command.forest_cell)) ? "" : "invalid_command";
    }
    if (foundation) {
        const Ref site = *command.foundation;
        if (!command.foundation.right() || !MatchApi::valid_ref(w, site, true)) return "stale_ref";
        if (b.owner[site.slot] != player) return "not_yours";
        // Once finished it is no foundation any more, and there is nothing left to help with.
        return b.finished(site.slot) ? "invalid_command" : "";
    }
    if (!command.position.right()) return "invalid_command";
    // A point on land must be open to this player. Water will do if the building makes ships, and
    // trade may accept points that are neither.
    const bool open = w.passable(*command.position, player) || rally_on_water(w, command) ||
                      Trade::takes_rally(w, command.building->slot, *command.position);
    return open ? "" : "cannot_move_here";
}

// Gives cells and verdicts in the order of PLOTS, so index i means the same place in both. The
// reason for the whole is set only when no place is free, or when the player is out of range; then
// both lists stay empty.
PlacementVerdict BuildingQuestions::granary_plots(const World &w, int32_t player, int32_t cell) {
    PlacementVerdict all;
    all.anchor = cell;
    if (player < 0 || player >= w.player_count) {
        all.reason = "invalid_player";
        return all;
    }
    // Splits the cell into column and row. At width 100, cell 205 gives x 5 and z 2; cell -1 gives
    // x 99 and z -1, so the division leaves no remainder even below zero.
    const int32_t x = int32_t(positive_modulo(cell, w.width)), z = (cell - x) / w.width;
    bool any = false;
    for (const GridPoint offset : PLOTS) {
        const GridPoint at{x + offset.x, z + offset.z};
        // The map is square, so width bounds both axes. At width 100 a field may start at 97, as
        // 97 + 3 = 100, but not at 98.
        const bool fits = at.x >= 0 && at.z >= 0 && at.x + PLOT_CELLS <= w.width && at.z + PLOT_CELLS <= w.width;
        // Off the map this number can name a cell in another row, so placement is asked only where
        // the field fits. It is listed all the same, to keep both lists in step.
        const int32_t anchor = at.z * w.width + at.x;
        all.cells.push_back(anchor);
        all.verdicts.push_back(
            {fits ? w.structures.placement.query(w, player, "farm_plot", anchor, true).reason : "cannot_build_here"});
        any = any || all.verdicts.back().ok();
    }
    if (!any) all.reason = "no_free_plot";
    return all;
}

// Needs a valid granary slot whose type has a row. Changes nothing.
BuildingQuestions::Farmers BuildingQuestions::farmers(const World &w, int32_t granary) {
    const CitizenTasks &tasks = w.structures.tasks;
    Farmers all;
    // Unit slots are used again: without comparing generations, a newcomer would count as the
    // farmer who had the slot before him.
    for (int32_t i = 0; i < int32_t(tasks.granary.size()); ++i)
        all.now += tasks.granary[i] == granary && w.alive[i] && tasks.generation[i] == w.generation[i];
    const PlacementVerdict places = granary_plots(w, w.building_state.owner[granary], w.building_state.cell[granary]);
    // The ground is judged first: where only the price is in the way, a field fits.
    const auto fits = [](Verdict place) { return place.ok() || place.reason.starts_with("not_enough_"); };
    const auto left = std::count_if(places.verdicts.begin(), places.verdicts.end(), fits);
    // Standing fields and free places together, up to the limit, times the farmers that one field
    // takes. With 3 fields, 6 free places, a limit of 8 and 5 to a field: min(9, 8) * 5 = 40.
    all.room = std::min(plots_of(w, granary) + int32_t(left), most_plots(w, granary)) * w.economy.rules.capacity[Economy::WHEAT];
    return all;
}

// Takes the first place in the order of PLOTS whose verdict is good. Unlike in farmers, a place
// refused for its price doesn't count here.
int32_t BuildingQuestions::place_plot(World &w, int32_t granary) {
    Buildings &b = w.building_state;
    if (granary < 0 || granary >= b.count() || !b.working(granary) || b.type[granary] != w.economy.rules.granary) return -1;
    if (plots_of(w, granary) >= most_plots(w, granary)) return -1;
    const int32_t player = b.owner[granary];
    const PlacementVerdict plots = granary_plots(w, player, b.cell[granary]);
    for (size_t i = 0; i < plots.cells.size(); ++i) {
        if (!plots.verdicts[i].ok()) continue;
        const int32_t plot = w.structures.placement.place(w, player, "farm_plot", plots.cells[i], true);
        // A placement that fails ends the search; the places after it aren't tried.
        if (plot < 0) return -1;
        // Ties the field to its granary. Without this plots_of would not count it, and the limit
        // would never be reached.
        b.plot_granary[plot] = granary;
        b.plot_granary_generation[plot] = b.generation[granary];
        return plot;
    }
    return -1;
}

void BuildingQuestions::take_over_plots(World &w, int32_t granary) {
    Buildings &b = w.building_state;
    const int32_t x = b.cell[granary] % w.width, z = b.cell[granary] / w.width;
    for (int32_t i = 0; i < b.count(); ++i) {
        if (!b.alive[i] || b.type[i] != w.economy.rules.farm_plot || b.owner[i] != b.owner[granary]) continue;
        // -1 means that it has no granary. A field whose granary still stands stays with that one.
        if (b.plot_granary[i] >= 0 && b.alive[b.plot_granary[i]]) continue;
        // Measured from corner to corner along the longer axis. Its own fields lie 3 cells off, as
        // at (3, -3); from 6 on a field is left alone.
        const int32_t dx = b.cell[i] % w.width - x, dz = b.cell[i] / w.width - z;
        if (std::max(std::abs(dx), std::abs(dz)) >= 2 * PLOT_CELLS) continue;  // farther out than its own fields lie
        b.plot_granary[i] = granary;
        b.plot_granary_generation[i] = b.generation[granary];
    }
}

// Fills in type, id and reason only; cost and time are left to the caller. An empty id keeps
// whatever id the selection carries.
CommandEntry BuildingQuestions::entry(const World &w, int32_t player, const Command &selection, Action action,
                                      std::string_view id) {
    CommandEntry row;
    row.type = action;
    row.id = id;
    Command command = selection;
    command.type = action;
    if (!id.empty()) command.id = std::string(id);
    row.reason = w.check_order(player, command).reason;
    return row;
}

namespace {

// One pass over the trained units can give two rows for each, one to train it and one to improve
// it.
void add_training(const World &w, int32_t player, const Command &selection, CommandEntries &out) {
    const int32_t type = w.building_state.type[selection.building->slot];
    if (type < 0) return;
    const bool improves = UnitImprovements::enabled(w);
    for (const Value &trained : w.content().buildings().row(type)["trains"].list()) {
        const std::string &id = trained.text();
        const bool trains = out.wants(Action::TRAIN, id), points = improves && out.wants(Action::IMPROVE, id);
        // A unit that this player can't train at all is left out. One that is refused for another
        // reason keeps its row, with the reason in it.
        if ((!trains && !points) || !w.api.unit_trainable(w, player, id).empty()) continue;
        if (trains) {
            const int32_t kind = w.content().units().index_of(id);
            CommandEntry row = BuildingQuestions::entry(w, player, selection, Action::TRAIN, id);
            row.cost = BuildingPopulation::price(w, "units", kind);
            row.time = w.content().units().number("train_time", kind);
            out.add(std::move(row));
        }
        if (points) {
            CommandEntry row = w.unit_improvements.plan(w, player, id);
            // The plan's own objection comes first; the price is looked at only when there is
            // none.
            if (row.reason.empty()) row.reason = BuildingPopulation::affordable(w, player, row.cost);
            out.add(std::move(row));
        }
    }
}

// One stale reference or one unit that is no citizen empties the whole list. Another player's
// citizen doesn't: the rows appear, refused as "not_yours".
void add_buildings(const World &w, int32_t player, const Command &selection, CommandEntries &out) {
    if (!out.wants(Action::BUILD) && !out.wants(Action::WALL)) return;
    std::string_view refused;
    for (const Ref unit : selection.unit_refs()) {
        if (!MatchApi::valid_ref(w, unit) || !w.economy.is_citizen(w, unit.slot)) return;
        if (w.owner[unit.slot] != player) refused = "not_yours";
    }
    const Content::Table &kinds = w.content().buildings();
    // With a place given, each row gets the full order check for that place. Without one, only
    // ownership and price can be judged.
    const bool on_a_spot = selection.cell.given() || selection.from.given();
    for (int32_t kind = 0; kind < kinds.count(); ++kind) {
        const std::string &id = kinds.ids[kind];
        const Action action = id == "wall" ? Action::WALL : Action::BUILD;
        if (!out.wants(action, id) || !w.api.building_buildable(w, player, id).empty()) continue;
        CommandEntry row;
        if (on_a_spot) row = BuildingQuestions::entry(w, player, selection, action, id);
        // Set here as well, since without a place entry hasn't been called and the row is still
        // blank.
        row.type = action;
        row.id = id;
        row.cost = BuildingPopulation::price(w, "buildings", kind);
        row.time = kinds.number("build_time", kind);
        if (!on_a_spot) row.reason = refused.empty() ? BuildingPopulation::affordable(w, player, row.cost) : refused;
        out.add(std::move(row));
    }
}

}  // namespace

void BuildingQuestions::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) {
    if (player < 0 || player >= w.player_count) return;
    if (selection.building.right() && MatchApi::valid_ref(w, *selection.building, true)) {
        const int32_t building = selection.building->slot;
        add_training(w, player, selection, out);
        if (out.wants(Action::MOVE_OUT, "") && BuildingGrowth::capacity(w, building) > 0)
            out.add(entry(w, player, selection, Action::MOVE_OUT));
        if (out.wants(Action::RALLY, "")) out.add(entry(w, player, selection, Action::RALLY));
        if (out.wants(Action::CANCEL, "")) {
            // One menu row serves two orders: a finished building cancels a queue entry, the head
            // unless another is named, and an unfinished one cancels itself.
            Command command = selection;
            if (w.building_state.finished(building)) command.queue_index = selection.queue_index.or_else(0);
            else command.cancel_foundation = true;
            out.add(entry(w, player, command, Action::CANCEL));
        }
        if (out.wants(Action::DELETE, "")) out.add(entry(w, player, selection, Action::DELETE));
    }
    if (selection.unit_refs().empty()) return;
    if (out.wants(Action::DELETE, "")) out.add(entry(w, player, selection, Action::DELETE));
    add_buildings(w, player, selection, out);
}
