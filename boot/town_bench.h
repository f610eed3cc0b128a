#pragma once
#include "engine/scene/scene.h"

// Measures the match at its fullest, with nothing drawn. The report goes to the terminal and to window.__tolvarTownBench.
class TownBenchScene : public Scene {
public:
    TownBenchScene() { name = "town"; }

protected:
    void entered() override;
    void leaving() override;

private:
    void publish(const Value::Dict &values);
    void run();

    Value::Dict report;
    bool drew = true;
};
