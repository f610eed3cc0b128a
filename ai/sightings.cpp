#include "ai/sightings.h"

static constexpr double MEMORY_STEPS = 2400.0;  // after so long half of a count is left
static constexpr double LEAST = 0.5;

void Sightings::note(const RivalView &view, bool memory) {
    OrderedMap<int32_t, double> now;
    for (const RivalView::Enemy &enemy : view.enemies) {
        const std::string_view role = enemy.role;
        if (enemy.type >= 0 && role != "citizen" && role != "wild" && role != "fishing_boat" && role != "transport" &&
            role != "warship")
            now[enemy.type] += 1.0;
    }
    const double kept =
        memory && noted >= 0 && view.step >= noted ? MEMORY_STEPS / (MEMORY_STEPS + double(view.step - noted)) : 0.0;
    for (const auto &entry : seen) now[entry.key] = std::max(now[entry.key], entry.value * kept);
    seen.clear();
    for (const int32_t kind : now.sorted_keys())
        if (*now.find(kind) >= LEAST) seen[kind] = *now.find(kind);
    noted = view.step;
}
