#include "play/trials/records.h"

Value Records::of(Ref ref) { return Value::Dict{{"slot", ref.slot}, {"generation", ref.generation}}; }

Value Records::of(const std::vector<Ref> &refs) {
    Value::List list;
    for (const Ref ref : refs) list.push_back(of(ref));
    return list;
}

Value Records::of(Verdict verdict) { return Value::Dict{{"ok", verdict.ok()}, {"reason", verdict.reason}}; }

Value Records::of(const StepEvent &event) {
    return Value::Dict{{"kind", name_of(event.kind)},   {"step", event.step},           {"player", event.player},
                       {"position", event.position},    {"subject", of(event.subject)}, {"target", of(event.target)},
                       {"amount", event.amount},        {"id", event.raw.id},           {"reason", event.raw.reason}};
}

static Value priced(const Price &price) {
    Value::List list;
    for (const float amount : price) list.push_back(double(amount));
    return list;
}

Value Records::of(const CommandEntry &entry) {
    Value::Dict row{{"type", name_of(entry.type)}, {"id", entry.id},         {"cost", priced(entry.cost)},
                    {"time", entry.time},          {"reason", entry.reason}, {"available", entry.available()}};
    if (entry.type == Action::ADVANCE) row["need"] = entry.need, row["have"] = entry.have, row["advancing"] = entry.advancing;
    if (entry.type == Action::REARM) row["from"] = entry.from, row["to"] = entry.to;
    if (entry.type == Action::BELL) row["clear"] = entry.clear;
    return row;
}

Value Records::of(const PlacementVerdict &verdict) {
    Value::List verdicts, costs;
    for (const Verdict cell : verdict.verdicts) verdicts.push_back(of(cell));
    for (const Price &cost : verdict.costs) costs.push_back(priced(cost));
    return Value::Dict{{"ok", verdict.ok()},    {"reason", verdict.reason}, {"cells", verdict.cells},  {"verdicts", std::move(verdicts)},
                       {"costs", std::move(costs)}, {"cost", priced(verdict.cost)}, {"anchor", verdict.anchor}};
}

Value Records::of(const PickResult &picked) {
    constexpr const char *KINDS[] = {"", "unit", "building", "site", "forest"};
    return Value::Dict{{"kind", KINDS[size_t(picked.kind)]}, {"slot", picked.slot},     {"generation", picked.generation},
                       {"cell", picked.cell},                {"reason", picked.reason}};
}
