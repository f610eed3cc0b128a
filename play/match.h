#pragma once
#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "ai/rival_turn.h"
#include "engine/scene/scene.h"
#include "play/cues.h"
#include "play/frame_stats.h"
#include "play/hand/orders.h"
#include "play/hand/placement.h"
#include "play/match_clock.h"
#include "play/online.h"
#include "play/readout.h"
#include "play/view_bridge.h"
#include "player/saves.h"
#include "sim/realm/match_stats.h"
#include "sim/realm/outcome.h"
#include "sim/setup/match_parameters.h"
#include "sim/world.h"
#include "ui/data/match_driver.h"
#include "ui/data/menu_mode.h"
#include "view/drawn_match.h"
#include "view/rts_camera.h"

class AgeBanner;
class Shell;
class SimAdapter;

// A match as it is played: the simulation and its clock, the rivals, the picture, the player's hand, menus and pause.
//
// match.cpp         a frame, and what a finished step sets off
// match_start.cpp   from launch parameters or a save to a running match, and from one match to the next
// match_saves.cpp   saving
// match_scene.cpp   what stands around the world: camera, view, orders
// match_input.cpp   keys and clicks, menus and pause
// match_metrics.cpp what tests and the frame counter read, and how tests steer the drawing
class Match : public Scene, public MatchClock, public MatchDriver {
public:
    static constexpr int64_t THINK_USEC = 6000;      // rivals pause when a frame's work has lasted so long
    static constexpr int64_t AUTOSAVE_STEPS = 3000;  // five minutes

    Match();
    ~Match() override;

    // Plays this world from where it stands. Before the match enters the tree: else it makes one from its parameters.
    void start(MapData map, World world);

    // The match itself.
    std::shared_ptr<const Content> content;
    MatchSettings settings;
    MapData map;
    std::unique_ptr<World> world;
    int32_t local_player = 0;
    SnapshotPtr previous, current;
    MatchStats stats;
    std::vector<Outcome> outcomes() const override { return ::outcomes(*world, *current, local_player, stats); }
    // The same for its menus, which know no more of it than a MatchDriver.
    const std::string &parameter(std::string_view name) const override { return Scene::parameter(name); }
    const MatchSettings &played() const override { return settings; }
    const MatchStats &counted() const override { return stats; }

    // The rivals think after each step, in ordinary play spread over frames: the next step waits for them.
    RivalMaker make_rival = ::make_rival;            // may be another before the match enters the tree
    RivalTurn rivals;
    int32_t spread_thinking = -1;                    // 1 always, 0 never, -1 unless somebody measures the match
    void finish_thinking() override;                 // at once
    bool watched() const override;                   // by a test, a tool or nobody at all
    Signal<SnapshotPtr> completed_step;              // once a step, when the rivals are done with it

    // One frame after so many real seconds.
    void advance_frame(double elapsed_seconds);
    FrameStats frame_stats;

    // Other matches.
    Value::Dict effective_parameters() const { return MatchParameters::effective(parameters, settings); }
    void start_match(const Value::Dict &options) override;  // a new one, with what a card says
    void join_match(const Value::Dict &from_host);          // a guest's
    void restart_match(Value::Dict values);
    void restart() override { restart_match(effective_parameters()); }  // the same once more
    void back_to_title() override;

    // Saves. One asked for in the middle of a step ends the step first.
    bool save_game(const std::string &path, bool behind = false);  // `behind`: written while the match goes on
    void save_game(const std::string &path, std::function<void(bool saved)> told) override;
    void load_game(const std::string &path = "") override;   // the newest when none is named
    bool autosaves = false;                                  // now and then by itself; never where nobody plays

    // With others: each order goes to all, and their machines set the pace. Null in a match without them.
    Online *net = nullptr;
    bool others_play() const override { return settings.humans.size() > 1 && !(net && net->turns().alone()); }
    void took_network_state();                       // the host's match has taken this one's place

    // The scene.
    RtsCamera *camera = nullptr;
    DrawnMatch *view = nullptr;
    Orders *orders = nullptr;
    Placement *placement = nullptr;
    Cues *cues = nullptr;
    std::unique_ptr<SimAdapter> provider;    // what the interface reads and speaks to
    Shell *hud = nullptr;                    // none where nobody sees it
    AgeBanner *age_banner = nullptr;
    ViewBridge presentation{*this};
    void install_view(std::unique_ptr<DrawnMatch> next);
    std::unique_ptr<DrawnMatch> preview_view() const;
    void apply_viewpoint();
    void look_at(Vec2 place);                // where no panel covers it
    Vec3 camera_world_point(Vec2 at) const;  // on the ground as it is drawn
    Readout *readout = nullptr;
    void publish_metrics();                  // a few times a second

