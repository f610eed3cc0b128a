#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/members.h"
#include "sim/types.h"

// When a citizen stands at what he gathers, on which spots he may stand there, and when his way home is stuck.
class EconomyReach {
public:
    static constexpr double SITE_NEAREST_M = 1.2, SITE_M = 2.9, FOREST_M = 1.6, FOREST_SEARCH_M = 16.0;

    // A free spot at a source that the citizen can get to.
    struct Option {
        float distance_squared = 0;  // from the citizen
        int32_t cell = -1;
        Vec2 position;
        int32_t order = 0;           // as found: the nearest to the source first
    };

    static double reach_of(const World &w, SourceKind kind, int32_t id);
    // The best first; with `preserve`, where the citizen already worked. Good until the next question.
    std::span<const Option> options(const World &w, int32_t slot, SourceKind kind, int32_t id, bool preserve = false) const;
    bool adopt(World &w, int32_t slot) const;
    int32_t forest_source(const World &w, int32_t slot, int32_t origin) const;

    void unit(int32_t slot);
    bool stalled(const World &w, int32_t slot);
    std::span<const int32_t> skipped_cells(int32_t slot) const { return skipped[size_t(slot)]; }
    std::string fault(const World &w) const;

    MEMBERS(skipped, keys, found, near_cells)

private:
    static bool job_valid(const World &w, int32_t slot);
    static bool reserved(const World &w, int32_t slot);
    static void stop_if_needed(World &w, int32_t slot);

    std::vector<std::vector<int32_t>> skipped;   // where his present way home got stuck
    mutable Memo<std::vector<int32_t>> keys;
    mutable Memo<std::vector<Option>> found;
    mutable Memo<std::vector<std::pair<int32_t, int32_t>>> near_cells;  // squared distance in cells, cell
};
