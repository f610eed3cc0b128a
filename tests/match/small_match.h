#pragma once
#include <gtest/gtest.h>

#include <string_view>

#include "sim/setup/scenario.h"

inline WorldSettings bare_settings(int32_t sides = 2) {
    WorldSettings settings;
    settings.players.resize(size_t(sides));
    for (SeatEntry &seat : settings.players) seat.kind = "computer";
    settings.bare = true;
    return settings;
}
// Every side knows the whole land, so it may build anywhere.
inline WorldSettings explored_settings(int32_t sides = 2) {
    WorldSettings settings = bare_settings(sides);
    settings.reveal = "explored";
    return settings;
}

// Sides 0 and 2 are allies.
inline WorldSettings two_against_one() {
    WorldSettings settings = bare_settings(3);
    settings.players[0].team = settings.players[2].team = 0;
    settings.players[1].team = 1;
    return settings;
}

inline const Value::Dict THREE_STARTS{
    {"flat", 64}, {"starts", Value::List{Value::List{20.0, 20.0}, Value::List{100.0, 20.0}, Value::List{20.0, 100.0}}}};

// A match of two sides on a level meadow, without towns or units until a test places them:
//
//     SmallMatch match;
//     const int32_t axeman = match.unit(0, "axeman", {40, 40});
//     match.order(0, {{"type", "move"}, {"units", match.refs({axeman})}, {"position", Vec2{60, 40}}});
//     match.steps(50);
class SmallMatch {
public:
    // The map as in scenarios: {{"flat", 64}, {"sites", ...}}.
    explicit SmallMatch(const Value::Dict &map = {{"flat", 64}}, const WorldSettings &settings = bare_settings())
        : w(World::create(flat_map(map), settings)) {
        w.progression.conquest_enabled = false;
    }

    World w;

    int32_t unit(int32_t player, std::string_view id, Vec2 at) { return w.spawn(player, id, at); }
    // `column` and `row` of its lowest corner; finished.
    int32_t building(int32_t player, std::string_view id, int32_t column, int32_t row) {
        const int32_t slot = w.add_content_building(player, id, row * w.width + column);
        const Value &size = w.content().buildings().row(w.building_state.type[slot])["cells"];
        w.building_state.position[slot] += Vec2{float(size.at(0).number(1) - 1), float(size.at(1).number(1) - 1)};
        return slot;
    }
    Value ref(int32_t unit) const { return reference(unit, w.generation[unit]); }
    Value refs(std::initializer_list<int32_t> units) const {
        Value::List list;
        for (const int32_t unit : units) list.push_back(ref(unit));
        return list;
    }
    static Value building_ref(int32_t building) { return reference(building, 1); }
    static Value target(const char *kind, Value ref) {
        ref.as<Value::Dict>()->operator[]("kind") = kind;
        return ref;
    }
    std::string order(int32_t player, const Value::Dict &command) {
        return std::string(w.order(player, Command::parse(command)).reason);
    }
    void steps(int count) {
        for (int i = 0; i < count; ++i) w.step();
    }
    void set_stock(int32_t player, double amount) {
        for (int32_t r = 0; r < RESOURCES; ++r) set_stock(player, r, amount);
    }
    void set_stock(int32_t player, int32_t resource, double amount) {
        w.match_state.resources[player * RESOURCES + resource] = float(amount);
    }
    int count(EventKind kind) const {
        int found = 0;
        for (const Event &event : w.events) found += event.kind == kind;
        return found;
    }

private:
    static Value reference(int32_t slot, int32_t generation) {
        return Value::Dict{{"slot", int64_t(slot)}, {"generation", int64_t(generation)}};
    }
};
