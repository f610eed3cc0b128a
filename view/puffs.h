#pragma once
#include <string>

#include "engine/gfx/material.h"

// The material of an effect that is made of puffs or flames: see shaders/tolvar/match/puff.glsl. Its cards lie before
// whatever stands there, so draw it on a mesh with room to spare.
namespace Puffs {
std::shared_ptr<Material> material(const std::string &shader);
}
