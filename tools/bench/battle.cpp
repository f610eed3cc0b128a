// Measures 1200 steps of a fight of 600 and prints the record, natively and under node:
//   build/release/tools/battle
//   build/release/tools/battle --digest     only what is the same on every machine
#include <chrono>
#include <cstdio>

#include "engine/core/json.h"
#include "sim/battle_scenario.h"

int main(int count, char **) {
    const auto clock = [] {
        const auto now = std::chrono::steady_clock::now().time_since_epoch();
        return int64_t(std::chrono::duration_cast<std::chrono::microseconds>(now).count());
    };
    const Value::Dict record = BattleScenario::run(clock);
    if (count == 1) return std::puts(write_json(record, 2).c_str()), 0;
    for (const char *key : {"steps", "survivors_by_player", "state_hash"}) std::puts(write_json(*record.find(key)).c_str());
}
