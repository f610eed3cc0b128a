#include "sim/work/citizen_farm_jobs.h"

#include "sim/buildings/building_population.h"
#include "sim/work/citizen_reach.h"
#include "sim/world.h"

namespace {

constexpr int32_t PLOTS = 8;             // that fit round a granary
constexpr double ARRIVED = 0.12 + 0.000001;

bool plot_of(const World &w, int32_t player, int32_t granary, int32_t building) {
    const Buildings &b = w.building_state;
    return b.alive[building] && b.owner[building] == player && b.type[building] == w.economy.rules.farm_plot &&
           b.plot_granary[building] == granary;
}

}  // namespace

bool FarmJobs::is_granary(const World &w, int32_t player, int32_t building) {
    const Buildings &b = w.building_state;
    return building >= 0 && building < b.count() && b.working(building) && b.owner[building] == player &&
           b.type[building] == w.economy.rules.granary;
}

bool FarmJobs::valid(const World &w, const CitizenTasks &tasks, int32_t slot) {
    return is_granary(w, w.owner[slot], tasks.granary[slot]);
}

int32_t FarmJobs::free_plot(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker) const {
    const Economy &e = w.economy;
    for (int32_t plot = 0; plot < w.building_state.count(); ++plot) {
        if (!plot_of(w, player, granary, plot) || !w.building_state.finished(plot)) continue;
        const int32_t builder = reserved.get(plot, -1);
        if (builder >= 0 && builder != worker && tasks.current(w, builder)) continue;
        const bool works_there = worker >= 0 && e.source_kind[worker] == SourceKind::PLOT && e.source[worker] == plot;
        if (works_there || e.has_room(w, SourceKind::PLOT, plot)) return plot;
    }
    return -1;
}

// An unfinished one that nobody else builds.
int32_t FarmJobs::left_plot(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker) const {
    for (int32_t plot = 0; plot < w.building_state.count(); ++plot) {
        if (!plot_of(w, player, granary, plot) || w.building_state.finished(plot)) continue;
        const int32_t builder = reserved.get(plot, -1);
        if (builder < 0 || builder == worker || !tasks.current(w, builder) || tasks.target[builder] != plot) return plot;
    }
    return -1;
}

std::string_view FarmJobs::reason(const World &w, const CitizenTasks &tasks, int32_t player, int32_t granary, int32_t worker) const {
    if (free_plot(w, tasks, player, granary, worker) >= 0 || left_plot(w, tasks, player, granary, worker) >= 0) return "";
    int32_t plots = 0;
    for (int32_t i = 0; i < w.building_state.count(); ++i)
        plots += w.building_state.alive[i] && w.building_state.plot_granary[i] == granary;
    if (plots >= PLOTS) return "no_free_plot";
    const std::string_view lack =
        BuildingPopulation::affordable(w, player, BuildingPopulation::price(w, "buildings", w.economy.rules.farm_plot));
    return lack.empty() ? w.granary_plots(player, w.building_state.cell[granary]).reason : lack;
}

bool FarmJobs::request(World &w, CitizenTasks &tasks, int32_t slot, int32_t granary) {
    const int32_t player = w.owner[slot];
    if (!w.alive[slot] || !w.economy.is_citizen(w, slot) || !is_granary(w, player, granary)) return false;
    tasks.resize(w);
    if (const int32_t plot = free_plot(w, tasks, player, granary, slot); plot >= 0) {
        tasks.clear(w, slot, false);
        finish(w, tasks, slot, plot, granary);
        return true;
    }
    int32_t plot = left_plot(w, tasks, player, granary, slot);
    if (plot < 0) plot = w.structures.place_plot(w, granary);
    if (plot < 0) {
        // The order was sound, so what is in the way are people on the only free place.
        std::string_view why = reason(w, tasks, player, granary);
        if (why.empty()) why = "no_free_plot";
        w.raise({.kind = EventKind::REFUSED, .player = player, .reason = std::string(why)});
        return false;
    }
    tasks.assign(w, slot, plot);
    reserve(tasks, slot, plot, granary);
    return true;
}

