#include "ai/war/ferry.h"

#include <algorithm>
#include <cmath>

#include "ai/economy.h"
#include "ai/rival_orders.h"
#include "engine/core/det_math.h"

static constexpr int32_t MOST_TRANSPORTS = 4, TRIES = 16;
static constexpr int64_t LOOK_STEPS = 600, DISMISS_STEPS = 600, SEEN_STEPS = 6000;
static constexpr double SQUARE_M = 24.0, ARRIVED_M = 12.0, EDGE_M = 3.0, REACHED_M = 10.0, HOME_M = 50.0;

void Ferry::reserve(RivalEconomy &host) {
    savings = {};
    if (!lacks_ship) return;
    ++host.reserved;
    const RivalView::Building *dock = host.sea_invasion ? host.first("dock", true) : nullptr;
    if (const Price *price = dock ? Ships::price(host, *dock, "transport") : nullptr) savings.take(host, *price);
}

void Ferry::train(const AtSea &sea, bool colonising) {
    savings.give_back(sea.host);
    int32_t wanted = 0;
    if (sea.by_sea) wanted = std::clamp((sea.first_wave() + sea.capacity() - 1) / sea.capacity(), 1, MOST_TRANSPORTS);
    else if (sea.far.empty()) wanted = 1;
    wanted += colonising + (sea.by_sea && !sea.shore_known);
    const RivalView::Building &dock = sea.ports.front();
    lacks_ship = int32_t(sea.transports.size()) + Ships::queued(sea.host, dock, "transport") < wanted;
    if (!lacks_ship || sea.host.saving || Ships::train(sea.host, dock, "transport")) return;
    const bool full = sea.view.population + 1 >= sea.view.limit && sea.view.limit >= sea.view.hardcap;
    if (int32_t(sea.army.size()) <= sea.capacity() || !full || sea.step() - dismissed_step < DISMISS_STEPS) return;
    if (sea.host.send(units_order(Action::DELETE, {sea.army.back()->ref}))) dismissed_step = sea.step();
}

bool Ferry::sail(const AtSea &sea, Ref ship, Vec2 to) {
    Command move = units_order(Action::MOVE, {ship});
    move.position = to;
    return sea.islands.is_sea(to) && sea.host.send(move);
}

bool Ferry::send(const AtSea &sea, Ref ship, Vec2 to) {
    if (!sail(sea, ship, to)) return false;
    point = to;
    step = sea.step();
    return true;
}

void Ferry::look_round(const AtSea &sea, const Soldiers &free) {
    if (free.empty()) return;
    if (sea.far.empty())  // then all of them look
        for (const RivalView::Unit *other : free)
            if (other != free.front() && other->task == Task::IDLE) sweep(sea, *other);
    const RivalView::Unit &ship = *free.front();
    const bool sailing = point && ship.task != Task::IDLE && double(ship.position.distance_to(*point)) > ARRIVED_M;
    if ((sailing || !point) && sea.step() - step < LOOK_STEPS) return;
    if (circle(sea, ship.ref)) return;
    if (leg >= FAR_LEGS) {
        if (const std::optional<Vec2> coast = sweep(sea, ship)) {
            point = coast;
            step = sea.step();
            return;
        }
    }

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
    point.reset();  // a pond, or a strait full of ships: it waits before it asks again
    step = sea.step();
}

void Ferry::call_home(const AtSea &sea, const Soldiers &ships) {
    static const std::vector<Vec2> ROUND = Troops::rings({10, 14, 20, 28});
    const Vec2 port = sea.ports.front().position;
    std::vector<Ref> idle;
    for (const RivalView::Unit *ship : ships)
        if (ship->task == Task::IDLE && sea.aboard(ship->ref) == 0 && double(ship->position.distance_to(port)) > HOME_M)
            idle.push_back(ship->ref);
    if (idle.empty()) return;
    Command move = units_order(Action::MOVE, idle);
    for (const Vec2 offset : ROUND) {
        move.position = port + offset;
        if (sea.islands.is_sea(*move.position) && sea.host.send(move)) return;
    }
}

// Of the coasts of other islands to the nearest that no ship of ours has passed for long.
std::optional<Vec2> Ferry::sweep(const AtSea &sea, const RivalView::Unit &ship) {
    const int32_t across = int32_t(std::ceil(sea.view.metres() / SQUARE_M)), home = sea.islands.at(sea.home);
    for (const Soldiers *ships : {&sea.transports, &sea.warships, &sea.boats})
        for (const RivalView::Unit *each : *ships)
            seen[int32_t(each->position.z / SQUARE_M) * across + int32_t(each->position.x / SQUARE_M)] = sea.step();
    for (int32_t tries = 0; tries < TRIES; ++tries) {
        int32_t best = -1;
        Vec2 goal;
        for (int32_t square = 0; square < across * across; ++square) {
            const Vec2 middle{float((square % across + 0.5) * SQUARE_M), float((square / across + 0.5) * SQUARE_M)};
            if (best >= 0 && !(middle.distance_squared_to(ship.position) < goal.distance_squared_to(ship.position))) continue;
            if (const int64_t *last = seen.find(square); last && sea.step() - *last < SEEN_STEPS) continue;
            if (const int32_t island = sea.islands.at(middle); !sea.islands.is_sea(middle) || island < 0 || island == home) continue;
            best = square;
            goal = middle;
        }
        if (best < 0) return std::nullopt;
        seen[best] = sea.step();
        if (sail(sea, ship.ref, goal)) return goal;
    }
    return std::nullopt;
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
