#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "ai/rival.h"
#include "engine/core/ordered_map.h"

// The rivals of a match, and whose turn it is to think about the newest step. One after the other in the order in which
// they joined; the next step waits for the last of them.
class RivalTurn {
public:
    struct Seat {
        int32_t player = 0;
        std::unique_ptr<Rival> rival;
    };
    std::vector<Seat> seats;
    RivalChannel channel;

    Rival *of(int32_t player) const;
    void join(int32_t player, std::unique_ptr<Rival> rival);  // or takes a place over
    // A step has ended: those whose side is out leave, the rest will think about it.
    void begin(const SnapshotPtr &snapshot);
    // True when everybody has finished.
    bool think(const Rival::Pause &pause);
    bool thinking() const { return next < waiting.size(); }
    void forget();                // the state below them was replaced

    bool save_due = false;        // then each is saved as he finishes: no frame waits for all of them
    std::string saved(const Seat &seat) const;

private:
    SnapshotPtr snapshot;
    std::vector<int32_t> waiting;  // players, `next` being the first that isn't done
    size_t next = 0;
    bool in_thought = false;       // that player's rival paused in the middle of a decision
    OrderedMap<int32_t, std::string> kept;  // by player: as they were after this step
};
