// What fights and the fog cost a step.
//
//     fights [STEPS]      milliseconds of this process, so other work on the machine hardly counts
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <numeric>

#include "measure.h"
#include "sim/setup/scenario.h"
#include "sim/setup/wildlife.h"

namespace {

World meadow(int64_t cells, size_t sides) {
    Value::List starts;
    for (size_t p = 0; p < sides; ++p) starts.push_back(Value::List{20.0 + 40.0 * double(p), 20.0});
    WorldSettings settings;
    settings.players.resize(sides);
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    if (sides > 2) Wildlife::join(settings);
    World w = World::create(flat_map(Value::Dict{{"flat", cells}, {"starts", starts}}), settings);
    w.progression.conquest_enabled = false;
    return w;
}

void march(World &w, int32_t player, Vec2 to) {
    std::vector<int32_t> own;
    for (int32_t i = 0; i < w.slot_count(); ++i)
        if (w.owner[i] == player) own.push_back(i);
    w.command(player, own, Action::ATTACK_MOVE, to);
}

// Tells what a step takes, given each one's microseconds.
void tell(const char *what, const World &w, std::vector<int64_t> times, int64_t allocated) {
    std::sort(times.begin(), times.end());
    const auto at = [&](size_t percent) { return double(times[(times.size() - 1) * percent / 100]) / 1000.0; };
    const double mean = double(std::accumulate(times.begin(), times.end(), int64_t(0))) / double(times.size()) / 1000.0;
    std::printf("%s: %d units left, %.1f allocations a step\n    mean %.3f ms   median %.3f   95%% %.3f   worst %.3f\n",
                what, w.alive_count(), double(allocated) / double(times.size()), mean, at(50), at(95), at(100));
}

// 400 against 400 with swords, until most have fallen.
void hand_to_hand(int32_t steps) {
    World w = meadow(128, 2);
    for (int32_t i = 0; i < 800; ++i) {
        const int32_t side = i % 2, n = i / 2;
        w.spawn(side, "swordsman", {float(side == 0 ? 110 - n / 20 * 2 : 146 + n / 20 * 2), float(108 + n % 20 * 2)});
    }
    march(w, 0, {150, 128});
    march(w, 1, {106, 128});
    std::vector<int64_t> times;
    const int64_t before = allocations;
    for (int32_t i = 0; i < steps; ++i) {
        const int64_t start = microseconds();
        w.step();
        times.push_back(microseconds() - start);
    }
    tell("a step of 400 against 400 hand to hand", w, times, allocations - before);
}

// Eight sides and the animals' seat on the largest map, 400 units and 40 buildings a side, everybody on the march.
void many_eyes(int32_t steps) {
    World w = meadow(384, 8);
    for (int32_t side = 0; side < 8; ++side) {
        const Vec2 corner{float(60 + side % 4 * 180), float(100 + side / 4 * 360)};
        for (int32_t i = 0; i < 40; ++i)
            w.add_content_building(side, i % 10 == 0 ? "tower" : "house",
                                   w.cell_at(corner + Vec2{float(i % 8 * 8), float(i / 8 * 8 - 60)}));
        for (int32_t i = 0; i < 400; ++i) w.spawn(side, "axeman", corner + Vec2{float(i % 20 * 3), float(i / 20 * 3)});
    }
    w.fog.refresh(w);
    for (int32_t side = 0; side < 8; ++side) march(w, side, {float(700 - side % 4 * 180), float(660 - side / 4 * 360)});
    std::vector<int64_t> times;
    int64_t allocated = 0;
    for (int32_t i = 0; i < steps; ++i) {
        w.fog_enabled = false;  // its turn comes after the step, alone
        w.step();
        w.fog_enabled = true;
        const int64_t start = microseconds(), before = allocations;
        w.fog.update(w);
        times.push_back(microseconds() - start);
        allocated += allocations - before;
    }
    tell("the fog of 9 seats and 3,200 units", w, times, allocated);
}

// Forty galleons against a town centre so far inland that few find a place, in a match of 1,200 others.
void bombardment(int32_t steps) {
    WorldSettings settings;
    settings.players.resize(2);
    settings.bare = true;
    World w = World::create(flat_map(Value::Dict{{"flat", int64_t(192)}, {"cells", Value::List{Value::List{5, 40, 0, 120, 191}}}}), settings);
    w.progression.conquest_enabled = false;
    for (int32_t i = 0; i < 1200; ++i) w.spawn(1, "axeman", {float(260 + i % 40 * 3), float(20 + i / 40 * 3)});
    const int32_t town = w.add_content_building(1, "town_centre", w.cell_at({56, 200}));
    w.building_state.health[town] = 1e6f;
    Command attack;
    attack.type = Action::ATTACK;
    attack.target = TargetRef{TargetRef::Kind::BUILDING, {town, w.building_state.generation[town]}};
    std::vector<Ref> fleet;
    for (int32_t i = 0; i < 40; ++i) {
        const int32_t ship = w.spawn(0, "galleon", {float(130 + i % 5 * 10), float(150 + i / 5 * 10)});
        fleet.push_back({ship, w.generation[ship]});
    }
    attack.units = fleet;
    w.order(0, attack);
    std::vector<int64_t> times;
    const int64_t before = allocations;
    int64_t shots = 0;
    for (int32_t i = 0; i < steps; ++i) {
        const int64_t start = microseconds();
        w.step();
        times.push_back(microseconds() - start);
        shots += std::count_if(w.events.begin(), w.events.end(), [](const Event &event) { return event.kind == EventKind::SHOT_FIRED; });
    }
    tell("a step of 40 galleons before a shore", w, times, allocations - before);
    std::printf("    %lld shots\n", static_cast<long long>(shots));
}

}  // namespace

int main(int count, char **words) {
    const int32_t steps = count > 1 ? std::max(1, std::atoi(words[1])) : 300;
    hand_to_hand(steps);
    many_eyes(steps);
    bombardment(2 * steps);
}
