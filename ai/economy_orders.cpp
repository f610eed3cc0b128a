/*
 * Sends a rival's orders and remembers how they fared. send checks an order against what is on
 * offer and the budget, hands it to the transport and keeps a receipt, from which shortage reads
 * what is lacking. Refusals also feed two tables that hold the step at which each entry expires:
 * retries for places and failed_sources for sources. note_sent and learn_failed_sources add the
 * sources that citizens were sent to but ended up idle.
 */
#include <algorithm>

#include "ai/economy.h"
#include "sim/realm/market.h"

static constexpr size_t RECEIPTS_KEPT = 256;
static constexpr int64_t SOURCE_RETRY_STEPS = 1800, ARMY_SHORT_STEPS = 300;
static constexpr int64_t PLACEMENT_RETRY_DECISIONS = 8;

// Returns true only if the order was accepted, and only then lowers the budget. Without a
// transport or with a blocked key it returns early and leaves no receipt.
bool RivalEconomy::send(const Command &command) {
    const int64_t key = retry_key(command);
    if (!transport.value || placement_blocked(key)) return false;

    Receipt receipt;
    receipt.step = view().step;
    receipt.command = command;
    const CommandEntry *entry = asked->command(command);
    receipt.reason = entry ? entry->reason : "not_implemented";
    if (receipt.reason.empty()) {
        const Price cost = entry->cost;
        // Each lacking resource overwrites the reason, so the last one is reported: short of both
        // food and gold, the receipt names gold.
        for (int32_t r = 0; r < RESOURCES; ++r)
            if (cost[size_t(r)] > budget[size_t(r)]) receipt.reason = not_enough(r);
        if (receipt.reason.empty()) {
            // Set before the answer comes, so a receipt can be sent and still carry a reason for
            // refusal.
            receipt.sent = true;
            receipt.reason = transport.value->order(player, command).reason;
        }
        if (receipt.reason.empty()) {
            for (int32_t r = 0; r < RESOURCES; ++r) budget[size_t(r)] -= cost[size_t(r)];
            if (command.type == Action::GATHER && command.site.right()) ++site_sent[int32_t(*command.site)];
        }
    }
    const std::string reason = receipt.reason;
    receipts.push_back(std::move(receipt));
    if (receipts.size() > RECEIPTS_KEPT) receipts.erase(receipts.begin());
    if (reason.empty()) return true;

    note_placement_refusal(key, reason);
    if (command.type == Action::GATHER && (reason == "invalid_command" || reason == "unreachable") &&
        level_row["learn_refused_sources"].boolean()) {
        const bool site = command.site.right();
        const Job source{-1, site ? Job::Field::SITE : Job::Field::FOREST_CELL,
                         int32_t(site ? *command.site : command.forest_cell.or_else(-1))};
        // Refused at step 5000, a source is left alone until step 6800. The resource of -1 does no
        // harm, as the key is made of field and target.
        failed_sources[source_key(source)] = view().step + SOURCE_RETRY_STEPS;
    }
    return false;
}

void RivalEconomy::note_sent(const RivalView::Unit &citizen, const Job &destination, bool mark, bool keeps) {
    const UnitKey key = key_of(citizen.ref);
    if (keeps && destination) pending_jobs[key] = destination;
    if (mark) ordered_now[key] = true;
    if (destination.field == Job::Field::SITE || destination.field == Job::Field::FOREST_CELL)
        last_sent[key] = {source_key(destination), view().step};
}

// Returns the resource that the kept receipts name most often, or -1. It takes at least 5 of them;
// a recent shortage of the army adds 5 and so is enough alone.
int32_t RivalEconomy::shortage() const {
    std::array<int32_t, RESOURCES> lacking{};
    for (const Receipt &receipt : receipts)
        for (int32_t r = 0; r < RESOURCES; ++r) lacking[size_t(r)] += receipt.reason == not_enough(r);
    if (army_short >= 0 && level_row["army_fallback"].boolean() && view().step - army_short_step <= ARMY_SHORT_STEPS)
        lacking[size_t(army_short)] += 5;
    const auto most = std::max_element(lacking.begin(), lacking.end());
    return *most > 4 ? int32_t(most - lacking.begin()) : -1;
}

