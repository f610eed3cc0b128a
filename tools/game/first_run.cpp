// Lets the scripted first player play seat 0 without a window and prints how far he came, then what the observer of an
// opening says of the same match:
//   first_run 12000 [seed [normal|explored|visible [map version]]]
// He never scouts: on unexplored land he seldom finds the room beside the gold that he needs.
#include <cstdio>
#include <cstdlib>

#include "engine/core/json.h"
#include "play/trials/first_run.h"
#include "sim/orders/order_reach.h"
#include "sim/setup/match_factory.h"

int main(int count, char **arguments) {
    const int64_t steps = count > 1 ? std::atoll(arguments[1]) : 12000;
    MatchSettings settings;
    settings.size = 384;
    settings.seed = count > 2 ? std::atoll(arguments[2]) : 600;
    settings.levels = {"none", "none"};
    settings.reveal = count > 3 ? arguments[3] : "explored";
    if (count > 4) settings.map_version = std::atoi(arguments[4]);
    NewMatch match = create_match(settings, Content::shipped());
    if (!match.ok()) {
        std::fprintf(stderr, "no match: %s\n", std::string(match.reason).c_str());
        return 1;
    }
    World &world = *match.world;
    const RivalChannel channel{&world, [&](int32_t player, const Command &command) {
        return world.order(player, OrderReach::within_reach(world, command));  // as in the game
    }};
    FirstRun player(world.shared_content());
    player.configure(match.map);
    OpeningObserver observer(world.shared_content());
    observer.width = match.map.width;
    observer.terrain = match.map.terrain;
    SnapshotPtr now = world.snapshot();
    while (true) {
        player.completed(*now, channel);
        observer.observe(*now, player.policy);
        if (now->step >= steps) break;
        world.step();
        now = world.snapshot();
    }
    const Value::Dict played = player.report(*now), watched = observer.report(*now, player.policy);
    for (const char *key : {"status", "unreached", "state", "pending_public_choices", "projects", "route_stall_candidates", "wall_lines"})
        std::printf("%s: %s\n", key, write_json(*played.find(key)).c_str());
    for (const char *key : {"milestones", "missing_milestone_reasons", "no_stuck", "resources"})
        std::printf("%s: %s\n", key, write_json(*watched.find(key)).c_str());
    return (*played.find("status")).text() == "reached" ? 0 : 1;
}
