#pragma once
#include "engine/scene/scene.h"

// Measures the simulation alone, with nothing drawn: 1200 steps of a fight of 600. The figures go to the readout, to
// the terminal and to window.__tolvarBench.
class SimBench : public Scene {
public:
    SimBench() { name = "battle"; }

protected:
    void entered() override;
    void leaving() override;

private:
    void publish(const Value::Dict &record);
    bool drew = true;
};
