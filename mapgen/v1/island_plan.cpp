/*
 * Plans where land will lie, as round lobes grouped into islands, before any map cell is touched.
 * Home islands come first: frames are laid out for the players, one home plan is drawn in local
 * coordinates, and each frame carries it into the world. Neutral islands follow and are tested
 * against the lobes already standing, so homes must be settled before them. Both halves share the
 * lists of frames, lobes and islands, and draw from one random stream, so adding, dropping or
 * reordering a draw changes everything planned after it.
 */
#include "mapgen/v1/islands.h"

namespace v1 {

using DetMath::from_angle;
using DetMath::PI;
using DetMath::TAU;

constexpr double EDGE_SEA = 12.0, CHANNEL = 20.0, SAFE = 30.0;
constexpr int32_t HOME_TRIES = 80;

// The share falls as players are added, and 62 caps it on large maps. With two players a 300 m map
// gives 60, while 320 m would give 64 and is cut to 62.
static double size_of_home(double map_size, int32_t players) {
    return std::min(map_size * (players == 2 ? 0.2 : players == 3 ? 0.175 : 0.145), 62.0);
}

// An island owns an unbroken run of lobes starting here, so close it before beginning the next
// one.
void Islands::begin_island(int32_t woods_key) { islands.push_back({lobes.size(), 0, woods_key, {}, 0.0f}); }

// The lobe arrives in the frame's local coordinates and is stored in world coordinates. The frame
// index stays with it so that coast noise can later be sampled locally.
void Islands::add_lobe(int32_t frame, PlannedLobe lobe, Vec2 offset) {
    lobes.push_back({frame, frames[frame].world(lobe.centre), float(lobe.radius), offset});
    ++islands.back().count;
}

// Derives the circle that island_distance() uses to dismiss faraway points, so it must run after
// the last lobe is added. Taking 1.2 times each lobe's radius leaves room for a coast that wobbles
// outward.
void Islands::close_island() {
    Island &island = islands.back();
    Vec2 sum;
    for (size_t l = island.first; l < lobes.size(); ++l) sum += lobes[l].centre;
    island.centre = sum / double(std::max<size_t>(1, island.count));
    for (size_t l = island.first; l < lobes.size(); ++l)
        island.radius = std::max(island.radius, float(island.centre.distance_to(lobes[l].centre) + 1.2 * lobes[l].radius));
}

// Room for a lobe between the edge of the map and the lobes that were there first.
bool Islands::lobe_free(Vec2 p, double radius, size_t lobes_before, double edge_room) const {
    if (edge(p) < edge_room) return false;
    // Only lobes that stood before the island being tested count, because its own lobes are meant
    // to overlap. Two lobes of radius 20 need 22.4 + 22.4 + 22 = 66.8 m between their centres.
    for (size_t l = 0; l < lobes_before; ++l)
        if (p.distance_to(lobes[l].centre) < 1.12 * radius + 1.12 * lobes[l].radius + CHANNEL + 2.0) return false;
    return true;
}

// Keeps the whole lobe, with some margin for its coast, inside the sea along the edge: a radius of
// 20 asks for 23 + 14 = 37 m.
static double usual_edge_room(double radius) { return 1.15 * radius + EDGE_SEA + 2.0; }

// Shifts a lobe's place in the coast noise. Copies of one lobe in different frames must get the
// same offset, or the sides would have different coasts.
Vec2 Islands::random_offset() {
    const double x = random.between(-4000.0, 4000.0);
    const double z = random.between(-4000.0, 4000.0);
    return {float(x), float(z)};
}

// Drawn in world coordinates, 30 m clear of every edge, then turned into the first frame's
// coordinates, because plans are kept locally and repeated through all frames.
Vec2 Islands::random_local() {
    const double x = random.between(EDGE_SEA + 18.0, size - EDGE_SEA - 18.0);
    const double z = random.between(EDGE_SEA + 18.0, size - EDGE_SEA - 18.0);
    return frames[0].local({float(x), float(z)});
}

// Redraws the whole layout until place_homes() accepts it. If all 80 tries fail, the last layout
// stays in use, so later steps can't assume that the channels between homes are open.
void Islands::plan_homes() {
    home = size_of_home(size, players);
    const int64_t pick = random.choice(10);
    if (players == 4 && pick < 5) arrangement = Arrangement::ROWS;
    if (players == 2 && pick < 4) arrangement = Arrangement::SIDE;
    style = Style(random.choice(4));
    for (int32_t tries = 0; tries < HOME_TRIES; ++tries) {
        // Each try appends to these lists; leftovers from a failed try would count as lobes that
        // were there first.
        frames.clear(), lobes.clear(), islands.clear();
        // From here on the ring replaces rows or sides that found no room in 56 tries.
        if (tries == 56) arrangement = Arrangement::RING;
        double turn = random.between(0.0, TAU);
        // True when the map's edge cuts every home in the same way. Turning a square by a half or
        // a quarter leaves it unchanged, so a ring of two or four qualifies at any angle, but a
        // ring of three doesn't.
        bool cut_alike = players != 3;
        if (arrangement != Arrangement::RING) {
            cut_alike = random.choice(2) == 0;
            // Mirrored homes meet the edge alike only if the mirror line is also one of the square
            // map's own, hence turns in steps of 45 degrees.
            if (cut_alike) turn = double(random.choice(8)) * TAU / 8.0;
        }
        plan_frames(turn);
        // Outer lobes keep full size up to try 20, then shrink: 0.85 at try 30, and 0.7 from try
        // 40 on. plan_frames() must have set local_middle first, since its angle steers the
        // crescents.
        home_plan = home_lobes(clamped(1.0 - 0.015 * (tries - 20), 0.7, 1.0), DetMath::angle(local_middle));
        if (place_homes(cut_alike)) break;
    }
    plan_bays();
}

void Islands::plan_frames(double turn) {
    // Every frame is built so that the map's middle has the same local coordinates in it. One
    // local plan therefore relates to the middle equally for all players.
    const Vec2 ex = from_angle(turn), ey = ex.perpendicular();
    if (arrangement == Arrangement::RING) {
        const double out = size * random.between(0.26, 0.4);
        for (int32_t p = 0; p < players; ++p) {
            // The first axis points outward from the middle, which puts the middle at (-out, 0) in
            // each frame.
            const Vec2 direction = from_angle(turn + p * TAU / players);
            frames.push_back({middle + direction * out, direction, direction.perpendicular()});
        }
        local_middle = {float(-out), 0.0f};
        return;
    }
    const bool rows = arrangement == Arrangement::ROWS;
    const double a = size * (rows ? random.between(0.24, 0.36) : random.between(0.2, 0.34));
    const double b = size * (rows ? random.between(0.15, 0.24) : random.between(0.08, 0.26));
    // Signs that place each player and flip the axes, giving mirror images. ROWS holds four
    // entries and SIDE two, so these arrangements are valid only for the player counts that
    // plan_homes() picks them for.
    constexpr double ROWS[][2] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}, SIDE[][2] = {{1, 1}, {-1, 1}};
    for (int32_t p = 0; p < players; ++p) {
        const double *sign = rows ? ROWS[p] : SIDE[p];
        frames.push_back({middle + ex * (a * sign[0]) + ey * (b * sign[1]), ex * sign[0], ey * sign[1]});
    }
    local_middle = {float(-a), float(-b)};
}

