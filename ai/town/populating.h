#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// Moves citizens into settlements beside the mines and into granaries, where they make others bring home more. One fill at
// a time, and never so many that the work outside suffers.
class Populating {
public:
    static constexpr double QUARRY_PLACE_RADIUS = 8.0;

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    // Beside the first mines that no settlement serves.
    static std::optional<Vec2> settlement_spot(const RivalEconomy &host, const RivalView &view);

    MEMBERS(fill_step, fill_slot, fill_target, place_step)

private:
    struct Quarry {
        Vec2 spot;                                  // the middle of its mines
        std::vector<const RivalView::Site *> mines;
        int32_t kinds = 0;
        double home_distance = 0.0;
    };
    static bool enabled(const RivalEconomy &host);
    static std::vector<Quarry> quarries(const RivalView &view, Vec2 home);
    static const RivalView::Building *serving(const RivalView &view, const Quarry &quarry);
    static bool mines_there(const RivalView::Unit &citizen, const Quarry &quarry);
    static bool must_stay(const RivalEconomy &host, const RivalView::Building &settlement);
    void settle(RivalEconomy &host, const RivalView &view, const Value &age_row, const Quarry &quarry);
    bool affordable(const RivalEconomy &host, const RivalView &view, const Value &age_row, int32_t count, bool needs_room) const;
    bool waits(const RivalView &view, const RivalView::Building &building, int32_t want) const;
    void fill(RivalEconomy &host, const RivalView &view, const RivalView::Building &building, int32_t want, int32_t need, const Quarry *quarry);

    int64_t fill_step = -1000000;                   // when the running fill began, and of what
    int32_t fill_slot = -1, fill_target = 0;
    int64_t place_step = -1000000;                  // of the last try to settle beside mines
};
