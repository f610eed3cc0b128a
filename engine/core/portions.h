#pragma once
#include <string_view>

// The page brings the game's files in portions (see page/portions.txt), the later ones while the game runs. Elsewhere
// all files are there from the start.
namespace Portions {
bool has(std::string_view name);     // "match"
double share(std::string_view name);  // of its bytes that have come, 0 to 1
bool are_complete();
// Grows with each arrival. Whoever shows something in the place of a missing file looks again then.
int arrivals();

// Grows when a file is looked for that isn't there but may still come. What was made meanwhile is for the time being.
int missed();
void miss();
}  // namespace Portions
