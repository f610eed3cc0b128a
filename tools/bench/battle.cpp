// Measures 1200 steps of a fight of 600 and prints the record, natively and under node:
//   build/release/tools/battle
#include <chrono>
#include <cstdio>

#include "engine/core/json.h"
#include "sim/battle_scenario.h"

int main() {
    const auto clock = [] {
        const auto now = std::chrono::steady_clock::now().time_since_epoch();
        return int64_t(std::chrono::duration_cast<std::chrono::microseconds>(now).count());
    };
    std::puts(write_json(BattleScenario::run(clock), 2).c_str());
}
