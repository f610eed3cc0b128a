/*
 * Splits the map into islands and waters, finds a spot where a ship can put its passengers ashore,
 * and keeps resources out of the budget for a while. Islands::survey() has to run first: it gives
 * each cell the number of its land or water, and the other methods look up sizes and flags by that
 * number. Ships::land() asks those numbers, and the guns among the known enemy buildings, about
 * points from the goal back toward home. PutAside moves resources from host.budget to held and
 * back, so take() and give_back() belong in pairs.
 */
#include "ai/war/at_sea.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "sim/buildings/building_population.h"
#include "sim/world.h"

static constexpr int32_t ROOM_CELLS = 200;
static constexpr int32_t SEA_CELLS = 1000;   // no pond or river is as large
static constexpr double LANDING_CLEAR_M = 8.0;
static constexpr int32_t LANDING_CELLS = 6;  // so far from a ship its passengers come ashore

// Holds back no more than there is: at a price of 100 and a budget of 60, held becomes 60 and the
// budget 0. A budget below zero stays as it is. held is overwritten, so give_back() has to come
// before the next take().
void PutAside::take(RivalEconomy &host, const Price &price) {
    for (size_t r = 0; r < RESOURCES; ++r) {
        held[r] = std::max(0.0, std::min(double(price[r]), host.budget[r]));
        host.budget[r] -= held[r];
    }
}
Price PutAside::price_of(const RivalEconomy &host, std::string_view building) {
    const Content::Table &kinds = host.content().buildings();
    const int32_t type = kinds.index_of(building);
    return type < 0 ? Price{} : BuildingPopulation::price_of(kinds.row(type)["cost"]);
}
void PutAside::give_back(RivalEconomy &host) {
    for (size_t r = 0; r < RESOURCES; ++r) host.budget[r] += held[r];
    held = {};
}

int32_t AtSea::capacity() const {
    if (transports.empty() || transports.front()->type < 0) return 10;
    return std::max(1, int32_t(host.content().units().row(transports.front()->type)["transport_capacity"].number(10)));
}

int32_t AtSea::first_wave() const {
    const Value::List &waves = age_row["wave_thresholds"].list();
    return waves.empty() ? 18 : int32_t(waves.front().number());
}

int32_t Ships::queued(const RivalEconomy &host, const RivalView::Building &building, std::string_view role) {
    return int32_t(std::count_if(building.queue.begin(), building.queue.end(), [&](const RivalView::Queued &entry) {
        return entry.kind == QueueKind::TRAINING && host.content().units().text(entry.type, "role") == role;
    }));
}

const Price *Ships::price(RivalEconomy &host, const RivalView::Building &building, std::string_view role) {
    const Content::Table &units = host.content().units();
    // Names the price even if the building can't train the ship just now; train() passes over such
    // entries.
    for (const CommandEntry &entry : host.asked->training(building.ref))
        if (units.row(entry.id)["role"].text() == role) return &entry.cost;
    return nullptr;
}

bool Ships::train(RivalEconomy &host, const RivalView::Building &building, std::string_view role) {
    const Content::Table &units = host.content().units();
    for (const CommandEntry &entry : host.asked->training(building.ref)) {
        if (!entry.available() || units.row(entry.id)["role"].text() != role) continue;
        Command order = building_order(Action::TRAIN, building.ref);
        order.id = entry.id;
        return host.send(order);
    }
    return false;
}

std::vector<Vec2> Ships::way_back(Vec2 goal, Vec2 home) {
    const Vec2 way = home - goal;
    // At most 70% of the way and at most 160 m: with home 300 m off, 210 m are cut to 160, and 17
    // points come back, the goal itself first.
    const double farthest = std::min(0.7 * double(way.length()), 160.0);
    std::vector<Vec2> points;
    for (double back = 0; back <= farthest; back += 10) points.push_back(goal + way.normalised() * back);
    return points;
}

const std::vector<Vec2> &Ships::landing_offsets() {
    static const std::vector<Vec2> OFFSETS = Troops::rings({6, 12, 20, 30});
    return OFFSETS;
}

bool Ships::land(const AtSea &sea, Ref transport, Vec2 goal) {
    Command unload = units_order(Action::UNLOAD, {transport});
    const int32_t island = sea.islands.at(goal);
    const Estimate &estimate = Estimate::of(sea.host.shared_content());
    std::vector<std::pair<Vec2, double>> guns;  // where they stand, and how near is too near
    for (const RivalView::KnownBuilding &building : sea.far)
        if (const double reach = estimate.reach_of(building.kind); reach > 0) guns.push_back({building.position, reach + LANDING_CLEAR_M});
    const auto under_fire = [&](Vec2 point) {
        return std::any_of(guns.begin(), guns.end(), [&](const auto &gun) { return double(gun.first.distance_to(point)) < gun.second; });
    };
    // The first pass tries only points out of the guns' reach, the second only those within it. In
    // both, the first order that is accepted wins, beginning at the goal.
    for (const bool quiet : {true, false})  // else they'd be shot one by one as they come ashore
        for (const Vec2 base : way_back(goal, sea.home))
            for (const Vec2 offset : landing_offsets()) {
                const Vec2 point = base + offset;
                // If the goal has no island (-1), any land will do. at() finds land up to six
                // cells off, so a point on the water just before the island passes too.
                if ((island >= 0 && sea.islands.at(point) != island) || under_fire(point) == quiet) continue;
                unload.position = point;
                if (sea.host.send(unload)) return true;
            }
    return false;
}

