#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "sim/orders/command.h"
#include "sim/snapshot.h"

class World;
struct MatchSettings;

// What a rival may ask and do: questions go to the match that runs here, orders to it too or, online, to all peers.
struct RivalChannel {
    const World *world = nullptr;
    std::function<Verdict(int32_t player, const Command &command)> order;
};

// A computer player on one seat. It thinks in portions: a decision that takes long pauses and goes on in a later frame.
// While it is paused no step runs and no other rival thinks, so what it decides never depends on where it paused.
class Rival {
public:
    using Pause = std::function<bool()>;  // whether to stop for this frame; asked only where the thinking may stop

    virtual ~Rival() = default;
    // A step has ended. True when the rival is done with it, false when it paused.
    virtual bool completed(const SnapshotPtr &snapshot, const RivalChannel &channel, const Pause &pause) = 0;
    // Goes on from where it paused, with the same answer.
    virtual bool resume(const Pause &pause) = 0;

    // Between decisions only.
    virtual std::string save() const = 0;
    virtual std::string restore(std::string_view bytes) = 0;  // "" or what is wrong, and then it is as it was
    virtual void move_ages() {}  // after restoring a save of the first version, which counts eight ages
};

// What the settings say of the rival on a seat.
struct RivalSeat {
    int32_t player = 0;
    std::string level;           // may end in ":base"
    int64_t first_step = 1;      // of its first decision: no two rivals begin on the same step
    int64_t seed = 600;
    std::string personality;     // "" lets the seed choose, "none" for none
    std::string map;             // its kind; a random one is resolved already
    int32_t start_age = 1;
};
std::vector<RivalSeat> rival_seats(const MatchSettings &settings);

// Who makes the rivals of a match: `make_rival` in the game. A match without a maker leaves their seats idle.
using RivalMaker = std::function<std::unique_ptr<Rival>(const RivalSeat &seat, const std::shared_ptr<const Content> &content)>;
std::unique_ptr<Rival> make_rival(const RivalSeat &seat, const std::shared_ptr<const Content> &content);
