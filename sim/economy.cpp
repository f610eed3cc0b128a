#include "sim/economy.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void Economy::configure(World &w) {}
void Economy::compile(World &w) {
    citizen.resize(size_t(w.combat_tables.kinds()));
    population_cost.resize(citizen.size(), 1);
}
void Economy::unit(World &w, int32_t slot) {}
void Economy::begin(World &w) {}
bool Economy::prepare(World &w, int32_t quota) { return true; }
void Economy::count_unit(World &w, int32_t slot) {}
void Economy::count_inside(World &w) {}
void Economy::recount(World &w) {}
bool Economy::update_citizen(World &w, int32_t slot) { return {}; }
bool Economy::assign(World &w, int32_t slot, SourceKind kind, int32_t source, int32_t forest_click) { return {}; }
void Economy::release(World &w, int32_t slot, bool drop_cargo) {}
bool Economy::available(const World &w, SourceKind kind, int32_t id) const { return {}; }
Vec2 Economy::position(const World &w, SourceKind kind, int32_t id) const { return {}; }
int32_t Economy::room(SourceKind kind, int32_t id) const { return {}; }
void Economy::write_stock(World &w, int32_t player, int32_t resource, double amount, bool clamp) {}
bool Economy::is_citizen(const World &w, int32_t slot) const { return {}; }
