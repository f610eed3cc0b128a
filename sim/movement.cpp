#include "sim/movement.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void Movement::spawned(World &w, int32_t slot, int32_t kind, bool ship) {}
void Movement::born(World &w, int32_t slot) {}
void Movement::assign(World &w, std::span<const int32_t> units, Vec2 position, int32_t formation, Vec2 facing) {}
void Movement::march(World &w, std::span<const int32_t> units, int32_t goal, bool run) {}
bool Movement::any_march() const { return {}; }
void Movement::march_pass(World &w) {}
void Movement::boundary(World &w) {}
bool Movement::need_move(World &w, int32_t slot, Vec2 pursuit, bool combat) { return {}; }
void Movement::update(World &w, int32_t slot, Vec2 pursuit, bool combat) {}
bool Movement::face(World &w, int32_t slot, Vec2 target) { return {}; }
void Movement::rest(World &w, int32_t slot, bool walked) {}
bool Movement::crowded_out(World &w, int32_t slot) { return {}; }
void Movement::wake(World &w, int32_t slot) {}
