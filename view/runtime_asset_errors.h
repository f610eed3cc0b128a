#pragma once
#include <string>
#include <string_view>

// Art that is missing or broken is told once, and a plain marker drawn in its place.
namespace RuntimeAssetErrors {
// True the first time that a path is reported.
bool report(const std::string &path, std::string_view reason);
void reset_for_test();
}  // namespace RuntimeAssetErrors
