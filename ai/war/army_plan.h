#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "ai/rival_view.h"

struct CommandEntry;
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

    // The mix: how much of each role, in the order in which ties go.
    enum Role : int32_t {
        WALL_BREAKER, MELEE, RANGED, ANTI_MOUNTED, SCOUT, MOUNTED, SIEGE, AREA_SIEGE, AREA_INFANTRY, ANTI_TANK, HEAVY_TANK, ROLES
    };
    static Role role_of(std::string_view name);    // ROLES for any other
    using Weights = std::array<double, ROLES>;     // 0: none wanted
    using Counts = std::array<int32_t, ROLES>;
    // How well each unit that could be trained answers what was seen of the enemy.
    struct Scores {
        double skill = 0.0;                        // 0: not asked
        OrderedMap<std::string, double> units;
        std::array<std::optional<double>, ROLES> roles;
    };
    static Weights mix_weights(const RivalView &view, const Value &age_row, const Scores &scores);
    static double strength(double ratio, double skill);
    static Role choose_role(const Weights &weights, const Counts &counts);

private:
    struct Pick {
        const RivalView::Building *producer = nullptr;
        std::string id;
        bool held = false;                         // while the wanted role waits for its building: one, not more
    };
    static Scores score_enemies(RivalEconomy &host, const RivalView &view);
    static Pick choose_producer(RivalEconomy &host, const RivalView &view, const Weights &weights, const Counts &counts, const Scores &scores);
    static Pick affordable_producer(RivalEconomy &host, const RivalView &view, Weights weights, const Counts &counts, const Value &age_row);
    static const CommandEntry *wanted_citizen(RivalEconomy &host, const RivalView &view, const Value &age_row);
    static bool leaves_citizen(const RivalEconomy &host, const Price &soldier, const Price &citizen, const Value &age_row);
    static void note_short(RivalEconomy &host, const RivalView &view, const Value &row, const Value &age_row);
};
