#pragma once
#include "engine/scene/scene.h"
#include "ui/data/mock_provider.h"
#include "ui/hud/shell.h"

// The interface over sample data, without a match. state=citizen, soldiers or barracks says what is chosen.
class UiDemo : public Scene {
protected:
    void entered() override {
        provider.state = parameter("state");
        make<Layer>(10).make<Shell>(&provider);
    }

private:
    MockProvider provider;
};
