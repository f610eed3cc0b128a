#pragma once
#include "../small_match.h"
#include "ai/economy.h"

// A rival on seat 0 of a small explored match, which decides when the test says so:
//
//     TestRival match;
//     match.building(0, "town_centre", 20, 20);
//     match.decide();
//     EXPECT_EQ(match.ordered(Action::TRAIN), 1);
class TestRival : public SmallMatch {
public:
    explicit TestRival(const Value::Dict &map = {{"flat", 64}}, const WorldSettings &settings = explored_settings(),
                       const RivalSeat &seat = on_plains())
        : SmallMatch(map, settings),
          rival(seat, w.shared_content()),
          channel{&w, [this](int32_t player, const Command &command) { return w.order(player, command); }} {}

    RivalEconomy rival;

    // A step, then a whole decision about it.
    void decide() {
        w.step();
        rival.next_step = w.step_index;
        rival.completed(w.snapshot(), channel, [] { return false; });
    }
    // A step of which it hears what happened; it decides when its time has come.
    void live() {
        w.step();
        rival.completed(w.snapshot(), channel, [] { return false; });
    }
    // How many orders of that kind the match accepted in the last decision.
    int ordered(Action type, std::string_view id = "") const {
        int count = 0;
        for (const RivalEconomy::Receipt &receipt : rival.receipts)
            count += receipt.step == rival.view().step && receipt.reason.empty() && receipt.command.type == type &&
                     (id.empty() || receipt.command.id.or_else("") == id);
        return count;
    }
    // All of the last decision, for a look: "train gatherer: not_enough_food".
    std::string log() const {
        std::string text;
        for (const RivalEconomy::Receipt &receipt : rival.receipts)
            if (receipt.step == rival.view().step)
                text += std::string(name_of(receipt.command.type)) + ' ' + receipt.command.id.or_else("") + ": " +
                        receipt.reason + '\n';
        return text;
    }

    static RivalSeat on_plains() {
        RivalSeat seat;
        seat.map = "plains";
        return seat;
    }

private:
    RivalChannel channel;
};
