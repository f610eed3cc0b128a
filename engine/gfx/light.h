#pragma once
#include "engine/gfx/colour.h"
#include "engine/gfx/node3d.h"

// The one light with shadows. It shines along its -z axis; where it stands doesn't matter.
class Sun : public Node3D {
public:
    Colour colour;
    double energy = 1.0;
    bool shadows = true;
};

// What the picture has besides things: light from everywhere, air, and how light becomes colour on the screen.
class Environment : public Node {
public:
    Colour background = Colour::hex("808080");
    Colour ambient;
    double ambient_energy = 0.5;
    // Things fade into the haze from so many metres behind the point looked at, and reach its strength at the second.
    Colour haze = Colour::hex("acb9c0");
    double haze_strength = 0.0, haze_from = 75.0, haze_to = 575.0;
    // The film curve keeps bright and dark places readable; without it colours come out as they are.
    bool film = false;
    double exposure = 1.0, contrast = 1.0, saturation = 1.0;
};
