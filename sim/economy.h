#pragma once
#include <cstdint>
#include <vector>

#include "sim/types.h"
#include "sim/work_points.h"
#include "sim/work_spots.h"

enum class SourceKind : uint8_t { NONE = 0, SITE = 2, FOREST = 3, PLOT = 4 };

// Each side's stock, and every citizen's way between his work and the drop-off.
class Economy {
public:
    // Per unit kind.
    std::vector<uint8_t> citizen;
    std::vector<int32_t> population_cost;
    // Per unit: what it works on.
    std::vector<SourceKind> source_kind;
    std::vector<int32_t> source, forest_origin;
    // Per side and resource. The match state's `resources` show `stock` as floats; when they differ from what was last
    // written there, somebody changed them directly and they win.
    std::vector<double> stock;
    std::vector<float> stock_published;
    std::vector<double> dropped;         // lost with citizens who died
    std::vector<double> site_remaining;
    WorkPoints points;
    WorkSpots spots;

    void configure(World &w);
    void compile(World &w);
    void unit(World &w, int32_t slot);
    void begin(World &w);
    bool prepare(World &w, int32_t quota);
    void count_unit(World &w, int32_t slot);
    void count_inside(World &w);
    void recount(World &w);
    bool update_citizen(World &w, int32_t slot);
    bool assign(World &w, int32_t slot, SourceKind kind, int32_t source, int32_t forest_click);
    void release(World &w, int32_t slot, bool drop_cargo = false);
    bool available(const World &w, SourceKind kind, int32_t id) const;
    Vec2 position(const World &w, SourceKind kind, int32_t id) const;
    int32_t room(SourceKind kind, int32_t id) const;
    // The one way in which a side's stock changes: gathering, payment, market, tribute, fishing.
    void write_stock(World &w, int32_t player, int32_t resource, double amount, bool clamp);
    bool is_citizen(const World &w, int32_t slot) const;

    MEMBERS(citizen, population_cost, source_kind, source, forest_origin, stock, stock_published, dropped,
            site_remaining, points, spots)
};
