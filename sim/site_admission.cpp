#include "sim/site_admission.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
SiteAdmission::Plan SiteAdmission::plan(const World &w, std::span<const int32_t> units, int32_t site) { return {}; }
