#include "view/buildings/building_table.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "data/building_looks.h"
#include "engine/core/files.h"

namespace BuildingTable {

static constexpr Row ROWS[] = {
    {"town_centre", 10, 10}, {"house", 4, 4},          {"barracks", 8, 8},   {"archery_range", 8, 8}, {"stable", 8, 8},
    {"tower", 4, 4},         {"siege_workshop", 8, 8}, {"granary", 6, 6},    {"wheat_plot", 6, 6},    {"wall", 2, 2},
    {"gate", 6, 2},          {"settlement", 10, 10},   {"farm_plot", 6, 6},  {"fortress", 12, 12},    {"dock", 8, 6},
    {"airfield", 10, 8},     {"naval_yard", 8, 10},    {"tank_factory", 8, 8}, {"anti_air_gun", 4, 4}, {"market", 6, 6},
};

std::span<const Row> rows() { return ROWS; }

int kind_of(std::string_view id) {
    const auto row = std::find_if(std::begin(ROWS), std::end(ROWS), [&](const Row &r) { return r.id == id; });
    return row == std::end(ROWS) ? -1 : int(row - std::begin(ROWS));
}

Vec2 footprint(std::string_view id) {
    const int kind = kind_of(id);
    return kind < 0 ? Vec2{4, 4} : Vec2{ROWS[kind].width, ROWS[kind].depth};
}

float width(std::string_view id) {
    const Vec2 size = footprint(id);
    return std::max(size.x, size.z);
}

std::string_view id_at(const Content &content, int32_t type) {
    const auto &ids = content.buildings().ids;
    return type < 0 || type >= content.buildings().count() ? std::string_view() : std::string_view(ids[size_t(type)]);
}

static constexpr int BRONZE = 2, MIDDLE = 4;

// Whether a file is there, asked once: in a page the question itself is slow.
static bool exists(const std::string &path) {
    static std::map<std::string, bool> known;
    const auto found = known.find(path);
    if (found != known.end()) return found->second;
    return known[path] = has_resource(path);
}

Binding binding(std::string_view id, int look) {
    const auto path = [&](int age) {
        const std::string_view stem = BuildingLooks::stem(id, AGE_IDS[age]);
        return stem.empty() ? std::string() : "assets/tolvar/world/models/buildings/" + std::string(stem) + ".glb";
    };
    look = std::clamp(look, 0, LOOKS - 1);
    const std::string own = path(look);
    if (!own.empty() && exists(own)) return {own, look};
    // A later age borrows from the middle one, and so do docks and fortresses before their time. Early gates go with
    // their walls, which are of bronze.
    const int lender = look > MIDDLE || id == "dock" || id == "fortress" ? MIDDLE : id == "gate" ? BRONZE : look;
    const std::string other = path(lender);
    if (!other.empty() && exists(other)) return {other, lender};
    // Others can't be built then, but a scenario may have them.
    for (int later = look + 1; later < LOOKS; ++later)
        if (const std::string first = path(later); !first.empty() && exists(first)) return {first, later};
    return {own, look, !own.empty()};
}

bool has_pier(std::string_view id, int look) { return id == "dock" && look != 1; }

}  // namespace BuildingTable
