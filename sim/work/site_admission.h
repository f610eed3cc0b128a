#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "sim/types.h"

// Who gets a place at a resource site, and who goes to the next one of its kind: all of them, or nobody.
namespace SiteAdmission {
struct Plan {
    std::string_view reason;
    std::vector<int32_t> ids, sites;
    bool ok() const { return reason.empty(); }
};
Plan plan(const World &w, std::span<const int32_t> units, int32_t site);
}
