#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/value.h"
#include "sim/orders/order_kind.h"
#include "sim/types.h"

// One key of an order as it came: missing, of the wrong kind, or a value. Parsing never refuses; the rules ask in their
// own order, so that each refusal has its proper reason.
template <class T> struct Given {
    enum class State : uint8_t { MISSING, WRONG, RIGHT };
    State state = State::MISSING;
    T value{};

    Given() = default;
    Given(T value) : state(State::RIGHT), value(std::move(value)) {}
    bool given() const { return state != State::MISSING; }  // the key was there, whatever it held
    bool right() const { return state == State::RIGHT; }
    const T &operator*() const { return value; }
    const T *operator->() const { return &value; }
    T or_else(T fallback) const { return right() ? value : fallback; }
    bool holds_nothing() const { return !given(); }
    MEMBERS(state, value)
};

struct TargetRef {
    enum class Kind : uint8_t { OTHER, UNIT, BUILDING };
    Kind kind = Kind::OTHER;
    Ref ref;
    TargetCode code() const { return kind == Kind::BUILDING ? building_target(ref.slot) : ref.slot; }
    bool operator==(const TargetRef &) const = default;
    MEMBERS(kind, ref)
};

// An order of one side: of the local player, a rival, an online peer or the tools. Parsed once at the door; unknown
// keys are gone from then on. What is no reference in a list of them becomes slot -1.
struct Command {
    Action type = Action::UNKNOWN;
    Given<std::vector<Ref>> units;
    Given<Ref> building;
    Given<std::vector<Ref>> also;       // further producers
    Given<Vec2> position;
    Given<int64_t> formation;           // 0 free, 1 line, 2 column
    Given<Vec2> facing;
    Given<TargetRef> target;
    Given<Ref> ship, granary;
    Given<Ref> foundation;              // of "rally"
    Given<bool> cancel_foundation;      // of "cancel", whose "foundation" is a truth value
    Given<std::string> id, stance, attribute;
    Given<std::string> unit;            // of "cancel": a unit id
    Given<int64_t> cell, from, to, site, forest_cell, count, queue_index, resource;
    Given<double> amount;
    Given<bool> clear, buy;
    bool queue = false;
    bool run = false;
    bool from_queue = false;            // given by a unit's own queue, never by a peer

    static Command parse(const Value &value);
    Value to_value() const;

    const std::vector<Ref> &unit_refs() const { return units.value; }  // none when the key is missing or wrong

    MEMBERS(type, units, building, also, position, formation, facing, target, ship, granary, foundation,
            cancel_foundation, id, stance, attribute, unit, cell, from, to, site, forest_cell, count, queue_index,
            resource, amount, clear, buy, queue, run, from_queue)
};

// One row of what a selection can do now, at what price and for how long.
struct CommandEntry {
    Action type = Action::UNKNOWN;
    std::string id;
    Price cost{};
    double time = 0.0;
    std::string_view reason;  // empty when available
    // Only in the rows of some actions.
    int32_t need = 0, have = 0;                // "advance": different buildings asked for and standing
    std::vector<std::string> kinds;            // their ids
    bool advancing = false;
    std::string from, to;                      // "rearm"
    std::vector<std::string> from_units;
    bool clear = false;                        // "bell"

    bool available() const { return reason.empty(); }
    bool operator==(const CommandEntry &) const = default;
};

// Collects the rows that somebody asked for: all of them, or the first of one action (and one id). Modules ask `wants`
// before they weigh a row, so that a narrow question stays cheap.
class CommandEntries {
public:
    std::vector<CommandEntry> rows;

    CommandEntries() = default;
    explicit CommandEntries(const Command &one) : only(&one) {}

    bool wants(Action type) const { return !only || (only->type == type && rows.empty()); }
    bool wants(Action type, std::string_view id) const { return wants(type) && (!only || !only->id.right() || *only->id == id); }
    void add(CommandEntry row) {
        if (wants(row.type, row.id)) rows.push_back(std::move(row));
    }

private:
    const Command *only = nullptr;  // null: everything
};

struct PlacementVerdict {
    std::string_view reason;
    std::vector<int32_t> cells;
    std::vector<Verdict> verdicts;  // one a cell
    std::vector<Price> costs;       // walls: one a cell
    Price cost{};
    int32_t anchor = -1;            // the plots of a granary

    bool ok() const { return reason.empty(); }
};
