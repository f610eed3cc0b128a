#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "sim/realm/match_stats.h"
#include "sim/realm/outcome.h"
#include "sim/setup/match_settings.h"

// A running match as the menus over it know it: what they tell of it, and what can be pressed there.
class MatchDriver {
public:
    virtual ~MatchDriver() = default;

    virtual const MatchSettings &played() const = 0;                        // how it is played
    virtual const std::string &parameter(std::string_view name) const = 0;  // with which it was started, "" without
    virtual const MatchStats &counted() const = 0;
    virtual std::vector<Outcome> outcomes() const = 0;                      // so far; a row a seat
    virtual bool watched() const = 0;                                       // by a test, a tool or nobody at all
    virtual bool others_play() const = 0;                                   // friends, online: nobody comes back into their match

    virtual void open_menu() = 0;
    virtual void close_menu() = 0;
    virtual void hold_camera(bool on) = 0;                                  // while something covers the world
    virtual void save_game(const std::string &path, std::function<void(bool saved)> told) = 0;  // in a page a little later

    // Another match takes this one's place, or the title screen. Nothing of the interface may be asked after that.
    virtual void start_match(const Value::Dict &chosen) = 0;
    virtual void restart() = 0;                                             // the same once more
    virtual void back_to_title() = 0;
    // The same, but this match is kept for later. Where it can't be, its card says so and leads on without it.
    virtual void load_game(const std::string &path) = 0;
    virtual void to_main_menu() = 0;
    virtual void quit_game() = 0;
    virtual void leave_unsaved() = 0;
};
