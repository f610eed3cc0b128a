/*
 * Checks a finished land map and collects every complaint as text instead of stopping at the
 * first. The starts are judged first, and that step also leaves one walking-distance field per
 * side, which the checks of sites and shares then read; it must therefore run before them. Shares
 * add up what each side can walk to within a fixed distance and compare the sides with each other.
 * Maps of one recipe get further checks of relief, fords and the food near each start.
 */
#include "mapgen/validate_land.h"

#include <algorithm>
#include <array>
#include <limits>

#include "mapgen/geometry.h"
#include "mapgen/walking.h"

namespace {

constexpr int32_t ROUTE_MAX_M = 80;     // what a side can walk to within this is its share
constexpr double MAX_IMBALANCE = 0.15;  // between the largest and the least share
constexpr double MIN_RELIEF = 4.0, RELIEF_CLEAR_M = 24.0, MIN_FORD_M = 8.0, START_FOOD_M = 40.0;

constexpr const char *SHARES[] = {"food", "wood", "stone", "gold", "iron"};
constexpr size_t WOOD = 1;
// Forage, herds and fish all count as food; the mines follow from index 2, since wood at index 1
// comes from terrain and not from sites. This relies on STONE, GOLD and IRON being consecutive
// kinds above FISH, in the order of SHARES.
size_t share_of(uint8_t kind) { return kind <= MapData::FISH ? 0 : size_t(kind - MapData::STONE + 2); }

// A map must have exactly `each` per side plus `common` for all: with 4 sides that is 13 forage, 5
// herds and 6 of each mine.
struct CountRule {
    uint8_t kind;
    int32_t each, common;
    const char *problem;
};
constexpr CountRule COUNTS[] = {{MapData::FORAGE, 3, 1, "global forage count"}, {MapData::HERD, 1, 1, "global herd count"},
                                {MapData::STONE, 1, 2, "global stone count"},   {MapData::GOLD, 1, 2, "global gold count"},
                                {MapData::IRON, 1, 2, "global iron count"}};

// Relies on the order of the terrain values: whatever is numbered up to SAND counts as dry.
bool dry(const MapData &map, int32_t c) { return map.terrain[c] <= MapData::SAND; }

// The gap is measured against the least share: 1000 and 1140 pass with 0.14, 1000 and 1160 fail
// with 0.16. A share of zero fails before the division is reached.
bool fair(const std::vector<int64_t> &amounts) {
    if (amounts.empty()) return false;
    const auto [least, most] = std::minmax_element(amounts.begin(), amounts.end());
    return *least > 0 && double(*most - *least) / double(*least) <= MAX_IMBALANCE;
}

// Whether a straight lane leads over the river, from dry land to dry land.
bool lane_crosses(const MapData &map, const std::vector<uint8_t> &passable, Vec2 middle, Vec2 across) {
    bool near_bank = false, far_bank = false;
    int32_t last = -1;
    // Samples every metre from 12 m before the middle to 12 m past it; samples that fall in the
    // cell just seen are skipped.
    for (int32_t metres = -12; metres <= 12; ++metres) {
        const int32_t c = map.cell_at(middle + across * metres);
        if (c == last) continue;
        last = c;
        // A blocked cell wipes out both banks, so the two that count in the end have only passable
        // cells between them. Shallow water changes nothing, and dry ground less than 3 m from the
        // middle doesn't count as a bank.
        if (!passable[c]) near_bank = far_bank = false;
        else if (dry(map, c)) {
            near_bank = near_bank || metres <= -3;
            far_bank = far_bank || metres >= 3;
        }
        if (near_bank && far_bank) return true;
    }
    return false;
}

// Four lanes beside each other: a band of 8 m on which an army can wade.
bool ford_ok(const MapData &map, const std::vector<uint8_t> &passable, Vec2 ford) {
    const Vec2 along = river_direction(map, ford);
    for (const double offset : {-3.0, -1.0, 1.0, 3.0})
        if (!lane_crosses(map, passable, ford + along * offset, along.perpendicular())) return false;
    return true;
}

// Holds the map by reference, so it mustn't outlive it. What can be walked on is worked out once
// and shared by all the checks.
struct LandCheck {
    const MapData &map;
    const int32_t players;
    const std::vector<uint8_t> passable;
    std::vector<std::vector<int32_t>> walks;  // per side, from the ring round its pad
    std::vector<std::string> problems;

