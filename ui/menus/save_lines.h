#pragma once
#include <string>

#include "player/saves.h"

// What the cards and the title's pages say in the same words.
std::string save_name(const Saves::Entry &save);  // "Slot 2"
std::string save_line(const Saves::Entry &save);  // "Continental 384 m · Bronze Age · 12:05 · 5 Jan 09:07"
namespace Saves {
std::string describe(const Entry &entry, const std::string &map_name, const std::string &age_name);  // the same, with these names
}
std::string hotkey_help();                        // all keys, as they are bound now
