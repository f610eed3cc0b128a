#pragma once
#include <optional>

#include "ai/war/troops.h"

class RivalEconomy;
class Value;

// The great attacks: soldiers gather beside the town, leave together, press on, and come home when half of them are lost.
class Waves {
public:
    enum class Phase : uint8_t { GATHER, ATTACK, RETREAT };
    enum class Why : uint8_t { COUNTER, ARRIVED, PRESS, PATIENCE, ESTIMATE, HALF };
    // A departure, or a turn for home.
    struct Report {
        int32_t wave = 0;
        int64_t step = 0;
        int32_t size = 0;          // soldiers who leave, or who turn home
        int32_t arrived = 0;       // of a departure: how many stood at the rally point; of a turn for home: how many had left
        int32_t wanted = 0;
        Why why = Why::ARRIVED;
        MEMBERS(wave, step, size, arrived, wanted, why)
    };

    Phase phase = Phase::GATHER;
    std::vector<Ref> committed;    // all whom this wave was given
    std::vector<Ref> departed;     // those who left with it
    std::optional<Vec2> rally;
    std::vector<Report> departures, retreats;

    void decide(RivalEconomy &host, const RivalView &view, const Value &age_row);
    static Soldiers living_refs(const std::vector<Ref> &refs, const RivalView &view);
    void release(Ref soldier);     // from the departed, when he is sent home wounded

    MEMBERS(phase, committed, departed, rally, departures, retreats, wave_index, wave_threshold, committed_total, yielded,
            recalled_seen, last_push_step, last_retreat_step, field_won_step, countered_step, retreat_last)

private:
    struct Now;
    void yield_soldiers(const RivalEconomy &host);
    void gather_after_calm(const RivalEconomy &host, const RivalView &view);
    int32_t size_of_wave(const Now &now) const;
    void gather(const Now &now);
    void call_stragglers(const Now &now, const Soldiers &stragglers);
    bool counters(const Now &now, int32_t living);
    void attack(const Now &now);
    bool turns_home(const Now &now, const Soldiers &living);
    void push(const Now &now, const Soldiers &living);
    void retreat(const Now &now);
    void commit(const Now &now);
    bool at_rally(const Now &now, const RivalView::Unit &soldier) const;
    void fresh_wave();

    int32_t wave_index = 0;
    int32_t wave_threshold = -1;   // the wave's size, fixed at its first decision
    int32_t committed_total = 0;   // how many departed, without those sent home wounded
    OrderedMap<UnitKey, bool> yielded;
    bool recalled_seen = false;    // the town took soldiers of this wave
    int64_t last_push_step = -1000000, last_retreat_step = -1000000;
    int64_t field_won_step = -1;
    int64_t countered_step = -1000000;
    OrderedMap<UnitKey, double> retreat_last;  // how far from the rally point each was at the last decision
};
