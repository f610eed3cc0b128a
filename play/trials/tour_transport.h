#pragma once
#include <memory>

#include "engine/scene/node.h"
#include "play/trials/first_run.h"

class Match;

// Lets a script in the page play and look: it asks and orders as the local player, one request a frame.
//
//     await tolvarTour.request({action: "order", payload: {type: "move", units: [...], position: [60, 40]}})
class TourTransport : public Node {
public:
    static constexpr size_t RECENT_EVENTS = 800;

    explicit TourTransport(Match &match) : match(match) { name = "TourTransport"; }

    // Whatever is asked gets an answer, a malformed request too.
    Value handle(const Value &message);
    Value::Dict observation() const;

protected:
    void entered() override;
    void frame(double) override { poll(); }

private:
    void poll();
    void completed(const Snapshot &s);
    Value answer(const std::string &action, const Value::Dict &arguments);
    Value first_run(const std::string &action);
    Verdict order(const Value::Dict &arguments);

    Match &match;
    std::unique_ptr<FirstRun> plan;
    int64_t plan_start_step = -1;
    Value::List receipts, boundary_events, recent_events;
};
