#include "play/trials/ui_fixture.h"

#include <algorithm>
#include <numeric>
#include <set>

#include "engine/core/check.h"

static std::vector<int32_t> nearby_cells(const MapData &map, Vec2 near) {
    std::vector<int32_t> cells(size_t(map.cell_count()));
    std::iota(cells.begin(), cells.end(), 0);
    std::stable_sort(cells.begin(), cells.end(), [&](int32_t a, int32_t b) {
        return map.position(a).distance_squared_to(near) < map.position(b).distance_squared_to(near);
    });
    return cells;
}

static bool walkable(const World &world, Vec2 at, int32_t player) { return world.passable(at, player) && world.passable(at); }

Vec2 UiFixture::free_position(World &world, const MapData &map, int32_t player, Vec2 near) {
    static constexpr float ROOM_METRES = 3;
    for (const int32_t cell : nearby_cells(map, near)) {
        const Vec2 at = map.position(cell);
        bool free = walkable(world, at, player);
        for (int32_t unit = 0; free && unit < world.slot_count(); ++unit)
            free = !world.alive[size_t(unit)] || world.position(unit).distance_to(at) >= ROOM_METRES;
        if (free) return at;
    }
    stop("Test fixture needs a free unit position");
}

int32_t UiFixture::free_building_cell(World &world, const MapData &map, int32_t player, std::string_view id, Vec2 near) {
    std::set<int32_t> taken;
    for (int32_t unit = 0; unit < world.slot_count(); ++unit)
        if (world.alive[size_t(unit)]) taken.insert(map.cell_at(world.position(unit)));
    for (const Vec2 site : map.resource_position) taken.insert(map.cell_at(site));
    for (const int32_t anchor : nearby_cells(map, near)) {
        const PlacementVerdict verdict = world.can_place(player, id, anchor);
        bool free = !verdict.cells.empty();
        for (size_t i = 0; free && i < verdict.cells.size(); ++i) {
            const int32_t cell = verdict.cells[i];
            free = i < verdict.verdicts.size() && verdict.verdicts[i].ok() && !taken.count(cell) && map.buildable(cell) &&
                   walkable(world, map.position(cell), player);
        }
        if (free) return anchor;
    }
    stop("Test fixture needs a free explored building footprint: " + std::string(id));
}

UiFixture::Subjects UiFixture::setup(World &world, const MapData &map, int32_t player) {
    Subjects subjects;
    const Vec2 centre = map.starts[size_t(player)];
    const Buildings &b = world.building_state;
    const int32_t town = world.content().buildings().index_of("town_centre");
    for (int32_t slot = b.count() - 1; slot >= 0; --slot)
        if (b.alive[size_t(slot)] && b.owner[size_t(slot)] == player && b.type[size_t(slot)] == town) subjects.buildings["town_centre"] = slot;
    for (const char *id : {"town_centre", "barracks", "granary"})
        if (!subjects.buildings.count(id))
            subjects.buildings[id] = world.add_content_building(player, id, free_building_cell(world, map, player, id, centre));
    const auto add = [&](std::vector<int32_t> &to, const char *id) {
        to.push_back(world.spawn(player, id, free_position(world, map, player, centre)));
    };
    for (int i = 0; i < 3; ++i) add(subjects.citizens, "forager");
    for (const char *id : {"clubman", "spearman", "slinger", "tracker"}) add(subjects.mixed, id);
    return subjects;
}

Selection UiFixture::selection(const Subjects &subjects, const Snapshot &s, std::string_view name) {
    Selection chosen;
    if (name == "citizens" || name == "mixed")
        for (const int32_t slot : name == "mixed" ? subjects.mixed : subjects.citizens) chosen.units.push_back({slot, s.generation[size_t(slot)]});
    else if (const auto found = subjects.buildings.find(name); found != subjects.buildings.end())
        chosen.building = {found->second, s.buildings.generation[size_t(found->second)]};
    return chosen;
}
