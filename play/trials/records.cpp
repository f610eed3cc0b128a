/*
 * Turns what the match answers into plain values that can be written as JSON. The larger records
 * are built from the smaller ones, so a Ref or a Verdict has the same keys wherever it turns up,
 * and prices and lists of texts go through two local helpers. Readers find the values by key, so a
 * renamed key changes the reports.
 */
#include "play/trials/records.h"

Value Records::of(Ref ref) { return Value::Dict{{"slot", ref.slot}, {"generation", ref.generation}}; }

Value Records::of(const std::vector<Ref> &refs) {
    Value::List list;
    for (const Ref ref : refs) list.push_back(of(ref));
    return list;
}

Value Records::of(Verdict verdict) { return Value::Dict{{"ok", verdict.ok()}, {"reason", verdict.reason}}; }

// The keys of the first block are there for every kind of event. Trades and shots add their own,
// so a reader must look at kind before asking for those.
Value Records::of(const StepEvent &event) {
    const Event &raw = event.raw;
    Value::Dict row{{"kind", name_of(event.kind)}, {"step", event.step},           {"player", event.player},
                    {"position", event.position},  {"subject", of(event.subject)}, {"target", of(event.target)},
                    {"amount", event.amount},      {"id", raw.id},                 {"reason", raw.reason},
                    {"cells", raw.cells}};
    if (event.kind == EventKind::TRADE) row["resource"] = raw.resource, row["buy"] = raw.buy, row["gold"] = raw.gold;
    if (event.kind == EventKind::SHOT) {
        // For a shot, from repeats position and weapon repeats id, so that both ends and the
        // weapon can be read without knowing the common keys.
        row["from"] = event.position;
        row["to"] = raw.to;
        row["due_step"] = raw.due_step;
        row["weapon"] = raw.id;
        row["source_kind"] = raw.from_building ? "building" : "unit";
        row["source_height"] = raw.source_height;
        row["target_height"] = raw.target_height;
    }
    return row;
}

static Value listed(const std::vector<std::string> &texts) { return Value::List(texts.begin(), texts.end()); }
static Value priced(const Price &price) {
    Value::List list;
    for (const float amount : price) list.push_back(double(amount));
    return list;
}

Value Records::of(const CommandEntry &entry) {
    Value::Dict row{{"type", name_of(entry.type)}, {"id", entry.id},         {"cost", priced(entry.cost)},
                    {"time", entry.time},          {"reason", entry.reason}, {"available", entry.available()}};
    if (entry.type == Action::ADVANCE) {
        row["needs"] = Value::Dict{{"need", entry.need}, {"have", entry.have}, {"kinds", listed(entry.kinds)}};
        row["advancing"] = entry.advancing;
    }
    if (entry.type == Action::REARM) row["from"] = entry.from, row["from_units"] = listed(entry.from_units), row["to"] = entry.to;
    if (entry.type == Action::BELL) row["clear"] = entry.clear;
    return row;
}

Value Records::of(const PlacementVerdict &verdict) {
    Value::List verdicts, costs;
    // Both lists keep the order of the verdict they are copied from, so entries can still be
    // matched by index.
    for (const Verdict cell : verdict.verdicts) verdicts.push_back(of(cell));
    for (const Price &cost : verdict.costs) costs.push_back(priced(cost));
    return Value::Dict{{"ok", verdict.ok()},    {"reason", verdict.reason}, {"cells", verdict.cells},  {"verdicts", std::move(verdicts)},
                       {"costs", std::move(costs)}, {"cost", priced(verdict.cost)}, {"anchor", verdict.anchor}};
}

Value Records::of(const PickResult &picked) {
    // Indexed by the number of picked.kind: the names must stand in the order of that enum, and a
    // kind added there needs a name here, or the lookup reads past the array.
    constexpr const char *KINDS[] = {"none", "unit", "building", "site", "forest"};
    return Value::Dict{{"kind", KINDS[size_t(picked.kind)]}, {"slot", picked.slot},     {"generation", picked.generation},
                       {"cell", picked.cell},                {"reason", picked.reason}};
}
