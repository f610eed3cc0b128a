/*
 * Compares the own army with its former peak and with the enemies seen lately, and switches a
 * defensive state on and off. While it is on, decide calls fortify, which from the bronze age on
 * asks for towers round the town centre and lets build_wall lay two arms across the enemy's
 * direction. The peaks and that direction are kept between decisions, and entering the state
 * resets the record of the wall.
 */
#include "ai/war/turtle.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/det_math.h"
#include "sim/world.h"

// With a peak of 12 the state can begin at 4 soldiers, if at least 8 enemies were seen lately.
static constexpr int32_t ENTER_SHARE = 3, ENTER_OWN_PEAK = 12, ENTER_ENEMY_RATIO = 2, LEAVE_MIN_OWN = 12;
static constexpr int64_t RECENT_STEPS = 1800;
static constexpr double TOWER_NEAR = 12.0, TOWER_RADIUS = 10.0;
static constexpr double WALL_DISTANCES[] = {24.0, 28.0, 32.0, 20.0};
static constexpr double WALL_GAP = 6.0, WALL_LENGTH = 14.0, WALLS_APART = 8.0;
static constexpr int32_t MOST_WALL_TRIES = 8;

static bool is_army(std::string_view role) { return role != "scout" && !Troops::is_ship(role); }

void Turtle::decide(RivalEconomy &host, const RivalView &view, const Value &age_row) {
    if (host.level_row["turtle_towers"].number() <= 0 && !host.level_row["turtle_wall"].boolean()) {
        active = false;
        return;
    }
    const RivalView::Building *centre = host.first("town_centre", true);
    if (!centre) centre = host.first("town_centre", false);
    if (!centre) return;
    const Vec2 home = centre->position;

    int32_t army = 0, seen = 0;
    for (const RivalView::Unit &unit : view.soldiers) army += is_army(unit.role);
    // Soldiers aboard count too, or loading a ship would look like a lost battle.
    for (const RivalView::Passenger &passenger : view.passengers) army += is_army(passenger.role);
    own_peak = std::max(own_peak, army);
    double x = 0, z = 0;
    for (const RivalView::Enemy &enemy : view.enemies) {
        if (enemy.role == "citizen" || enemy.role == "trader" || enemy.role == "wild" || Troops::is_ship(enemy.role)) continue;
        ++seen;
        x += enemy.position.x;
        z += enemy.position.z;
    }
    // An equal or larger sight renews the peak and its time; a smaller one replaces it only after
    // more than 1800 steps.
    if (seen >= recent_peak || view.step - recent_peak_step > RECENT_STEPS) {
        recent_peak = seen;
        recent_peak_step = view.step;
    }
    // Within 4 metres of the town centre the mean says little about a direction, so the last one
    // stays.
    if (seen > 0)
        if (const Vec2 toward = Vec2{float(x / seen), float(z / seen)} - home; double(toward.length()) > 4) enemy_side = toward.normalised();

    if (!active) {
        if (own_peak < ENTER_OWN_PEAK || army * ENTER_SHARE > own_peak || recent_peak < ENTER_ENEMY_RATIO * std::max(1, army)) return;
        active = true;
        turtle_peak = recent_peak;
        wall_sent = false;
        wall_tries = 0;
    }
    turtle_peak = std::max(turtle_peak, seen);
    // A third of what it may have is enough too: it might never have more, and behind its walls it wins nothing.
    const int32_t enough = std::min(turtle_peak + 1, ArmyPlan::army_target(host, view, age_row) / 3);
    if (army >= std::max(enough, LEAVE_MIN_OWN)) {
        active = false;
        // The old peak has to go: with 40 kept, an army of 13 would still be no more than a third
        // of it, and the state could begin again.
        own_peak = army;
        return;
    }
    fortify(host, view, home);
}

// The first tower stands toward the enemy, each next one a quarter turn on.
void Turtle::fortify(RivalEconomy &host, const RivalView &view, Vec2 home) {
    if (view.age < host.content().ages().index_of("bronze")) return;
    const Vec2 side = enemy_side == Vec2{} ? Vec2{1, 0} : enemy_side;
    const int32_t towers = int32_t(host.buildings("tower").size());
    if (double(towers) < host.level_row["turtle_towers"].number()) {
        // The remainder brings the fifth tower back to the first direction.
        const Vec2 at = home + DetMath::rotated(side, towers % 4 * DetMath::PI / 2) * TOWER_NEAR;
        host.construct("tower", at, TOWER_RADIUS, host.builder_for(at));
    }
    if (host.level_row["turtle_wall"].boolean() && !wall_sent && wall_tries < MOST_WALL_TRIES) build_wall(host, view, home, side);
}

// Two arms with a gap between them, where the own soldiers go out.
void Turtle::build_wall(RivalEconomy &host, const RivalView &view, Vec2 home, Vec2 side) {
    const Vec2 across{-side.z, side.x};
    const auto cell_at = [&](Vec2 at) {
        // Cells are 2 metres wide. Rounding down sends -0.5 to -1 and so off the map; a plain cast
        // would make it cell 0.
        const int32_t x = int32_t(std::floor(at.x / 2)), z = int32_t(std::floor(at.z / 2));
        return x < 0 || z < 0 || x >= view.width || z >= view.width ? -1 : z * view.width + x;
    };
    const std::vector<const RivalView::Building *> walls = host.buildings("wall");
    const auto beside_wall = [&](int32_t cell) {  // its builders would be shut in between the two
        return std::any_of(walls.begin(), walls.end(), [&](const RivalView::Building *wall) {
            return double(wall->position.distance_to(view.centre(cell))) < WALLS_APART;
        });
    };
    for (const double distance : WALL_DISTANCES) {
        // Each distance counts, whether it fits or not, so two calls in which none fits use up the
        // eight tries.
        ++wall_tries;
        const Vec2 middle = home + side * distance;
        Command arms[2];
        bool fits = true;
        for (size_t i = 0; i < 2 && fits; ++i) {
            const Vec2 way = i == 0 ? across : -across;
            // Each arm runs from 3 to 17 metres off the middle, which leaves the gap of 6.
            const int32_t from = cell_at(middle + way * (WALL_GAP / 2)), to = cell_at(middle + way * (WALL_GAP / 2 + WALL_LENGTH));
            if (fits = from >= 0 && to >= 0; !fits) break;
            const PlacementVerdict line = host.transport.value->world->wall_cells(host.player, from, to);
            // Stubs between trees and houses keep no enemy out, but shut their builder in.
            const auto free = std::count_if(line.verdicts.begin(), line.verdicts.end(), [](const Verdict &cell) { return cell.ok(); });
            // Of 7 cells at least 4 must be free. One arm that fails rules out this distance for
            // both.
            fits = size_t(free) * 2 > line.cells.size() && std::none_of(line.cells.begin(), line.cells.end(), beside_wall);
            arms[i].type = Action::WALL;
            arms[i].from = int64_t(from);
            arms[i].to = int64_t(to);
        }
        if (!fits) continue;
        for (Command &arm : arms) {
            // Asked anew for each arm, after the builder of an accepted first arm has been marked.
            const RivalView::Unit *builder = host.builder_for(middle);
            if (!builder) return;
            arm.units = std::vector<Ref>{builder->ref};
            // A refused arm doesn't hold up the other, and one accepted arm is enough to set
            // wall_sent.
            if (!host.send(arm)) continue;
            host.mark(builder->ref);
            host.ordered_now[key_of(builder->ref)] = true;
            wall_sent = true;
        }
        return;
    }
}
