#pragma once
#include <cstdint>
#include <ctime>

// The game's clock in a measuring program: the processor's time of its own thread, so that other programs on the machine
// don't count. Between frames it is set forward.
inline int64_t waited = 1000000;
int64_t microseconds() {
    timespec used;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return waited + used.tv_sec * 1000000 + used.tv_nsec / 1000;
}
