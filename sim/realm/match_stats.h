#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "data/content.h"
#include "sim/snapshot.h"

// The numbers that the end card and the statistics card tell of a match. Fed with every step's snapshot; nothing in the
// match depends on them.
class MatchStats {
public:
    static constexpr int64_t SAMPLE_STEPS = 300;  // a point in the graphs every 30 seconds
    enum Series { SOLDIERS, CITIZENS, GATHERED, BUILDINGS, AGE, SERIES };

    struct Seat {
        int32_t made = 0, lost = 0;    // units
        int32_t built = 0, razed = 0;  // buildings, without walls and gates
        bool out = false;              // what he still has goes then, and nobody took it from him
        std::string why_out;           // "conquest", "score" or "resign"
        double gathered = 0.0;         // every rise of a stock
        std::vector<std::pair<int32_t, int32_t>> ages;  // as they were reached: the age and the game's second
        std::array<std::vector<float>, SERIES> samples;
        MEMBERS(made, lost, built, razed, out, why_out, gathered, ages, samples)
    };
    std::vector<Seat> seats;
    std::vector<int32_t> sample_seconds;

    void reset(int32_t player_count, const Content &content);
    void consume(const Snapshot &current);
    // Those of a saved game; of a match with other seats they are worth nothing.
    void take_over(const MatchStats &saved);

    MEMBERS(seats, sample_seconds, last_step, stocks, citizen_types, piece_types)

private:
    void count(const Snapshot &current, const StepEvent &event);
    void take_sample(const Snapshot &current);
    bool is_piece(const Snapshot &current, const StepEvent &event) const;

    Memo<int64_t> last_step{-1};
    Memo<std::vector<float>> stocks;               // of the snapshot before
    Memo<std::vector<uint8_t>> citizen_types, piece_types;
};
