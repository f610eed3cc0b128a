/*
 * Throws random orders, sensible and absurd ones, at four matches of two sides on four kinds of
 * map, to see that none of them breaks the world. In each step both sides may send a few orders,
 * which are turned into values and parsed again before the match gets them; then the world moves
 * on by one step. From time to time the match is saved and loaded into a second world, and both
 * must still be equal after running on side by side. The draws of a match come from one seeded
 * generator, so the seed in a failure message is enough to play it again.
 */
#include <limits>
#include <random>

#include "mapgen/generator.h"
#include "small_match.h"

namespace {

// Sides that order whatever comes to their mind: things that make sense, and things that no honest player could send.
class Players {
public:
    explicit Players(uint32_t seed) : draw(seed) {}

    // One order in ten is sent as it came to mind. For the others they look for something that the match allows, and each
    // kind of order is as likely as any other.
    Command order(const World &w, int32_t player) {
        // UNKNOWN itself can be drawn too, since below leaves out its end. The kind is drawn once,
        // outside the loop, so that kinds which are hard to fulfil are not crowded out by easy
        // ones.
        const Action wanted = Action(below(int(Action::UNKNOWN) + 1));
        const bool wild = chance(0.1);
        Command c;
        // Each try starts from an empty command. After 25 failures the last one is sent although
        // the match will refuse it, so more than the wild tenth can be refused.
        for (int tries = 0; tries < 25; ++tries) {
            c = {};
            c.type = wanted;
            select(w, player, c);
            // The first fitting row is taken at once and each later one replaces it with a chance
            // of 0.3. Of three fitting rows the first is kept in 49 cases of 100, the second in 21
            // and the third in 30.
            for (const CommandEntry &row : w.commands_for(player, c))
                if (row.type == wanted && row.available() && !row.id.empty() && (!c.id.given() || chance(0.3))) c.id = row.id;
            if (!c.id.given() && chance(0.7)) c.id = any_id(w);
            fill(w, player, c);
            if (wild || w.check_order(player, c).ok()) break;
        }
        return c;
    }
    bool chance(double share) { return std::uniform_real_distribution<>()(draw) < share; }
    // The end is left out. Zero or less gives 0 and draws nothing, so whoever uses the result as
    // an index has to know that the list is not empty.
    int32_t below(int32_t end) { return end > 0 ? std::uniform_int_distribution<int32_t>(0, end - 1)(draw) : 0; }

    // More of everything, so that more can happen.
    void enrich(World &w) {
        for (float &amount : w.match_state.resources) amount += 2000;
        for (int32_t player = 0; player < 2; ++player) {
            const Content::Table &units = w.content().units(), &buildings = w.content().buildings();
            // Only each eighth try may spawn somebody, which makes at most 20 units for a side in
            // one call. The count of living units is looked at every time, so this loop adds
            // nobody once more than 120 are alive.
            for (int tries = 0; tries < 160; ++tries) {
                const int32_t kind = below(int(units.ids.size()));
                const Vec2 at = place(w);
                const std::string rig = std::string(units.row(kind)["rig_kind"].text());
                if (!w.on_map(at) || w.alive_count() > 120) continue;
                const int32_t cell = w.cell_at(at);
                const bool fits = rig == "plane" || (rig == "ship" ? w.generated_map->terrain[size_t(cell)] == MapData::DEEP : w.passable(at));
                if (fits && tries % 8 == 0) w.spawn(player, kind, w.centre(cell));
            }
            for (int tries = 0; tries < 80; ++tries) {
                const std::string id = std::string(buildings.ids[size_t(below(int(buildings.ids.size())))]);
                const Vec2 at = place(w);
                if (!w.on_map(at) || id == "wall" || id == "gate") continue;
                const PlacementVerdict verdict = w.can_place(player, id, w.cell_at(at));
                const Value &size = buildings.row(id)["cells"];
                const int32_t across = int32_t(size.at(0).number()), deep = int32_t(size.at(1).number());
                // The last cell has to lie where an unturned building would have it. On a map 64
                // cells wide, a building 3 across and 2 deep from cell 100 must end at 100 + 64 +
                // 2 = 166; turned, it would end at 229 and is left out, because only its first
                // cell is handed on below.
                bool free = verdict.ok() && verdict.cells.back() == verdict.cells.front() + (deep - 1) * w.width + across - 1;  // docks may turn
                // Buildings appear here at once, without waiting for people to leave, so no living
                // unit may have its foothold on any of the cells.
                for (const int32_t cell : verdict.cells)
                    for (int32_t slot = 0; slot < w.slot_count(); ++slot)
                        free = free && !(w.alive[size_t(slot)] && w.cell_at(w.movement.foothold(w, slot)) == cell);
                if (free) w.add_content_building(player, id, verdict.cells.front());
            }
        }
    }

private:
    // Every helper moves this one generator on, so one draw more or less changes all that follows
    // for a seed. The standard leaves the method of the distributions open: a seed plays the same
    // match only with the same standard library.
    std::minstd_rand draw;