void FarmJobs::reserve(CitizenTasks &tasks, int32_t slot, int32_t plot, int32_t granary) {
    tasks.granary[slot] = granary;
    reserved[plot] = slot;
}

void FarmJobs::forget(int32_t plot, int32_t slot) {
    if (reserved.get(plot, -1) == slot) reserved.erase(plot);
}

void FarmJobs::finish(World &w, CitizenTasks &tasks, int32_t slot, int32_t plot, int32_t granary) {
    if (w.order_queue.farms_later(w, slot, granary)) return leave(w, tasks, slot);
    if (!w.economy.assign_plot(w, slot, plot)) return;
    w.order_queue.drop_resume(w, slot);  // he lives on his field now
    tasks.granary[slot] = granary;
    tasks.generation[slot] = w.generation[slot];
    // His load was full already: it goes to his own granary too.
    if (w.match_state.task[slot] == Task::CARRY_BACK) carry(w, tasks, slot);
}

void FarmJobs::leave(World &w, CitizenTasks &tasks, int32_t slot) {
    tasks.granary[slot] = -1;
    w.economy.release(w, slot);
}

bool FarmJobs::carry(World &w, CitizenTasks &tasks, int32_t slot) {
    if (slot >= int32_t(delivery_cell.size())) delivery_cell.resize(size_t(w.slot_count()), -1);
    Economy &e = w.economy;
    const int32_t granary = tasks.granary[slot];
    const int32_t cell = e.drop_route(w, slot, e.drop_options(w, slot, {&granary, 1}));
    if (cell < 0) {
        leave(w, tasks, slot);
        return false;
    }
    delivery_cell[slot] = cell;
    e.dropoff[slot] = granary;
    w.set_task(slot, Task::CARRY_BACK, TargetKind::BUILDING, granary);
    e.route(w, slot, cell, e.points.selected_position(slot));
    w.set_animation(slot, Anim::CARRY);
    return true;
}

bool FarmJobs::update(World &w, CitizenTasks &tasks, int32_t slot) {
    const int32_t granary = tasks.granary[slot];
    if (granary < 0) return false;
    Economy &e = w.economy;
    // He has other work now.
    if (tasks.generation[slot] != w.generation[slot] || e.source_kind[slot] != SourceKind::PLOT) {
        tasks.granary[slot] = -1;
        return false;
    }
    if (!valid(w, tasks, slot)) {
        leave(w, tasks, slot);
        return true;
    }
    if (w.match_state.task[slot] != Task::CARRY_BACK) {
        if (!e.full(w, slot)) return false;
        carry(w, tasks, slot);
        return true;
    }

    if (slot >= int32_t(delivery_cell.size())) delivery_cell.resize(size_t(w.slot_count()), -1);
    const bool walks = w.goal[slot] >= 0;
    if (e.points.is_probing(slot)) {
        const bool there = !walks && (Reach::building(w, slot, granary) ||
                                      double(e.points.selected_position(slot).distance_to(w.position(slot))) <= ARRIVED);
        if (there) {
            e.points.arrived(slot);
        } else {
            const int32_t cell = e.points.poll(w, slot);
            if (cell < 0) {
                leave(w, tasks, slot);
                return true;
            }
            delivery_cell[slot] = cell;
        }
    }
    const int32_t cell = delivery_cell[slot];
    const bool delivers = cell >= 0 && w.topology.is_open(w, cell, w.owner[slot]) && (w.goal[slot] >= 0 || Reach::building(w, slot, granary));
    if (e.dropoff[slot] == granary && delivers) return false;
    carry(w, tasks, slot);
    return true;
}

std::string FarmJobs::fault(const World &w) const {
    if (delivery_cell.size() > w.alive.size()) return "more farmers than units";
    for (const int32_t cell : delivery_cell)
        if (cell < -1 || cell >= w.cell_count()) return "a farmer delivers off the map";
    for (const auto &entry : reserved)
        if (entry.value < 0 || entry.value >= w.slot_count()) return "a field built by nobody";
    return "";
}
