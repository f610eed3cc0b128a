#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "ai/rival.h"
#include "engine/core/ordered_map.h"

// The one door through which the scripted players ask and order for seat 0. It keeps every order with its answer, and
// sends nothing twice under one label in a step.
class OpeningOrders {
public:
    static constexpr int32_t PLAYER = 0;

    struct Attempt {
        int64_t step = 0;        // it is carried out at the beginning of the next one
        std::string label;
        Command command;
        std::string reason;      // empty when it was accepted
    };
    struct Intent {
        int64_t step = -1;
        Command command;
    };

    std::vector<Attempt> ledger;
    OrderedMap<std::string, int32_t> reasons;              // of refusals
    OrderedMap<std::string, int32_t> unavailable_choices;  // "train:farmer:not_enough_food"
    std::vector<StepEvent> boundary_refusals;              // accepted, but refused when its turn came
    int32_t accepted = 0, refused = 0;
    int64_t last_step = -1;                                // of the latest order
    std::set<std::string> sent;                            // labels of that step
    OrderedMap<std::string, Intent> intents;               // each unit's last accepted order

    static std::string key(Ref ref) { return std::to_string(ref.slot) + ":" + std::to_string(ref.generation); }
    static Ref unit(const Snapshot &s, int32_t slot) { return {slot, s.generation[size_t(slot)]}; }
    static Ref building(const Snapshot &s, int32_t slot) { return {slot, s.buildings.generation[size_t(slot)]}; }

    Verdict dispatch(const RivalChannel &channel, const Snapshot &s, const Command &command, const std::string &label);
    bool was_sent(const Snapshot &s, const std::string &label) const { return last_step == s.step && sent.count(label) > 0; }
    void observe(const Snapshot &s);  // once a step
    // What the match's menu says of an action; without an id, its first row.
    CommandEntry choice(const RivalChannel &channel, Command asked, Action action, std::string_view id = "");
    Value::Dict report() const;
};
