#include "boot/sim_bench.h"

#include <cstdio>

#include "engine/core/json.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/ui/stage.h"
#include "play/readout.h"
#include "sim/setup/battle_scenario.h"

void SimBench::entered() {
    if (Stage *stage = Stage::of(*this)) drew = std::exchange(stage->renderer.enabled, false);
    make<Readout>();
    publish(BattleScenario::opening_record());
    tree()->later(*this, [this] {
        const Value::Dict record = BattleScenario::run(microseconds);
        publish(record);
        std::puts(write_json(record, 2).c_str());
        if (tree()->window.is_headless()) tree()->quit = true;
    });
}

void SimBench::leaving() {
    if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = drew;
}

void SimBench::publish(const Value::Dict &record) {
    Readout &readout = *find<Readout>();
    readout.publish(record);
    Page::publish("__tolvarBench", write_json(readout.metrics()));
}
