/*
 * Puts the scripted seat's commands to the rival channel and keeps the books on them. dispatch
 * turns away repeated labels, then files the answer in the counters, the ledger and the per-unit
 * intents, while observe gathers the refusals that come later as step events. choice only asks the
 * world's menu and orders nothing, though it counts what was unavailable. report turns these books
 * into one dictionary.
 */
#include "play/trials/opening_orders.h"

#include "play/trials/records.h"
#include "sim/world.h"

Verdict OpeningOrders::dispatch(const RivalChannel &channel, const Snapshot &s, const Command &command, const std::string &label) {
    // Labels count within one step only, so the first order of a new step empties the set. A
    // repeated label reaches neither the channel nor the ledger.
    if (s.step != last_step) last_step = s.step, sent.clear();
    if (!sent.insert(label).second) return {"policy_duplicate"};
    const Verdict verdict = channel.order(PLAYER, command);
    if (verdict.ok()) ++accepted;
    else ++refused, ++reasons[std::string(verdict.reason)];
    ledger.push_back({s.step, label, command, std::string(verdict.reason)});
    // A refused order leaves the unit's earlier intent standing.
    if (verdict.ok())
        for (const Ref unit : command.unit_refs()) intents[key(unit)] = {s.step, command};
    return verdict;
}

void OpeningOrders::observe(const Snapshot &s) {
    for (const StepEvent &event : s.events)
        if (event.kind == EventKind::REFUSED && event.player == PLAYER) boundary_refusals.push_back(event);
}

CommandEntry OpeningOrders::choice(const RivalChannel &channel, Command asked, Action action, std::string_view id) {
    asked.type = action;
    if (!id.empty()) asked.id = std::string(id);
    const std::optional<CommandEntry> offered = channel.world->command_entry(PLAYER, asked);
    CommandEntry entry;
    // An action the menu doesn't list still gets an entry with a reason, which callers can write
    // down.
    if (offered) entry = *offered;
    else entry.type = action, entry.id = id, entry.reason = "command_not_offered";
    if (!entry.available())
        ++unavailable_choices[std::string(name_of(action)) + ":" + std::string(id) + ":" + std::string(entry.reason)];
    return entry;
}

static Value counted(const OrderedMap<std::string, int32_t> &counts) {
    Value::Dict dict;
    for (const auto &entry : counts) dict[entry.key] = entry.value;
    return dict;
}

Value::Dict OpeningOrders::report() const {
    Value::List late, attempts;
    for (const StepEvent &event : boundary_refusals) late.push_back(Records::of(event));
    // An order sent at step 40 is listed with application step 41.
    for (const Attempt &a : ledger)
        attempts.push_back(Value::Dict{{"step", a.step},
                                       {"application_step", a.step + 1},
                                       {"label", a.label},
                                       {"command", a.command.to_value()},
                                       {"ok", a.reason.empty()},
                                       {"reason", a.reason}});
    return {{"accepted_for_boundary", accepted},
            {"immediate_refused", refused},
            {"immediate_reasons", counted(reasons)},
            {"unavailable_public_choices_not_attempted_orders", counted(unavailable_choices)},
            {"boundary_refusals", std::move(late)},
            {"ordered_attempts", std::move(attempts)},
            {"delivery_note", "Acceptance only; actual delivery/milestones are snapshot/events. No attempted count is a delivered count."}};
}
