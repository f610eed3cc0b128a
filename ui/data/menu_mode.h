#pragma once
#include <cstdint>

// The card that lies over a match: the new-game card before it, the pause menu in it, the outcome after it.
enum class MenuMode : uint8_t { NONE, START, PAUSE, END };
