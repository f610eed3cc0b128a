/*
 * Shapes a highland map from three rock ridges, each with one pass, gentle hills between them and
 * perhaps a pond. Ridges and pond are chosen first, because the hills fade out towards both. The
 * ridges are then raised, and the passes are cut by putting back the heights saved just before.
 * The lake, the sand and the dry surface follow in that order, each building on the terrain left
 * by the last. The ridges are returned because connect_highlands() needs them to clear woods from
 * the passes.
 */
#include <optional>

#include "mapgen/v1/ground.h"
#include "mapgen/v1/steps.h"

namespace v1 {
namespace {

constexpr size_t RIDGES = 3;
constexpr double PASS_HALF = 16.0, PASS_REACH = 24.0;  // metres along the ridge, and out from it to both sides
constexpr float PASS_WIDTH = 16.0f;                    // as the map tells it

// Where a point lies beside a ridge.
struct Beside {
    double out;    // metres from its line
    double along;  // metres from its end a
};
// Projects the point onto the ridge and stops at its ends. For a ridge from (0, 0) to (100, 0),
// the point (40, 10) gives out 10 and along 40, while (110, 0) gives out 10 and along 100. A ridge
// of almost no length counts as its end a.
Beside beside(const Ridge &ridge, Vec2 p) {
    const Vec2 line = ridge.b - ridge.a;
    const double squared = line.length_squared();
    const double t = squared < 0.000001 ? 0.0 : clamped((p - ridge.a).dot(line) / squared, 0.0, 1.0);
    return {p.distance_to(ridge.a + line * t), t * line.length()};
}

// A rectangle round the pass, 32 m along the ridge and 48 m across it, grown on every side by
// `wider`.
bool in_pass(const Ridge &ridge, Vec2 p, double wider = 0.0) {
    const Beside at = beside(ridge, p);
    return at.out <= PASS_REACH + wider && std::fabs(at.along - ridge.pass) <= PASS_HALF + wider;
}

double nearest_ridge(const std::vector<Ridge> &ridges, Vec2 p) {
    double least = 1e9;
    for (const Ridge &ridge : ridges) least = std::min(least, beside(ridge, p).out);
    return least;
}

Vec2 pass_middle(const Ridge &ridge) { return ridge.a + (ridge.b - ridge.a).normalised() * ridge.pass; }

// Whether the ridge still stands on this side of its pass, and isn't cut by another one's.
bool flank_stands(const std::vector<Ridge> &ridges, size_t ridge, double side) {
    const Ridge &own = ridges[ridge];
    const Vec2 along = (own.b - own.a).normalised();
    const double length = (own.b - own.a).length();
    // Looks just beyond the pass's own half width of 16 m. One point on the ridge and outside all
    // other passes is enough.
    for (double metres = 18.0; metres <= 30.0; metres += 2.0) {
        if (!(own.pass + side * metres >= 0.0 && own.pass + side * metres <= length)) continue;
        const Vec2 p = pass_middle(own) + along * (side * metres);
        bool clear = true;
        for (size_t other = 0; other < ridges.size(); ++other) clear = clear && (other == ridge || !in_pass(ridges[other], p));
        if (clear) return true;
    }
    return false;
}

// Two passes in one place would leave a hole instead.
void spread_passes(std::vector<Ridge> &ridges) {
    // The second sweep lets the earlier ridges answer to passes that moved after their turn.
    for (int32_t sweep = 0; sweep < 2; ++sweep) {
        for (size_t i = 0; i < ridges.size(); ++i) {
            const double length = (ridges[i].b - ridges[i].a).length();
            const auto standing = [&] {
                int32_t count = 0;
                // Counts both flanks of the ridges up to this one, so the best possible result for
                // the second ridge is 4.
                for (size_t ridge = 0; ridge <= i; ++ridge)
                    count += flank_stands(ridges, ridge, 1.0) + flank_stands(ridges, ridge, -1.0);
                return count;
            };
            float best = ridges[i].pass;
            int32_t most = standing();
            for (int32_t k = 0; k <= 40; ++k) {
                // Tried in place, as flank_stands() reads the pass from the list. On a ridge of
                // 100 m the places run from 28 m to 72 m, with k = 10 at 39 m.
                ridges[i].pass = float(length * (0.28 + 0.44 * k / 40.0));
                const int32_t count = standing();
                // Only a better count moves the pass, so one that already does as well as any
                // stays where it was drawn.
                if (count > most) most = count, best = ridges[i].pass;
            }
            ridges[i].pass = best;
        }
    }
}

std::vector<Ridge> choose_ridges(const MapData &map, RandomStream &random) {
    const double size = map.size_m;
    std::vector<Ridge> ridges;
    while (ridges.size() < RIDGES) {
        const double x = random.between(0.3 * size, 0.7 * size);
        const double z = random.between(0.3 * size, 0.7 * size);
        const Vec2 centre{float(x), float(z)}, along = DetMath::from_angle(random.between(0.0, DetMath::TAU));
        // A centre is at least 0.3 of the size from the edge and an end at most 0.28 from the
        // centre, so the line stays on the map.
        const double half = size * random.between(0.18, 0.28);
        const double pass = 2.0 * half * random.between(0.28, 0.72);
        ridges.push_back({centre - along * half, centre + along * half, float(pass)});
    }
    spread_passes(ridges);
    return ridges;
}

struct Pond {
    Vec2 centre;
    double radius, phase;
};
// The radius is drawn once and kept for all tries. If none fits, there is no pond, and the later
// steps pass over it.
std::optional<Pond> choose_pond(const MapData &map, const std::vector<Ridge> &ridges, RandomStream &random) {
    const double size = map.size_m, radius = size * random.between(0.026, 0.038);
    for (int32_t tries = 0; tries < 200; ++tries) {
        const double x = random.between(radius + 8.0, size - radius - 8.0);
        const double z = random.between(radius + 8.0, size - radius - 8.0);
        const Vec2 centre{float(x), float(z)};
        if (!away_from_starts(map, centre, 85.0) || nearest_ridge(ridges, centre) < radius + 22.0) continue;
        return Pond{centre, radius, random.between(0.0, DetMath::TAU)};
    }
    return std::nullopt;
}

void raise_hills(MapData &map, const std::vector<Ridge> &ridges, const std::optional<Pond> &pond, RandomStream &random) {
    const Noise hills = noise(random.next(), 0.011, 3, 0.45);
    const Noise detail = noise(random.next(), 0.05);
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const Vec2 p = map.position(c);
        // No hills within 60 m of a start or 22 m of a ridge line, and full ones from 115 m and 40
        // m. Between these limits the factors multiply.
        double weight = smoothstep(60.0, 115.0, nearest_start(map, p)) * smoothstep(22.0, 40.0, nearest_ridge(ridges, p));
        if (pond) weight *= smoothstep(pond->radius + 4.0, pond->radius + 26.0, p.distance_to(pond->centre));
        if (weight > 0.0) map.height[c] = float(map.height[c] + 4.5 * hills.at(p) * weight + 1.2 * detail.at(p) * weight);
    }
}

// A wall with a spine; too steep to climb even where it is not rock.
void raise_ridges(MapData &map, const std::vector<Ridge> &ridges) {
    constexpr double HALF_WIDTH = 18.0, FACE = 9.0, BODY = 9.0, SPINE = 5.0, RUGGED = 1.6, ROCK_FROM = 2.0;
    const Noise rough = noise(map.seed_value, 0.09);
    for (int32_t c = 0; c < map.cell_count(); ++c) {
        const Vec2 p = map.position(c);
        const double weight = smoothstep(14.0, 32.0, nearest_start(map, p));
        if (weight <= 0.0) continue;
        double rise = 0.0;
        for (size_t r = 0; r < ridges.size(); ++r) {
            const Beside at = beside(ridges[r], p);
            // Rises from 0 at 18 m out to 1 at 9 m, so 13.5 m out gives 0.5 and about 4.5 m of
            // height before the wave along the ridge.
            const double face = clamped((HALF_WIDTH - at.out) / FACE, 0.0, 1.0);
            double own = BODY * face * (1.0 + 0.14 * DetMath::sine(at.along / 23.0 + double(r)));
            if (face >= 1.0) {
                // Zero where the face ends and 1 on the line. Spine and roughness both start from
                // zero there, which leaves no step in the wall.
                const double inner = clamped(1.0 - at.out / FACE, 0.0, 1.0);
                own += SPINE * inner * inner * (0.65 + 0.35 * DetMath::sine(at.along / 11.0 + 2.0 * double(r)));
                own += RUGGED * rough.at(p) * smoothstep(0.0, 0.3, inner);
            }
            // The higher ridge wins where two cross; adding them up would pile a peak on the
            // crossing.
            rise = std::max(rise, own);
        }
        rise *= weight;
        if (rise <= 0.0) continue;
        map.height[c] = float(map.height[c] + rise);
        // At full weight and without the wave, a rise of 2 m is reached 16 m out, so the outer
        // foot keeps its terrain. Ground that isn't open keeps its terrain too.
        if (rise >= ROCK_FROM && open_ground(map, c)) map.terrain[c] = MapData::ROCK;
    }
}

}  // namespace

