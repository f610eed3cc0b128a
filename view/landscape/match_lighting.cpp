#include "view/landscape/match_lighting.h"

void MatchLighting::entered() {
    Environment &air = make<Environment>();
    air.background = air.haze = Colour::hex("acb9c0");
    air.haze_strength = 0.8;
    air.ambient = Colour::hex("d0d6da");
    air.ambient_energy = 0.52;
    air.film = true;
    air.exposure = 1.18, air.contrast = 1.1, air.saturation = 1.12;
    Sun &sun = make<Sun>();
    sun.transform = Transform::turned_y(radians(-145)) * Transform::turned_x(radians(-50));
    sun.colour = Colour::hex("ffe6c2");
    sun.energy = 1.25;
}