// Whether the home islands leave a channel between them; they are drawn either way.
bool Islands::place_homes(bool cut_alike) {
    // One offset per planned lobe, drawn before the loop over players so that all homes share it.
    std::vector<Vec2> offsets;
    for (size_t l = 0; l < home_plan.size(); ++l) offsets.push_back(random_offset());
    bool fits = true;
    for (int32_t p = 0; p < players; ++p) {
        begin_island(0);
        // Taken before this home's own lobes go in, so they are checked against earlier homes
        // only.
        const size_t before = lobes.size();
        for (size_t l = 0; l < home_plan.size(); ++l) {
            const double radius = home_plan[l].radius;
            // Where the edge cuts all homes alike, outer lobes may run into it: a radius of 20
            // needs 22 m instead of 37. The core still keeps 52 m, so that the town stays well
            // away from the sea.
            const double room = !cut_alike ? usual_edge_room(radius) : l == 0 ? EDGE_SEA + SAFE + 10.0 : EDGE_SEA + 0.5 * radius;
            // A misfit is remembered but doesn't end the loop, because the final try is used even
            // when it fails and needs all its lobes.
            fits = lobe_free(frames[p].world(home_plan[l].centre), radius, before, room) && fits;
            add_lobe(p, home_plan[l], offsets[l]);
        }
        close_island();
    }
    return fits;
}

