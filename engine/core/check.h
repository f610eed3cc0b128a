#pragma once
#include <string>
#include <string_view>

// Bad content ends the program at start-up, with the place and the value.
[[noreturn]] void stop(std::string_view message);
// Something from outside was refused or is missing, and the game goes on.
void warn(std::string_view message);

[[noreturn]] void broken(const char *condition, std::string_view message, const char *file, int line);

// Our own mistakes stop at the spot, in development builds.
#ifdef NDEBUG
#define ASSERT(condition, message) ((void)sizeof(!(condition)))
#else
#define ASSERT(condition, message) ((condition) ? (void)0 : broken(#condition, message, __FILE__, __LINE__))
#endif
