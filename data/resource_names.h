#pragma once

// As the documents name them, and the words and symbols of the interface.
inline constexpr const char *RESOURCE_NAMES[] = {"food", "wood", "stone", "gold", "iron"};
