#pragma once
#include <memory>
#include <optional>
#include <string>

#include "boot/scene.h"
#include "play/orders.h"
#include "play/view_bridge.h"
#include "sim/world.h"
#include "view/drawn_match.h"
#include "view/rts_camera.h"

// A match as it is played: the simulation and its clock, the picture, the player's hand, menus and pause.
//
// match.cpp        the clock: steps in slices, and what a finished step sets off
// match_scene.cpp  what stands around the world: camera, view, orders
// match_input.cpp  keys and clicks, menus and pause
class Match : public Scene {
public:
    static constexpr double STEP_SECONDS = 0.1;
    static constexpr int64_t FRAME_WORK_USEC = 4000;    // new slices begin within this part of a frame
    static constexpr int64_t SLICE_WORK = 4000;         // the world's own measure
    static constexpr double MAX_BACKLOG_SECONDS = 0.5;  // what a slow machine can't catch up is dropped

    Match();
    ~Match() override;

    // Plays this world from where it stands. Before the match enters the tree: else it makes one from its parameters.
    void start(MapData map, World world);

    // The match itself.
    std::shared_ptr<const Content> content;
    MapData map;
    std::unique_ptr<World> world;
    int32_t local_player = 0;
    SnapshotPtr previous, current;
    Signal<SnapshotPtr> completed_step;

    // The clock.
    double accumulator = 0.0;       // game seconds owed to the simulation
    double dropped_seconds = 0.0;
    bool active = false;            // a step has begun and not ended
    bool paused = false;
    int64_t turbo = 0;              // above 0: so many whole steps a frame
    void advance_frame(double elapsed_seconds);

    // The scene.
    RtsCamera *camera = nullptr;
    DrawnMatch *view = nullptr;
    Orders *orders = nullptr;
    ViewBridge presentation{*this};
    void install_view(std::unique_ptr<DrawnMatch> next);
    std::unique_ptr<DrawnMatch> preview_view() const;
    Vec3 camera_world_point(Vec2 at) const;  // on the ground as it is drawn

    // Menus and pause.
    enum class Menu : uint8_t { NONE, START, PAUSE, END };
    Menu menu = Menu::NONE;
    void open_menu();
    void close_menu();
    void set_paused(bool value);
    bool handle_input(const InputEvent &event);  // true when it was used
    Orders::Result activate_command(const WarInput::Request &request);
    Orders::Result resign_match();

protected:
    void entered() override;
    void frame(double seconds) override { advance_frame(seconds); }
    bool unhandled(InputEvent &event) override { return handle_input(event); }

private:
    void initialize_match();
    void begin_step();
    void finish_step();
    void update_camera_context();
    void menu_changed();

    bool paused_before_menu = false;
    Weak<Node> flat_lighting;
    Weak<Layer> pause_card;
};
