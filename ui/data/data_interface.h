#pragma once
#include <cstdint>
#include <memory>
#include <string_view>

#include "data/content.h"
#include "ui/data/hud_intent.h"
#include "ui/data/hud_snapshot.h"
#include "ui/data/match_driver.h"

// The one object that the interface in play reads from and speaks to. SimAdapter stands over a running match,
// MockProvider answers with fixed sample data.
class DataInterface {
public:
    virtual ~DataInterface() = default;

    virtual HudSnapshotPtr snapshot() = 0;               // made afresh; never changes afterwards
    virtual bool dispatch(const HudIntent &intent) = 0;  // whether it was taken

    // What only a running match offers.
    virtual MatchDriver *driver() const { return nullptr; }
    virtual std::shared_ptr<const Content> content() const { return nullptr; }  // for names, and for the technology tree
    virtual SnapshotPtr completed() const { return nullptr; }
    virtual int32_t player() const { return 0; }
    virtual int32_t page_count() const { return 1; }     // of the command grid, over all tabs
    virtual std::string_view unit_glyph(std::string_view /*unit_id*/) const { return "melee"; }
    virtual Value::Dict test_metrics() const { return {}; }  // for those who watch the game from outside
};
