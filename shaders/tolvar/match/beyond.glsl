// Far outside the map, where no land is drawn any more: mist, as the land there fades into it.
#include "tolvar/match/bare"
#ifdef FRAGMENT
out vec4 result;
void main() { result = vec4(mist(at), 1.0); }
#endif
