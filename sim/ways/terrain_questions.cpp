#include "sim/ways/terrain_questions.h"

#include <cstdlib>
#include <vector>

#include "data/documents.h"
#include "sim/world.h"

namespace TerrainQuestions {
namespace {

constexpr int32_t BUDGET = 4096;

bool on_map(const World &w, int32_t cell) { return cell >= 0 && cell < w.cell_count(); }
bool knows(const World &w, int32_t player, int32_t cell) { return !w.fog_enabled || w.fog.explored(player, w.centre(cell)); }

}  // namespace

Value cell(const World &w, int32_t player, int32_t cell) {
    const auto refused = [&](const char *reason) {
        return Value::Dict{{"known", false}, {"reason", reason}, {"cell", int64_t(cell)}};
    };
    if (!w.has_map()) return refused("no_map");
    if (player < 0 || player >= w.player_count) return refused("bad_player");
    if (!on_map(w, cell)) return refused("outside_map");
    if (!knows(w, player, cell)) return refused("unknown_terrain");
    static constexpr const char *NAMES[] = {"GRASS", "DIRT", "SAND", "FOREST", "SHALLOW", "DEEP", "ROCK"};
    const MapData &map = *w.generated_map;
    return Value::Dict{{"known", true},
                       {"reason", "ok"},
                       {"cell", int64_t(cell)},
                       {"terrain", NAMES[map.terrain[cell]]},
                       {"height_m", double(map.height[cell])},
                       {"water_surface_m", double(map.water_surface_metres(cell))},
                       {"water_surface_known", map.water_surface_known()},
                       {"water_depth_m", map.water_depth(cell)},
                       {"blocks_walk", map.terrain_blocks_walk(cell)},
                       {"buildable", map.buildable(cell)},
                       {"walk_slope_ok", map.slope_walk_ok(cell)}};
}

Answer step(const World &w, int32_t player, int32_t from, int32_t to) {
    if (!w.has_map()) return {"unknown", "no_map"};
    if (!on_map(w, from) || !on_map(w, to)) return {"unknown", "outside_map"};
    if (!knows(w, player, from) || !knows(w, player, to)) return {"pending", "unknown_terrain"};
    const int32_t across = std::abs(from % w.width - to % w.width), along = std::abs(from / w.width - to / w.width);
    if (across + along != 1) return {"unknown", "not_neighbours", true};
    if (!w.generated_map->step_walk_ok(from, to)) return {"unreachable", "too_steep_walk", true};
    if (w.generated_map->terrain_blocks_walk(to)) return {"unreachable", "blocked_terrain", true};
    return {"ready", "ok", true};
}

Answer route(const World &w, int32_t player, int32_t from, int32_t to) {
    if (!w.has_map()) return {"unknown", "no_map"};
    if (player < 0 || player >= w.player_count) return {"unknown", "bad_player"};
    if (!on_map(w, from) || !on_map(w, to)) return {"unknown", "outside_map"};
    if (!knows(w, player, from)) return {"unknown", "unknown_terrain"};
    if (!knows(w, player, to)) return {"pending", "unknown_terrain"};
    if (from == to) return {"ready", "same_cell", true};

    const MapData &map = *w.generated_map;
    std::vector<uint8_t> seen(size_t(w.cell_count()));
    std::vector<int32_t> frontier{from};
    seen[from] = 1;
    bool hidden = false;
    int32_t read = 0;
    for (size_t next = 0; next < frontier.size(); ++next) {
        const int32_t cell = frontier[next], x = cell % w.width, z = cell / w.width;
        if (++read > BUDGET) return {"pending", "budget", true, read};
        const int32_t neighbours[] = {x + 1 < w.width ? cell + 1 : -1, x > 0 ? cell - 1 : -1,
                                      z + 1 < w.width ? cell + w.width : -1, z > 0 ? cell - w.width : -1};
        for (const int32_t neighbour : neighbours) {
            if (neighbour < 0 || seen[neighbour]) continue;
            if (!knows(w, player, neighbour)) {
                hidden = true;
                continue;
            }
            // Too steep from here, it may still be reached from another side: only who is entered counts as seen.
            if (!map.terrain_step_ok(cell, neighbour)) continue;
            if (neighbour == to) return {"ready", "ok", true, read};
            seen[neighbour] = 1;
            frontier.push_back(neighbour);
        }
    }
    if (hidden) return {"pending", "unknown_terrain", true, read};
    return {"unreachable", "no_known_route", true, read};
}

Value height_contract(const World &w) {
    return Value::Dict{{"range_from_height", true},
                       {"sight_from_height", true},
                       {"height_quantum", w.has_map() ? MapData::HEIGHT_QUANTUM : 0.0},
                       {"sight", document("data/source/terrain_rules.json")["sight_from_height"]},
                       {"reason", ""},
                       {"event", "missile_launched"}};
}

Value improvement_contract(const World &w) {
    const Value &rules = w.content().source["upgrades"]["improvements"];
    const Value &order = w.content().source["economy"]["resources"];
    const auto list = [&](const char *key) { return Value(rules[key].list()); };
    const auto dict = [&](const char *key) { return Value(rules[key].dict()); };
    return Value::Dict{{"enabled", rules["enabled"].is_null() || rules["enabled"].boolean()},
                       {"attributes", list("attributes")},
                       {"max_points_per_unit_type", int64_t(rules["max_points_per_unit_type"].number())},
                       {"scope", rules["scope"].text()},
                       {"building", rules["building"].text()},
                       {"point_costs", list("point_costs")},
                       {"effects_per_point", dict("effects_per_point")},
                       {"allocation", dict("allocation")},
                       {"resource_order", order.is_null() ? Value(Value::List{"food", "wood", "stone", "gold", "iron"}) : order}};
}

}  // namespace TerrainQuestions
