#include "sim/craft/sky.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {
constexpr double SORTIE_SECONDS = 60.0, REARM_SECONDS = 10.0;
constexpr double NO_FIELD_HEALTH_PER_SECOND = 0.02, LAND_DISTANCE = 2.0;
}  // namespace

void Sky::configure(World &w) {
    plane.clear();
    sortie.clear();
    rearm.clear();
    for (const Value &row : w.content().units().rows) {
        plane.push_back(row["rig_kind"].text() == "plane");
        sortie.push_back(float(row["fuel_seconds"].number(SORTIE_SECONDS)));
        rearm.push_back(float(row["refuel_seconds"].number(REARM_SECONDS)));
    }
}

void Sky::unit(int32_t i) {
    if (size_t(i) >= grounded.size()) {
        const size_t count = size_t(i) + 1;
        aloft_time.resize(count);
        grounded_until.resize(count);
        home_field.resize(count);
        returning.resize(count);
        grounded.resize(count);
    }
    aloft_time[i] = 0.0f;
    grounded_until[i] = -1;
    home_field[i] = -1;
    returning[i] = 0;
    grounded[i] = 0;
}

bool Sky::kind_is_plane(const World &w, int32_t kind) const {
    return w.content_mode && kind >= 0 && size_t(kind) < plane.size() && plane[kind];
}
bool Sky::is_plane(const World &w, int32_t slot) const {
    return active && slot >= 0 && slot < w.slot_count() && plane[w.type[slot]];
}
bool Sky::landed(const World &w, int32_t slot) const { return active && grounded_until[slot] > w.step_index; }

void Sky::update(World &w, int32_t i) {
    if (landed(w, i)) {
        grounded[i] = 1;
        returning[i] = 0;
        return;
    }
    const bool busy = w.unit_order[i] != NO_ORDER || w.target[i] != -1;
    if (grounded[i] && busy) {
        grounded[i] = 0;
        returning[i] = 0;
        aloft_time[i] = 0.0f;
        grounded_until[i] = -1;
    }
    if (grounded[i]) return;
    aloft_time[i] = float(double(aloft_time[i]) + DT);
    if (busy && !returning[i] && aloft_time[i] < sortie[w.type[i]]) return;
    const int32_t field = nearest_field(w, i);
    if (field >= 0) return fly_home(w, i, field);
    // With nowhere to land it falls apart bit by bit.
    returning[i] = 0;
    const double lost = NO_FIELD_HEALTH_PER_SECOND * w.unit_improvements.hp_for(w.owner[i], w.type[i]) * DT;
    if (lost > 0.0) w.hurt(i, lost);
}

int32_t Sky::nearest_field(const World &w, int32_t i) const {
    const int32_t kind = w.content().buildings().index_of("airfield");
    const Buildings &b = w.building_state;
    int32_t best = -1;
    float nearest = std::numeric_limits<float>::infinity();
    for (int32_t f = 0; f < b.count(); ++f) {
        if (b.type[f] != kind || kind < 0 || b.owner[f] != w.owner[i] || !b.working(f)) continue;
        const float distance = b.position[f].distance_squared_to(w.position(i));
        if (distance < nearest) best = f, nearest = distance;
    }
    return best;
}

// Given anew in every step, whatever it was told meanwhile.
void Sky::fly_home(World &w, int32_t i, int32_t field) {
    home_field[i] = field;
    returning[i] = 1;
    const Vec2 at = w.building_state.position[field];
    const double reach = std::max(LAND_DISTANCE, double(w.building_state.radius[field]));
    if (double(w.position(i).distance_to(at)) <= reach) return land(w, i);
    w.unit_order[i] = MOVE;
    w.goal[i] = w.cell_at(at);
    w.target[i] = -1;
    w.target_generation[i] = 0;
    w.movement.assign(w, std::span(&i, 1), at);
}

void Sky::land(World &w, int32_t i) {
    grounded[i] = 1;
    returning[i] = 0;
    aloft_time[i] = 0.0f;
    grounded_until[i] = int32_t(w.step_index) + std::max(1, int32_t(std::ceil(double(rearm[w.type[i]]) / DT)));
    w.halt(i);
    w.target_generation[i] = 0;
    w.set_animation(i, Anim::IDLE);
}

Sky::View Sky::snapshot() const { return {aloft_time, grounded_until, home_field}; }

std::string Sky::fault(const World &w) const {
    const size_t units = w.alive.size(), kinds = size_t(w.combat_tables.kinds());
    if (w.content_mode && (plane.size() != kinds || sortie.size() != kinds || rearm.size() != kinds)) return "planes of other kinds";
    for (size_t k = 0; w.content_mode && k < kinds; ++k) {
        if ((plane[k] != 0) != (w.content().units().text(int32_t(k), "rig_kind") == "plane")) return "planes of other kinds";
        if (!within(sortie[k], 0.0, 100000.0) || !within(rearm[k], 0.0, 100000.0)) return "a plane that flies or waits like none";
    }
    if (aloft_time.size() != units || grounded_until.size() != units || home_field.size() != units ||
        returning.size() != units || grounded.size() != units)
        return "a column is of another length";
    for (size_t i = 0; w.content_mode && !active && i < units; ++i)
        if (w.alive[i] && plane[size_t(w.type[i])]) return "planes in a sky that isn't there";
    for (const int32_t field : home_field)
        if (field < -1 || field >= w.building_state.count()) return "a plane comes from no airfield";
    return "";
}
