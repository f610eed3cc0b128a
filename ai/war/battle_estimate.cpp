/*
 * Plays a fight through on paper. The soldiers of a side are merged by kind into heads and a
 * common pool of hit points, and in each round both sides lose what the other's soldiers and
 * buildings deal. The constructor first turns the content into tables of whole numbers, soldiers
 * by kind and buildings by row, which the questions about fights, razing times and support then
 * only read. Fractions are rounded while tables and sides are put together; the rounds themselves
 * know only whole numbers.
 */
#include "ai/war/battle_estimate.h"

#include <algorithm>
#include <cmath>

static constexpr int64_t ROUND_SECONDS = 2, CROWD = 8, PER_MILLE = 1000;
static constexpr int32_t MAX_ROUNDS = 30, SUPPORT_ROUNDS = 10;
static constexpr float APPROACH_REACH_M = 4.0f;  // who reaches less deals nothing in the first round
static constexpr double SPLASH_PER_M = 250, SPLASH_MOST = 2000;

static int64_t tenths(double value) { return std::max(int64_t(1), int64_t(std::round(value * 10.0))); }
// The period counts tenths of a second, and less than 1 is taken as 1. A blow of 6 every 20 gives
// 600 / 20 = 30, which is 3 damage a second.
static int64_t rate10(double blow, int32_t period) { return int64_t(std::round(blow * 100.0 / std::max(1, period))); }

const Estimate &Estimate::of(const std::shared_ptr<const Content> &content) {
    // By the object, not by its address, which a later content may get.
    struct Known {
        std::weak_ptr<const Content> content;
        // Held by pointer, so that references handed out by of stay good when KNOWN moves its
        // entries. They end once the content is gone and a later call sweeps the entry out.
        std::unique_ptr<Estimate> estimate;
    };
    static std::vector<Known> KNOWN;
    std::erase_if(KNOWN, [](const Known &known) { return known.content.expired(); });
    for (const Known &known : KNOWN)
        if (known.content.lock() == content) return *known.estimate;
    KNOWN.push_back({content, std::make_unique<Estimate>(*content)});
    return *KNOWN.back().estimate;
}

Estimate::Estimate(const Content &content) {
    tables.compile(content, true);
    const int32_t count = tables.kinds();
    dps10.reserve(size_t(count) * size_t(count));
    for (int32_t kind = 0; kind < count; ++kind) {
        hp10.push_back(tenths(tables.hp[size_t(kind)]));
        // A factor per mille: a splash of 4 m gives 1000 + 1000 = 2000, double damage, and from 8
        // m on it stays at 3000.
        splash.push_back(PER_MILLE +
                         int64_t(std::round(std::min(SPLASH_MOST, tables.splash[size_t(kind)] * SPLASH_PER_M))));
        for (int32_t victim = 0; victim < count; ++victim)
            dps10.push_back(rate10(tables.amount(kind, victim), tables.period[size_t(kind)]));
    }
    for (const Value &row : content.buildings().rows) add_building(content, row);
}

void Estimate::add_building(const Content &content, const Value &row) {
    const std::string &id = row["id"].text();
    // This number also indexes building_hp10, keeps and supports, so a row must add one entry to
    // each of them, even if it doesn't fire.
    buildings[id] = int32_t(building_hp10.size());
    building_hp10.push_back(tenths(row["hit_points"].number(1000)));
    keeps.push_back(id == "settlement" || (!row["trains"].list().empty() && row["placement"].text() != "shore"));

    Support support;
    const Value &attack = row["attack"];
    const Value::List &targets = attack["targets"].list();
    const bool only_air = targets.size() == 1 && targets.front().text() == "air";
    if (attack["attack"].number() > 0 && !only_air) {
        const double cooldown = std::max(0.1, attack["cooldown"].number(2.0));
        // Of several arms in an age only the strongest counts. It is declared outside the loop, so
        // an age without arms keeps the value of the age before. An attack of 12 with a cooldown
        // of 2 gives 60.
        double strongest = attack["attack"].number();
        std::vector<std::string> ages = content.ages().ids;
        if (ages.empty()) ages = {"stone"};
        for (const std::string &age : ages) {
            if (const Value::List &arms = attack["by_age"][age].list(); !arms.empty()) {
                strongest = 0;
                for (const Value &arm : arms) strongest = std::max(strongest, arm["attack"].number());
            }
            support.per_age.push_back(int64_t(std::round(strongest * 10.0 / cooldown)));
        }
        support.reach = attack["range"].number(12.0);
    }
    supports.push_back(std::move(support));
}

int64_t Estimate::support_of(std::string_view building, int32_t age) const {
    const int32_t *kind = buildings.find(std::string(building));
    if (!kind || supports[size_t(*kind)].per_age.empty()) return 0;
    const std::vector<int64_t> &ages = supports[size_t(*kind)].per_age;
    // Ages past the last use the last, negative ones the first. The check for empty above keeps
    // the upper bound from falling below 0.
    return ages[size_t(std::clamp(age, 0, int32_t(ages.size()) - 1))];
}
double Estimate::reach_of(std::string_view building) const {
    const int32_t *kind = buildings.find(std::string(building));
    return kind ? supports[size_t(*kind)].reach : 0.0;
}
bool Estimate::is_keep(int32_t building) const {
    return building >= 0 && size_t(building) < keeps.size() && keeps[size_t(building)];
}