bool RivalEconomy::source_failed(const Job &source) const { return failed_sources.get(source_key(source)) > view().step; }

// Neither failed nor full. Else the nearest mine, once it is full, would keep everybody from the next one.
bool RivalEconomy::workable(const Job &source) const {
    return !source_failed(source) && !placement_blocked(work_key(source.field, source.target));
}

// Rebuilds last_sent and stranded from the citizens in view, so those who are gone drop out. A
// citizen found idle after his order marks its source as failed, unless he was stranded already,
// and loses his job so that assign_jobs finds another.
void RivalEconomy::learn_failed_sources() {
    if (opening()) return;
    const int64_t now = view().step;
    OrderedMap<UnitKey, LastSent> still;
    OrderedMap<UnitKey, bool> still_stranded;
    for (const RivalView::Unit &citizen : view().units) {
        const UnitKey key = key_of(citizen.ref);
        // Who fails twice in a row is walled in himself. One such citizen would tell the others that no source is any good.
        const bool was_stranded = stranded.contains(key);
        if (was_stranded && !citizen.gathering()) still_stranded[key] = true;
        const LastSent *sent = last_sent.find(key);
        if (!sent) continue;
        // In the step of the order itself he may still look idle, so only a later view counts.
        if (citizen.task == Task::IDLE && now > sent->step) {
            if (!was_stranded) failed_sources[sent->source] = now + SOURCE_RETRY_STEPS;
            still_stranded[key] = true;
            const Job *job = jobs.find(key);
            if (job && !job->farms()) jobs.erase(key);
        } else if (!citizen.gathering()) {  // he who gathers has arrived
            still[key] = *sent;
        }
    }
    last_sent = std::move(still);
    stranded = std::move(still_stranded);
    for (const int64_t source : failed_sources.keys())
        if (*failed_sources.find(source) <= now) failed_sources.erase(source);
}

// What an order for a place is remembered by: the kind of building or of work, and the cell or site. -1 for others.
int64_t RivalEconomy::place_key(std::string_view id, int32_t cell) const {
    // Building 3 at cell 7 gives 3 in the upper 32 bits and 7 in the lower. Without the unsigned
    // cast a negative cell would overwrite the upper half.
    return int64_t(content().buildings().index_of(id)) << 32 | uint32_t(cell);
}
int64_t RivalEconomy::work_key(Job::Field field, int32_t at) {
    // Lifts the upper half far above the indices of buildings, so that a key for work can't equal
    // one from place_key.
    static constexpr int64_t BEHIND_BUILDINGS = 1 << 20;
    return (BEHIND_BUILDINGS + int64_t(field)) << 32 | uint32_t(at);
}
int64_t RivalEconomy::retry_key(const Command &command) const {
    switch (command.type) {
        case Action::BUILD:
        case Action::WALL:
            return command.id.right() && command.cell.right() ? place_key(*command.id, int32_t(*command.cell)) : -1;
        case Action::FARM: {
            const RivalView::Building *granary = command.building.right() ? building_at(command.building->slot) : nullptr;
            return granary && granary->ref == *command.building ? work_key(Job::Field::BUILDING, granary->cell) : -1;
        }
        case Action::GATHER:
            if (command.site.right()) return work_key(Job::Field::SITE, int32_t(*command.site));
            return command.forest_cell.right() ? work_key(Job::Field::FOREST_CELL, int32_t(*command.forest_cell)) : -1;
        default: return -1;
    }
}

// The key -1 is never blocked, and a block ends at the stored step itself.
bool RivalEconomy::placement_blocked(int64_t key) const { return key >= 0 && retries.get(key) > view().step; }
void RivalEconomy::note_placement_refusal(int64_t key, std::string_view reason) {
    if (key >= 0 && (reason == "no_free_plot" || reason == "no_space")) retries[key] = view().step + retry_steps();
}
int64_t RivalEconomy::retry_steps() const { return PLACEMENT_RETRY_DECISIONS * steps_of("decision_seconds"); }
