#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "ui/data/hud_snapshot.h"

// Where the buttons of a tab lie, so that each keeps its place and its key while others come and go. Blank cells fill
// the gaps; ten cells are a page.
namespace GridLayout {
using Records = std::vector<HudCommand>;

// A column for each unit line, five columns a page: above the unit to train, below what makes a better one of it.
Records train_columns(Records offered, const Content &content);
// A cell for each chain of research at this building.
Records research_slots(Records offered, std::string_view building, const Content &content);

int32_t count(const Records &records);  // those that aren't blank
inline int32_t pages(const Records &records) { return std::max(1, (int32_t(records.size()) + 9) / 10); }
}  // namespace GridLayout
