#include "sim/orders/command.h"

#include "engine/core/numbers.h"

static constexpr std::string_view ACTIONS[] = {
    "move", "attack_move", "patrol", "attack", "stop", "stance", "gather", "build", "wall", "help", "farm",
    "move_in", "move_out", "bell", "train", "research", "advance", "rearm", "improve", "cancel", "rally",
    "delete", "resign", "load", "unload", "tribute", "gate", "explore", "guard", "trade", "trade_route"};
static_assert(std::size(ACTIONS) == size_t(Action::UNKNOWN));

std::string_view name_of(Action action) { return action < Action::UNKNOWN ? ACTIONS[size_t(action)] : ""; }

Action action_of(std::string_view name) {
    for (size_t i = 0; i < std::size(ACTIONS); ++i)
        if (ACTIONS[i] == name) return Action(i);
    return Action::UNKNOWN;
}

namespace {

template <class T> Given<T> wrong() {
    Given<T> result;
    result.state = Given<T>::State::WRONG;
    return result;
}

int32_t slot_number(const Value &value) {
    if (const int64_t *whole = value.as<int64_t>()) return *whole < 0 || *whole > INT32_MAX ? -1 : int32_t(*whole);
    return value.is_number() ? int32_t(trunc_clamped(value.number(), -1, INT32_MAX)) : -1;
}

Ref ref_of(const Value &value) { return {slot_number(value["slot"]), slot_number(value["generation"])}; }

template <class T> Given<T> plain(const Value &value) {
    const T *found = value.as<T>();
    return found ? Given<T>(*found) : wrong<T>();
}
Given<double> number(const Value &value) { return value.is_number() ? Given<double>(value.number()) : wrong<double>(); }
Given<Ref> reference(const Value &value) {
    return value.is<Value::Dict>() ? Given<Ref>(ref_of(value)) : wrong<Ref>();
}
Given<std::vector<Ref>> references(const Value &value) {
    if (!value.is<Value::List>()) return wrong<std::vector<Ref>>();
    std::vector<Ref> refs;
    refs.reserve(value.list().size());
    for (const Value &entry : value.list()) refs.push_back(ref_of(entry));
    return refs;
}
// A document has no points, so two numbers in a list are one.
Given<Vec2> point(const Value &value) {
    if (const Vec2 *at = value.as<Vec2>()) return *at;
    const Value::List &pair = value.list();
    if (pair.size() != 2 || !pair[0].is_number() || !pair[1].is_number()) return wrong<Vec2>();
    return Vec2{float(pair[0].number()), float(pair[1].number())};
}
Given<TargetRef> target_ref(const Value &value) {
    if (!value.is<Value::Dict>()) return wrong<TargetRef>();
    const std::string &kind = value["kind"].text();
    using Kind = TargetRef::Kind;
    return TargetRef{kind == "unit" ? Kind::UNIT : kind == "building" ? Kind::BUILDING : Kind::OTHER, ref_of(value)};
}
bool truth(const Value &value) {
    if (const bool *set = value.as<bool>()) return *set;
    return value.is_number() && value.number() != 0.0;
}

Value to_value(Ref ref) { return Value::Dict{{"slot", int64_t(ref.slot)}, {"generation", int64_t(ref.generation)}}; }
Value to_value(const std::vector<Ref> &refs) {
    Value::List list;
    for (const Ref ref : refs) list.push_back(to_value(ref));
    return list;
}
Value to_value(const TargetRef &target) {
    using Kind = TargetRef::Kind;
    return Value::Dict{{"kind", target.kind == Kind::UNIT ? "unit" : target.kind == Kind::BUILDING ? "building" : ""},
                       {"slot", int64_t(target.ref.slot)},
                       {"generation", int64_t(target.ref.generation)}};
}
template <class T> Value to_value(const T &value) { return Value(value); }

}  // namespace

Command Command::parse(const Value &value) {
    Command c;
    for (const Value::Entry &entry : value.dict()) {
        const std::string &key = entry.key;
        const Value &v = entry.value;
        if (key == "type") c.type = action_of(v.text());
        else if (key == "units") c.units = references(v);
        else if (key == "building") c.building = reference(v);
        else if (key == "also") c.also = references(v);
        else if (key == "position") c.position = point(v);
        else if (key == "formation") c.formation = plain<int64_t>(v);
        else if (key == "facing") c.facing = point(v);
        else if (key == "target") c.target = target_ref(v);
        else if (key == "ship") c.ship = reference(v);
        else if (key == "granary") c.granary = reference(v);
        else if (key == "foundation") {
            // A truth value cancels a foundation, a reference sends trained units to one.
            if (v.is<bool>()) c.cancel_foundation = plain<bool>(v);
            else c.foundation = reference(v);
        } else if (key == "id") c.id = plain<std::string>(v);
        else if (key == "stance") c.stance = plain<std::string>(v);
        else if (key == "attribute") c.attribute = plain<std::string>(v);
        else if (key == "unit") c.unit = plain<std::string>(v);
        else if (key == "cell") c.cell = plain<int64_t>(v);
        else if (key == "from") c.from = plain<int64_t>(v);
        else if (key == "to") c.to = plain<int64_t>(v);
        else if (key == "site") c.site = plain<int64_t>(v);
        else if (key == "forest_cell") c.forest_cell = plain<int64_t>(v);
        else if (key == "count") c.count = plain<int64_t>(v);
        else if (key == "queue_index") c.queue_index = plain<int64_t>(v);
        else if (key == "resource") c.resource = plain<int64_t>(v);
        else if (key == "amount") c.amount = number(v);
        else if (key == "clear") c.clear = plain<bool>(v);
        else if (key == "buy") c.buy = plain<bool>(v);
        else if (key == "queue") c.queue = truth(v);
        else if (key == "run") c.run = truth(v);
    }
    return c;
}

Value Command::to_value() const {
    Value::Dict dict;
    dict["type"] = name_of(type);
    const auto put = [&](const char *key, const auto &given) {
        if (given.given()) dict[key] = given.right() ? ::to_value(*given) : Value();  // null is of no key's kind
    };
    put("units", units);
    put("building", building);
    put("also", also);
    put("position", position);
    put("formation", formation);
    put("facing", facing);
    put("target", target);
    put("ship", ship);
    put("granary", granary);
    put("foundation", foundation);
    if (cancel_foundation.given()) put("foundation", cancel_foundation);
    put("id", id);
    put("stance", stance);
    put("attribute", attribute);
    put("unit", unit);
    put("cell", cell);
    put("from", from);
    put("to", to);
    put("site", site);
    put("forest_cell", forest_cell);
    put("count", count);
    put("queue_index", queue_index);
    put("resource", resource);
    put("amount", amount);
    put("clear", clear);
    put("buy", buy);
    if (queue) dict["queue"] = true;
    if (run) dict["run"] = true;
    return dict;
}
