#pragma once
#include <map>
#include <string>
#include <string_view>

#include "sim/ways/terrain_questions.h"
#include "ui/data/command_grid.h"
#include "ui/data/data_interface.h"
#include "ui/data/notices.h"

class Match;

// The data of a running match. The match tells it of every step, every order's result and every change of the selection;
// the player's wishes go out as orders through the same doors as his clicks on the map.
//
//   sim_adapter.cpp          from the match to the snapshot
//   sim_adapter_intents.cpp  from an intent to the match
class SimAdapter : public DataInterface {
public:
    static constexpr int64_t TERRAIN_STEPS = 5;  // between two pictures of the land

    explicit SimAdapter(Match &match) : match(match) {}

    // What the match tells.
    void set_snapshot(const SnapshotPtr &snapshot);
    void selection_changed() { grid.page = 0; }
    PlacementPreview placement_preview;
    void refused(std::string_view reason);  // why the last order was refused, "" when it wasn't; it lapses like a notice
    void tell(std::string text) { notices.tell(std::move(text)); }

    HudSnapshotPtr snapshot() override;
    bool dispatch(const HudIntent &intent) override;

    MatchDriver *driver() const override;
    std::shared_ptr<const Content> content() const override;
    SnapshotPtr completed() const override { return now; }
    int32_t player() const override;
    int32_t page_count() const override { return grid.page_count(); }
    std::string_view unit_glyph(std::string_view unit_id) const override;
    Value::Dict test_metrics() const override;

    // What the player may know of the ground, and how heights count.
    Value terrain_at(int32_t cell) const;
    TerrainQuestions::Answer terrain_step(int32_t from, int32_t to) const;      // one step between neighbours
    TerrainQuestions::Answer terrain_question(int32_t from, int32_t to) const;  // a whole way
    Value height_contract() const;

private:
    // The answer to the last intent. Without an order it concerned the interface alone.
    struct Receipt {
        bool ok = false;
        std::string reason;
        bool presentation_only = true;
    };

    void count_farmers(SelectionCard &card) const;
    SelectionCard card() const;
    std::optional<HudScoreClock> score_clock() const;
    std::optional<HudTribute> tribute() const;
    HudImprovements improvements() const;
    PlacementPreview placement_display() const;
    void show_awaited(HudSnapshot &s) const;
    Colour colour_of(int32_t seat) const;
    int32_t end_age() const;

    bool carry_out(const HudIntent &intent);
    bool command(WarInput::Request request);
    bool order(const Command &command);
    bool receive(bool ok, std::string_view reason);  // the result of an order
    bool choose_next(const std::vector<Ref> &buildings, int32_t &cursor);
    std::vector<Ref> own_buildings(std::string_view id) const;

    Match &match;
    SnapshotPtr now;
    Notices notices;
    CommandGrid grid;
    std::shared_ptr<const Image> terrain;
    int32_t sight_revision = -1;
    int64_t terrain_drawn = 0;  // at this step
    bool tribute_open = false;
    std::string last_reason;
    int64_t reason_until = 0;

    int64_t attempts = 0;
    HudIntent::Action last_action = HudIntent::COMMAND;
    Receipt last_result;
    bool received = false;               // an order's result, since the intent came
    int32_t idle_cursor = -1;            // the idle building that was found last
    std::map<std::string, int32_t> find_cursors;  // by kind of building
};
