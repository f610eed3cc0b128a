#pragma once
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <ctime>
#include <new>

// For programs of a single source file: counts every allocation, and tells the time that this process has worked, so
// that other work on the machine hardly counts.
inline int64_t allocations = 0;

void *operator new(size_t size) {
    ++allocations;
    if (void *memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void *memory) noexcept { std::free(memory); }
void operator delete(void *memory, size_t) noexcept { std::free(memory); }

inline int64_t microseconds() {
    timespec now;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
    return int64_t(now.tv_sec) * 1000000 + now.tv_nsec / 1000;
}

// Costs next to nothing: for profiles, which read it thousands of times a step.
inline int64_t wall_microseconds() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::microseconds>(now).count();
}