    // For tests with "tour=1": runs ahead without drawing, holds still for a picture, goes on as before.
    //     {"mode": "fast", "turbo": 50, "stop_step": 600}, {"mode": "capture"}, {"mode": "normal"}
    static constexpr int64_t DRAW_TEST_TURBO_MAX = 1000;  // steps a frame
    Value::Dict drawing_control(const Value::Dict &payload);

    // What the player has set. `changed` names a single option; without it all are applied.

    // Leaving keeps the match for later, also when the player closes the window or the page.
    void to_main_menu() override;
    void quit_game() override;
    void leave_unsaved() override;
    bool page_hidden();                              // false when the match would be lost with the page

    // Menus and pause.
    using Menu = MenuMode;
    Menu menu = Menu::NONE;
    void open_menu() override;
    void close_menu() override;
    void hold_camera(bool on) override;
    void set_paused(bool value);
    void set_paused_from_network(bool value);        // the others know
    bool handle_input(const InputEvent &event);  // true when it was used
    bool shift_held = false, ctrl_held = false;  // at the last event, whoever it was for
    Orders::Result activate_command(const WarInput::Request &request);
    Orders::Result resign_match();

protected:
    void entered() override;
    void leaving() override { background_save.finish(), set_drawing(true); }
    void frame(double seconds) override;
    void input(InputEvent &event) override;
    bool unhandled(InputEvent &event) override { return world && handle_input(event); }

    int64_t now() const override;
    int64_t step() const override { return current->step; }
    bool may_begin() override { return !net || net->before_begin(); }
    void begin_step() override { autosave(), world->begin_step(); }
    bool run_slice(int64_t allowance) override;
    void finish_step() override;
    bool think() override { return resume_thinking(false); }

private:
    std::string initialize_match();                  // "" or why there is no match
    void build_scene();
    void bring_ages();
    std::string load(const SavedGame &saved);        // the same
    void seat_rivals();
    void refuse(const std::string &reason);
    bool resume_thinking(bool at_once);
    void autosave();
    void check_end();
    void tell_end();                                 // where nobody sees the end card
    bool unattended() const;
    bool is_over() const;                            // for the player, though others may go on
    bool is_worth_keeping() const;
    void leave(std::function<void()> go);
    void hear_of_saves();
    Saves::Own own_saves() const;
    void poll_lobby(double seconds);
    void update_camera_context();
    std::vector<Vec3> towns() const;                 // where the player has his centres
    void menu_changed();
    void handle_menu_key(int32_t key);
    void build_hud();
    void follow_options();
    void refresh_hud();

    int64_t last_frame = -1, frame_start = 0;        // microseconds
    int64_t think_usec = 0, view_usec = 0, hud_usec = 0;  // of this frame
    bool hud_due = false;                            // there is a step that the interface hasn't shown
    bool step_open = false;                          // the rivals aren't done with the newest step
    bool autosave_due = false;
    BackgroundSave background_save;
    struct AwaitedSave {
        Saves::Receipt receipt;
        std::function<void(bool saved)> told;
    };
    std::vector<AwaitedSave> waiting;
    Saves::Receipt written = Saves::FAILED;          // the last save
    bool save_failed = false;                        // the last one, which was told
    std::string saved_as;                            // what its saves have in common
    std::optional<Saves::Info> went_on_from;         // the save that it was loaded from
    std::string wanted;                              // the save that is about to take this match's place
    int64_t began = int64_t(std::time(nullptr));     // seconds of the system's clock
    std::function<void()> go_unsaved;                // where the player wanted to go when the match couldn't be saved
    bool given_up = false;                           // he has gone there
    ControlGroups loaded_groups;                     // until somebody is there to be told
    mutable std::optional<bool> is_watched;

    double metrics_due = 0.0;                        // seconds
    int64_t frames_seen = 0;
    bool draw_enabled = true;
    void set_drawing(bool on);
    struct DrawOrigin {                              // as it was before a test took the drawing over
        int64_t turbo;
        bool paused;
        Menu menu;
    };
    std::optional<DrawOrigin> draw_origin;
    Value::Dict full_metrics() const;
    mutable std::string session, map_hash;           // of the published figures, found once
    bool paused_before_menu = false;
    std::string lobby_shown;                         // of the online game that is being set up
    std::shared_ptr<const NetSession> followed;      // into the match that its host has started
    Weak<Node> flat_lighting;
};
