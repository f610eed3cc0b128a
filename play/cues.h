#pragma once
#include <array>
#include <cstdint>
#include <optional>

#include "engine/scene/node.h"
#include "sim/snapshot.h"

class SoundPlayer;

// The short sounds of the interface: for what the player does, and for what happens to his side. One without a file
// stays silent.
class Cues : public Node {
public:
    enum Cue : uint8_t { SELECT, ORDER, BUILD, ALERT, RESEARCH, REFUSED, REBUILD, COUNT };
    static constexpr double BASE_DB = -8.0;

    void set_level(double effects);  // 0 to 1
    void play(Cue cue);
    void consume(const Snapshot &now, int32_t player, double seconds);
    static std::optional<Cue> of(EventKind kind);

    // A long fight sounds the alarm now and then, not with every blow.
    struct Alarm {
        static constexpr double GAP_SECONDS = 15.0;
        double quiet_until = 0.0;
        bool sounds(double seconds);
    };

protected:
    void entered() override;

private:
    std::array<SoundPlayer *, COUNT> players{};
    double level = 1.0;
    Alarm alarm;
};
