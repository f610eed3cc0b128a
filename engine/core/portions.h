#pragma once
#include <functional>
#include <string_view>

// The page brings the game's files in portions (see page/portions.txt): a few before anything is shown, the others while
// the game runs. Elsewhere all files are there from the start.
//
// Whoever reads a file that hasn't come yet draws or plays the nearest thing for the time being, and looks again when it
// isn't coming any more. Reading it has asked for it.
namespace Portions {
void want(std::string_view portion);  // "bronze"; after what was asked for before
void need(std::string_view portion);  // first of all: loading cards stay until it has come
double come();                        // the share of what is needed that has come; 1: all of it

bool is_coming(std::string_view path);  // it ships with the game, but isn't here
void miss(std::string_view path);       // somebody had to do without it

// For tests: these files aren't here. None of them when called without.
void hold_back(std::function<bool(std::string_view path)> held = nullptr);
}  // namespace Portions
