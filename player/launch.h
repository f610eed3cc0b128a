#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"

// How the program was started: texts by name.
namespace Launch {
// "--seed=7" gives seed "7", and "--stress" the scene "stress"; what comes later wins. In a page, its query string wins
// over all arguments: "?scene=match&seed=7".
Value::Dict parameters(const std::vector<std::string> &arguments, std::string_view query);

// The arguments of this run, as main() got them. Flags without a value are asked for by name.
void set_arguments(int count, char **arguments);
const std::vector<std::string> &arguments();
bool has_flag(std::string_view flag);

int number(const Value::Dict &parameters, std::string_view name, int fallback);  // the fallback when it isn't given

// What is wrong with these, in a line that says what would be right; "" when all is known.
std::string fault(const std::vector<std::string> &arguments, const Value::Dict &parameters);
std::string help();

// Of this run, read afresh.
Value::Dict requested_parameters();
}  // namespace Launch
