#pragma once
#include <array>
#include <limits>
#include <set>
#include <string>
#include <vector>

#include "play/trials/opening_policy.h"

// Judges the opening that the scripted policy plays, from snapshots alone: when it reached its milestones, who stood
// still though he had a way to go, who stood where nobody can stand or in somebody else, and whether any resource came
// from nothing or vanished.
//
//     observer.width = map.width, observer.terrain = map.terrain;
//     observer.observe(*snapshot, policy);   // every step, from the first
//     observer.report(*snapshot, policy);
class OpeningObserver {
public:
    static constexpr int32_t PLAYER = OpeningOrders::PLAYER;
    static constexpr size_t MOST_RECORDS = 100, MOST_STALLS = 20;
    static constexpr int64_t STALL_WATCH_STEPS = 6000, SPACING_WATCH_STEPS = 12000;
    static constexpr double STALL_SECONDS = 3.0;

    explicit OpeningObserver(std::shared_ptr<const Content> content) : content(std::move(content)) {}

    int32_t width = 128;
    std::vector<uint8_t> terrain;     // MapData::Terrain, per cell
    bool talks = true;                // a line in the terminal every half minute

    Value::Dict state(const Snapshot &s) const;  // of seat 0, in numbers
    void observe(const Snapshot &s, OpeningPolicy &policy);
    Value::Dict report(const Snapshot &s, const OpeningPolicy &policy) const;

    struct Stall {
        double seconds = 0.0;
        Value::Dict record;
    };
    OrderedMap<std::string, Value> milestones{{"citizens10", {}}, {"citizens20", {}},    {"citizens30", {}}, {"barracks", {}},
                                              {"bronze_click", {}}, {"bronze_arrival", {}}, {"second_tc", {}}};
    Value::List timeline;             // the state every half minute
    Value minute20;
    OrderedMap<std::string, Stall> stalls;
    double longest_stall = 0.0;
    Value::List invalid_positions;
    Value::List spacing_violations;   // pairs that stood in each other for three seconds
    int64_t spacing_violation_count = 0, spacing_exempt_pairs = 0, spacing_raw_frames = 0;
    double spacing_longest_seconds = 0.0;
    double minimum_spacing = std::numeric_limits<double>::infinity();
    Value::Dict conservation;
    double conservation_max_error = 0.0;

private:
    using Amounts = std::array<double, RESOURCES>;
    struct Track {
        Vec2 position;
        int64_t since = 0;
        Task task = Task::IDLE;
        int32_t target = -1;
        double cargo = 0.0;
    };
    struct Pair {
        int64_t since = 0, last_step = 0;
        bool counted = false;
    };

    void mark(const std::string &name, const Snapshot &s, Ref ref = {});
    void mark_click(const Snapshot &s, const OpeningPolicy &policy, Ref town);
    void mark_milestones(const Snapshot &s, const OpeningPolicy &policy);
    void monitor(const Snapshot &s, const OpeningPolicy &policy);
    const char *misplaced(const Snapshot &s, Vec2 at, const std::set<int32_t> &solid) const;
    bool may_stand(const Snapshot &s, const OpeningPolicy &policy, int32_t unit) const;
    void spacing(const Snapshot &s);
    void resource_account(const Snapshot &s);
    bool is_citizen(int32_t type) const { return content->units().text(type, "role") == "citizen"; }

    std::shared_ptr<const Content> content;
    int64_t last_step = -1;
    OrderedMap<std::string, Track> tracks;
    OrderedMap<std::string, Pair> pairs;
    bool accounted = false;
    Amounts initial_total{}, completed_paid{}, previous_advance_paid{};
    std::set<std::string> initial_units;
};
