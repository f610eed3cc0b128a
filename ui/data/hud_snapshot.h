#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/colour.h"
#include "engine/gfx/image.h"
#include "engine/platform/point.h"
#include "mapgen/map_data.h"
#include "player/placement_preview.h"
#include "sim/snapshot.h"
#include "ui/data/menu_mode.h"
#include "ui/data/war_input.h"

class CameraProjection;

// All that the interface shows of a match, as plain values. Names, titles and reasons are ids of interface texts or of
// the content, unless a field is called "text": that is a finished line. Two snapshots are compared section by section
// to find out what has to be drawn anew.

struct HudCount {  // so many of a kind
    std::string id;
    int32_t count = 0;
    bool operator==(const HudCount &) const = default;
};

// One button: of the command grid, of the row of orders, or the one that leads to the next age.
struct HudCommand {
    enum class Availability : uint8_t { READY, UNAFFORDABLE, DISABLED };

    bool blank = true;                // an empty cell: only its key is set
    std::string id;                   // of the content; empty for plain orders
    WarInput::Request request{};      // what HudIntent::COMMAND sends back; `request.entry` is the match's own word
    std::string name = "empty";       // of its title
    std::string title;                // a finished title in place of it
    std::string glyph, glyph_group;   // drawn symbol; "train", "build", "research", "trade" ...
    int32_t key = 0;
    std::string key_id;               // text of the cell's own letter: "key_Q"
    std::string key_text;             // as the bound key is printed; empty without one
    Availability availability = Availability::DISABLED;
    std::string requirement = "empty";  // why it can't be done now
    Price cost{};
    double time = 0.0;                // seconds
    std::string description;          // finished with a live match, a text's id with demo data
    bool chosen = false;              // the formation or stance in force
    double gold = 0.0;                // price of a bargain: paid when request.buy, else earned
    std::string upgrade_to;           // the unit that a line becomes
    // Of a unit to train: hit points, attack, armour, range, speed (metres a second, as it walks in this match).
    std::optional<std::array<double, 5>> unit_stats;
    int32_t places = 1;               // of the population that it takes
    std::string gain_text;            // whom a unit to train beats; what an improvement changes, and to what
    // Of the next age alone.
    std::string next_age;             // empty when there is none
    int32_t buildings_need = 0, buildings_have = 0;
    std::vector<std::string> buildings_kinds;  // finished names

    bool ready() const { return availability == Availability::READY; }
    bool operator==(const HudCommand &) const = default;
};

struct HudTab {
    std::string id;
    int32_t count = 0;  // of its buttons, over all pages
    bool enabled = false;
    bool operator==(const HudTab &) const = default;
};

// What is chosen, by its kind.
struct SelectionCard {
    enum class Kind : uint8_t {
        NOTHING, SOLDIERS, UNIT, BUILDING, SITE,
        CITIZEN, BARRACKS  // of demo data only
    };
    struct QueueTile {
        int32_t index = 0;        // its place in the building's queue, 0 to 9
        std::string id;           // unit, technology, or "advance" for everything else
        double progress = 0.0;    // 0 to 1
        int32_t seconds = 0;      // left
        std::string name = {};    // the text that tells what it is
        bool operator==(const QueueTile &) const = default;
    };
    struct Producer {
        Ref building;
        std::string id;
        bool operator==(const Producer &) const = default;
    };

    Kind kind = Kind::NOTHING;
    std::string name = "nothing";
    std::string title;                    // shown in place of the name when not empty
    std::string hint;                     // over the empty cells of the command grid

    // A unit, or a building.
    double hp = 0.0, max_hp = 1.0;
    std::array<double, 4> stats{};        // attack, armour, range, speed
    std::string task = "empty";
    bool dynamic_task = false;            // `task` is a finished line that changes from step to step
    std::string beats = "empty", weak = "empty";  // ids, of demo data
    std::string beats_text, weak_text;
    std::string portrait;                 // a picture other than that of the name
    std::string cargo_text;

    // Several units.
    std::vector<HudCount> groups;         // by unit kind, in the order in which they were chosen
    std::vector<double> group_health;     // 0 to 1, one a group

    // A building.
    std::string look;                     // the age that it shows; empty in demo data
    double progress = -1.0;               // of its construction, 0 to 1; -1 for anything else
    int32_t sheltering = 0, moved_in = 0;
    std::string rally = "rally", rally_text, inside_text, inside_tip;
    std::vector<QueueTile> queue;
    int32_t count = 0;                    // chosen buildings that stand
    std::vector<HudCount> queued;         // over all of them, by id

    // A resource site; `workers` and `capacity` of a granary, too.
    double amount = 0.0, full = 0.0;
    bool endless = false;
    std::string bonus_text;
    int32_t workers = 0, capacity = 0;

