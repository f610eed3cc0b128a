/*
 * Prints an error the first time a path is reported and remembers the path, so that repeated
 * reports stay silent.
 */
#include "view/runtime_asset_errors.h"

#include <cstdio>
#include <set>

#include "engine/core/portions.h"

namespace RuntimeAssetErrors {
static std::set<std::string> reported;

bool report(const std::string &path, std::string_view reason) {
    // Tested in this order, a path that is still coming isn't remembered and can be reported
    // later.
    if (Portions::is_coming(path) || !reported.insert(path).second) return false;
    std::fprintf(stderr, "ERROR: WORLD_VIEW_ASSET_MISSING path=%s reason=%.*s; using plain marker\n", path.c_str(), int(reason.size()),
                 reason.data());
    return true;
}

void reset_for_test() { reported.clear(); }
}  // namespace RuntimeAssetErrors
