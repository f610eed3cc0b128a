#include "sim/combat_tables.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void CombatTables::compile(const Content &content, bool canonical) {}
double CombatTables::amount(int32_t attacker, int32_t victim) const { return {}; }
