#pragma once
#include <string>
#include <string_view>

#include "data/content.h"
#include "ui/data/hud_snapshot.h"

// One button of the interface, made from what the match offers.
namespace CommandRecord {
inline constexpr int32_t GRID_SLOTS = 10;
inline constexpr const char *FORMATIONS[] = {"form_free", "form_line", "form_column"};

// The request's own entry tells whether it can be done now, what it costs, and how long it takes.
HudCommand made(const WarInput::Request &request, const Content &content);
HudCommand formation(int32_t index, bool chosen, const Content &content);
// A lot of goods at the market. `reason`: why not, or "".
HudCommand bargain(int32_t resource, bool buy, const Market::Prices &market, std::string_view reason, const Content &content);

void set_key(HudCommand &record, std::string_view key_action);  // of orders: "key_patrol"
void set_grid_key(HudCommand &record, int32_t slot);
}  // namespace CommandRecord
