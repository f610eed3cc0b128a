#pragma once
#include <cstdint>

// Time since some moment before the program's start. It never goes back.
int64_t microseconds();
inline double seconds_now() { return double(microseconds()) * 1e-6; }
