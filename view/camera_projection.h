#pragma once
#include <optional>

#include "engine/gfx/camera.h"
#include "view/drawn_match.h"

// The camera as those see it who turn pointer positions into places and back: it follows the ground and the units as
// they are drawn.
class CameraProjection {
public:
    virtual ~CameraProjection() = default;
    virtual std::optional<Vec3> ground_point(Point screen) = 0;
    virtual Point screen_of(Vec3 place) = 0;                        // infinite when there is none
    virtual std::optional<Vec3> unit_position(int32_t slot) = 0;    // its feet; nothing when it isn't drawn
    virtual std::optional<double> unit_facing(int32_t slot) = 0;    // nothing where it looks as the match has it
    virtual const BuildingBoxes *building_boxes() = 0;              // null without
    virtual Camera *camera() = 0;                                   // null without
    virtual void focus_position(Vec3 place) = 0;
};
