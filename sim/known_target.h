#pragma once
#include "sim/world.h"

// Whether there is such a place, site, wood, building or unit, alive or not: what a task or a memory of it can name.
inline bool known_target(const World &w, TargetKind kind, int32_t at) {
    if (at < 0) return kind != TargetKind::BUILDING && at == -1;
    switch (kind) {
        case TargetKind::SITE: return at < int32_t(w.match_state.site_kind.size());
        case TargetKind::FOREST: return at < w.cell_count();
        case TargetKind::BUILDING: return at < w.building_state.count();
        case TargetKind::UNIT: return at < w.slot_count();
        default: return true;
    }
}
