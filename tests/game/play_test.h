/*
 * Builds a small two-sided match inside a real stage and gives tests the helpers to play it. The
 * constructor makes the map, fills a world with units and buildings, hands that world to a match
 * and the match to the stage. From then on a test turns world positions into screen points with
 * `on_screen`, sends them as input events, and reads the outcome through `chosen` and `ordered`.
 * Time stands still until a test lifts the pause.
 */
#pragma once
#include <gtest/gtest.h>

#include "engine/ui/stage.h"
#include "play/match.h"
#include "player/prefs.h"
#include "sim/setup/scenario.h"

// A match on a level meadow, played through the window: mouse and keys go in, orders come out.
struct PlayTest : testing::Test {
    // The stage is built on the window, so the window must be declared first; it is then also
    // destroyed last.
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    // Not owned: the stage's root holds the match.
    Match *match = nullptr;
    int32_t axeman = -1, spearman = -1, citizen = -1, enemy = -1, hidden = -1, town = -1, barracks = -1;

    // `ground` is added to a wood and a pond.
    explicit PlayTest(const Value::List &ground = {}) {
        Prefs::use_document("");
        // The wood comes first, then the pond; each is given by kind and its two corner cells.
        Value::List cells{Value::List{3, 24, 44, 27, 47}, Value::List{5, 30, 44, 33, 47}};
        cells.insert(cells.end(), ground.begin(), ground.end());
        const MapData map = flat_map(Value::Dict{{"flat", 64}, {"sites", Value::List{Value::List{"gold", 70, 60, 800}}}, {"cells", cells}});
        WorldSettings settings;
        settings.players.resize(2);
        // Different teams make seat 1 the opponent of seat 0, whose units the tests command.
        for (int32_t seat = 0; seat < 2; ++seat) settings.players[size_t(seat)].kind = "human", settings.players[size_t(seat)].team = seat;
        settings.bare = true;
        World world = World::create(map, settings);
        axeman = world.spawn(0, "axeman", {60, 64});
        spearman = world.spawn(0, "spearman", {66, 64});
        citizen = world.spawn(0, "gatherer", {63, 72});
        enemy = world.spawn(1, "axeman", {60, 54});
        hidden = world.spawn(1, "axeman", {10, 118});
        // Positions are in metres and cells are 2 m wide, so this is column 42, row 36.
        town = world.add_content_building(0, "town_centre", map.cell_at({84, 72}));
        barracks = world.add_content_building(1, "barracks", map.cell_at({46, 64}));
        // Sight is worked out once everything stands, and before the world is moved into the
        // match.
        world.fog.refresh(world);
        auto made = std::make_unique<Match>();
        made->start(map, std::move(world));
        made->parameters["view"] = "flat";  // level at height 0
        // `made` is empty after this, so the match is reached through the pointer from here on.
        match = &stage.root().add(std::move(made));
        match->paused = true;
        match->camera->focus_position({64, 0, 64});
        // A pointer near the window's edge would otherwise scroll the view and spoil screen points
        // worked out earlier.
        match->camera->edge_pan = false;
        stage.frame(0.0);
    }
    Point on_screen(Vec3 at) { return match->camera->screen_of(at); }
    // Uses the unit's current position, so ask again after time has run.
    Point body(int32_t unit) { return on_screen(on_ground(match->current->position(unit), 1.5)); }
    InputEvent mouse(InputEvent::Button button, Point at, bool pressed) {
        return {.kind = InputEvent::Kind::BUTTON, .button = button, .pressed = pressed, .position = at};
    }
    void click(Point at, bool shift = false, bool twice = false) {
        InputEvent e = mouse(InputEvent::LEFT, at, true);
        e.shift = shift;
        e.double_click = twice;
        stage.handle(e);
        // The double-click mark belongs to the press alone; Shift stays held through the release.
        e.pressed = e.double_click = false;
        stage.handle(e);
    }
    void order(Point at, bool shift = false) {
        InputEvent e = mouse(InputEvent::RIGHT, at, true);
        e.shift = shift;
        stage.handle(e);
        e.pressed = false;
        stage.handle(e);
    }
    void drag(Point from, Point to) {
        stage.handle(mouse(InputEvent::LEFT, from, true));
        stage.handle({.kind = InputEvent::Kind::MOTION, .position = to});
        stage.handle(mouse(InputEvent::LEFT, to, false));
    }
    void key(int32_t code, bool ctrl = false, bool shift = false) {
        // Sends the press only, with no release after it.
        stage.handle({.kind = InputEvent::Kind::KEY, .pressed = true, .shift = shift, .ctrl = ctrl, .key = code});
    }
    std::vector<int32_t> chosen() {
        std::vector<int32_t> slots;
        for (const Ref unit : match->orders->selection().units) slots.push_back(unit.slot);
        return slots;
    }
    // What was ordered since the last question, and how it was answered: "move queued", "train refused".
    std::vector<std::string> ordered() {
        std::vector<std::string> orders;
        for (const Value &receipt : match->presentation.input_receipts) {
            const Value &command = receipt["command"];
            std::string order = command["type"].text();
            if (command["queue"].boolean()) order += " queued";
            if (!receipt["reply"]["ok"].boolean()) order += " refused";
            orders.push_back(order);
        }
        match->presentation.input_receipts.clear();
        return orders;
    }
    using Slots = std::vector<int32_t>;
    using Texts = std::vector<std::string>;
};