// Numbers the parts of the map that hang together, and tells their sizes in cells.
template <class Counts> static std::vector<int32_t> label(int32_t width, std::vector<int32_t> &labels, Counts &&counts) {
    std::vector<int32_t> sizes, open;
    for (int32_t start = 0; start < int32_t(labels.size()); ++start) {
        if (labels[size_t(start)] >= 0 || !counts(start)) continue;
        labels[size_t(start)] = int32_t(sizes.size());
        sizes.push_back(0);
        for (open = {start}; !open.empty();) {
            const int32_t cell = open.back(), x = cell % width;
            open.pop_back();
            ++sizes.back();
            // Left and right are checked against the ends of the row, or land would run on from
            // one edge of the map to the other.
            for (const int32_t beside : {x > 0 ? cell - 1 : -1, x + 1 < width ? cell + 1 : -1, cell - width, cell + width}) {
                if (beside < 0 || beside >= int32_t(labels.size()) || labels[size_t(beside)] >= 0 || !counts(beside)) continue;
                // Marked when pushed, not when popped, so that no cell gets on the stack twice and
                // each is counted once.
                labels[size_t(beside)] = labels[size_t(start)];
                open.push_back(beside);
            }
        }
    }
    return sizes;
}

void Islands::survey(const World &world) {
    const MapData &map = *world.generated_map;
    width = map.width;
    const auto is = [&](int32_t cell, MapData::Terrain terrain) { return map.terrain[size_t(cell)] == terrain; };
    labels.assign(map.terrain.size(), -1);
    waters = labels;
    sizes = label(width, labels, [&](int32_t cell) { return !is(cell, MapData::DEEP) && !is(cell, MapData::ROCK); });
    const std::vector<int32_t> extents = label(width, waters, [&](int32_t cell) { return is(cell, MapData::DEEP); });

    std::vector<int32_t> shore(extents.size(), -1);  // the first land found at each water
    open.clear();
    for (const int32_t cells : extents) open.push_back(cells >= SEA_CELLS);
    for (int32_t cell = 0; cell < int32_t(waters.size()); ++cell) {
        const int32_t water = waters[size_t(cell)];
        if (water < 0) continue;
        map.all_neighbours(cell, [&](int32_t beside) {
            const int32_t land = labels[size_t(beside)];
            // A water leads out if it has at least 1000 cells or touches two different lands of at
            // least 200 cells each. One of 300 cells between lands of 250 and 400 is open; with a
            // single land and an islet of 50 it stays closed.
            if (land < 0 || sizes[size_t(land)] < ROOM_CELLS) return true;
            if (shore[size_t(water)] < 0) shore[size_t(water)] = land;
            open[size_t(water)] |= shore[size_t(water)] != land;
            return true;
        });
    }
}

bool Islands::is_sea(Vec2 point) const {
    const int32_t x = int32_t(point.x / CELL_SIZE), z = int32_t(point.z / CELL_SIZE);
    // The sign is tested on the point itself, since the conversion to int cuts -0.5 to 0. Outside
    // the map nothing counts as sea.
    return point.x >= 0 && point.z >= 0 && x < width && z < width && labels[size_t(z * width + x)] < 0;
}

bool Islands::has_room(Vec2 point) const {
    // at() would name the nearest land for a point just off the coast, so the sea is ruled out
    // first.
    const int32_t island = is_sea(point) ? -1 : at(point);
    return island >= 0 && sizes[size_t(island)] >= ROOM_CELLS;
}

bool Islands::holds_town(Vec2 point, Vec2 home) const {
    const int32_t there = at(point), here = at(home);
    return there >= 0 && here >= 0 && sizes[size_t(there)] * 4 >= sizes[size_t(here)];
}

int32_t Islands::at(Vec2 point) const { return nearest(labels, point); }
int32_t Islands::water_at(Vec2 point) const { return nearest(waters, point); }

// The label under the point, or the nearest one round it.
int32_t Islands::nearest(const std::vector<int32_t> &numbers, Vec2 point) const {
    const int32_t cx = int32_t(point.x / CELL_SIZE), cz = int32_t(point.z / CELL_SIZE);
    if (cx >= 0 && cz >= 0 && cx < width && cz < width && numbers[size_t(cz * width + cx)] >= 0) return numbers[size_t(cz * width + cx)];
    // Starts at 37, one above six squared: the corners of the searched square are farther off and
    // drop out, which leaves a circle of six cells. Of equally near cells the first in the scan
    // wins.
    int32_t found = -1, least = LANDING_CELLS * LANDING_CELLS + 1;
    for (int32_t z = std::max(0, cz - LANDING_CELLS); z <= std::min(width - 1, cz + LANDING_CELLS); ++z)
        for (int32_t x = std::max(0, cx - LANDING_CELLS); x <= std::min(width - 1, cx + LANDING_CELLS); ++x) {
            const int32_t label = numbers[size_t(z * width + x)], distance = (x - cx) * (x - cx) + (z - cz) * (z - cz);
            if (label < 0 || distance >= least) continue;
            found = label;
            least = distance;
        }
    return found;
}
