/*
 * Passes requests for the game's files on to the page's JavaScript under Emscripten, and answers
 * without a page elsewhere. On the page each string_view is first copied into a std::string, since
 * UTF8ToString reads up to a zero byte that a view needn't have. Elsewhere requests do nothing,
 * and only a predicate given to hold_back() makes a file count as still coming.
 */
#include "engine/core/portions.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

#include <string>

// page/portions.js keeps the book. Programs that run without a page have none.
EM_JS(void, ask_for_portion, (const char *name, bool first), {
    if (Module["portions"]) Module["portions"].want(UTF8ToString(name), first);
});
EM_JS(double, portions_come, (), { return Module["portions"] ? Module["portions"].come() : 1; });
EM_JS(bool, file_is_coming, (const char *path), { return !!Module["portions"] && Module["portions"].isComing(UTF8ToString(path)); });
EM_JS(void, file_is_missed, (const char *path), {
    if (Module["portions"]) Module["portions"].miss(UTF8ToString(path));
});

void Portions::want(std::string_view portion) { ask_for_portion(std::string(portion).c_str(), false); }
void Portions::need(std::string_view portion) { ask_for_portion(std::string(portion).c_str(), true); }
double Portions::come() { return portions_come(); }
bool Portions::is_coming(std::string_view path) { return file_is_coming(std::string(path).c_str()); }
void Portions::miss(std::string_view path) { file_is_missed(std::string(path).c_str()); }
void Portions::hold_back(std::function<bool(std::string_view)>) {}
#else
static std::function<bool(std::string_view)> held;

void Portions::want(std::string_view) {}
void Portions::need(std::string_view) {}
double Portions::come() { return 1.0; }
// An empty `held` means that nothing is held back; it is tested first because calling an empty
// std::function throws.
bool Portions::is_coming(std::string_view path) { return held && held(path); }
void Portions::miss(std::string_view) {}
void Portions::hold_back(std::function<bool(std::string_view)> which) { held = std::move(which); }
#endif
