#include "view/units/unit_blows.h"

#include <algorithm>

void UnitBlows::observe(const Snapshot &latest) {
    if (records.size() < size_t(latest.unit_count())) records.resize(size_t(latest.unit_count()));
    for (const StepEvent &event : latest.events) {
        const Event &raw = event.raw;
        const bool swings = raw.kind == EventKind::SWING && raw.due_step >= latest.step;
        if ((!swings && raw.kind != EventKind::ATTACKED) || raw.slot < 0 || raw.slot >= latest.unit_count()) continue;
        Record &record = records[size_t(raw.slot)];
        const int32_t generation = latest.generation[size_t(raw.slot)];
        if (record.generation != generation) record = Record(), record.generation = generation;
        if (swings) record.lands = raw.due_step, record.lands_foe = {raw.target, event.target.generation};
        else record.struck = latest.step, record.struck_foe = {raw.target, event.target.generation};
    }
}

UnitBlows::Landing UnitBlows::landing(int32_t slot, int32_t generation, int64_t step) const {
    const Record *record = find(slot, generation);
    if (!record) return {};
    if (record->struck == step) return {step, record->struck_foe};
    if (record->lands >= step) return {record->lands, record->lands_foe};
    return {};
}

std::optional<Vec2> UnitBlows::aim(const Snapshot &now, int32_t slot, int32_t generation) const {
    const Record *record = find(slot, generation);
    return record && double(now.step - record->struck) * DT <= AIM_HOLD_SECONDS ? record->struck_foe.position(now) : std::nullopt;
}

double UnitBlows::start(int32_t slot, int32_t generation, double start, double seconds, double contact) const {
    const Record *record = find(slot, generation);
    if (!record || (record->lands == NEVER && record->struck == NEVER)) return start;
    const double began = record->lands >= record->struck ? double(record->lands - 1) * DT - contact : double(record->struck - 1) * DT;
    return -(1.0 + std::max(-0.95, seconds - DT - began));
}

std::optional<Vec2> Foe::position(const Snapshot &now) const {
    const bool replaced = target >= 0 && target < now.unit_count() && now.generation[size_t(target)] != generation;
    return replaced ? std::nullopt : target_position(now, target);
}

std::optional<Vec2> target_position(const Snapshot &snapshot, TargetCode target) {
    if (is_building_target(target)) {
        const size_t building = size_t(building_of(target));
        if (building < snapshot.buildings.position.size()) return snapshot.buildings.position[building];
    } else if (target >= 0 && target < snapshot.unit_count() && snapshot.alive[size_t(target)]) return snapshot.position(target);
    return {};
}