    void select(const World &w, int32_t player, Command &c) {
        // About 28 orders in 100 name buildings alone (0.35 times 0.8), 7 name buildings and are
        // also given the unit search, and 65 get only the unit search.
        if (chance(0.35)) {
            c.building = building(w, player);
            if (chance(0.2)) c.also = std::vector<Ref>{building(w, player), building(w, player)};
            if (chance(0.8)) return;
        }
        std::vector<Ref> units;
        const bool one_kind = chance(0.7);
        int32_t kind = -1;
        // The walk begins at a random slot and goes round once, so that low slots are not
        // preferred: of 10 slots, starting at 7, it sees 7, 8, 9, 0 and so on to 6. Without slots
        // the body is never entered, and nothing is divided by zero.
        for (int32_t i = 0, from = below(w.slot_count()); i < w.slot_count() && int(units.size()) < 12; ++i) {
            const int32_t slot = (from + i) % w.slot_count();
            if (!w.alive[size_t(slot)] || (w.owner[size_t(slot)] != player && !chance(0.0002))) continue;
            if (one_kind && kind >= 0 && w.type[size_t(slot)] != kind) continue;
            kind = w.type[size_t(slot)];
            units.push_back(w.ref(slot));
            if (chance(0.2)) break;
        }
        // The slot lies between -2 and one past the slot count, so references just outside both
        // ends occur.
        if (chance(0.005)) units.push_back({below(w.slot_count() + 4) - 2, below(3)});
        if (chance(0.005)) units.insert(units.end(), units.begin(), units.end());
        c.units = std::move(units);
    }
    Ref building(const World &w, int32_t player) {
        const Buildings &b = w.building_state;
        if (chance(0.01)) return {below(b.count() + 2) - 1, 1};
        // Normally only the player's own buildings that train something are fitting, as most
        // orders to a building need one. These two draws let in the other kinds and the other
        // owners.
        const bool any = chance(0.2), foreign = chance(0.02);
        std::vector<Ref> fitting;
        for (int32_t slot = 0; slot < b.count(); ++slot)
            if (b.alive[size_t(slot)] && (foreign || b.owner[size_t(slot)] == player) &&
                (any || w.content().buildings().row(b.type[size_t(slot)])["trains"].at(0).text() != ""))
                fitting.push_back({slot, b.generation[size_t(slot)]});
        return fitting.empty() ? Ref{} : fitting[size_t(below(int(fitting.size())))];
    }
    Ref unit(const World &w) {
        const int32_t slot = below(w.slot_count());
        return w.slot_count() ? w.ref(slot) : Ref{};
    }
    Vec2 place(const World &w) {
        // NaN fails every comparison, 3e9 does not fit into 32 bits, and -0.5 becomes 0 when it is
        // cut to a whole number, although it lies outside the map.
        constexpr float ODD[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), -1e30f, 3e9f, -0.5f};
        if (chance(0.01)) return {ODD[below(5)], ODD[below(5)]};
        const Vec2 near = w.slot_count() && chance(0.6) ? w.position(below(w.slot_count())) : Vec2{float(w.map_size) / 2, float(w.map_size) / 2};
        const float reach = chance(0.5) ? 12.0f : float(w.map_size);
        // The factor runs from -1 to 1 in steps of a thousandth. From the middle of a map of size
        // 512 the long reach gives -256 to 768, so many places miss the map.
        return near + Vec2{reach * (float(below(2001)) / 1000 - 1), reach * (float(below(2001)) / 1000 - 1)};
    }
    int64_t number(int32_t end) {
        // The low 32 bits of 1 << 33 are all zero, as are the low 16 bits of 65536: a careless
        // cast would make a valid index 0 of them.
        constexpr int64_t ODD[] = {-1, -7, std::numeric_limits<int64_t>::max(), std::numeric_limits<int64_t>::min(), int64_t(1) << 33, 65536};
        return chance(0.01) ? ODD[below(6)] : below(end);
    }
    std::string any_id(const World &w) {
        const Content::Table *tables[] = {&w.content().units(), &w.content().buildings(), &w.content().technologies()};
        const Content::Table &table = *tables[below(3)];
        return std::string(table.ids[size_t(below(int(table.ids.size())))]);
    }
    // Fields are filled with little regard to the kind of order, so most orders carry some that do
    // not belong to them.
    void fill(const World &w, int32_t player, Command &c) {
        const Vec2 at = place(w);
        const int32_t cell = w.on_map(at) ? w.cell_at(at) : 0;
        if (chance(0.95)) c.position = at;
        if (chance(0.3)) c.formation = number(3);
        if (chance(0.2)) c.facing = place(w);
        if (chance(0.9)) c.cell = chance(0.98) ? cell : number(w.cell_count() * 2);
        c.from = cell;
        // The end lies up to eight cells along the row or down the column. It is not held to the
        // map, so a line near the edge can run over it.
        c.to = chance(0.9) ? cell + below(9) * (chance(0.5) ? 1 : w.width) : number(w.cell_count());
        const bool site = c.type == Action::GATHER || chance(0.1);
        if (site && chance(0.5)) c.site = number(int32_t(w.match_state.site_position.size()) + 1);
        else if (site) c.forest_cell = number(w.cell_count());
        if (chance(0.9)) {
            const bool at_building = c.type == Action::TRADE_ROUTE || chance(0.3);
            c.target = TargetRef{at_building ? TargetRef::Kind::BUILDING : TargetRef::Kind::UNIT,
                                 at_building ? building(w, below(w.player_count)) : unit(w)};
        }
        if (c.type == Action::LOAD || chance(0.05))
            for (int tries = 0; tries < 40; ++tries) {
                c.ship = unit(w);
                const int32_t slot = c.ship->slot;
                if (slot >= 0 && w.owner[size_t(slot)] == player && w.type[size_t(slot)] < int(w.sea.capacity.size()) &&
                    w.sea.capacity[size_t(w.type[size_t(slot)])] > 0)
                    break;
            }
        if (!c.building.given() && chance(c.type == Action::HELP || c.type == Action::FARM || c.type == Action::MOVE_IN ? 0.95 : 0.1))
            c.building = building(w, player);
        if (c.type == Action::RALLY && chance(0.3)) c.granary = building(w, player);
        if (c.type == Action::RALLY && chance(0.3)) c.foundation = building(w, player);
        if (c.type == Action::CANCEL && chance(0.5)) c.cancel_foundation = true;
        constexpr const char *STANCES[] = {"aggressive", "defensive", "hold_ground", "no_attack", "wild"};
        constexpr const char *ATTRIBUTES[] = {"hit_points", "attack", "armour", "speed", "range", "hit_points", "luck"};
        c.stance = std::string(STANCES[below(5)]);
        c.attribute = std::string(ATTRIBUTES[below(7)]);
        if (chance(0.3)) c.unit = any_id(w);
        if (chance(0.3)) c.count = number(8);
        if (chance(0.5)) c.queue_index = number(6);
        c.resource = number(6);
        c.amount = chance(0.9) ? double(below(500)) : std::numeric_limits<double>::quiet_NaN();
        if (chance(0.8)) c.clear = chance(0.5);
        if (chance(0.8)) c.buy = chance(0.5);
        c.queue = chance(0.2);
        c.run = chance(0.1);
    }
};

