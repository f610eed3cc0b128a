/*
 * Leaves the blocking tables, footprints and revision as they are, and answers each yes-or-no
 * question with false, so no cell counts as open or sailable.
 */
#include "sim/topology.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void Topology::setup(int32_t count) {}
void Topology::sync_terrain(World &w) {}
void Topology::refresh(World &w, int32_t cell) {}
bool Topology::add(World &w, int32_t id, std::span<const int32_t> cells, int32_t player) { return {}; }
void Topology::remove(World &w, int32_t id) {}
bool Topology::gate(World &w, int32_t id, int32_t player) { return {}; }
void Topology::block_site(World &w, int32_t cell, bool on) {}
bool Topology::clear_forest(World &w, int32_t cell) { return {}; }
bool Topology::is_open(const World &w, int32_t cell, int32_t player) const { return {}; }
bool Topology::sails(const World &w, int32_t cell) const { return {}; }
// The result is a null pointer, not an empty table, so it must be tested before a cell is read
// through it.
const int32_t * Topology::movement_mask(const World &w) const { return {}; }
