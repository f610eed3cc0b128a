#pragma once
#include <optional>
#include <vector>

#include "engine/gfx/batch.h"

// Fireworks over the player's towns when he reaches a new age. They end by themselves.
class AgeCelebration : public Node3D {
public:
    static constexpr double LIFETIME = 2.4, HEIGHT_M = 14;  // of a spark, in seconds; of the bursts above the ground
    static constexpr int SPARKS = 120;                      // of each burst
    struct Burst {
        double delay;
        Colour colour;
    };
    static constexpr Burst BURSTS[] = {{0.0, {1.0f, 0.76f, 0.18f}}, {0.45, {1.0f, 0.93f, 0.62f}}, {0.9, {1.0f, 0.66f, 0.22f}}};

    explicit AgeCelebration(std::vector<Vec3> towns);  // places on the ground

    // One of a burst's sparks so long after its delay; none before it flies and after it has died.
    struct Spark {
        Vec3 place, flight;  // from the burst, in metres; where it flies, of length 1
        double age;          // 0 to 1
    };
    static std::optional<Spark> spark(int number, double seconds);

protected:
    void frame(double seconds) override;

private:
    std::vector<Vec3> towns;
    Batch *sparks;
    double age = 0.0;
};
