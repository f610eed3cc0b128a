#pragma once
#include <string>
#include <vector>

#include "play/trials/opening_observer.h"
#include "play/trials/opening_policy.h"

// A scripted player on seat 0: the opening, then houses, a wall with a gate and towers, an army that marches on the
// second side, and a ram. He reaches six goals or says what was in the way of each.
//
//     FirstRun player(content);
//     player.configure(map);
//     player.completed(*snapshot, channel);   // after each step
class FirstRun {
public:
    static constexpr int32_t PLAYER = OpeningOrders::PLAYER;
    static constexpr int32_t WALL_TARGET_CELLS = 23, WALL_TARGET_PIECES = 20;
    static constexpr const char *ARMY_UNITS[] = {"axeman", "hoplite"};
    static constexpr const char *GOALS[] = {"citizens30", "houses8", "second_tc", "bronze", "granary8worked", "wall40m_gate2towers"};

    explicit FirstRun(std::shared_ptr<const Content> content) : policy(content), observer(content) {}
    void configure(const MapData &map);
    void completed(const Snapshot &s, const RivalChannel &channel);
    Value::Dict state(const Snapshot &s) const;
    Value::Dict report(const Snapshot &s) const;

    OpeningPolicy policy;
    OpeningObserver observer;   // for its summary alone
    bool talks = true;          // a line in the terminal every half minute

private:
    using Slots = OpeningPolicy::Slots;
    struct WallLine {
        std::string key;
        int64_t step = 0;
        int32_t buildable = 0, from = -1, to = -1;
        int32_t before = 0;     // wall pieces when it was ordered
    };
    struct Motion {
        Vec2 position;
        int64_t step = 0;
    };
    struct Battle {
        int32_t barracks = 0, soldiers = 0, workshop = 0, rams = 0, attack_moves = 0, attacks = 0;
        std::string enemy_target, blocked;
        Value::Dict record() const;
    };

    void build_town(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, int32_t town);
    bool rearm(const Snapshot &s, const RivalChannel &channel, int32_t building, const std::string &line);
    void try_wall(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, Vec2 home);
    void forget_unfounded_wall(const Snapshot &s);
    void rescue_wall(const Snapshot &s, const RivalChannel &channel, const Slots &citizens);
    void army(const Snapshot &s, const RivalChannel &channel, const Slots &citizens, Vec2 home);
    void march(const Snapshot &s, const RivalChannel &channel, const Slots &soldiers);
    bool train(const Snapshot &s, const RivalChannel &channel, int32_t building, const std::string &id, const std::string &label);
    void watch_stalls(const Snapshot &s, const Slots &citizens);
    bool is_free(const Snapshot &s, int32_t citizen) const;
    int32_t finished(const Snapshot &s, const char *id) const { return int32_t(policy.buildings(s, id, true).size()); }
    int32_t worked_plots(const Snapshot &s) const;
    bool wall_goal_covered(const Snapshot &s) const;
    Value::Dict activity(const Snapshot &s, int32_t unit) const;
    Value::List wall_records() const;
    Value::List own_buildings(const Snapshot &s) const;

    int32_t width = 192;
    std::vector<Vec2> starts;
    Value::List timeline;
    OrderedMap<std::string, Motion> motion;        // where and since when each citizen has stood
    struct Stall {
        double seconds = 0.0;
        Value::Dict record;
    };
    OrderedMap<std::string, Stall> stalls;         // the longest of each
    Value::Dict wall_endpoints;                    // of the last line that was tried, with the match's answer
    std::vector<WallLine> wall_lines;
    std::set<std::string> wall_line_keys;
    int32_t wall_ordered_cells = 0;
    bool wall_pending = false;                     // the last line has no foundations yet
    int64_t wall_rescue_step = -1000, wall_progress_step = -1000;
    std::set<std::string> wall_rescued;
    double wall_progress = -1.0;
    bool ram_ordered = false;
    Battle battle;
};