World match_on(const char *map, int64_t seed, int32_t first_age) {
    WorldSettings settings;
    settings.players.resize(2);
    for (SeatEntry &seat : settings.players) seat.kind = "computer", seat.start_age = first_age, seat.end_age = 9;
    settings.seed = seed;
    settings.start_age = first_age;
    settings.end_age = 9;
    settings.population_cap = 250;
    settings.reveal = "explored";
    World w = World::create(*Generator::generate({.seed = seed, .map = map, .size = 256, .sides = 2}), settings);
    w.progression.conquest_enabled = false;
    return w;
}

}  // namespace

// For hours of other matches: --gtest_filter='AnyOrders*' --gtest_shuffle --gtest_repeat=1000
TEST(AnyOrders, never_break_a_match) {
    constexpr const char *MAPS[] = {"continental", "coast", "islands", "plains"};
    for (int part = 0; part < 4; ++part) {
        // Without shuffling, the library gives 0 here and the parts get the seeds 0 to 3. With it,
        // each repetition gets a new number, and the factor 4 keeps the parts of different
        // repetitions apart: 1 gives 4 to 7.
        const int seed = testing::UnitTest::GetInstance()->random_seed() * 4 + part;
        SCOPED_TRACE(seed);
        Players players{uint32_t(seed)};
        // As 7 and 10 have no common divisor, ten seeds in a row start in ten different ages: 0,
        // 7, 4, 1 and so on.
        World w = match_on(MAPS[part], seed, seed * 7 % 10);
        for (int step = 1; step <= 500; ++step) {
            if (step % 100 == 1) players.enrich(w);
            for (int32_t player = 0; player < 2; ++player)
                for (int i = players.below(3); i > 0; --i) {
                    const Command order = players.order(w, player);
                    // A match that is given up would have little left to test, and frequent
                    // deleting would empty it.
                    if (order.type != Action::RESIGN && (order.type != Action::DELETE || players.chance(0.05)))
                        w.order(player, Command::parse(order.to_value()));
                }
            w.step();
            if (step % 250 != 0) continue;
            World loaded(2, 1, w.shared_content());
            ASSERT_EQ(loaded.restore(w.save()), "") << "step " << step;
            // The original runs on too and keeps these steps, so after step 250 the world is 30
            // steps ahead of the counter.
            for (int i = 0; i < 30; ++i) loaded.step(), w.step();
            ASSERT_EQ(loaded.state_hash(), w.state_hash()) << "a loaded match goes another way after step " << step;
        }
    }
}
