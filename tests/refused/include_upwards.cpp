// Compiles with what `match` may include, not with what `core` or `engine` may.
#include "engine/core/vec2.h"
#include "data/content.h"
