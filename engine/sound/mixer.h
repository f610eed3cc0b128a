#pragma once

// The sound device. Without one the game plays on silently.
namespace Mixer {
// A page may sound only after the player has touched it: call this at the first click or key. Safe to call again.
void wake();
bool is_awake();
void set_muted(bool muted);
void set_halted(bool halted);  // all sounds stand still, and go on from there
bool is_muted();
void set_headless();  // never opens a device
}  // namespace Mixer
