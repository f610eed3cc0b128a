#pragma once
#include <cstdint>
#include <ctime>

// The game's clock in a measuring program. Nobody waits between frames: it is set forward.
inline int64_t waited = 0;
int64_t microseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return waited + now.tv_sec * 1000000 + now.tv_nsec / 1000;
}
