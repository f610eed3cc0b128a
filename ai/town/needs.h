#pragma once
#include <array>
#include <cstdint>

#include "ai/rival_view.h"

class Content;
class RivalEconomy;
class Value;

// What a rival wants to pay for soon, and how many of its citizens should therefore gather what.
namespace Needs {

using PerResource = std::array<double, RESOURCES>;

PerResource authored_split(const Value &age_row);
PerResource wants(const RivalEconomy &host, const RivalView &view, const Value &age_row);
PerResource split(const RivalEconomy &host, const RivalView &view, const Value &age_row);  // in percent
// The population that is in training: citizens, or all others.
int32_t queued(const Content &content, const RivalView &view, bool citizens);

}  // namespace Needs
