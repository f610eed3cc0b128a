#include "sim/combat_state.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void CombatState::setup(int32_t players) {}
void CombatState::unit(World &w, int32_t slot) {}
void CombatState::ordered(World &w, int32_t slot) {}
void CombatState::tick(World &w, int32_t slot) {}
bool CombatState::down(const World &w, int32_t slot) const { return {}; }
void CombatState::track_run(World &w, int32_t slot) {}
void CombatState::finished(World &w, int32_t slot) {}
bool CombatState::swinging(const World &w, int32_t slot) const { return {}; }
bool CombatState::passive(const World &w, int32_t slot) const { return {}; }
bool CombatState::held(const World &w, int32_t slot) const { return {}; }
bool CombatState::set_stance(World &w, std::span<const int32_t> units, std::string_view stance) { return {}; }
TargetCode CombatState::pick(World &w, int32_t slot, double radius) { return {}; }
void CombatState::press(World &w, int32_t slot) {}
Vec2 CombatState::steer(World &w, int32_t slot, Vec2 direction) { return {}; }
std::optional<Vec2> CombatState::wall_spot(World &w, int32_t slot, int32_t building) { return {}; }
bool CombatState::wall_patience_out(World &w, int32_t slot, bool in_reach) { return {}; }
int32_t CombatState::wall_claim(const World &w, int32_t slot, int32_t building) const { return {}; }
Vec2 CombatState::wall_point(const World &w, int32_t cell, int32_t building) const { return {}; }
void CombatState::begin_swing(World &w, int32_t slot, TargetCode target, int32_t wind_up) {}
TargetCode CombatState::landing(World &w, int32_t slot) { return {}; }
void CombatState::fight_back(World &w, TargetCode victim, TargetCode attacker) {}
void CombatState::died(World &w, int32_t slot) {}
void CombatState::charging(const World &w, std::vector<uint8_t> &out) const {}
