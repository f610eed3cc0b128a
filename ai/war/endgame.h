#pragma once
#include <optional>

#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// Presses on with fresh soldiers while the rival has more of them than its enemies showed, and gives up a match in which
// it has nothing left to go on with, or hasn't got back on its feet for long.
class Endgame {
public:
    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    MEMBERS(previous_enemies, enemy_peak, enemy_losses, enemy_last_position, pressed, last_press_step, lost_since_step,
            thrived_step, most_room, resign_sent)

private:
    void observe(const RivalView &view);
    void reinforce(RivalEconomy &host, const RivalView &view);
    void check_resignation(RivalEconomy &host, const RivalView &view, const Value &age_row);
    static bool viable(const RivalEconomy &host, const RivalView &view);

    std::vector<UnitKey> previous_enemies;  // who was in sight at the last decision
    int32_t enemy_peak = 0;                 // most at once
    int32_t enemy_losses = 0;               // who vanished while others were in sight
    std::optional<Vec2> enemy_last_position;
    OrderedMap<UnitKey, bool> pressed;      // soldiers who were sent; each goes once
    int64_t last_press_step = -1000000;
    int64_t lost_since_step = -1;
    int64_t thrived_step = -1;              // when it last had more than a handful of people
    int32_t most_room = 0;                  // for people, before its houses burned
    bool resign_sent = false;
};
