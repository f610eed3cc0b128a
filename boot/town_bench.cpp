#include "boot/town_bench.h"

#include <cstdio>

#include "engine/core/json.h"
#include "engine/platform/clock.h"
#include "engine/platform/page.h"
#include "engine/platform/window.h"
#include "engine/ui/stage.h"
#include "sim/setup/town_bench.h"
#include "sim/setup/town_scenario.h"

#ifdef NDEBUG
static constexpr bool RELEASE = true;
#else
static constexpr bool RELEASE = false;
#endif

void TownBenchScene::entered() {
    if (Stage *stage = Stage::of(*this)) drew = std::exchange(stage->renderer.enabled, false);
    const bool bench = parameter("bench") == "sim";
    publish({{"scene", "town"},
             {"bench", "sim"},
             {"ready", true},
             {"done", false},
             {"initial_units", TownScenario::UNITS},
             {"steps", TownBench::STEPS},
             {"render_loop_enabled", false},
             {"debug_build", !RELEASE},
             {"release_feature", RELEASE},
             {"cpu_only", true},
             {"bench_active", bench},
             {"method", "CPU-only Town600 DTO core; no UI/mesh/camera/observer nodes"}});
    if (bench) tree()->later(*this, [this] { run(); });
    else publish({{"done", true}, {"error", "REFUSED: bench flag absent"}, {"bench_active", false}});
}

void TownBenchScene::run() {
    if (RELEASE)
        publish({{"done", true},
                 {"runs", TownBench::round(microseconds)},
                 {"cpu_only", true},
                 {"method", "CPU-only Town600 DTO core count/profile/ABABAB min3; no UI/mesh/camera/observer nodes; timings exclude setup and drawing"}});
    else publish({{"done", true}, {"error", "FAIL requires RELEASE build"}, {"debug_build", !RELEASE}, {"release_feature", RELEASE}});
    if (!tree()->window.is_headless()) return;
    std::puts(write_json(report, 2).c_str());
    tree()->quit = true;
}

void TownBenchScene::leaving() {
    if (Stage *stage = Stage::of(*this)) stage->renderer.enabled = drew;
}

void TownBenchScene::publish(const Value::Dict &values) {
    for (const Value::Entry &entry : values) report[entry.key] = entry.value;
    Page::publish("__tolvarTownBench", write_json(report));
}