    // A map that doesn't state its number of sides is judged by its number of starts.
    explicit LandCheck(const MapData &map)
        : map(map), players(map.players > 0 ? map.players : int32_t(map.starts.size())), passable(passable_mask(map)) {}

    // Metres that the side behind `walk` has to go to work the site, or a negative number if it
    // can't get there.
    int32_t route(const std::vector<int32_t> &walk, size_t site) const {
        return site_route(map, passable, walk, map.resource_position[site], map.resource_kind[site]);
    }

    void check_starts() {
        if (!std::all_of(map.starts.begin(), map.starts.end(), [&](Vec2 start) { return pad_ok(map, start); }))
            problems.push_back("5x5 town-centre pad buildable");
        // The pads are taken out of the walkable ground, so no route may lead through a town
        // centre; that is why walks begin on the ring round a pad and not on the start itself.
        const std::vector<uint8_t> free = mask_without_pads(map, passable);
        bool exits = true, connected = true;
        for (int32_t seat = 0; seat < players; ++seat) {
            std::vector<int32_t> ring;
            // A seat without a start gets an empty ring but still an entry in `walks`, which keeps
            // the seat numbers lined up with those in the shares.
            if (seat < int32_t(map.starts.size())) ring = ring_cells(map, passable, map.starts[seat]);
            walks.push_back(steps_from(free, map.width, ring));
            exits = exits && !ring.empty();
            // Comparing with seat 0 is enough: starts that are all joined to the same one are
            // joined to each other.
            connected = connected && (seat == 0 || std::any_of(ring.begin(), ring.end(), [&](int32_t c) { return walks[0][c] >= 0; }));
        }
        if (!exits) problems.push_back("each start has a legal ring exit");
        if (!connected) problems.push_back("all starts connected via legal routes");
    }

    void check_sites() {
        std::array<int32_t, MapData::IRON + 1> counts{};
        for (size_t site = 0; site < map.resource_kind.size(); ++site) {
            const uint8_t kind = map.resource_kind[site];
            ++counts[kind];
            if (map.resource_amount[site] <= 0) problems.push_back("positive site amount");
            if (kind == MapData::FISH && !is_water(map, map.cell_at(map.resource_position[site]))) problems.push_back("fish in water");
        }
        for (const CountRule &rule : COUNTS)
            if (counts[rule.kind] != rule.each * players + rule.common) problems.push_back(rule.problem);
        if (counts[MapData::FISH] > 1) problems.push_back("at most one fish");
        // One walk that arrives is enough here; how evenly the sites are spread is left to the
        // shares. The complaint is repeated for every site that nobody reaches.
        for (size_t site = 0; site < map.resource_kind.size(); ++site)
            if (std::none_of(walks.begin(), walks.end(), [&](const auto &walk) { return route(walk, site) >= 0; }))
                problems.push_back("every resource reachable by at least one player");
    }

    // A site or a wood that two sides can walk to counts in full for both.
    void check_shares() {
        // First by resource, in the order of SHARES, then by seat.
        std::array<std::vector<int64_t>, std::size(SHARES)> shares;
        for (std::vector<int64_t> &share : shares) share.resize(size_t(players));
        for (size_t site = 0; site < map.resource_kind.size(); ++site) {
            for (size_t seat = 0; seat < walks.size(); ++seat) {
                const int32_t metres = route(walks[seat], site);
                if (metres >= 0 && metres <= ROUTE_MAX_M) shares[share_of(map.resource_kind[site])][seat] += map.resource_amount[site];
            }
        }
        add_wood(shares[WOOD]);
        for (size_t share = 0; share < shares.size(); ++share)
            if (!fair(shares[share])) problems.push_back(std::string(SHARES[share]) + " nonzero and <=15% imbalance");
    }

