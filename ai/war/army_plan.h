#pragma once
#include <array>
#include <cstdint>

#include "ai/rival_view.h"

class RivalEconomy;
class Value;

// How large the army shall be, of whom, and who trains it; and what the other plans share about that.
class ArmyPlan {
public:
    static constexpr int32_t QUEUE_LOOKAHEAD = 2;  // what a building has in its queue at most
    static constexpr double REFERENCE_CAP = 150.0; // the tables are written for this population

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);

    static int32_t army(const RivalView &view);    // those aboard ships too
    static int32_t army_target(const RivalEconomy &host, const RivalView &view, const Value &age_row);
    // How much larger than usual this match's population may get; at least 1.
    static double cap_scale(const RivalView &view);
    static int32_t scaled(int32_t value, const RivalView &view);
    // The value, scaled once the rival has grown into a large population.
    static int32_t grown_to(int32_t value, const RivalView &view);
    // Full houses and full stores: soldiers instead of thrift.
    static bool cap_mode_now(bool was, const RivalView &view);
    static bool rich_now(bool was, const RivalEconomy &host, const RivalView &view, const Value &age_row);
    static int32_t citizens_counted(const RivalEconomy &host, const RivalView &view);  // queued ones too
    static int32_t citizen_ceiling(const RivalEconomy &host, const RivalView &view, const Value &age_row, int32_t fallback,
                                   bool grow = true);

    // What stays in store, per resource. Four floors, each with its own readers:
    // for training and most plans: the production reserve, and while the row holds it also the age reserve;
    static std::array<double, RESOURCES> reserve_floor(const Value &age_row);
    // for citizens: the production reserve alone, which is the floor of this row.
    static Value citizen_row(const Value &age_row);
    // for purchases, and for whether food is scarce: the larger of the two reserves.
    static double purchase_floor(const Value &age_row, int32_t resource);
    // Whether the stock pays a row of the content and keeps the floor in every resource that it costs.
    static bool above_reserve(const RivalView &view, const Value &row, const Value &age_row);
};
