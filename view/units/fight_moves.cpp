#include "view/units/fight_moves.h"

#include "engine/core/contains.h"

FightMoves::Strike FightMoves::blow(const Moves &moves, double contact, int clip, int was, int32_t slot, int32_t generation, int64_t landing) {
    const std::vector<Blow> &blows = moves.blows;
    if (blows.size() < 2 || clip != blows.front().slot) return {clip, contact};
    size_t chosen = 0;
    if (landing >= 0) chosen = size_t(pick(slot, generation, landing, int(blows.size())));
    else
        for (size_t i = 0; i < blows.size(); ++i)
            if (blows[i].slot == was) chosen = i;
    return {blows[chosen].slot, blows[chosen].contact < 0.0 ? contact : blows[chosen].contact};
}

int FightMoves::pick(int32_t slot, int32_t generation, int64_t landing, int count) {
    const auto times = [](int64_t a, uint64_t b) { return int64_t(uint64_t(a) * b); };  // wraps
    int64_t h = times(slot, 73856093) ^ times(generation, 19349663) ^ times(landing, 83492791);
    h = times(h ^ h >> 13, 1274126177);
    h ^= h >> 16;
    return int((h < 0 ? 0 - uint64_t(h) : uint64_t(h)) % uint64_t(count));
}

FightMoves::Record &FightMoves::of(int32_t slot, int32_t generation) {
    if (records.size() <= size_t(slot)) records.resize(size_t(slot) + 1);
    Record &record = records[size_t(slot)];
    if (record.generation != generation) record = Record(), record.generation = generation;
    return record;
}

void FightMoves::hurt_from(const Snapshot &old, const Snapshot &latest, int32_t slot) {
    const size_t i = size_t(slot);
    if (old.health_fraction[i] - latest.health_fraction[i] >= STAGGER_SHARE) of(slot, latest.generation[i]).heavy = latest.step;
}

void FightMoves::observe(const Snapshot &latest) {
    for (const StepEvent &event : latest.events) {
        const Event &raw = event.raw;
        if (!contains(knock_events, raw.kind)) continue;
        const int32_t victim = raw.kind == EventKind::KNOCKED_DOWN || raw.target == -1 ? raw.slot : raw.target;
        if (victim >= 0 && victim < latest.unit_count()) of(victim, latest.generation[size_t(victim)]).knocked = latest.step;
    }
}

FightMoves::Reaction FightMoves::react(const Moves &moves, int32_t slot, int32_t generation, int64_t step, int clip, double moved, int64_t landing) {
    if (records.size() <= size_t(slot) || records[size_t(slot)].generation != generation) return {clip, false};
    Record &record = records[size_t(slot)];
    const auto start = [&](int reaction, int steps) {
        record.clip = reaction;
        record.end = step + steps;
        return Reaction{reaction, true, true};
    };
    if (moves.knock >= 0 && step - record.knocked <= 1) {
        record.knocked = NEVER;
        return start(moves.knock, moves.knock_steps);
    }
    if (record.end > step) {
        const bool cut_short = record.clip == moves.stagger && landing >= 0 && landing < record.end;
        if (!cut_short) return {record.clip, true};
        record.end = NEVER;
    }
    if (moves.stagger < 0 || step - record.heavy > 1) return {clip, false};
    record.heavy = NEVER;
    const bool strikes = landing >= 0 && landing <= step + moves.stagger_steps;
    if (step < record.rest || moved > STAGGER_STILL_M || strikes) return {clip, false};
    record.rest = step + moves.stagger_steps + STAGGER_REST_STEPS;
    return start(moves.stagger, moves.stagger_steps);
}
