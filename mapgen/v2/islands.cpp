/*
 * Builds maps of separate islands in a sea. Starts go on a circle turned to keep rival groups far
 * apart; the gap then sets the island size, which decides where islets fit. Everything is flooded,
 * each group's island and then the islets are raised out of the water, and a last pass leaves just
 * sea and land that belongs to a start or an islet. Starts must be placed before the islands are
 * laid, and the walkable ground is asked for once the terrain is there.
 */
#include "mapgen/v2/steps.h"
#include "mapgen/walking.h"

namespace v2 {
namespace {

// This radius beats every other coast rule, so neither noise, map edge nor channel can cut into a
// town or the link between allies.
constexpr double ISLAND_SAFE = KIT_RADIUS + 6.0;  // always dry round a start and between allies
constexpr double ISLAND_EDGE_ROOM = 16.0, ISLAND_EDGE_SEA = 10.0, ISLAND_CHANNEL = 26.0;
constexpr double ISLAND_SHARE = 0.42, ISLAND_MIN_R = 72.0, ISLAND_MAX_R = 100.0;
constexpr double ISLET_GAP = 22.0;

constexpr uint8_t ISLET_MINES[][2] = {
    {MapData::GOLD, MapData::IRON}, {MapData::STONE, MapData::GOLD}, {MapData::IRON, MapData::STONE}};
constexpr uint8_t MIDDLE_QUARRY[] = {MapData::GOLD, MapData::GOLD, MapData::IRON};

// The sides of each group, in order.
struct Groups {
    // Both ends inclusive: group sizes {2, 2} give first {0, 2} and last {1, 3}. Seats of a group
    // are therefore consecutive.
    std::vector<int32_t> first, last;
    explicit Groups(const Draft &d) {
        int32_t seat = 0;
        for (const int32_t size : d.group_sizes) first.push_back(seat), last.push_back((seat += size) - 1);
    }
    int32_t count() const { return int32_t(first.size()); }
};

// To the line through a group's starts, round which its island grows.
double team_distance(const Draft &d, const Groups &groups, int32_t g, Vec2 p) {
    // Covers a group of one, for which the loop below has no segment. The line is open: the last
    // start is not joined back to the first.
    double least = p.distance_to(d.start(groups.first[g]));
    for (int32_t s = groups.first[g]; s < groups.last[g]; ++s)
        least = std::min(least, segment_distance(p, d.start(s), d.start(s + 1)));
    return least;
}

// Groups hold consecutive seats, so looking just past the group's last seat meets each rival pair
// once. A single group has no rivals and gives ENDLESS.
double rival_gap(const std::vector<Vec2> &starts, const Groups &groups) {
    double least = ENDLESS;
    for (int32_t g = 0; g < groups.count(); ++g)
        for (int32_t a = groups.first[g]; a <= groups.last[g]; ++a)
            for (size_t b = size_t(groups.last[g]) + 1; b < starts.size(); ++b)
                least = std::min(least, double(starts[a].distance_to(starts[b])));
    return least;
}

// The groups near enough to need a channel between their island and this one.
std::vector<int32_t> channel_teams(const Draft &d, const Groups &groups, int32_t g, double reach) {
    std::vector<int32_t> near;
    for (int32_t other = 0; other < groups.count(); ++other) {
        if (other == g) continue;
        double apart = ENDLESS;
        for (int32_t s = groups.first[other]; s <= groups.last[other]; ++s) {
            const Vec2 from = d.start(s), to = d.start(std::min(s + 1, groups.last[other]));
            // Walks the other group's line in steps of at most 4 m; a lone start still gets one
            // step, of length zero.
            const int32_t steps = std::max(1, int32_t(std::ceil(from.distance_to(to) / 4.0)));
            for (int32_t k = 0; k <= steps; ++k)
                apart = std::min(apart, team_distance(d, groups, g, from + (to - from) * (double(k) / steps)));
        }
        // A cell within reach of this group is at least apart - reach from the other, so the two
        // distances differ by at least apart - 2 * reach. Once that exceeds the channel and its
        // wobble, the other group can't matter and is left out of the test per cell. The 4 m makes
        // up for the sampling.
        if (apart - 4.0 < 2.0 * reach + ISLAND_CHANNEL + 6.0) near.push_back(other);
    }
    return near;
}

// Checks the map edge, then the islands at their planned radius, then the islets placed so far. It
// needs island_r to be set, and the order of placing decides who gets the room.
bool islet_room(const Draft &d, const Groups &groups, Vec2 at, double radius) {
    if (d.edge_distance(at) < 1.3 * radius + ISLAND_EDGE_SEA + 6.0) return false;
    for (int32_t g = 0; g < groups.count(); ++g)
        if (team_distance(d, groups, g, at) < d.island_r + ISLET_GAP / 2.0 + radius) return false;
    for (const Islet &islet : d.islets)
        if (islet.centre.distance_to(at) < (radius + islet.radius) * 1.25 + ISLET_GAP) return false;
    return true;
}

void plan_islets(Draft &d, const Groups &groups) {
    const double radius = clamped(d.size * 0.04, 13.0, 22.0);
    // Two players get an islet on either side of the line between them; otherwise there is one for
    // each pair of neighbouring groups, the last pairing with the first.
    const int32_t pairs = d.players == 2 ? 2 : groups.count();
    for (int32_t k = 0; k < pairs; ++k) {
        const int32_t left = d.players == 2 ? 0 : k, right = (left + 1) % groups.count();
        const Vec2 a = d.start(groups.last[left]), b = d.start(groups.first[right]);
        const Vec2 half = (a + b) / 2.0, across = (b - a).perpendicular().normalised();
        // The point nearest the middle on the line that halves the way between the two starts.
        // Every islet spot tried lies on that line, so it is equally far from both starts.
        const Vec2 hub = half + across * across.dot(d.middle - half);
        Vec2 direction = half - hub;
        // When the hub falls on the halfway point there is no direction to take from it, so the
        // perpendicular is used. With two players the second islet takes the opposite one.
        if (d.players == 2 || direction.length() < 1.0f) direction = d.players == 2 && k == 1 ? -across : across;
        direction = direction.normalised();
        // Starts 150 m from the hub put the wish at 82.5 m.
        const double want = 0.55 * (double(a.distance_to(hub)) + b.distance_to(hub)) / 2.0;
        double best = ENDLESS;
        // Keeps the free spot nearest the wished distance. If none is free, best stays ENDLESS and
        // this pair goes without an islet.
        for (double t = 0.0; t <= d.size; t += 4.0)
            if (std::fabs(t - want) < std::fabs(best - want) && islet_room(d, groups, hub + direction * t, radius)) best = t;
        if (best < ENDLESS) d.islets.push_back({hub + direction * best, radius, ISLET_MINES[d.islets.size() % 3], 2});
    }
    // Comes last, so the larger middle islet gives way to the others.
    if (groups.count() > 2 && islet_room(d, groups, d.middle, 1.3 * radius))
        d.islets.push_back({d.middle, 1.3 * radius, MIDDLE_QUARRY, 3});
}

void grow_island(Draft &d, const Groups &groups, int32_t g, const Noise &coast, const Noise &detail) {
    // A bound on how far the coast can stretch: for a radius of 72 it is 98 m, against 72 * 1.22 +
    // 5 = 92.84 with both noises at 1.
    const double reach = d.island_r * 1.25 + 8.0;
    const std::vector<int32_t> near = channel_teams(d, groups, g, reach);
    const auto is_land = [&](Vec2 p, double own) {
        if (own <= ISLAND_SAFE) return true;
        const double wobble = detail.at(p);
        if (own > d.island_r * (1.0 + 0.22 * coast.at(p)) + 5.0 * wobble) return false;
        if (d.edge_distance(p) < ISLAND_EDGE_SEA + 4.0 + 4.0 * wobble) return false;
        for (const int32_t other : near)
            if (team_distance(d, groups, other, p) - own < ISLAND_CHANNEL + 6.0 * wobble) return false;
        for (const Islet &islet : d.islets)
            if (islet.centre.distance_to(p) < islet.radius + ISLET_GAP) return false;
        return true;
    };
    for (int32_t c = 0; c < d.n; ++c) {
        // Groups only ever turn water into land, so one can't undo another's island.
        if (!d.wet(c)) continue;
        const Vec2 p = d.centre(c);
        const double own = team_distance(d, groups, g, p);
        if (own <= reach && is_land(p, own)) d.water[c] = DRY;
    }
}

// Lakes inside an island are filled, and specks of land that belong to nobody drown.
void settle_islands(Draft &d) {
    std::vector<uint8_t> sea(size_t(d.n)), land(size_t(d.n));
    std::vector<int32_t> border, homes;
    for (int32_t c = 0; c < d.n; ++c) {
        sea[c] = d.wet(c);
        if (c < d.w || c >= d.n - d.w || c % d.w == 0 || c % d.w == d.w - 1) border.push_back(c);
    }
    // Flooding from the rim leaves enclosed lakes unmarked, and they count as land from here on.
    sea = reached_from(sea, d.w, border);
    for (const Vec2 start : d.map.starts) homes.push_back(d.map.cell_at(start));
    for (const Islet &islet : d.islets) homes.push_back(d.map.cell_at(islet.centre));
    for (int32_t c = 0; c < d.n; ++c) land[c] = !sea[c];
    // Makes sure the second flood has land to begin on at every home. Land it doesn't reach
    // becomes sea.
    for (const int32_t home : homes) land[home] = 1;
    land = reached_from(land, d.w, homes);
    for (int32_t c = 0; c < d.n; ++c) d.water[c] = land[c] ? DRY : SEA;
}

}  // namespace

void place_island_starts(Draft &d, double rotation) {
    const Groups groups(d);
    std::vector<double> jitter;
    // Drawn once, before the tries, so all of them compare the same layout turned by different
    // angles.
    for (int32_t p = 0; p < d.players; ++p) jitter.push_back(d.random.between(-0.04, 0.04));
    const double room = d.size / 2.0 - KIT_RADIUS - ISLAND_EDGE_ROOM;
    // The tries divide one player's slice: with four players, 90 degrees in steps of 11.25.
    const int32_t tries = d.players == 2 ? 1 : 8;
    double best = -ENDLESS;
    for (int32_t k = 0; k < tries; ++k) {
        std::vector<double> angles;
        double radius = 0.4 * d.size;
        for (int32_t p = 0; p < d.players; ++p) {
            const double a = rotation + k * DetMath::TAU / d.players / tries + p * DetMath::TAU / d.players + jitter[p];
            angles.push_back(a);
            // Keeps every start inside a square with room to the edge. At 400 m the room is 132: a
            // start straight along an axis limits the circle to 132, while one at 45 degrees would
            // allow 186, so there 0.4 * 400 = 160 holds. All starts share the smallest radius.
            radius = std::min(radius, room / std::max(std::fabs(DetMath::cosine(a)), std::fabs(DetMath::sine(a))));
        }
        std::vector<Vec2> starts;
        for (const double a : angles) starts.push_back(d.middle + DetMath::from_angle(a) * radius);
        const double gap = rival_gap(starts, groups);
        // A later turn has to win by more than half a metre, so near ties stay with the earlier
        // one.
        if (gap > best + 0.5) best = gap, d.map.starts = std::move(starts);
    }
}

void lay_islands(Draft &d) {
    const Groups groups(d);
    // A gap of 200 m gives a radius of 84, leaving 32 m between the two circles. With one group
    // the endless gap is held to the maximum.
    d.island_r = clamped(rival_gap(d.map.starts, groups) * ISLAND_SHARE, ISLAND_MIN_R, ISLAND_MAX_R);
    const Noise coast = d.noise(1.0 / 70.0, 3, 30.0);
    const Noise detail = d.noise(1.0 / 16.0, 2);
    // Needs island_r, and comes before the islands grow because their coasts keep clear of the
    // islets.
    plan_islets(d, groups);
    std::fill(d.water.begin(), d.water.end(), SEA);
    for (int32_t g = 0; g < groups.count(); ++g) grow_island(d, groups, g, coast, detail);
    for (const Islet &islet : d.islets) {
        d.near(islet.centre, 1.4 * islet.radius, [&](int32_t c, Vec2 p) {
            // Marks the whole square round the islet, including cells that stay wet.
            d.islet_cell[c] = 1;
            const double edge = islet.radius * (1.0 + 0.25 * coast.at(p * 1.7)) + 2.0 * detail.at(p);
            if (p.distance_to(islet.centre) < edge) d.water[c] = DRY;
        });
    }
    settle_islands(d);
}

// Floods the passable cells from every start and islet, giving the ground that units can walk from
// one of them.
std::vector<uint8_t> island_ground(const Draft &d) {
    const std::vector<uint8_t> passable = passable_mask(d.map);
    std::vector<int32_t> homes;
    for (const Vec2 start : d.map.starts) homes.push_back(d.map.cell_at(start));
    for (const Islet &islet : d.islets) {
        int32_t best = -1;
        float least = 0.0f;
        d.near(islet.centre, islet.radius, [&](int32_t c, Vec2 p) {
            const float metres = p.distance_to(islet.centre);
            // The centre itself may be blocked, so the nearest passable cell stands in for it. An
            // islet with none adds no home.
            if (passable[c] && (best < 0 || metres < least)) best = c, least = metres;
        });
        if (best >= 0) homes.push_back(best);
    }
    return reached_from(passable, d.w, homes);
}

}  // namespace v2