std::vector<Ridge> shape_highlands(MapData &map, int64_t seed, int32_t players) {
    RandomStream random(RandomStream::HIGHLANDS, seed);
    const std::vector<Ridge> ridges = choose_ridges(map, random);
    const std::optional<Pond> pond = choose_pond(map, ridges, random);
    raise_hills(map, ridges, pond, random);
    // Must be copied after the hills and before the ridges, so that a pass gets its hilly ground
    // back without any wall.
    const std::vector<float> before = map.height;
    raise_ridges(map, ridges);
    for (const Ridge &ridge : ridges) {
        map.crossings.push_back(pass_middle(ridge));
        map.crossing_width.push_back(PASS_WIDTH);
        for (int32_t c = 0; c < map.cell_count(); ++c) {
            if (!in_pass(ridge, map.position(c))) continue;
            // Runs after all ridges are up, so it also takes away what another ridge has raised
            // inside this pass.
            map.height[c] = before[c];
            if (map.terrain[c] == MapData::ROCK) map.terrain[c] = MapData::DIRT;
        }
    }
    if (pond) {
        const std::vector<int32_t> cells = lobed_cells(map, pond->centre, pond->radius, pond->phase);
        // A pond of fewer than 20 cells is left dry, though the hills have already made room for
        // it.
        if (cells.size() >= 20) flood_lake(map, cells, pond->centre);
    }
    // Sand needs the finished lake to find its shore, and both calls need to know which cells are
    // water.
    lay_sand(map);
    level_dry_surface(map);
    map.sync_metadata(players, "Highlands");
    return ridges;
}

// Has work to do only once woods stand. The passes are cleared 2 m beyond their limits, then
// clear_ways() cuts whatever still stands on the ways between the starts.
void connect_highlands(MapData &map, const std::vector<Ridge> &ridges) {
    for (int32_t c = 0; c < map.cell_count(); ++c)
        for (const Ridge &ridge : ridges)
            if (map.terrain[c] == MapData::FOREST && in_pass(ridge, map.position(c), 2.0)) map.terrain[c] = MapData::GRASS;
    clear_ways(map);
}

}  // namespace v1
