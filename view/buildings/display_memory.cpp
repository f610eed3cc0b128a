/*
 * Turns what is seen of the building slots, step by step, into delayed changes of look, dust and
 * ruins. begin moves the clock that ages and waits are measured against, so it has to run before
 * the observations of a step. observe then updates a slot's record, and note adds the drawn shape,
 * which death copies into a ruin.
 */
#include "view/buildings/display_memory.h"

#include <algorithm>
#include <cmath>

#include "mapgen/map_data.h"

int DisplayMemory::construction_stage(double progress) {
    if (!std::isfinite(progress)) return 0;
    return progress >= 1 ? 3 : progress >= 2.0 / 3 ? 2 : progress >= 1.0 / 3 ? 1 : 0;
}

int DisplayMemory::damage_level(double health, double full) {
    if (!std::isfinite(health) || !std::isfinite(full) || full <= 0) return 0;
    const double share = health / full;
    return share < 1.0 / 3 ? 2 : share < 2.0 / 3 ? 1 : 0;
}

DisplayMemory::Record &DisplayMemory::at(int32_t slot) {
    if (size_t(slot) >= records.size()) records.resize(size_t(slot) + 1);
    return records[size_t(slot)];
}

void DisplayMemory::begin(int64_t next) {
    // The step before is kept because a record last observed in it still counts as watched; an
    // older one has a gap and starts afresh.
    last_step = std::exchange(step, next);
    queued = 0;
    std::erase_if(all_ruins, [&](const Ruin &r) { return step - r.since >= RUBBLE_STEPS; });
    std::erase_if(all_dust, [&](const Dust &d) { return step - d.since >= (d.rebuilt ? 2 : 1) * PUFF_STEPS; });
}

int DisplayMemory::observe(int32_t slot, int32_t generation, const Seen &seen) {
    Record &r = at(slot);
    // A building new to the player takes its look at once, with no wait and no dust.
    if (!is_watched(r, generation)) {
        r = {};
        r.generation = generation;
        r.shown = seen.look;
    } else if (seen.stage > r.seen.stage) {
        all_dust.push_back({step, seen, false});
    }
    if (r.next != seen.look) r.next = -1;
    if (r.shown == seen.look) {
        r.next = -1;
    } else if (r.next < 0) {
        r.next = seen.look;
        // The first change in a step waits 2 steps, the second 4, and from the sixteenth on they
        // wait 32.
        r.switches = step + std::min(2 + 2 * queued++, LATEST_SWITCH);
    }
    // The dust begins to rise before the change that it hides.
    if (const int64_t rises = r.switches - 2; r.next >= 0 && step >= rises && last_step < rises && step - r.switches < REBUILD_STEPS)
        all_dust.push_back({r.switches, seen, true});
    if (r.next >= 0 && step >= r.switches) {
        r.shown = r.next;
        r.next = -1;
        // After a jump in steps the look still changes, but rebuilding that would be over by now
        // isn't shown.
        if (step - r.switches < REBUILD_STEPS) r.switched = r.switches;
    }
    r.seen = seen;
    r.observed = step;
    return r.shown;
}

int DisplayMemory::rebuild_stage(int32_t slot) const {
    if (size_t(slot) >= records.size()) return -1;
    // With 18 steps in thirds, ages 0 to 5 give stage 0, 6 to 11 stage 1 and 12 to 17 stage 2.
    const int64_t since = step - records[size_t(slot)].switched;
    return since >= 0 && since < REBUILD_STEPS ? int(since / (REBUILD_STEPS / 3)) : -1;
}

void DisplayMemory::death(int32_t slot, int32_t generation) {
    if (size_t(slot) >= records.size()) return;
    Record &r = records[size_t(slot)];
    // A foundation that is given up leaves nothing to fall.
    if (is_watched(r, generation) && r.seen.stage > 0) {
        Ruin ruin;
        static_cast<Seen &>(ruin) = r.seen;
        static_cast<Drawn &>(ruin) = r.drawn;
        ruin.since = step;
        all_ruins.push_back(ruin);
    }
    r = {};
}

// A town's first building stands up to half a cell beside the middle of its ground: its neighbours aren't on its ruin.
void DisplayMemory::clear_ruins(Vec2 position, Vec2 size) {
    // Covered means an overlap of more than half a cell on both axes; ruins that touch only along
    // an edge stay.
    const auto covers = [&](const Ruin &r) {
        const Vec2 apart = r.position - position, touching = r.size + size;
        return std::abs(apart.x) * 2 < touching.x - MapData::CELL_METRES && std::abs(apart.z) * 2 < touching.z - MapData::CELL_METRES;
    };
    std::erase_if(all_ruins, covers);
}

int DisplayMemory::transitions() const {
    return int(std::count_if(all_dust.begin(), all_dust.end(), [&](const Dust &dust) { return dust.rebuilt && dust.since <= step; }));
}

Value::Dict DisplayMemory::age_metrics() const {
    Value::List waiting;
    for (size_t slot = 0; slot < records.size(); ++slot) {
        const Record &r = records[slot];
        if (r.next < 0 || r.observed != step) continue;
        waiting.push_back(Value::Dict{{"slot", int64_t(slot)}, {"generation", r.generation}, {"from_look", r.shown}, {"to_look", r.next},
                                      {"remaining_steps", std::max<int64_t>(0, r.switches - step)}});
    }
    // The braces are evaluated in order, so the size is read before the list is moved away.
    return {
        {"queued", int64_t(waiting.size())}, {"active_dust", transitions()}, {"maximum_delay_steps", LATEST_SWITCH}, {"records", std::move(waiting)}};
}
