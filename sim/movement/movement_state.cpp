#include "sim/movement/movement_state.h"

#include "engine/core/numbers.h"
#include "sim/world.h"

namespace {

template <class T> void put(std::vector<T> &column, int32_t slot, std::type_identity_t<T> value) {
    if (size_t(slot) >= column.size()) column.resize(size_t(slot) + 1);
    column[size_t(slot)] = value;
}

constexpr int32_t RAY_STEPS = 5;

}  // namespace

void MovementState::unit(const World &w, int32_t slot) {
    put(identity, slot, -1);
    put(target_generation, slot, -1);
    // The first step of its own turn: rays of many units are spread evenly over the steps.
    put(ray_due, slot, int32_t(w.step_index + positive_modulo(-(w.step_index + slot), RAY_STEPS)));
    put(ray_revision, slot, -1);
    put(ray_known, slot, 0);
    put(ray_open, slot, 0);
    put(idle_since, slot, -1);
    put(settle_attempted, slot, 0);
    put(settle_active, slot, 0);
    put(settle_cell, slot, -1);
    put(speed_now, slot, 0.0f);
    put(motion_step, slot, -1);
    put(*shown_step, slot, -1);
    put(*shown_speed, slot, 0.0f);
    put(*accel_now, slot, 0.0f);
    put(*turn_now, slot, 0.0f);
}

bool MovementState::need(World &w, int32_t i, Vec2 pursuit, bool combat) {
    const TargetCode target = combat ? w.target[i] : -1;
    const int32_t generation = target >= 0                   ? w.generation[target]
                               : is_building_target(target) ? w.building_state.generation[building_of(target)]
                                                            : -1;
    if (identity[i] != target || target_generation[i] != generation) {
        identity[i] = target;
        target_generation[i] = generation;
        ray_known[i] = 0;
        w.standstill.retry[i] = 0;
    }
    const Standstill::Among among = w.standstill.among[i];
    const bool has_a_way = combat ? pursuit != Vec2{} : w.goal[i] >= 0;
    if (!has_a_way) return among != Standstill::NOBODY;
    if (among == Standstill::PARTING || (among == Standstill::PASSING && w.standstill.tries(w, i, Standstill::STAND_FREE))) return true;
    if (w.step_index < w.standstill.retry[i]) {
        w.count(Work::BLOCKED_COOLDOWN_SKIPS);
        return false;
    }
    return true;
}

void MovementState::moved(int32_t i, int64_t step, double before, double speed, double turn) {
    motion_step[i] = int32_t(step);
    speed_now[i] = float(speed);
    (*shown_step)[i] = int32_t(step);
    (*shown_speed)[i] = float(speed);
    (*accel_now)[i] = float((speed - before) * 10.0);
    (*turn_now)[i] = float(turn * 10.0);
}

bool MovementState::pursuit_open(const World &w, const Movement &movement, int32_t i, Vec2 from, Vec2 to) {
    if (from.distance_squared_to(to) <= 16.0f) return movement.line_open(w, from, to, w.owner[i]);
    if (ray_revision[i] != w.topology.revision) ray_known[i] = 0;
    if (w.step_index >= ray_due[i] && (w.step_index + i) % RAY_STEPS == 0) {
        w.count(Work::PURSUIT_RAYS);
        ray_open[i] = movement.line_open(w, from, to, w.owner[i]);
        ray_known[i] = 1;
        ray_revision[i] = w.topology.revision;
        ray_due[i] = int32_t(w.step_index + RAY_STEPS);
    }
    return ray_known[i] && ray_open[i];
}

void MovementState::columns(int32_t count, int64_t step, std::vector<float> &speed, std::vector<float> &accel,
                            std::vector<float> &turn) const {
    speed.assign(size_t(count), 0.0f);
    accel.assign(size_t(count), 0.0f);
    turn.assign(size_t(count), 0.0f);
    for (size_t i = 0; i < std::min(size_t(count), shown_step->size()); ++i) {
        if ((*shown_step)[i] != step) continue;
        speed[i] = (*shown_speed)[i];
        accel[i] = (*accel_now)[i];
        turn[i] = (*turn_now)[i];
    }
}

std::string MovementState::fault(const World &w) const {
    std::string wrong;
    members(*this, [&](const char *name, const auto &member) {
        const auto check = [&](const auto &column) {
            if (wrong.empty() && column.size() != w.alive.size())
                wrong = std::string(name) + " has " + std::to_string(column.size()) + " entries, not " + std::to_string(w.alive.size());
        };
        if constexpr (requires { member.value; }) {
            if constexpr (requires { member->size(); }) check(*member);
        } else {
            check(member);
        }
    });
    if (!wrong.empty()) return wrong;
    for (size_t i = 0; i < w.alive.size(); ++i) {
        if (settle_cell[i] < -1 || settle_cell[i] >= w.cell_count()) return "settle_cell lies off the map";
        if (!within(speed_now[i], -1000.0, 1000.0)) return "speed_now is no speed";
    }
    return "";
}
