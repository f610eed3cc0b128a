#include "ai/war/ferry.h"

#include <algorithm>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/det_math.h"

static constexpr int32_t MOST_TRANSPORTS = 3, TRIES = 16;
static constexpr int64_t LOOK_STEPS = 600, DISMISS_STEPS = 600;
static constexpr double ARRIVED_M = 12.0, EDGE_M = 3.0, REACHED_M = 10.0;

void Ferry::train(const AtSea &sea, bool colonising) {
    int32_t wanted = 0;
    if (sea.by_sea) wanted = std::clamp((sea.first_wave() + sea.capacity() - 1) / sea.capacity(), 1, MOST_TRANSPORTS);
    else if (sea.far.empty()) wanted = 1;
    wanted += colonising;
    const RivalView::Building &dock = sea.docks.front();
    lacks_ship = int32_t(sea.transports.size()) + Ships::queued(sea.host, dock, "transport") < wanted;
    if (!lacks_ship || sea.host.saving || Ships::train(sea.host, dock, "transport")) return;
    const bool full = sea.view.population + 1 >= sea.view.limit && sea.view.limit >= sea.view.hardcap;
    if (!sea.by_sea || !sea.transports.empty() || sea.army.empty() || !full || sea.step() - dismissed_step < DISMISS_STEPS) return;
    if (sea.host.send(units_order(Action::DELETE, {sea.army.back()->ref}))) dismissed_step = sea.step();
}

bool Ferry::send(const AtSea &sea, Ref ship, Vec2 to) {
    Command move = units_order(Action::MOVE, {ship});
    move.position = to;
    if (!sea.host.send(move)) return false;
    point = to;
    step = sea.step();
    return true;
}

void Ferry::look_round(const AtSea &sea, const Soldiers &free) {
    if (free.empty()) return;
    const RivalView::Unit &ship = *free.front();
    const bool sailing = point && ship.task != Task::IDLE && double(ship.position.distance_to(*point)) > ARRIVED_M;
    if (sailing && sea.step() - step < LOOK_STEPS) return;
    if (circle(sea, ship.ref)) return;

    const float extent = float(sea.view.metres());
    const Vec2 home = sea.home;
    const auto inside = [&](Vec2 at) { return Vec2{std::clamp(at.x, float(EDGE_M), extent - 3), std::clamp(at.z, float(EDGE_M), extent - 3)}; };
    for (int32_t tries = 0; tries < TRIES; ++tries) {
        const int32_t now = leg;
        leg = leg_after(leg, extent);
        if (now < FAR_LEGS) {
            const Vec2 goals[] = {{extent - home.x, extent - home.z}, {extent - home.x, home.z}, {home.x, extent - home.z}};
            const Vec2 goal = goals[now], back = home - goal;
            for (double metres = 0; metres == 0 || metres < 0.6 * double(back.length()); metres += 8) {
                const Vec2 at = inside(goal + back.normalised() * metres);
                if (!send(sea, ship.ref, at)) continue;
                if (const Vec2 off = at - goal; double(off.length()) >= REACHED_M) {
                    circle_centre = goal;
                    circle_radius = double(off.length()) + 4;
                    circle_from = DetMath::angle(off);
                    circle_leg = 1;
                }
                return;
            }
        } else {
            const int32_t k = now - FAR_LEGS, ring = k / 8;
            if (send(sea, ship.ref, inside(home + DetMath::from_angle(k % 8 * DetMath::PI / 4 + 0.4 * ring) * ring_radius(now)))) return;
        }
    }
}

bool Ferry::circle(const AtSea &sea, Ref ship) {
    const double extent = sea.view.metres();
    while (circle_leg >= 1 && circle_leg < 8) {
        const Vec2 way = DetMath::from_angle(circle_from + circle_leg++ * DetMath::PI / 4);
        for (const double farther : {0.0, 8.0, 16.0, 24.0}) {
            const Vec2 at = circle_centre + way * (circle_radius + farther);
            if (at.x < EDGE_M || at.z < EDGE_M || at.x > extent - EDGE_M || at.z > extent - EDGE_M) continue;
            if (send(sea, ship, at)) return true;
        }
    }
    circle_leg = -1;
    return false;
}
