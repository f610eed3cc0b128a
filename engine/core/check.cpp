/*
 * Prints messages to standard error; warn() then returns, stop() exits with code 1, and broken()
 * adds the place and condition and aborts.
 */
#include "engine/core/check.h"

#include <cstdio>
#include <cstdlib>

void stop(std::string_view message) {
    std::fprintf(stderr, "%.*s\n", int(message.size()), message.data());
    std::exit(1);
}

void warn(std::string_view message) { std::fprintf(stderr, "%.*s\n", int(message.size()), message.data()); }

void broken(const char *condition, std::string_view message, const char *file, int line) {
    std::fprintf(stderr, "%s:%d: %.*s (%s)\n", file, line, int(message.size()), message.data(), condition);
    std::abort();
}
