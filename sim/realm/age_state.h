#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "sim/buildings/building_state.h"
#include "sim/event.h"
#include "sim/orders/command.h"
#include "sim/realm/technology_effects.h"
#include "sim/types.h"

class Content;

// Research, ages, rearmed unit lines, and who is out and who has won.
//
//   age_state.cpp           orders, research, ages
//   age_state_rearming.cpp  unit lines
//   age_state_victory.cpp   score, elimination, winner
class AgeState {
public:
    static constexpr int32_t REBUILD_WAVE_STEPS = 60;  // until all of a side's buildings show its new age
    static constexpr double REARM_SECONDS = 40.0;      // for a line that tells no time of its own

    TechnologyEffects effects;
    bool conquest_enabled = false;  // off: nobody loses or wins by himself
    int64_t score_limit_steps = 0;  // when the highest score wins; 0: never

    void setup(World &w);
    std::string_view validate(const World &w, int32_t player, const Command &command) const;
    void apply(World &w, int32_t player, const Command &command);
    void commands_for(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;
    void complete_step(World &w);

    // Production queues report here. False: the entry stays at the head and is tried again.
    bool research_done(World &w, int32_t building, int32_t technology);
    bool age_done(World &w, int32_t building);
    bool rearm_done(World &w, int32_t building, int32_t row);
    void age_progress(World &w, int32_t building, float share);
    void age_cancel(World &w, int32_t building);

    // Unit lines. A kind that was replaced can't be trained any more ("upgraded"), its successor not yet
    // ("need_upgrade").
    std::string_view line_reason(const World &w, int32_t player, int32_t unit_kind) const;
    int32_t current_member(const World &w, int32_t player, std::string_view id) const;
    static int32_t start_age(const World &w, int32_t player);
    bool bought(const World &w, int32_t player, int32_t row) const;

    // The end of a side, and of the match.
    void eliminate(World &w, int32_t player, std::string_view why);
    static int64_t score_of(int32_t age, int32_t population, int32_t buildings, double stock);
    static int64_t seat_score(const World &w, int32_t player);
    // What a side's buildings are worth: walls and gates count by their price, all others by number.
    struct Worth {
        int32_t buildings = 0;
        double pieces = 0.0;
    };
    static std::vector<Worth> building_parts(const Content &content, const Buildings &buildings, int32_t seats);

    // Whether a side would be out of the match without these buildings.
    bool lost_without(const World &w, int32_t player, std::span<const Ref> buildings) const;
    std::string fault(const World &w) const;

    MEMBERS(effects, conquest_enabled, score_limit_steps, wave, winner_sent, had_keep, lines, keeps)

private:
    // A building that waits for the look of its side's new age.
    struct Rebuild {
        int32_t building = -1;
        int64_t due = 0;  // step
        MEMBERS(building, due)
    };
    // The upgrades document in numbers: a row turns one unit kind into another.
    struct Row {
        std::string line;
        int32_t age = -1, from = -1, to = -1;  // unit kinds; -1 converts nobody
        int32_t building = -1;
        bool hidden = false;                   // from a kind that is never offered
        bool keeps_health = false;             // its share of it
    };
    struct Lines {
        std::vector<Row> rows;
        std::vector<std::vector<int32_t>> out, into;  // rows by unit kind
    };
    struct RearmPlan {
        std::string_view reason;
        int32_t row = -1;
        Price fee{};
        double seconds = 0.0;
    };

    void emit(World &w, int32_t building, EventKind kind, std::string_view id) const;
    void take_looks(World &w);
    void queue(World &w, int32_t player, int32_t building, QueueKind kind, int32_t type, const Value &row);

    const Lines &unit_lines(const World &w) const;
    std::vector<int32_t> open_tier(const World &w, int32_t player, std::string_view line) const;
    RearmPlan rearm_plan(const World &w, int32_t player, const Command &command) const;
    bool upgrade_queued(const World &w, int32_t player, const Row &row) const;
    Price rearm_fee(const World &w, int32_t row) const;
    double rearm_seconds(const World &w, int32_t row) const;
    void convert(World &w, int32_t player, const Row &row);
    void rearm_entries(const World &w, int32_t player, const Command &selection, CommandEntries &out) const;

    bool is_keep(const World &w, int32_t building) const;
    void conquest_tick(World &w);
    void remove_assets(World &w);
    void decide_by_score(World &w);
    void check_winner(World &w);

    std::vector<Rebuild> wave;
    bool winner_sent = false;
    std::vector<uint8_t> had_keep;             // per side
    mutable Memo<Lines> lines;
    mutable Memo<std::vector<uint8_t>> keeps;  // building kinds that keep a side in the match
};
