#include "view/units/mount_gait.h"

#include <algorithm>
#include <cmath>

#include "view/draw_scale.h"
#include "view/units/unit_gait.h"

static constexpr double TROT_FROM = 1.95, GALLOP_FROM = 3.05, MARGIN = 0.12, STILL = 0.06, STRIKE_STILL = 1.0;  // metres a second, life-sized
static constexpr double STRIKE_SLACK = 0.06;  // seconds: blows less apart are the same one
static constexpr int64_t AWAY = 10;  // steps out of the picture, after which a horse isn't seen to change its gait

static double share(double value, double by) { return value - by * std::floor(value / by); }

void MountGait::observe(const Snapshot &latest) {
    if (riders.size() < size_t(latest.unit_count())) riders.resize(size_t(latest.unit_count()));
    for (size_t i = 0; i < latest.charging.size(); ++i)
        if (latest.charging[i] == 1) riders[i].charges_until = latest.step + 2, riders[i].charge_generation = latest.generation[i];
}

int MountGait::wanted(const Rider &rider, bool strikes, double speed) {
    const int now = rider.gait;
    if (strikes) return ATTACK;
    if (rider.still >= UnitGait::STILL_STEPS) return IDLE;
    const bool gallops = now == GALLOP || now == CHARGE;
    if (rider.still > 0) return now == WALK || now == TROT || gallops ? now : IDLE;
    if (speed >= GALLOP_FROM + (gallops ? -MARGIN : MARGIN)) return GALLOP;
    return speed >= TROT_FROM + (gallops || now == TROT ? -MARGIN : MARGIN) ? TROT : WALK;
}

double MountGait::time_of(const Rider &rider, int gait, const Rig &rig, double base) {
    const double length = std::max(0.05, double(rig.seconds[size_t(gait)]));
    if (rig.strides[size_t(gait)] > 0.0f) return rider.phase;
    if (gait == ATTACK) return -(1.0 + std::min(base - rider.struck, length));
    return share(base - rider.idle_from, length);
}

MountGait::Word MountGait::word(const Snapshot &now, int32_t slot, const Rig &rig, double start, double way, double turned) {
    const size_t i = size_t(slot);
    const int64_t step = now.step;
    const double base = double(step - 1) * DT, apart = share(double(slot) * 0.737, 3.0);  // neighbours don't move as one
    Rider &rider = riders[i];
    const bool comes = rider.generation != now.generation[i] || step - rider.step > AWAY;  // into the picture, in full swing
    if (rider.generation != now.generation[i]) {
        const Rider charge = rider;
        rider = Rider();
        rider.generation = now.generation[i];
        rider.step = step - 1;
        rider.phase = share(double(slot) * 0.291, 1.0);
        rider.idle_from = base - apart;
        rider.charges_until = charge.charges_until, rider.charge_generation = charge.charge_generation;
    }
    const bool fights = now.animation[i] == Anim::ATTACK;
    if (rider.step != step) {
        rider.step = step;
        rider.phase = share(rider.phase + rider.advance, 1.0);
        // Not the sum: nobody gallops because he turns as he sets off.
        const double metres = std::max(way, std::abs(turned) * TURN_RADIUS_M), speed = metres / DT / DrawScale::DRAW_SCALE;
        rider.still = speed >= STILL ? 0 : comes ? UnitGait::STILL_STEPS : rider.still + 1;
        // He turns his side to the enemy while he strikes.
        int gait = wanted(rider, fights && way / DT / DrawScale::DRAW_SCALE < STRIKE_STILL, speed);
        if (gait == GALLOP && rider.charge_generation == rider.generation && rider.charges_until > step) gait = CHARGE;
        const double struck = !fights ? rider.struck : start < 0.0 ? base + start + 1.0 : start;
        const bool strikes_anew = gait == ATTACK && std::abs(struck - rider.struck) > STRIKE_SLACK;
        if (gait != rider.gait || strikes_anew) {
            rider.previous = shown(rider, step);
            rider.previous_time = time_of(rider, rider.previous, rig, base);
            rider.changed = comes ? -100 : step;
            rider.gait = gait;
            if (gait == IDLE) rider.idle_from = base - apart;
        }
        rider.struck = struck;  // only now: a blow that is broken off goes over into what follows
        const double stride = rig.strides[size_t(rider.gait)], length = rig.seconds[size_t(rider.gait)];
        rider.advance = stride > 0.0 ? UnitGait::advance(metres, stride / length, false) / length : 0.0;
    }
    const int64_t since = step - rider.changed;
    const int blend = since >= 0 && since < BLEND_STEPS ? int(since) + 1 : 0;
    return {rider.gait | blend << 4 | rider.previous << 6, time_of(rider, rider.gait, rig, base), rider.previous_time};
}

void MountGait::fell(Corpse &corpse, const Rig &rig) const {
    if (size_t(corpse.slot) >= riders.size() || riders[size_t(corpse.slot)].generation != corpse.generation) return;
    Rider rider = riders[size_t(corpse.slot)];
    rider.phase = share(rider.phase + rider.advance, 1.0);
    corpse.clip_before = shown(rider, corpse.step);
    corpse.into_before = time_of(rider, corpse.clip_before, rig, double(corpse.step - 1) * DT);
}
