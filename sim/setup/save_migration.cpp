/*
 * Lifts a world read from a first-version save to today's ladder of ages and today's tables.
 * world() renumbers ages, widens columns, scales health and then takes over what follows from the
 * content; finish() rebuilds what is derived from all that. world() may run only once on a save,
 * since ages that are already new would be moved again.
 */
#include "sim/setup/save_migration.h"

#include <algorithm>

#include "sim/world.h"

namespace SaveMigration {

int32_t age(int32_t old) {
    // Indexed by the old age: 0 becomes 1 and 7 becomes 9, which leaves 0 and 8 to the new ages.
    // -1 and anything from 8 up pass unchanged.
    static constexpr int32_t PRESENT[] = {1, 2, 3, 4, 5, 6, 7, 9};  // "prehistoric" and "modern" are new
    return old >= 0 && old < int32_t(std::size(PRESENT)) ? PRESENT[old] : old;
}

// A document that says nothing counts as one of eight ages.
bool counts_old_ages(const Value &document) { return document["ages"].number(8) < double(AGES); }

// Rows of `before` entries become rows of `now`; what is new is 0.
template <class T> static void widen(std::vector<T> &column, int32_t before, int32_t now) {
    // With 3 entries before and 5 now, a b c d e f becomes a b c 0 0 d e f 0 0. Entries keep their
    // index within the row, so this holds only while new content is added at the end.
    if (before <= 0 || now <= before) return;
    const size_t rows = column.size() / size_t(before);
    std::vector<T> wide(rows * size_t(now));
    for (size_t row = 0; row < rows; ++row)
        std::copy_n(column.begin() + ptrdiff_t(row * size_t(before)), before, wide.begin() + ptrdiff_t(row * size_t(now)));
    column = std::move(wide);
}

void world(World &old, const World &present) {
    MatchState &m = old.match_state;
    for (int32_t &side : m.age) side = age(side);
    for (SeatEntry &seat : m.players) seat.start_age = age(seat.start_age), seat.end_age = age(seat.end_age);
    const int32_t technologies = present.match_state.technology_count;
    // The old count is the length of a row, so it may be raised only after the column is widened.
    // The same goes for the two counts below.
    widen(m.technologies, m.technology_count, technologies);
    m.technology_count = std::max(m.technology_count, technologies);
    for (int32_t &look : old.building_state.look) look = age(look);

    UnitImprovements &improved = old.unit_improvements;
    const UnitImprovements &now = present.unit_improvements;
    widen(improved.points, improved.unit_count * UnitImprovements::ATTRIBUTES, now.unit_count * UnitImprovements::ATTRIBUTES);
    improved.unit_count = std::max(improved.unit_count, now.unit_count);
    widen(improved.rearmed, improved.rearm_count, now.rearm_count);
    improved.rearm_count = std::max(improved.rearm_count, now.rearm_count);

    // Half dead then is half dead now.
    const std::vector<float> hp = old.combat_tables.hp;
    const size_t units = std::min(old.health.size(), old.type.size());
    for (size_t i = 0; i < units; ++i) {
        const int32_t kind = old.type[i];
        // Units of a kind that either table lacks, or that had no health, keep their number.
        // Otherwise 60 of 120 becomes 100 where the kind now has 200.
        if (kind < 0 || size_t(kind) >= hp.size() || kind >= present.combat_tables.kinds() || !(hp[kind] > 0.0f)) continue;
        old.health[i] = float(double(old.health[i]) * double(present.combat_tables.hp[kind]) / double(hp[kind]));
    }
    // From here on, what the content determines is taken from the present match instead of being
    // converted.
    old.combat_tables = present.combat_tables;
    old.economy.citizen = present.economy.citizen;
    old.economy.population_cost = present.economy.population_cost;
    old.sea.ship = present.sea.ship;
    old.sea.fisher = present.sea.fisher;
    old.sea.submarine = present.sea.submarine;
    old.sea.capacity = present.sea.capacity;
    old.sea.fish_rate = present.sea.fish_rate;
    old.sky.plane = present.sky.plane;
    old.sky.sortie = present.sky.sortie;
    old.sky.rearm = present.sky.rearm;
    old.progression.effects = present.progression.effects;
}

void finish(World &w) {
    // Comes before the sides' effects are compiled, which world() has replaced with those of the
    // present match.
    w.unit_improvements.setup(w);
    for (int32_t p = 0; p < w.player_count; ++p) w.progression.effects.compile_player(w, p);
}

}  // namespace SaveMigration
