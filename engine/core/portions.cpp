#include "engine/core/portions.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

#include <string>

// page/portions.js keeps the book. Programs that run without a page have none.
EM_JS(bool, portion_has_come, (const char *name), { return !Module["portions"] || Module["portions"].has(UTF8ToString(name)); });
EM_JS(double, portion_share, (const char *name), { return Module["portions"] ? Module["portions"].share(UTF8ToString(name)) : 1; });
EM_JS(int, portions_to_come, (), { return Module["portions"] ? Module["portions"].to_come : 0; });
EM_JS(int, portions_arrived, (), { return Module["portions"] ? Module["portions"].arrivals : 0; });

bool Portions::has(std::string_view name) { return portion_has_come(std::string(name).c_str()); }
double Portions::share(std::string_view name) { return portion_share(std::string(name).c_str()); }
bool Portions::are_complete() { return portions_to_come() == 0; }
int Portions::arrivals() { return portions_arrived(); }
#else
bool Portions::has(std::string_view) { return true; }
double Portions::share(std::string_view) { return 1.0; }
bool Portions::are_complete() { return true; }
int Portions::arrivals() { return 0; }
#endif

static int misses = 0;

int Portions::missed() { return misses; }
void Portions::miss() { misses += !are_complete(); }
