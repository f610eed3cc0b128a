#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "sim/combat/combat_tables.h"

// How a fight would end, reckoned in rounds of two seconds without touching the match. Everything is whole tenths, so that
// all peers come to the same answer.
class Estimate {
public:
    static constexpr int64_t NEVER = 1000000000;

    struct Unit {
        int32_t type = -1;
        double health = 1.0;      // share of what it can have
    };
    struct Result {
        int64_t own_left = 0, foe_left = 0;  // per mille of what each side began with
        int32_t rounds = 0;
        bool win = false;
        int64_t margin = 0;       // -1000 to 1000
        int64_t own_hp = 0, foe_hp = 0;      // at the beginning, in tenths
    };

    // Reckoned once for each content that a match is played with, then shared by all rivals.
    static const Estimate &of(const std::shared_ptr<const Content> &content);
    explicit Estimate(const Content &content);

    // The supports are what the buildings of each side add, in tenths of damage a second.
    Result fight(const std::vector<Unit> &own, const std::vector<Unit> &foes, int64_t own_support = 0, int64_t foe_support = 0) const;
    int64_t support_of(std::string_view building, int32_t age) const;
    double reach_of(std::string_view building) const;
    bool is_keep(int32_t building) const;
    // Of one unit against a building whose owner is in that age: tenths of damage a second, and seconds until it falls.
    int64_t building_rate10(int32_t kind, int32_t building, int32_t age) const;
    int64_t raze_seconds(int32_t kind, int32_t building, int32_t age) const;

    double speed(int32_t kind) const { return tables.speed[size_t(kind)]; }
    double reach(int32_t kind) const { return kind >= 0 && kind < tables.kinds() ? tables.reach[size_t(kind)] : 0.0; }

private:
    struct Group {
        int32_t kind = -1;
        int64_t heads = 0, pool = 0;
    };
    using Side = std::vector<Group>;  // by rising kind
    struct Support {
        std::vector<int64_t> per_age;
        double reach = 0.0;
    };
    Side side_of(const std::vector<Unit> &units) const;
    int64_t damage(const Side &attackers, const Side &defenders, bool first_round) const;
    void take(Side &side, int64_t damage) const;
    void add_building(const Content &content, const Value &row);

    CombatTables tables;
    std::vector<int64_t> dps10;       // a row an attacker
    std::vector<int64_t> hp10, splash;
    OrderedMap<std::string, int32_t> buildings;
    std::vector<int64_t> building_hp10;
    std::vector<uint8_t> keeps;
    std::vector<Support> supports;    // empty for buildings that don't fire
};