int64_t Estimate::building_rate10(int32_t kind, int32_t building, int32_t age) const {
    if (kind < 0 || kind >= tables.kinds() || building < 0 || size_t(building) >= keeps.size()) return 0;
    const bool known_age = age >= 0 && size_t(age) < tables.building_hits_by_age.size();
    return rate10(tables.amount(kind, building, true, known_age ? age : -1), tables.period[size_t(kind)]);
}
int64_t Estimate::raze_seconds(int32_t kind, int32_t building, int32_t age) const {
    const int64_t rate = building_rate10(kind, building, age);
    // Rounded up: 5000 tenths at 30 a second take 5029 / 30 = 167 seconds.
    return rate > 0 ? (building_hp10[size_t(building)] + rate - 1) / rate : NEVER;
}

Estimate::Side Estimate::side_of(const std::vector<Unit> &units) const {
    // One place for each kind, so that the groups come out by rising kind whatever the order of
    // the units. Two soldiers of 400 tenths, one at half health, make 2 heads with a pool of 600.
    std::vector<Group> kinds(hp10.size());
    for (const Unit &unit : units) {
        if (unit.type < 0 || size_t(unit.type) >= kinds.size()) continue;
        Group &group = kinds[size_t(unit.type)];
        group.kind = unit.type;
        ++group.heads;
        group.pool += std::max(
            int64_t(1), int64_t(std::round(double(hp10[size_t(unit.type)]) * std::clamp(unit.health, 0.0, 1.0))));
    }
    std::erase_if(kinds, [](const Group &group) { return group.heads == 0; });
    return kinds;
}

template <class Groups> static int64_t pool_of(const Groups &side) {
    int64_t pool = 0;
    for (const auto &group : side) pool += group.pool;
    return pool;
}
template <class Groups> static int64_t heads_of(const Groups &side) {
    int64_t heads = 0;
    for (const auto &group : side) heads += group.heads;
    return heads;
}

// Each spreads its blows over the defenders by their numbers. Divisions come after the products, kind by kind.
int64_t Estimate::damage(const Side &attackers, const Side &defenders, bool first_round) const {
    const int64_t victims = heads_of(defenders);
    if (victims == 0) return 0;
    int64_t total = 0;
    for (const Group &attacker : attackers) {
        if (first_round && tables.reach[size_t(attacker.kind)] < APPROACH_REACH_M) continue;
        int64_t blows = 0;
        for (const Group &victim : defenders)
            blows += victim.heads * dps10[size_t(attacker.kind) * hp10.size() + size_t(victim.kind)];
        // The rate is averaged over the defenders: 3 attackers who deal 30 to each of two victims
        // and 10 to a third make 70 * 3 * 2 / 3 = 140.
        int64_t dealt = blows * attacker.heads * ROUND_SECONDS / victims;
        if (splash[size_t(attacker.kind)] > PER_MILLE && victims >= CROWD)
            dealt = dealt * splash[size_t(attacker.kind)] / PER_MILLE;
        total += dealt;
    }
    return total;
}

void Estimate::take(Side &side, int64_t damage) const {
    const int64_t heads = heads_of(side);
    if (heads == 0 || damage <= 0) return;
    // Shares go by the heads from before the blow, and what exceeds a group's pool is lost. Heads
    // are then recounted from the pool, rounded up: at 400 each, 600 still field 2, but 400 only
    // 1.
    for (Group &group : side) {
        const int64_t whole = hp10[size_t(group.kind)];
        group.pool = std::max(int64_t(0), group.pool - damage * group.heads / heads);
        group.heads = (group.pool + whole - 1) / whole;
    }
}

Estimate::Result Estimate::fight(const std::vector<Unit> &own, const std::vector<Unit> &foes, int64_t own_support,
                                 int64_t foe_support) const {
    Side a = side_of(own), b = side_of(foes);
    Result result;
    result.own_hp = pool_of(a);
    result.foe_hp = pool_of(b);
    // Buildings have no pool and can't fall here. When no foes are left, their support goes on
    // until round 10, so that towers without soldiers also cost something.
    while (result.rounds < MAX_ROUNDS && pool_of(a) > 0 &&
           (pool_of(b) > 0 || (foe_support > 0 && result.rounds < SUPPORT_ROUNDS))) {
        const bool first = result.rounds++ == 0;
        // Both blows are reckoned before either is taken, else the side that strikes first would
        // face fewer blows in return.
        const int64_t to_b = damage(a, b, first) + own_support * ROUND_SECONDS,
                      to_a = damage(b, a, first) + foe_support * ROUND_SECONDS;
        take(b, to_b);
        take(a, to_a);
    }
    result.own_left = result.own_hp > 0 ? pool_of(a) * PER_MILLE / result.own_hp : 0;
    result.foe_left = result.foe_hp > 0 ? pool_of(b) * PER_MILLE / result.foe_hp : 0;
    result.margin = result.own_left - result.foe_left;
    result.win = result.own_left > 0 && result.own_left > result.foe_left;
    return result;
}
