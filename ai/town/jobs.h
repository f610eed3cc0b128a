#pragma once
#include <array>
#include <cstdint>

#include "ai/town/needs.h"

// Spreads the citizens over the resources: everybody without work gets some, and one gatherer at a time goes over to what
// is needed most.
class Jobs {
public:
    using Counts = std::array<int32_t, RESOURCES>;

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    static int32_t resource_of(const RivalView &view, const RivalView::Unit &citizen);  // that he works, or -1
    static Counts work_counts(const RivalView &view);

    MEMBERS(retask_step, last_retask_step)

private:
    bool employ(RivalEconomy &host, const RivalView::Unit &citizen, Vec2 home, const Needs::PerResource &split, Counts &counts,
                int32_t citizens);

    OrderedMap<UnitKey, int64_t> retask_step;  // when a citizen last changed over
    int64_t last_retask_step = -1000000;       // and when anybody did
};
