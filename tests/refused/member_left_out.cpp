#include <cstdint>

#include "engine/core/members.h"

class Market {
public:
#ifdef COMPLETE
    MEMBERS(prices, trades)
#else
    MEMBERS(prices)
#endif

private:
    float prices[5] = {};
    int64_t trades = 0;
};

void walk(Market &market) {
    Market::members(market, [](const char *, auto &) {});
}
