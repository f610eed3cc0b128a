#pragma once
#include "engine/core/value.h"

class Match;

// What the local player has on his screen, for scripts that play with a real pointer: people, buildings, sites, trees and
// free ground with their places on the map, in metres, and in the window, in pixels.
namespace MouseProbe {
Value::Dict collect(const Match &match);
}
