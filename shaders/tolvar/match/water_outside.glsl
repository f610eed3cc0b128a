// The water's skin outside the map, where all runs on and fades away.
#define OUTSIDE
#include "tolvar/match/water"
