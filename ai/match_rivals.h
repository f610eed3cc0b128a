#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ai/economy.h"

struct MatchSettings;

// The rivals of a match without a window: after each step those who are due decide at once. For scenarios, tests and
// tuning; in the game RivalTurn spreads their thinking over frames.
class MatchRivals {
public:
    struct Seat {
        std::unique_ptr<RivalEconomy> rival;
        OrderedMap<std::string, int64_t> refused;  // since the last account: "build no_space"
    };
    std::vector<Seat> seats;

    void join(World &world, const MatchSettings &settings);
    void completed(const SnapshotPtr &snapshot);
    // How each of them stands: age, people, buildings, stock, and what was refused since the last time.
    std::vector<Value::Dict> account(const Snapshot &s);

    // With the match below them.
    std::string save(const World &world) const;
    std::string restore(World &world, std::string_view bytes);

private:
    struct Saved {
        std::string world;
        std::vector<std::string> rivals;
        MEMBERS(world, rivals)
    };
    RivalChannel channel;
};
