// Measures 1200 steps of a fight of 600 and prints the record, natively and under node:
//   build/release/tools/battle
//   build/release/tools/battle --digest     only what is the same on every machine
#include <cstdio>

#include "engine/core/json.h"
#include "measure.h"
#include "sim/setup/battle_scenario.h"

int main(int count, char **) {
    const Value::Dict record = BattleScenario::run(wall_microseconds);
    if (count == 1) return std::puts(write_json(record, 2).c_str()), 0;
    for (const char *key : {"steps", "survivors_by_player", "state_hash"}) std::puts(write_json(*record.find(key)).c_str());
}
