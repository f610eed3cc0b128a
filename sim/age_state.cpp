#include "sim/age_state.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void AgeState::setup(World &w) { effects.setup(w); }
bool AgeState::handles(Action action) { return {}; }
std::string_view AgeState::validate(const World &w, int32_t player, const Command &command) const { return {}; }
void AgeState::apply(World &w, int32_t player, const Command &command) {}
void AgeState::commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const {}
std::string_view AgeState::line_reason(const World &w, int32_t player, int32_t kind) const { return {}; }
void AgeState::complete_step(World &w) {}
void AgeState::queue_done(World &w, int32_t building, uint8_t kind, int32_t type) {}
void AgeState::queue_progress(World &w, int32_t building, uint8_t kind, double share) {}
