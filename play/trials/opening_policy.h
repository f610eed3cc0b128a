#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "mapgen/map_data.h"
#include "play/trials/opening_orders.h"
#include "play/trials/opening_rules.h"

// Plays the opening of seat 0 by a script, as a person would through the menus: a fixed split of the citizens, houses,
// barracks, settlements at stone and gold, granaries, the next age. What it can't do it writes down with the reason.
//
//     policy.width = map.width;
//     policy.decide(channel, *snapshot);   // after each step
class OpeningPolicy {
public:
    using Slots = std::vector<int32_t>;
    static constexpr int32_t PLAYER = OpeningOrders::PLAYER;

    struct Project {
        std::string id;
        int32_t cell = -1;
        Ref builder;
        int64_t step = 0;       // of the order
        Ref building;           // once its foundation was seen
    };
    struct Entry {
        Ref building, unit;
        int64_t step = 0;
    };

    explicit OpeningPolicy(std::shared_ptr<const Content> content) : content(std::move(content)) {}

    std::shared_ptr<const Content> content;
    OpeningOrders orders;
    int32_t width = 128;                             // cells a side of the map
    OrderedMap<std::string, int32_t> births;         // in which order the citizens were first seen: 1, 2, 3
    OrderedMap<std::string, int32_t> assigned;       // by citizen: the resource of his last accepted job
    OrderedMap<std::string, Ref> farm_jobs;          // by citizen: his granary
    OrderedMap<std::string, Project> projects;       // buildings under way, by label
    OrderedMap<std::string, std::string> pending;    // by label: why it can't be done yet
    OrderedMap<std::string, Entry> entered;          // citizens who were sent to live in a settlement
    OrderedMap<std::string, int64_t> job_tries;

    void decide(const RivalChannel &channel, const Snapshot &s);  // once a step; further calls do nothing

    Slots citizens(const Snapshot &s) const;
    Slots buildings(const Snapshot &s, std::string_view id, bool finished = false) const;
    int32_t job(const Snapshot &s, int32_t unit) const;  // the resource he works for, or -1
    bool constructor(Ref unit) const;                    // he is building a project
    int32_t farm_workers(const Snapshot &s, int32_t granary, bool finished_only = false) const;
    // Sends a woodcutter to build. `inner`: only beyond that distance.
    void start_project(const RivalChannel &channel, const Snapshot &s, const Slots &units, const std::string &label,
                       const std::string &id, Vec2 origin, double radius, int32_t forced_cell = -1, double inner = -1);
    Vec2 cell_pos(int32_t cell) const { return {float(cell % width * 2 + 1), float(cell / width * 2 + 1)}; }
    Project *project(const std::string &label) { return projects.find(label); }

    Value::Dict pending_record() const;                    // for reports
    Value::Dict projects_record() const;

    static Command about(Action type, Ref unit);           // an order to this unit
    static Command at_building(Action type, Ref building);

private:
    using Counts = OpeningRules::Counts;
    struct Anchor {
        int32_t cell = -1;
        double distance = 0.0;  // squared metres
    };

    bool known(const Snapshot &s, Vec2 at) const;
    int32_t nearest_site(const Snapshot &s, Vec2 origin, int32_t kind, bool nonempty = true) const;
    int32_t next_forage(const Snapshot &s, Vec2 origin, double radius) const;
    int32_t forest(const RivalChannel &channel, const Snapshot &s, Vec2 origin, Ref unit);
    bool assign(const RivalChannel &channel, const Snapshot &s, int32_t unit, int32_t resource);
    bool granary_free(const RivalChannel &channel, const Snapshot &s, int32_t granary) const;
    Counts job_counts(const Snapshot &s, const Slots &units) const;
    void try_resources(const RivalChannel &channel, const Snapshot &s, int32_t unit, Counts &counts, int32_t preferred);
    std::vector<Anchor> anchors(Vec2 origin, double radius, const std::string &id, double inner = -1) const;
    GridPoint footprint(const std::string &id) const;
    bool crowds(const RivalChannel &channel, Ref unit, const std::string &id, int32_t cell);
    void follow_projects(const RivalChannel &channel, const Snapshot &s);
    bool send(const RivalChannel &channel, const Snapshot &s, const Command &command, const std::string &label, const std::string &note);

    // The parts of a decision, in their order.
    void forget_entered(const Snapshot &s);
    void advance(const RivalChannel &channel, const Snapshot &s, int32_t home);
    void give_jobs(const RivalChannel &channel, const Snapshot &s, const Slots &units);
    void train(const RivalChannel &channel, const Snapshot &s, const Slots &units, const Slots &towns);
    void rally(const RivalChannel &channel, const Snapshot &s, int32_t home);
    void house(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home);
    void settlement(const RivalChannel &channel, const Snapshot &s, const Slots &units, const Slots &towns, Vec2 home, int32_t kind,
                    const std::string &prefix);
    void granary(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home);
    int32_t granary_spot(const RivalChannel &channel, Vec2 home) const;
    void move_in(const RivalChannel &channel, const Snapshot &s, const Slots &units, Vec2 home);

    int32_t birth_count = 0;
    int64_t last_step = -1;
    bool advance_submitted = false;
};
