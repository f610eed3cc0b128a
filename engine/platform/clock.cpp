/*
 * Reads the steady clock, which a change of the system's time doesn't move, and cuts to whole
 * microseconds.
 */
#include "engine/platform/clock.h"

#include <chrono>

int64_t microseconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::microseconds>(steady_clock::now().time_since_epoch()).count();
}
