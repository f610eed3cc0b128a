#pragma once

// The ages from the first to the last, as the documents and the files of art name them.
inline constexpr const char *AGE_IDS[] = {"prehistoric", "stone",      "bronze",   "iron",   "middle",
                                          "gunpowder",   "industrial", "worldwar", "modern", "future"};
