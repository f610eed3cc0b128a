// Compiles with what `game` may include, not with what `ui` may: menus and panels know a match through DataInterface.
#include "play/match_clock.h"