// The core is the first lobe and sits on the frame's origin, where the town starts; the crescent
// and long shapes read its radius from there. The scale shrinks only the outer lobes.
Islands::Lobes Islands::home_lobes(double scale, double to_middle) {
    double core = home * random.between(0.82, 0.92);
    if (style == Style::ARCHIPELAGO) core = home * random.between(0.86, 0.96);
    Lobes plan{{{}, core}};
    if (style == Style::BLOB) {
        const int64_t more = 2 + random.choice(2);
        const double base = random.between(0.0, TAU);
        for (int64_t j = 0; j < more; ++j) {
            const double radius = home * random.between(0.36, 0.56) * scale;
            const Vec2 out = from_angle(base + double(j) * TAU / double(more) + random.between(-0.5, 0.5));
            // Less than the sum of both radii, so the lobe overlaps the core. With radii 50 and 25
            // the centres are 46.5 to 61.5 m apart, where 75 would only touch.
            plan.push_back({out * ((core + radius) * random.between(0.62, 0.82)), radius});
        }
    }
    if (style == Style::CRESCENT) add_crescent(plan, scale, to_middle);
    if (style == Style::LONG) add_long(plan, scale);
    if (style == Style::ARCHIPELAGO) {
        const double radius = home * random.between(0.32, 0.46) * scale;
        const Vec2 out = from_angle(random.between(0.0, TAU));
        plan.push_back({out * ((core + radius) * random.between(0.6, 0.8)), radius});
    }
    return plan;
}

// Two arms of two lobes each, round a bay that looks toward the middle, away from it or anywhere.
void Islands::add_crescent(Lobes &plan, double scale, double to_middle) {
    // The free angle is drawn even when the choice below doesn't use it, which keeps the number of
    // draws the same.
    const double core = plan[0].radius, anywhere = random.between(0.0, TAU);
    const int64_t choice = random.choice(3);
    const double facing = to_middle + (choice == 0 ? 0.0 : choice == 1 ? PI : anywhere) + random.between(-0.5, 0.5);
    for (const double side : {-1.0, 1.0}) {
        const double near = home * random.between(0.42, 0.54) * scale;
        // The elbows stand roughly square to the facing, one on each side; the tips below bend
        // back toward it and so enclose the bay.
        const Vec2 to_near = from_angle(facing + side * random.between(1.15, 1.65));
        const Vec2 elbow = to_near * ((core + near) * random.between(0.6, 0.76));
        const double far = home * random.between(0.3, 0.42) * scale;
        const Vec2 to_far = from_angle(facing + side * random.between(0.45, 0.95));
        const Vec2 tip = elbow + to_far * ((near + far) * random.between(0.62, 0.8));
        // The order matters: choose_home_sites() takes the last lobe of the plan as the far end,
        // which is a tip here.
        plan.push_back({elbow, near});
        plan.push_back({tip, far});
    }
}

// To one end or to both.
void Islands::add_long(Lobes &plan, double scale) {
    const double core = plan[0].radius, along = random.between(0.0, TAU);
    const bool both = random.choice(2) == 0;
    for (int32_t end = 0; end <= int32_t(both); ++end) {
        // Lobes next to the core are a tenth smaller when the home stretches both ways.
        const double near = home * random.between(0.46, 0.6) * scale * (both ? 0.9 : 1.0);
        const Vec2 to_near = from_angle(along + end * PI + random.between(-0.2, 0.2));
        const Vec2 first = to_near * ((core + near) * random.between(0.62, 0.82));
        plan.push_back({first, near});
        // With two ends, either may stop after one lobe; a single end gets both.
        if (both && random.choice(2) == 0) continue;
        const double far = home * random.between(0.34, 0.48) * scale;
        const Vec2 to_far = from_angle(along + end * PI + random.between(-0.45, 0.45));
        plan.push_back({first + to_far * ((near + far) * random.between(0.62, 0.82)), far});
    }
}

