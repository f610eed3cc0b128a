/*
 * Plays the rivals of a match directly against its World. join seats them and must run before the
 * other methods have anyone to work on. completed shows each finished step to every rival and
 * tallies the refusals of those who decided, and account reports and clears that tally.
 */
#include "ai/match_rivals.h"

#include "engine/core/state.h"
#include "sim/world.h"

// The channel keeps a pointer and a reference to world, so world must outlive this object. Seats
// are appended: a second call would add the rivals again.
void MatchRivals::join(World &world, const MatchSettings &settings) {
    channel = {&world, [&world](int32_t player, const Command &command) { return world.order(player, command); }};
    for (const RivalSeat &seat : rival_seats(settings))
        seats.push_back({std::make_unique<RivalEconomy>(seat, world.shared_content()), {}});
}

void MatchRivals::completed(const SnapshotPtr &snapshot) {
    for (Seat &seat : seats) {
        // A changed next_step is the sign that he decided in this call; otherwise there is nothing
        // new to count.
        const int64_t due = seat.rival->next_step;
        seat.rival->completed(snapshot, channel, [] { return false; });
        if (seat.rival->next_step == due) continue;
        // Receipts outlast the decision that made them, so without the check of the step old
        // refusals would be counted again.
        for (const RivalEconomy::Receipt &receipt : seat.rival->receipts)
            if (receipt.step == snapshot->step && !receipt.reason.empty())
                ++seat.refused[std::string(name_of(receipt.command.type)) + ' ' + receipt.reason];
    }
}

std::vector<Value::Dict> MatchRivals::account(const Snapshot &s) {
    std::vector<Value::Dict> rows;
    for (Seat &seat : seats) {
        const RivalEconomy &rival = *seat.rival;
        const int32_t player = rival.player;
        int64_t citizens = 0, soldiers = 0, idle = 0;
        const Content::Table &units = rival.content().units(), &kinds = rival.content().buildings();
        for (int32_t slot = 0; slot < s.unit_count(); ++slot) {
            if (!s.alive[slot] || s.owner[slot] != player) continue;
            const bool citizen = units.text(s.type[slot], "role") == "citizen";
            ++(citizen ? citizens : soldiers);
            idle += citizen && s.match.task[slot] == Task::IDLE;
        }
        Value::Dict buildings, refused;
        for (int32_t slot = 0; slot < s.buildings.count(); ++slot) {
            if (!s.buildings.working(slot) || s.buildings.owner[slot] != player || s.buildings.type[slot] < 0) continue;
            Value &count = buildings[kinds.ids[size_t(s.buildings.type[slot])]];
            count = count.integer() + 1;
        }
        for (const auto &entry : seat.refused) refused[entry.key] = entry.value;
        seat.refused.clear();
        Value::List stock;
        // All players share one flat list: with 5 resources, gold, at index 3, of player 2 is at
        // 13.
        for (int32_t r = 0; r < RESOURCES; ++r) stock.push_back(int64_t(s.match.resources[size_t(player * RESOURCES + r)]));
        Value::List workers;  // food, wood, stone, gold, iron
        // Comes from the rival's own last view, while the other counts are taken from s.
        for (const int32_t count : Jobs::work_counts(rival.view())) workers.push_back(int64_t(count));
        rows.push_back({{"seat", int64_t(player)},
                        {"age", rival.content().ages().ids[size_t(s.match.age[size_t(player)])]},
                        {"citizens", citizens},
                        {"idle", idle},
                        {"workers", std::move(workers)},
                        {"split", Value::Doubles(rival.need_split)},
                        {"soldiers", soldiers},
                        {"buildings", std::move(buildings)},
                        {"stock", std::move(stock)},
                        {"refused", std::move(refused)}});
    }
    return rows;
}

std::string MatchRivals::save(const World &world) const {
    Saved saved;
    saved.world = world.save();
    for (const Seat &seat : seats) saved.rivals.push_back(seat.rival->save());
    return save_state(saved);
}

// Needs as many seats as were saved, so join has to come first. The world is restored last, and
// only if every rival accepted his part; a fault before that leaves the world as it was.
std::string MatchRivals::restore(World &world, std::string_view bytes) {
    Saved saved;
    std::string fault = load_state(saved, bytes, 1 << 20);
    if (fault.empty() && saved.rivals.size() != seats.size()) fault = "other seats have rivals";
    for (size_t i = 0; i < seats.size() && fault.empty(); ++i) fault = seats[i].rival->restore(saved.rivals[i]);
    return fault.empty() ? world.restore(saved.world) : fault;
}
