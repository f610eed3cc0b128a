/*
 * Links foundations into chains, holds places for those who work at them, and turns the workers of
 * a step into progress or health. Each tick sizes the columns, counts the builders and moves the
 * buildings on, then counts the repairers in the same scratch column and heals. The exact progress
 * is kept here, while the building shows a rounded copy.
 */
#include "sim/work/citizen_build_jobs.h"

#include <algorithm>
#include <limits>

#include "sim/world.h"

void BuildJobs::resize(const World &w) {
    const size_t buildings = size_t(w.building_state.count());
    next.resize(buildings, -1);
    progress.resize(buildings, 0.0);
    published.resize(buildings, 0.0f);
}

// Buildings 4, 7, 9 give next[4] = 7 and next[7] = 9; the entry of the last one is left as it was.
void BuildJobs::chain(const World &w, std::span<const int32_t> buildings) {
    resize(w);
    for (size_t i = 1; i < buildings.size(); ++i) next[buildings[i - 1]] = buildings[i];
}

int32_t BuildJobs::after(const World &w, int32_t building) const {
    if (building < 0 || building >= int32_t(next.size())) return -1;
    const Buildings &b = w.building_state;
    const auto waits = [&](int32_t i) { return b.alive[i] && !b.finished(i); };
    // Shared by both walks, so that links closing into a ring can't hold them forever.
    size_t links = next.size();
    for (int32_t i = next[building]; i >= 0 && links > 0; i = next[i], --links)
        if (waits(i)) return i;
    int32_t first = -1;
    // Nobody waits further on, so the chain is followed backwards by searching for whoever points
    // here. `first` is overwritten on the way: in 4, 7, 9 with 9 just finished and the others
    // waiting, the answer is 4, not 7.
    for (auto before = std::find(next.begin(), next.end(), building); before != next.end() && links > 0; --links) {
        building = int32_t(before - next.begin());
        if (waits(building)) first = building;
        before = std::find(next.begin(), next.end(), building);
    }
    return first;
}

int32_t BuildJobs::workpoint(World &w, CitizenTasks &tasks, int32_t slot, int32_t building) {
    WorkPointChoice options = w.economy.drop_options(w, slot, {&building, 1});
    // A foundation is no drop-off: the way there doesn't depend on its being finished.
    for (int32_t i = 0; i < options.count; ++i) options.at[size_t(i)].building = -1;
    const int32_t cell = w.economy.points.choose(w, slot, options);
    // Reads the chosen point back from the work points, so it has to follow the choice.
    hold(w, tasks, slot);
    return cell;
}

void BuildJobs::hold(World &w, CitizenTasks &tasks, int32_t slot) {
    const WorkPoints &points = w.economy.points;
    tasks.spot[slot] = points.has_choice(slot) ? points.selected_position(slot) : NOWHERE;
    w.economy.spots.claim_chosen(w, slot, WorkSpots::WORK);
}

// Only who reached his work in this step counts: not who was pushed off, knocked down or is still on his way.
bool BuildJobs::count_workers(const World &w, const CitizenTasks &tasks, Task task) {
    bool any = false;
    // Cleared for each kind of task: the builders' numbers are gone once the repairers are
    // counted.
    workers->assign(size_t(w.building_state.count()), 0);
    for (const int32_t slot : tasks.active) {
        if (tasks.kind[slot] != task || tasks.worked[slot] != int32_t(w.step_index)) continue;
        if (!tasks.current(w, slot) || !tasks.at_point(w, slot)) continue;
        ++(*workers)[tasks.target[slot]];
        any = true;
    }
    return any;
}

void BuildJobs::tick(World &w, const CitizenTasks &tasks) {
    resize(w);
    Buildings &b = w.building_state;
    const TechnologyEffects &effects = w.progression.effects;
    const auto build_time = [&](int32_t building) {
        return b.type[building] < 0 ? 0.0 : effects.stat(b.owner[building], b.type[building], "build_time");
    };

    const bool building_goes_on = count_workers(w, tasks, Task::BUILD);
    for (int32_t i = 0; building_goes_on && i < b.count(); ++i) {
        const int32_t builders = (*workers)[i];
        if (builders == 0 || !b.alive[i] || b.finished(i)) continue;
        // A difference means that somebody else has set the progress since, and his value replaces
        // the exact one.
        if (published[i] != b.progress[i]) progress[i] = b.progress[i];
        const double seconds = build_time(i);
        if (seconds <= 0.0) continue;
        // One builder counts (1 + 2) / 3 = 1, four count 2: what takes one of them 30 seconds
        // takes four 15.
        progress[i] = std::min(1.0, progress[i] + DT / seconds * double(builders + 2) / 3.0);
        // What the column would show as 1 is 1: else the building would stand there finished and nobody would be told.
        if (progress[i] > 1.0 - 1e-9 || float(progress[i]) >= 1.0f) progress[i] = 1.0;
        const float before = b.progress[i];
        w.structures.set_progress(w, i, progress[i]);
        // Read back after the rounding, so the next step compares like with like. An advance too
        // small for the float stays in the exact value, and the fog isn't told.
        published[i] = b.progress[i];
        if (published[i] != before) w.fog.building_changed(i);
    }

    const bool repair_goes_on = count_workers(w, tasks, Task::REPAIR);
    for (int32_t i = 0; repair_goes_on && i < b.count(); ++i) {
        const int32_t repairers = (*workers)[i];
        if (repairers == 0 || !b.working(i) || b.health[i] >= b.max_health[i]) continue;
        // One repairer needs twice the build time from nothing to full health: 60 seconds for a
        // building that takes 30.
        const double seconds = build_time(i), whole = b.max_health[i];
        if (seconds <= 0.0) continue;
        // Half as fast as building it anew.
        const float health = float(std::min(whole, double(b.health[i]) + whole * 0.5 * DT / seconds * double(repairers + 2) / 3.0));
        if (health == b.health[i]) continue;
        b.health[i] = health;
        w.fog.building_changed(i);
    }
}

std::string BuildJobs::fault(const World &w) const {
    const int32_t buildings = w.building_state.count();
    // The columns may be shorter than the building list, since resize catches up later, but they
    // must agree among themselves.
    if (int32_t(next.size()) > buildings || progress.size() != next.size() || published.size() != next.size())
        return "building work at " + std::to_string(next.size()) + " buildings";
    for (const int32_t building : next)
        if (building < -1 || building >= buildings) return "a foundation that isn't there comes next";
    return "";
}
