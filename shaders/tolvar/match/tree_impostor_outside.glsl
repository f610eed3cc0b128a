// Trees from afar outside the map, where all runs on and fades away.
#define OUTSIDE
#include "tolvar/match/tree_impostor"
