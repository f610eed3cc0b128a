#pragma once
#include "engine/gfx/mesh_builder.h"

// Barrels, firewood, a bench: what stands loose on the ground around a house. Neighbours of a kind differ in it, or a
// street would be a row of copies. Each thing's vertices get the number of its corner, from 1 to 4, as a quarter in red;
// the shader leaves out some corners of each house.
void mark_small_things(Surface &house, double foot);
