/*
 * Turns a loose Value into a Command and back. Both directions walk the same table, each_key, so a
 * key added there is both read and written. A key of the wrong kind doesn't stop the parsing: it
 * is marked as wrong, and whoever uses the order decides what follows from that.
 */
#include "sim/orders/command.h"

#include "engine/core/numbers.h"

namespace {

// The value stays at its default, so unit_refs gives an empty list for a wrong "units".
template <class T> Given<T> wrong() {
    Given<T> result;
    result.state = Given<T>::State::WRONG;
    return result;
}

int32_t slot_number(const Value &value) {
    // The range is checked before the cast: 3000000000 becomes -1 instead of wrapping round to
    // some other number.
    if (const int64_t *whole = value.as<int64_t>()) return *whole < 0 || *whole > INT32_MAX ? -1 : int32_t(*whole);
    return value.is_number() ? int32_t(trunc_clamped(value.number(), -1, INT32_MAX)) : -1;
}

Ref ref_of(const Value &value) { return {slot_number(value["slot"]), slot_number(value["generation"])}; }

template <class T> void read(const Value &value, Given<T> &to) {
    const T *found = value.as<T>();
    to = found ? Given<T>(*found) : wrong<T>();
}
// Takes whole numbers as well, so an "amount" of 5 is as right as 5.5.
void read(const Value &value, Given<double> &to) {
    to = value.is_number() ? Given<double>(value.number()) : wrong<double>();
}
void read(const Value &value, Given<Ref> &to) {
    to = value.is<Value::Dict>() ? Given<Ref>(ref_of(value)) : wrong<Ref>();
}
void read(const Value &value, Given<std::vector<Ref>> &to) {
    to = value.is<Value::List>() ? Given<std::vector<Ref>>(std::vector<Ref>()) : wrong<std::vector<Ref>>();
    // An entry that is no reference is kept as slot -1 and not dropped, so the others keep their
    // places in the list.
    for (const Value &entry : value.list()) to.value.push_back(ref_of(entry));
}
// JSON has no points: a list of two numbers stands for one.
void read(const Value &value, Given<Vec2> &to) {
    const Value::List &pair = value.list();
    if (const Vec2 *at = value.as<Vec2>()) to = *at;
    else if (pair.size() != 2 || !pair[0].is_number() || !pair[1].is_number()) to = wrong<Vec2>();
    else to = Vec2{float(pair[0].number()), float(pair[1].number())};
}
void read(const Value &value, Given<TargetRef> &to) {
    const std::string &kind = value["kind"].text();
    using Kind = TargetRef::Kind;
    // An unknown kind is still a right target, of kind OTHER; only what is no dictionary is wrong.
    if (!value.is<Value::Dict>()) to = wrong<TargetRef>();
    else to = TargetRef{kind == "unit" ? Kind::UNIT : kind == "building" ? Kind::BUILDING : Kind::OTHER, ref_of(value)};
}
bool truth(const Value &value) {
    if (const bool *set = value.as<bool>()) return *set;
    // Any number but 0 is true. Text is false, even "true".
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

// The keys of an order, beside "type", "queue" and "run".
template <class C, class Visit> void each_key(C &order, Visit visit) {
    visit("units", order.units);
    visit("building", order.building);
    visit("also", order.also);
    visit("position", order.position);
    visit("formation", order.formation);
    visit("facing", order.facing);
    visit("target", order.target);
    visit("ship", order.ship);
    visit("granary", order.granary);
    visit("foundation", order.foundation);
    // The same key a second time: parse reads it into both fields and then empties one of them, so
    // that at most one is written back.
    visit("foundation", order.cancel_foundation);
    visit("id", order.id);
    visit("stance", order.stance);
    visit("attribute", order.attribute);
    visit("unit", order.unit);
    visit("cell", order.cell);
    visit("from", order.from);
    visit("to", order.to);
    visit("site", order.site);
    visit("forest_cell", order.forest_cell);
    visit("count", order.count);
    visit("queue_index", order.queue_index);
    visit("resource", order.resource);
    visit("amount", order.amount);
    visit("clear", order.clear);
    visit("buy", order.buy);
}

}  // namespace

Command Command::parse(const Value &value) {
    Command c;
    const Value::Dict &dict = value.dict();
    c.type = action_of(value["type"].text());
    c.queue = truth(value["queue"]);
    c.run = truth(value["run"]);
    each_key(c, [&](const char *key, auto &given) {
        // A missing key is left alone and stays MISSING, while a key that holds null is found and
        // becomes WRONG.
        if (const Value *found = dict.find(key)) read(*found, given);
    });
    // "foundation" is a truth value in "cancel", and a reference in "rally".
    if (value["foundation"].is<bool>()) c.foundation = {};
    else c.cancel_foundation = {};
    return c;
}

Value Command::to_value() const {
    Value::Dict dict;
    dict["type"] = name_of(type);
    each_key(*this, [&](const char *key, const auto &given) {
        // A wrong key is written as null and not left out, so that it is wrong again, and not
        // missing, when the order is parsed anew.
        if (given.given()) dict[key] = given.right() ? ::to_value(*given) : Value();  // null is wrong for every key
    });
    // Both are written only when true, since a missing key reads as false. from_queue isn't
    // written at all, so a parsed order never claims to come from a unit's queue.
    if (queue) dict["queue"] = true;
    if (run) dict["run"] = true;
    return dict;
}
