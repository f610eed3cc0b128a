#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/value.h"
#include "sim/world.h"

class MatchRivals;

// A level meadow of so many cells a side, with two start places: {"flat": 128, "starts": [[64, 64], ...],
// "cells": [[terrain, x0, z0, x1, z1], ...], "height": [[metres, x0, z0, x1, z1], ...], "sites": [["gold", x, z, 800]]}.
MapData flat_map(const Value &map);

// A match played from a document: a map, things placed on it, orders at their steps, what to watch and what to expect.
// Tests and the `simrun` program show and judge the rules of the game with it.
//
// An expectation is a part of a line that must be told: {"step": 11, "side": 0, "resources": [365, null, ...]}. So what
// it speaks of has to be watched. Null stands for anything.
class Scenario {
public:
    // Each line is told as it happens. A fault in the document ends the run with its text.
    using Teller = std::function<void(const Value &line)>;
    explicit Scenario(Value document, Teller tell) : document(std::move(document)), tell(std::move(tell)) {}

    std::string run();  // "" or what is wrong with the document, or came out otherwise than expected

    std::optional<World> world;              // as it is after the last step
    std::function<double()> clock;           // seconds; the simulation has no clock of its own
    std::function<void(const World &)> stepped;  // told after every step, for those who draw or measure
    std::vector<double> step_seconds;        // what each step took, when there is a clock
    std::vector<double> think_seconds;       // and the rivals' thoughts about it
    std::shared_ptr<MatchRivals> rivals;     // with "rivals": true

private:
    struct Fault {
        std::string text;
    };
    struct Expectation {
        Value part;
        size_t held = 0;  // of its keys, by the line that came nearest
        Value nearest;
    };
    void set_up();
    void place(const Value &thing);
    Ref place_building(const Value &thing, int32_t player);
    std::vector<Ref> place_units(const Value &thing, int32_t player);
    void give_orders(int64_t step);
    void watch();
    void watch_units(const Value &row);
    void watch_buildings();
    void watch_sides();
    void watch_memory();
    bool due(const Value &row, int64_t step) const;
    Value resolved(const Value &value, bool point) const;  // "@name" becomes a reference, two numbers a point
    const std::vector<Ref> &named(const std::string &name) const;
    void line(const char *kind, Value::Dict more);
    std::string disappointed() const;
    static void only(const Value &value, const char *what, std::initializer_list<const char *> keys);

    Value document;
    Teller tell;
    OrderedMap<std::string, std::vector<Ref>> names;
    OrderedMap<std::string, bool> are_buildings;
    std::vector<Expectation> expectations;
    SnapshotPtr snapshot;
};
