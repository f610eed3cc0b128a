#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/state.h"
#include "sim/setup/scenario.h"

namespace {

// A battle, a town at work, ships, a plane and a trade route, in full swing.
World busy_match() {
    Value document = parse_json(read_file("tests/scenarios/all_at_once.json").value()).value();
    (*document.as<Value::Dict>())["steps"] = 120;
    Scenario scenario(document, [](const Value &) {});
    EXPECT_EQ(scenario.run(), "");
    return *scenario.world;
}

// Whatever the bytes hold, the running match refuses them with one line and stays as it is, or plays on with them.
void expect_no_harm(const World &running, const std::string &digest, const std::string &bytes) {
    World w = running;
    const std::string fault = w.restore(bytes);
    if (!fault.empty()) {
        EXPECT_EQ(fault.find('\n'), std::string::npos) << fault;
        EXPECT_EQ(w.state_hash(), digest) << fault;
        return;
    }
    for (int i = 0; i < 5; ++i) w.step();
    w.snapshot();
    w.state_hash();
}

}  // namespace

// `tools/broken_states` changes single values where this changes bytes.
TEST(DamagedSaves, do_no_harm_to_a_running_match) {
    const World saved = busy_match();
    World running = saved;
    for (int i = 0; i < 10; ++i) running.step();
    const std::string digest = running.state_hash();

    const std::string sound = saved.save();
    for (size_t i = 1; i <= 20; ++i) {
        std::string bytes = sound.substr(0, sound.size() - 8);  // without the checksum
        const size_t at = bytes.size() * i / 21;
        bytes[at] ^= char(1 << i % 8);
        expect_no_harm(running, digest, state::sealed(bytes));
        expect_no_harm(running, digest, state::sealed(bytes.substr(0, at)));
    }
}
