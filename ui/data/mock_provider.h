#pragma once
#include <string>
#include <vector>

#include "ui/data/data_interface.h"

// Sample data in every field, so that the interface can be shown and tried without a match.
class MockProvider : public DataInterface {
public:
    std::string state = "citizen";      // what is chosen: "citizen", "soldiers" or "barracks"
    std::string glyph_sheet;            // "research" or "train": a sheet of such buttons in place of the subject's own
    std::vector<HudIntent> actions;     // all that were taken, in order
    std::vector<double> queue{0.42, 0.0, 0.0, 0.0, 0.0};  // progress of five units in training
    Rect camera{{0.22f, 0.28f}, {0.3f, 0.22f}};           // in shares of the map
    Colour team_color = Colour::hex("55c8bb");

    HudSnapshotPtr snapshot() override;
    bool dispatch(const HudIntent &intent) override;
};
