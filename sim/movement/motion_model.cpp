#include "sim/movement/motion_model.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "sim/combat/combat_tables.h"
#include "sim/types.h"

namespace Motion {
namespace {

// The turn from a heading to a direction, in [-pi, pi).
double bend_to(Vec2 direction, double heading) {
    const double bend = heading_of(direction) - heading;
    return std::fabs(bend) < 3.14 ? bend : wrap(bend);  // mostly there is nothing to wrap
}

}  // namespace

std::vector<Rates> rates_of(const CombatTables &tables) {
    std::vector<Rates> rates(tables.speed.size());
    for (size_t kind = 0; kind < rates.size(); ++kind) {
        const double top = std::max(0.01, double(tables.speed[kind]));
        rates[kind] = {double(float(top / tables.start_seconds[kind])), double(float(top / tables.stop_seconds[kind])),
                       tables.turn_rate[kind], tables.turn_stop[kind], tables.turn_keep[kind]};
    }
    return rates;
}

Plan plan(double heading, double speed_before, const Wish &wish, const Rates &rates) {
    const double slow = rates.brake * DT;
    const double strength = std::min(1.0, double(wish.steer.length()));
    const bool on_course = wish.course != Vec2{};
    double bend = on_course ? bend_to(wish.course, heading) : 0.0;
    bool stands_to_turn = std::fabs(bend) > rates.stop;
    if (!stands_to_turn) {
        if (strength <= 0.000001) return {float(heading), float(std::max(0.0, speed_before - slow)), 0.0f};
        // Nobody pushes: then it is the course, and known. (Two equal pairs may differ in the sign of a 0, and so in heading.)
        if (wish.steer != wish.course || wish.steer.x == 0.0f) bend = bend_to(wish.steer, heading);
        stands_to_turn = !on_course && std::fabs(bend) > rates.stop;
    }

    const double turn = clamped(bend, -rates.turn * DT, rates.turn * DT);
    const double left = std::fabs(bend - turn);
    double aim = wish.top * strength;
    if (stands_to_turn) aim = 0.0;
    else if (left > 0.0001) aim *= std::max(rates.keep, DetMath::cosine(left));

    if (wish.spot != NOWHERE) {
        const double distance = wish.at.distance_to(wish.spot);
        // From this speed, braking step by step ends exactly on the spot.
        aim = std::min(aim, slow * 0.5 * (std::sqrt(1.0 + 8.0 * distance / (slow * DT)) - 1.0));
        // The turning circle has to pass through the spot: any faster and the unit runs round it for ever. A spot that lies
        // across needs the smallest circle; who is slow enough for that one needn't ask where his lies.
        if (distance > 0.0001 && aim > rates.turn * distance / 2.0) {
            const double off = std::fabs(bend_to(wish.spot - wish.at, heading + turn));
            if (off > 0.001)
                aim = std::min(aim, rates.turn * distance / (2.0 * std::max(0.05, DetMath::sine(std::min(off, DetMath::PI / 2.0)))));
        }
    }
    const double speed = clamped(aim, std::max(0.0, speed_before - slow), speed_before + rates.accel * DT);
    return {float(heading + turn), float(speed), float(turn)};
}

}  // namespace Motion
