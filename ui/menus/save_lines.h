#pragma once
#include <string>

#include "play/saves.h"

// What the cards and the title's pages say in the same words.
std::string save_line(const Saves::Entry &save);  // "Continental 384 m · Bronze Age · 12:05 · 5 Jan 09:07"
std::string hotkey_help();                        // all keys, as they are bound now
