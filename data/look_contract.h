#pragma once
#include <string_view>

#include "engine/core/value.h"

class Content;

// For tools that look at the art from outside: which model a building has in an age, or why it has none.
namespace LookContract {
Value resolve(const Content &content, std::string_view id, std::string_view age);
Value building_table(const Content &content, std::string_view age);  // of every building, by id
Value age_table(const Content &content);
Value table(const Content &content, std::string_view age = "");      // both, for one age or all
}