// Round bays, bitten out of the coast but never near the town.
void Islands::plan_bays() {
    const int64_t count = 1 + random.choice(3);
    for (int64_t i = 0; i < count; ++i) {
        const Vec2 out = from_angle(random.between(0.0, TAU));
        // Bays grow with the home: 12 to 24 m at a home size of 56, but 9 to 18 m at 42.
        const double radius = random.between(12.0, 24.0) * home / 56.0;
        double shore = 0.0;
        // Walks out from the town in steps of 2 m and keeps the last point still inside a planned
        // lobe. Coast noise is ignored, so this is the planned shore and not the final one.
        for (int32_t step = 0; step < 120; ++step) {
            const Vec2 p = out * (2.0 * step);
            const auto has = [&](const PlannedLobe &lobe) { return p.distance_to(lobe.centre) < lobe.radius; };
            if (std::none_of(home_plan.begin(), home_plan.end(), has)) break;
            shore = 2.0 * step;
        }
        const Vec2 centre = out * (shore + radius * random.between(0.05, 0.45));
        // The bay's near side must stay 36 m from the town. A shore at 50, a radius of 20 and a
        // factor of 0.25 put the centre at 55 and the near side at 35, so that bay is dropped and
        // not redrawn.
        if (centre.length() - radius < SAFE + 6.0) continue;
        // A home island's index equals its player's, because homes are added first; the bay stores
        // it to cut that island alone.
        for (int32_t p = 0; p < players; ++p) bays.push_back({p, frames[p].world(centre), float(radius)});
    }
}

// Checks the plan in all frames before adding anything, so a refusal leaves the lists unchanged.
// Copies aren't checked against each other: they share one island entry, and those that lie close
// grow together.
bool Islands::try_neutral(const Lobes &plan, bool big) {
    for (const Frame &frame : frames)
        for (const PlannedLobe &lobe : plan)
            if (!lobe_free(frame.world(lobe.centre), lobe.radius, lobes.size(), usual_edge_room(lobe.radius))) return false;
    // Starts at 1, since key 0 is the woods pattern shared by the homes.
    begin_island(int32_t(neutrals.size()) + 1);
    for (const PlannedLobe &lobe : plan) {
        const Vec2 offset = random_offset();
        for (int32_t f = 0; f < players; ++f) add_lobe(f, lobe, offset);
    }
    close_island();
    neutrals.push_back({int32_t(islands.size()) - 1, plan, big});
    return true;
}

// The main lobe comes first, and the site code relies on that. With no extra lobes the result is a
// single circle.
Islands::Lobes Islands::islet(Vec2 at, double radius, int64_t more) {
    Lobes plan{{at, radius}};
    const double base = random.between(0.0, TAU);
    for (int64_t j = 0; j < more; ++j) {
        const double own = radius * random.between(0.55, 0.8);
        const Vec2 out = from_angle(base + double(j) * TAU / double(more) + random.between(-0.4, 0.4));
        plan.push_back({at + out * ((radius + own) * random.between(0.6, 0.82)), own});
    }
    return plan;
}

void Islands::plan_neutrals() {
    const double small = 0.045 * size;
    Scheme scheme = Scheme(random.choice(4));
    const bool archipelago = style == Style::ARCHIPELAGO;
    if (archipelago) {
        scheme = Scheme::SCATTER;
        // The limit is drawn again on each pass: two neutrals may end the loop, three surely do.
        for (int32_t tries = 0; tries < 40 && int64_t(neutrals.size()) < 2 + random.choice(2); ++tries) {
            const Vec2 out = from_angle(random.between(0.0, TAU));
            const Vec2 at = out * random.between(1.5 * home, 2.6 * home);
            const double radius = random.between(12.5, small + 3.0);
            try_neutral(islet(at, radius, random.choice(2)));
        }
    }
    if (scheme == Scheme::CENTRE) plan_centre();
    if (scheme == Scheme::CHAIN) plan_chains();
    if (scheme == Scheme::MIDDLE) plan_middle();
    if (scheme == Scheme::SCATTER) {
        // Counted on top of what already stands, with one more for an archipelago. It is a goal
        // only, as the tries may run out first.
        const size_t wanted = neutrals.size() + size_t((players == 2 ? 3 + random.choice(4) : 2 + random.choice(3)) + archipelago);
        for (int32_t tries = 0; tries < 90 && neutrals.size() < wanted; ++tries) {
            const Vec2 at = random_local();
            const double radius = random.between(12.5, small + 8.0);
            try_neutral(islet(at, radius, random.choice(2)));
        }
    }
    // Whatever the scheme achieved, this tries to reach two neutrals with plain 14 m circles,
    // which fit more easily than the shapes above.
    for (int32_t tries = 0; tries < 200 && neutrals.size() < 2; ++tries) {
        const Vec2 at = random_local();
        try_neutral(islet(at, 14.0, 0));
    }
    if (!neutrals.empty()) return;
    // Added without lobe_free(), so it may touch other land. All its copies fall on the map's
    // middle.
    const PlannedLobe last{local_middle, 18.0};  // better in the way than no mines at all
    begin_island(1);
    const Vec2 offset = random_offset();
    for (int32_t f = 0; f < players; ++f) add_lobe(f, last, offset);
    close_island();
    neutrals.push_back({int32_t(islands.size()) - 1, {last}, false});
}