    // Floods each connected wood once and credits all of it to every side that can walk to some
    // dry cell at its edge within ROUTE_MAX_M. A wood of 300 cells touched at a single spot counts
    // as 300 cells, not as the part within reach.
    void add_wood(std::vector<int64_t> &share) const {
        const auto wooded = [&](int32_t c) { return map.terrain[c] == MapData::FOREST && map.slope_walk_ok(c); };
        std::vector<uint8_t> seen(map.terrain.size());
        std::vector<int32_t> wood;
        for (int32_t first = 0; first < map.cell_count(); ++first) {
            if (seen[first] || !wooded(first)) continue;
            seen[first] = 1;
            wood.assign(1, first);
            std::vector<uint8_t> near(walks.size());
            // `wood` is both the list of cells and the queue, and grows while it is read, so it
            // has to be walked by index.
            for (size_t next = 0; next < wood.size(); ++next) {
                map.all_neighbours(wood[next], [&](int32_t c) {
                    if (!seen[c] && wooded(c)) seen[c] = 1, wood.push_back(c);
                    // Walks are counted in steps, hence the factor to metres; -1 or less means not
                    // reached and must be ruled out first.
                    for (size_t seat = 0; dry(map, c) && passable[c] && seat < walks.size(); ++seat)
                        if (walks[seat][c] >= 0 && walks[seat][c] * MapData::CELL_METRES <= ROUTE_MAX_M) near[seat] = 1;
                    return true;
                });
            }
            for (size_t seat = 0; seat < near.size(); ++seat)
                if (near[seat]) share[seat] += int64_t(wood.size()) * MapData::WOOD_PER_CELL;
        }
    }

    void check_continental() {
        // If every cell lies close to a start, these two are left as they are; their difference is
        // then far below zero and the relief check fails, as it should.
        float lowest = std::numeric_limits<float>::max(), highest = -lowest;
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            const Vec2 p = map.position(c);
            if (std::any_of(map.starts.begin(), map.starts.end(), [&](Vec2 start) { return p.distance_to(start) <= RELIEF_CLEAR_M; }))
                continue;
            lowest = std::min(lowest, map.height[c]);
            highest = std::max(highest, map.height[c]);
        }
        if (highest - lowest < MIN_RELIEF) problems.push_back("terrain relief >=4 m away from pads");

        if (map.crossings.size() < 2) problems.push_back("at least two fords");
        if (map.crossings.size() != map.crossing_width.size()) problems.push_back("crossing diagnostics paired");
        // The two lists may differ in length, which was just reported, so only the pairs are
        // looked at.
        for (size_t ford = 0; ford < std::min(map.crossings.size(), map.crossing_width.size()); ++ford) {
            if (map.crossing_width[ford] < MIN_FORD_M) problems.push_back("declared crossing width >=8 m");
            if (!ford_ok(map, passable, map.crossings[ford])) problems.push_back("ford >=4 continuous legal crossings and >=8 m band");
        }
        for (const Vec2 start : map.starts) check_start_food(start);

        if (map.starts.empty()) return;
        // Unlike the walks per side, this one starts on the first start's own cell and may cross
        // pads. It asks only whether a fish can be worked from some shore, at any distance.
        const std::vector<int32_t> walk = steps_from(passable, map.width, {map.cell_at(map.starts[0])});
        for (size_t site = 0; site < map.resource_kind.size(); ++site)
            if (map.resource_kind[site] == MapData::FISH && route(walk, site) < 0) problems.push_back("fish has passable shore <=6 m");
    }

    // Measured in a straight line and without asking whose food it is, so a site of a neighbour
    // inside the circle counts too and breaks the exact numbers.
    void check_start_food(Vec2 start) {
        int32_t forage = 0, herds = 0;
        for (size_t site = 0; site < map.resource_kind.size(); ++site) {
            if (map.resource_position[site].distance_to(start) > START_FOOD_M) continue;
            if (map.resource_kind[site] == MapData::FORAGE) {
                ++forage;
                if (map.resource_amount[site] != 800) problems.push_back("start forage 800");
            } else if (map.resource_kind[site] == MapData::HERD) {
                ++herds;
                if (map.resource_amount[site] != 1000) problems.push_back("start herd 1000");
            }
        }
        if (forage != 3 || herds != 1) problems.push_back("three forage and one herd within 40 m");
    }
};

}  // namespace

std::vector<std::string> ValidateLand::validate(const MapData &map) {
    LandCheck check(map);
    if (int32_t(map.starts.size()) != check.players) check.problems.push_back("exact start count");
    // The later checks read all three arrays with one index, so unequal lengths have to end the
    // judging here. A wrong number of starts is only noted, since the checks can cope with it.
    if (map.resource_kind.size() != map.resource_position.size() || map.resource_amount.size() != map.resource_position.size()) {
        check.problems.push_back("parallel resource arrays");
        return check.problems;
    }
    check.check_starts();
    check.check_sites();
    check.check_shares();
    if (map.recipe_name == "Continental") check.check_continental();
    return check.problems;
}
