/*
 * Adds a side of wild animals to a match and finds places for their dens. join extends the
 * settings with the animals' units and a seat, which has to happen before a world is made from
 * them; populate then spawns the packs in that world. The dens come from the map and its seed
 * alone, under the distances in the wildlife data, so the same map gets the same dens.
 */
#include "sim/setup/wildlife.h"

#include <algorithm>
#include <string>

#include "data/documents.h"
#include "engine/core/det_math.h"
#include "sim/world.h"

namespace Wildlife {
namespace {

// Read at the first call and kept, so later changes to the document have no effect while the
// program runs.
const Value &data() {
    static const Value DATA = read_document("data/source/wildlife.json");
    return DATA;
}

// A number from 0 to 1 for each whole number.
double unit(int64_t value) {
    // The first mask makes the value non-negative and keeps the product within 64 bits. For 0 the
    // result is 12345 / 2147483647, about 0.0000057.
    const int64_t n = ((value & 0x7FFFFFFF) * 1103515245 + 12345) & 0x7FFFFFFF;
    return double(n) / double(0x7FFFFFFF);
}

// own_side is the town that the den belongs to and may be close to; with -1 the distance holds for
// all towns.
bool fits(const MapData &map, Vec2 at, const std::vector<Den> &taken, int32_t own_side) {
    const Value &rules = data()["dens"];
    const double edge = rules["edge_m"].number();
    if (!(at.x >= edge && at.z >= edge && at.x <= map.size_m - edge && at.z <= map.size_m - edge)) return false;
    const auto far = [&](Vec2 other, const char *rule) { return double(at.distance_to(other)) >= rules[rule].number(); };
    for (size_t side = 0; side < map.starts.size(); ++side)
        if (int32_t(side) != own_side && !far(map.starts[side], "other_town_min_m")) return false;
    for (const Den &den : taken)
        if (!far(den.at, "den_gap_m")) return false;
    for (const Vec2 site : map.resource_position)
        if (!far(site, "site_clear_m")) return false;
    for (const Vec2 crossing : map.crossings)
        if (!far(crossing, "crossing_clear_m")) return false;
    // The den's middle and eight points up to 3 m round it have to be on buildable ground.
    static constexpr Vec2 AROUND[] = {{0, 0}, {3, 0}, {-3, 0}, {0, 3}, {0, -3}, {2, 2}, {-2, 2}, {2, -2}, {-2, -2}};
    return std::all_of(std::begin(AROUND), std::end(AROUND), [&](Vec2 offset) { return map.buildable(map.cell_at(at + offset)); });
}

}  // namespace

std::shared_ptr<const Content> with_animals(const std::shared_ptr<const Content> &content) {
    return with_units(content, data()["units"].list());
}

void join(WorldSettings &settings) {
    settings.content = with_animals(settings.content ? settings.content : Content::shipped());
    SeatEntry seat;
    seat.kind = "wild";
    seat.level = "none";
    seat.colour = -1;  // its own, see COLOUR
    // The wild side needs a team of its own. With four players it gets team 4, or 99 if one of
    // them already has that number.
    seat.team = int32_t(settings.players.size());
    for (size_t p = 0; p < settings.players.size(); ++p)
        if (settings.players[p].team == int32_t(settings.players.size())) seat.team = 99;
    settings.players.push_back(seat);
}

int32_t seat_of(const std::vector<SeatEntry> &players) {
    for (size_t p = 0; p < players.size(); ++p)
        if (players[p].kind == "wild") return int32_t(p);
    return -1;
}

// The comparison counts as 1 when there is a wild seat: five seats with one of them wild give 4.
int32_t sides(const std::vector<SeatEntry> &players) { return int32_t(players.size()) - (seat_of(players) >= 0); }

std::vector<Den> dens(const MapData &map) {
    using DetMath::TAU;
    const int64_t seed = map.seed_value & 0x7FFFFFFF;
    const Value &rules = data()["dens"];
    std::vector<Den> found;
    // One near every town: first all round at the wished distance, then at the next.
    for (int32_t side = 0; side < int32_t(map.starts.size()); ++side) {
        const double base = unit(seed * 31 + side * 7919) * TAU;
        bool placed = false;
        for (const Value &distance : rules["town_distance_m"].list()) {
            // Goes round in steps of 10 degrees from an angle that depends on the seed and the
            // side. A town where no distance fits stays without a den.
            for (int32_t step = 0; step < 36 && !placed; ++step) {
                const double angle = base + step * TAU / 36;
                const Vec2 at = map.starts[side] + DetMath::from_angle(angle) * distance.number();
                if (!fits(map, at, found, side)) continue;
                // Half a turn from the direction in which the den lies, so it faces the town.
                found.push_back({at, float(angle + DetMath::PI)});
                placed = true;
            }
            if (placed) break;
        }
    }
    int64_t neutral = int64_t(rules["neutral_by_size"][std::to_string(map.size_m)].number());
    const Vec2 centre{float(map.size_m * 0.5), float(map.size_m * 0.5)};
    const double turn = unit(seed * 17 + 5) * TAU;
    // Rings of 24 directions, 8 m apart, from the middle outwards. If they run out first, there
    // are fewer neutral dens than wished for.
    for (int32_t ring = 0; ring <= 112 && neutral > 0; ring += 8) {
        for (int32_t step = 0; step < 24 && neutral > 0; ++step) {
            const Vec2 at = centre + DetMath::from_angle(turn + step * TAU / 24) * ring;
            if (!fits(map, at, found, -1)) continue;
            found.push_back({at, float(turn + step)});
            --neutral;
        }
    }
    return found;
}

std::vector<int32_t> populate(World &w) {
    static constexpr Vec2 PACK[] = {{0, 0}, {1.9f, 1.0f}, {-1.2f, 1.8f}, {0.9f, -1.9f}};
    std::vector<int32_t> wolves;
    const int32_t kind = w.content().units().index_of("wolf");
    // Without a wild seat or a wolf among the units, both of which join brings in, there is
    // nothing to spawn.
    if (w.wild_player < 0 || kind < 0) return wolves;
    const int64_t count = int64_t(data()["dens"]["pack"].number());
    for (const Den &den : dens(*w.generated_map)) {
        for (int64_t k = 0; k < count; ++k) {
            const Vec2 at = den.at + DetMath::rotated(PACK[k % 4], den.turn);
            // A wolf whose place can't be walked on is left out, so a pack may be smaller than
            // count.
            if (!w.passable(at, w.wild_player)) continue;
            const int32_t wolf = w.spawn(w.wild_player, kind, at);
            w.facing[wolf] = den.turn;
            wolves.push_back(wolf);
        }
    }
    return wolves;
}

}  // namespace Wildlife
