// The decoder ships as a header that is its own source.
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#include <stb/stb_vorbis.h>