// A large island between all sides, and perhaps some small ones.
void Islands::plan_centre() {
    // This local point is the same world point in every frame, so the copies of the main lobe
    // coincide. The shift for SIDE keeps that true, because both of its frames share their second
    // axis.
    Vec2 at = local_middle;
    if (arrangement == Arrangement::SIDE) at += Vec2{0.0f, float(-size * random.between(0.1, 0.34))};
    double radius = size * random.between(0.075, 0.12);
    // Each refusal shrinks the island by 14 percent, so 36 m comes down to about 12.5 m on the
    // eighth and last try.
    for (int32_t tries = 0; tries < 8; ++tries, radius *= 0.86) {
        Lobes plan{{at, radius}};
        // Every frame adds its own copy of a side lobe, so four players already get four of them
        // from one.
        const int64_t more = players > 2 ? 1 : 1 + random.choice(2);
        for (int64_t j = 0; j < more; ++j) {
            const double own = radius * random.between(0.5, 0.72);
            const Vec2 out = from_angle(random.between(0.0, TAU));
            plan.push_back({at + out * ((radius + own) * random.between(0.62, 0.85)), own});
        }
        if (try_neutral(plan, true)) break;
    }
    // These are 0, 12 or 24 attempts, not islands; those that don't fit are skipped.
    const int64_t more = 12 * random.choice(3);
    for (int64_t i = 0; i < more; ++i) {
        const Vec2 islet_at = random_local();
        try_neutral(islet(islet_at, random.between(12.5, 0.045 * size + 2.0), 0));
    }
}

void Islands::plan_chains() {
    const double small = 0.045 * size;
    const int64_t chains = 1 + random.choice(2);
    for (int64_t chain = 0; chain < chains; ++chain) {
        double radius = random.between(13.0, small + 7.0);
        Vec2 at;
        bool begun = false;
        for (int32_t tries = 0; tries < 40 && !begun; ++tries) {
            at = random_local();
            begun = try_neutral(islet(at, radius, 0));
        }
        if (!begun) continue;
        double heading = random.between(0.0, TAU);
        const int64_t links = 2 + random.choice(3);
        for (int64_t link = 0; link < links; ++link) {
            const double next = random.between(12.5, small + 7.0);
            heading += random.between(-0.4, 0.4);
            // Wide enough for lobe_free() between neighbouring links. Radii of 15 and 17 give at
            // least 36.8 + 25 = 61.8 m, where 57.84 is needed.
            at += from_angle(heading) * ((radius + next) * 1.15 + CHANNEL + random.between(5.0, 14.0));
            // A gap would break the chain, so the first link without room ends it.
            if (!try_neutral(islet(at, next, 0))) break;
            radius = next;
        }
    }
}

void Islands::plan_middle() {
    const size_t wanted = neutrals.size() + size_t(1 + random.choice(2));
    for (int32_t tries = 0; tries < 60 && neutrals.size() < wanted; ++tries) {
        const Vec2 at = random_local();
        const double radius = size * random.between(0.05, 0.075);
        try_neutral(islet(at, radius, 1 + random.choice(2)), true);
    }
    if (random.choice(2) != 0) return;
    // Drawn before the arrangement is looked at, so SIDE uses up the same draws although it gets
    // no islet here.
    const Lobes centre = islet(local_middle, random.between(13.0, 0.045 * size + 6.0), 0);
    if (arrangement != Arrangement::SIDE) try_neutral(centre);
}

}  // namespace v1
