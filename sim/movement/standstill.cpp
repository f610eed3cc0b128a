/*
 * Counts for each unit how long it has failed to get on, and answers what it may try about that.
 * The counts lie in parallel columns with the unit's slot as index, so unit or fit must have made
 * room for a slot before anything asks about it. A hold begins in hold_up and ends in passes or
 * set_free; a way aside begins in go_aside and is followed through way_aside.
 */
#include "sim/movement/standstill.h"

#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {

constexpr double HELD_CLEAR_M = 1.0;   // from where the hold began, and it has ended
constexpr double CIRCLE_SHARE = 0.25;  // of the way that it could have walked: who gets no farther walks in circles
constexpr double ASIDE_TURN = 1.1, ASIDE_ARRIVED_M = 0.5, CROWD_M = 3.0;
constexpr int32_t KEEPS_SIDE = 30, ASIDE_PAUSE = 80;  // steps after it has gone aside

}  // namespace

void Standstill::unit(int32_t i) {
    members(*this, [&](const char *, auto &column) {
        if constexpr (requires { column[0]; }) {
            if (size_t(i) >= column.size()) column.resize(size_t(i) + 1);
            column[size_t(i)] = {};
        }
    });
    held_since[i] = round[i] = -1;
    // 0 would read as having gone aside at step 0. With -80, went_aside compares 0 + 80 < 80 and
    // is false from the first step on.
    aside_until[i] = -ASIDE_PAUSE;
}

void Standstill::fit(int32_t slots) {
    for (int32_t i = int32_t(stands.size()); i < slots; ++i) unit(i);
}

int32_t Standstill::held_for(const World &w, int32_t i) const { return int32_t(w.step_index) - held_since[i]; }

int32_t Standstill::patience(const World &w, int32_t i, const Remedy &remedy) {
    return w.movement.kind_of(w, i).citizen ? remedy.citizen : remedy.soldier;
}

// A citizen whom somebody holds up has yet to take his place at work.
bool Standstill::stays(const World &w, int32_t i) const {
    return tries(w, i, STAY) && !(w.movement.kind_of(w, i).citizen && held_since[i] >= 0);
}

void Standstill::wake(int32_t i) { retry[i] = circles[i] = 0; }

void Standstill::ordered(int32_t i) {
    stands[i] = 0;  // nobody is in the way of what he hasn't tried yet
    aside_until[i] = -ASIDE_PAUSE;
}

void Standstill::hold_up(const World &w, int32_t i, int32_t steps) {
    // At step 500 with 40 steps, held_since becomes 460, so THROUGH_STRANGERS applies at once
    // instead of 40 steps later.
    held_since[i] = int32_t(w.step_index) - steps;
    held_at[i] = w.position(i);
    round[i] = -1;
}

void Standstill::set_free(int32_t i) {
    held_since[i] = -1;
    among[i] = NOBODY;
}

// Walking round one man after the other may lead back to the first, for ever. Then it goes straight through them.
void Standstill::walks(const World &w, int32_t i, bool fights) {
    // A unit that covers 0.1 m a step could walk 8 m in 80 steps, so it has to get more than 2 m
    // away from circles_at. In a fight 6 steps count, and more than 0.15 m is enough.
    const double way = w.combat_tables.speed[w.type[i]] * DT * (fights ? ROUND_CROWD : THROUGH_ALL).soldier * CIRCLE_SHARE;
    if (w.position(i).distance_squared_to(circles_at[i]) > way * way) {
        circles_at[i] = w.position(i);
        circles[i] = 0;
    } else if (++circles[i] % THROUGH_ALL.soldier == 0) {
        hold_up(w, i, THROUGH_STRANGERS.soldier);
    }
}

void Standstill::passes(const World &w, int32_t i, Vec2 at, bool inside) {
    const bool too_long = inside && tries(w, i, BE_PARTED);
    among[i] = too_long ? PARTING : inside ? PASSING : NOBODY;
    if (too_long || (!inside && at.distance_squared_to(held_at[i]) > HELD_CLEAR_M * HELD_CLEAR_M)) held_since[i] = -1;
}

void Standstill::go_aside(World &w, int32_t i, Vec2 there, double metres, int32_t steps) {
    const Vec2 here = w.position(i), way = (there - here).normalised();
    if (way == Vec2{}) return;
    if (w.step_index - aside_until[i] >= KEEPS_SIDE) {
        // Away from where more friends stand.
        int32_t balance = 0;
        for (const int32_t j : w.grid.query(here.x, here.z, CROWD_M, *near)) {
            if (j == i || !w.alive[j] || w.owner[j] != w.owner[i]) continue;
            const float side = (w.position(j) - here).dot(way.perpendicular());
            balance += (side < 0.0f) - (side > 0.0f);
        }
        // On a tie odd slots take one side and even ones the other, so that neighbours don't all
        // choose alike.
        right[i] = balance > 0 || (balance == 0 && i % 2 == 1);
    }
    // If neither side is open, right has been turned twice and is as before. On success the return
    // comes before the turn, so the side that worked is kept.
    for (int32_t tries = 0; tries < 2; ++tries, right[i] = !right[i]) {
        const Vec2 spot = here + DetMath::rotated(way, right[i] ? -ASIDE_TURN : ASIDE_TURN) * metres;
        if (!w.movement.line_open(w, here, spot, w.owner[i])) continue;
        aside[i] = spot;
        aside_until[i] = int32_t(w.step_index) + steps;
        // Otherwise a unit that had already stood for 5 updates would meet GO_ON in way_aside and
        // give up the way aside at once.
        stands[i] = 0;
        return;
    }
}

bool Standstill::goes_aside(const World &w, int32_t i) const { return w.step_index < aside_until[i]; }

bool Standstill::went_aside(const World &w, int32_t i) const { return w.step_index - aside_until[i] < ASIDE_PAUSE; }

Vec2 Standstill::way_aside(const World &w, int32_t i) {
    if (!goes_aside(w, i)) return NOWHERE;
    const bool there = double(w.position(i).distance_to(aside[i])) <= ASIDE_ARRIVED_M;
    // The end moves to this step, so that the pause in went_aside counts from here and not from
    // the planned end.
    if (there || tries(w, i, GO_ON)) aside_until[i] = int32_t(w.step_index);
    return aside[i];
}

std::string Standstill::fault(const World &w) const {
    std::string wrong;
    members(*this, [&](const char *name, const auto &column) {
        if constexpr (requires { column[0]; })
            if (column.size() != w.alive.size()) wrong = std::string(name) + " doesn't fit the units";
    });
    for (size_t i = 0; wrong.empty() && i < stands.size(); ++i) {
        if (stands[i] < 0 || circles[i] < 0) wrong = "a clock runs backwards";
        if (among[i] > PARTING || round[i] < -1 || round[i] >= w.slot_count()) wrong = "somebody who isn't there is in the way";
        const auto near_map = [&](float metres) { return within(metres, -100.0, w.map_size + 100.0); };
        if (!near_map(aside[i].x) || !near_map(aside[i].z)) wrong = "somebody goes aside to nowhere";
    }
    return wrong;
}
