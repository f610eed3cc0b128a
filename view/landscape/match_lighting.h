#pragma once
#include "engine/gfx/light.h"
#include "view/graphics_quality.h"

class Stage;

// The sun and the air of a match.
class MatchLighting : public Node3D {
public:
    MatchLighting() { name = "MatchLighting"; }
    // Through the ground, 50 degrees below the horizon, toward growing x and z.
    static constexpr Vec3 SUN_DIRECTION{0.3687, -0.7660, 0.5265};

protected:
    void entered() override;
    void frame(double seconds) override;

private:
    void show_beyond(Renderer &renderer);

    Environment *environment = nullptr;
    OcclusionGuard guard;
    bool was_on = false, measured_before = false;
};
