#pragma once
#include "ai/war/at_sea.h"

// Keeps fishing boats at work, and looks for fish while none are known.
class Fishing {
public:
    void decide(const AtSea &sea);
    std::string fault() const;

    MEMBERS(boats, blocked, retire_step, look_leg, look_step)

private:
    struct Boat {
        int64_t order_step = -100000;
        int32_t site = -1;           // sent to, and not seen at work yet
        int64_t sent_step = 0;
        MEMBERS(order_step, site, sent_step)
    };
    void retire(const AtSea &sea, Ref boat);
    void learn(const AtSea &sea);
    int32_t wanted_boats(const AtSea &sea, int32_t sites) const;
    void look_for_fish(const AtSea &sea, const RivalView::Building &dock);
    void send_boats(const AtSea &sea, size_t most);

    OrderedMap<UnitKey, Boat> boats;
    OrderedMap<int32_t, int64_t> blocked;  // sites that no boat gets to, and until when they are left alone
    int64_t retire_step = -100000;
    int32_t look_leg = 0;            // of the way round a dock without fish; the last when it has been everywhere
    int64_t look_step = -100000;
};