    // Nothing: how the town is doing.
    bool summary = false;
    int32_t citizens = 0, soldiers = 0;
    int32_t producers = 0;                // finished buildings that train
    std::vector<HudCount> training;       // queued there, by kind of building
    std::vector<Producer> idle_buildings;
    std::string next_age;                 // empty in the last age of the match
    double advancing = -1.0;              // 0 to 1

    bool operator==(const SelectionCard &) const = default;
};

struct HudResource {
    std::string id;
    double amount = 0.0;
    int32_t gatherers = 0;
    bool operator==(const HudResource &) const = default;
};

// Points that the side has bought for its unit kinds. Values by attribute, in the order of `attributes`.
struct HudImprovements {
    static constexpr size_t ATTRIBUTES = 5;
    using Points = std::array<int32_t, ATTRIBUTES>;
    using Values = std::array<double, ATTRIBUTES>;
    struct Type {                         // a kind that the chosen building trains
        std::string id;
        Values base{}, effective{};
        Points points{};
        int32_t spent = 0, max_points = 0;
        std::string plan_reason;
        bool operator==(const Type &) const = default;
    };
    struct Queued {
        std::string unit, attribute;
        Price cost{};
        double remaining = 0.0;           // seconds
        bool operator==(const Queued &) const = default;
    };
    struct Unit {
        std::string id;
        Points points{};
        bool operator==(const Unit &) const = default;
    };

    std::vector<std::string> attributes;
    std::vector<Type> types;
    std::vector<Queued> queue;
    std::vector<Unit> points;             // of every kind that has any
    int32_t max_points = 0;
    bool operator==(const HudImprovements &) const = default;
};

struct HudNotice {
    std::string text;
    std::optional<Vec2> position;         // where it happened: a click leads there
    std::vector<std::string> values;      // for the text's placeholders
    int64_t until = -1;                   // the step at which it goes; -1: it stays
    std::string subject;                  // what was attacked
    bool operator==(const HudNotice &) const = default;
};

struct HudMinimap {
    struct Ping {
        Vec2 position;                    // with demo data a share of the map
        int64_t step = 0;                 // of the last attack near it
        int64_t since = 0;                // milliseconds of the machine's clock, for its pulse
        bool operator==(const Ping &) const = default;
    };
    std::shared_ptr<const Image> terrain;  // a new one whenever the land looks different: see terrain_image.h
    const MapData *map = nullptr;          // outlives the interface
    SnapshotPtr completed;
    int32_t player = 0;
    std::vector<Colour> colours;           // by seat
    CameraProjection *camera = nullptr;    // whose view is outlined; outlives the interface
    Rect camera_rect;                      // of demo data: shares of the map
    int32_t fortress_kind = -1;
    std::vector<Ping> pings;
};

struct HudScoreClock {
    int64_t left = 0;                      // seconds
    int64_t own = 0, best_other = 0;
    bool operator==(const HudScoreClock &) const = default;
};

struct HudTribute {
    struct Seat {
        int32_t seat = -1;
        Colour colour;
        bool ally = false;
        bool operator==(const Seat &) const = default;
    };
    bool open = false;
    double fee = 0.0;                      // the sender pays 1 + fee times the amount
    std::vector<Seat> seats;               // who can receive
    bool operator==(const HudTribute &) const = default;
};

// What keys do elsewhere and fingers have buttons for.
struct HudFingers {
    static constexpr int32_t GROUPS = 3;
    bool adds = false;                     // as if Shift were held
    bool keys = false;                     // there are some as well, as on a laptop whose screen feels
    std::array<int32_t, GROUPS> groups{};  // how many are in each saved one
};

struct HudSnapshot {
    bool real_adapter = false;             // false: demo data
    int64_t step = 0;
    int64_t game_seconds = 0;

    std::array<HudResource, RESOURCES> resources;  // food, wood, stone, gold, iron
    std::string age = "empty";
    double age_progress = 0.0;             // of the advance under way, 0 to 1
    int32_t population = 0, population_limit = 0;
    int32_t in_training = 0;               // they have their room already
    int32_t idle_citizens = 0, idle_soldiers = 0;
    Colour team_color;
    std::optional<HudScoreClock> score_clock;

    SelectionCard selection;
    HudImprovements improvements;
    std::array<HudCommand, 10> commands;   // the open page of the open tab
    std::vector<HudCommand> orders;
    HudCommand advance;                    // blank where there is none
    std::string awaits;                    // text of what a pressed button waits for; empty as a rule
    std::vector<HudTab> tabs;
    std::string tab;
    int32_t page = 0;

    HudMinimap minimap;
    std::vector<HudNotice> notifications;  // newest first
    PlacementPreview placement;
    std::string reason;                    // why the last order was refused, or empty
    std::optional<HudTribute> tribute;
    std::optional<HudFingers> fingers;     // only where the screen feels them

    MenuMode menu = MenuMode::NONE;
    bool paused = false;
    int32_t winner = -1;
    bool out = false;
    std::string fixture;                   // of a test
};
using HudSnapshotPtr = std::shared_ptr<const HudSnapshot>;
