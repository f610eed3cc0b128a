#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/value.h"

// Keys keep their order, and 3 stays apart from 3.0. Nothing for text that is no JSON; `fault` then says where and why:
// "line 12, column 9: syntax error while parsing object - unexpected string literal; expected ',' or '}'".
std::optional<Value> parse_json(std::string_view text, std::string *fault = nullptr);

// Reals are written so that they read back to the same bits. `indent` 0 gives one line.
std::string write_json(const Value &value, int indent = 0);
