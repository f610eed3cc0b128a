#pragma once
#include <memory>
#include <string>

#include "ai/rival_turn.h"
#include "engine/scene/node.h"
#include "net/lockstep.h"
#include "net/session.h"

class Control;
class Label;
class Match;

// Joins a running match to the other peers: no step begins before everybody's orders for it are there, orders go to
// all, rivals take over from those who leave, and a match that has drifted apart is repaired from the host's.
class Online : public Node {
public:
    static constexpr double WAIT_NOTICE_SECONDS = 0.6, NOTICE_SECONDS = 6.0, LAST_NOTICE_SECONDS = 30.0;
    static constexpr const char *DESYNC_DIR = "desync";  // in the user's folder
    static constexpr size_t KEEP_REPORTS = 5;

    // Whether these parameters begin the match for which the session's peers wait.
    static bool starting(const Value::Dict &parameters);

    explicit Online(Match &match);

    void frame_began(double seconds);  // before the match looks for due steps
    bool before_begin();               // the last question before a step: when true, its orders are in
    void after_step();
    void paused_here(bool on) { lockstep.broadcast({{"k", "pause"}, {"on", on}}); }
    Verdict order(int32_t player, const Command &command);
    Value::Dict status() const;

    Lockstep &turns() { return lockstep; }

protected:
    void entered() override;
    void leaving() override;

private:
    int64_t turn() const;
    std::unique_ptr<Rival> standard_rival(int32_t seat, int64_t first_step) const;
    std::vector<Lockstep::Event> take_events(bool repairs);
    void handle_events();
    void handle_at_boundary();         // what may only happen between two steps
    void take_match(const Lockstep::Event &event);  // the host's
    void write_report(const Lockstep::Event &event);
    void notice(std::string text);
    void refresh_lines();

    Match &match;
    std::shared_ptr<NetSession> session;
    Lockstep lockstep;
    double stalled = 0.0;              // seconds for which a due turn has waited
    std::unique_ptr<Rival> bot;        // plays the local seat, for long runs without people
    RivalChannel bot_channel;
    std::string notice_text;
    double notice_left = 0.0;
    bool tells_pause = false;          // the notice, and is gone when the pause is
    Control *lines = nullptr;          // these two:
    Label *status_line = nullptr, *notice_line = nullptr;
};
