// Trees, undergrowth and stumps outside the map, where all runs on and fades away.
#define OUTSIDE
#include "tolvar/match/tree"
