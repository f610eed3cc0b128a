#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

#include "engine/scene/signal.h"
#include "play/hand/hover_cue.h"
#include "play/hand/input_world.h"
#include "play/hand/rectangle_overlay.h"
#include "play/hand/screen_picking.h"
#include "player/selection.h"
#include "ui/data/war_input.h"
#include "view/camera_projection.h"

// The local player's hand: what he has chosen, and what his clicks and keys make of it. It reads snapshots, asks and
// orders through the input world, and never touches the match itself.
class Orders : public Node {
public:
    struct Result {
        bool ok = false;
        std::string_view reason;
        Action type = Action::UNKNOWN;  // of an accepted order
        int32_t site = -1;
    };

    Orders() { name = "orders"; }
    void configure(InputWorld &world, int32_t player, CameraProjection &camera, const MapData &map, std::shared_ptr<const Content> content);
    void set_snapshot(SnapshotPtr snapshot);

    Signal<Selection> called;             // by the player, be it the same again
    Signal<Selection> selection_changed;  // for whatever reason: one of the chosen may have died
    // Once for every attempt to order something, whoever made it: cues, voices and the interface listen here.
    Signal<Result> order_result;

    // The selection.
    const Selection &selection() const { return chosen; }
    void select(Selection value);  // less what is dead or hidden
    void select_type(std::string_view unit_id);
    std::vector<Ref> selected_units() const;  // live and own
    bool has_builders() const;  // among the chosen
    void select_idle(bool citizens, bool all = false);
    void select_all_soldiers();
    ControlGroups groups;
    void save_group(int32_t number) { groups[number] = chosen; }
    void choose_group(int32_t number, bool add);  // twice in a row: looks at it, too
    int32_t group_size(int32_t number) const;     // of what is left of it
    bool finger_adds = false;                     // taps count as clicks with Shift: a button for fingers sets it

    // Orders.
    Result order_ground(Vec2 point, bool queue = false);
    Result cancel_queue(int32_t index);
    Result unqueue(std::string_view unit_id, int32_t count = 1);
    Result validate(const WarInput::Request &request);   // tells `order_result` a refusal, but not a yes
    Result activate(const WarInput::Request &request);   // sends the command, or arms it for a click on the map
    WarInput::Request request(Action type);              // as its button would make it: for keys
    Result refuse(std::string_view reason);
    std::vector<CommandEntry> commands();                // what the selection can do now
    CommandEntry entry(const Command &command);          // the match's word on this very command
    Command subjects() const;

    const std::optional<Command> &armed() const { return armed_; }
    void disarm() { armed_.reset(), warned_at.reset(); }
    std::optional<Action> awaited() const;  // what waits for a click on the map, or to be pressed once more
    // An armed order that goes to any place, on the minimap too.
    bool armed_for_ground() const { return armed_ && kind_of(armed_->type).aim == Aim::PLACE; }
    int32_t formation = 0;  // of group moves: 0 free, 1 line, 2 column

    // What a right-click would do at a place; nothing when it would do nothing.
    std::optional<Command> intent(Point screen);
    PickResult pick(Point screen) { return meant(screen, &Ranks::choosing).what; }  // what a left click would choose
    // What a finger means that touches nobody: who stands so many pixels beside it, if he could be meant.
    Point aimed(Point finger, float beside);
    std::optional<ScreenPicking::Body> body(int32_t unit) { return picking.body(unit); }
    std::string hover_text(Point screen);         // the same in words, and what there is to gather
    std::string_view hover_cursor(Point screen);  // and as the pointer's picture
    std::optional<Vec2> ground(Point screen);  // none beyond the map
    // True when the event was used. The match calls it with what menus, placement and its own keys leave.
    bool handle_input(const InputEvent &event);
    Point pointer() const { return pointer_; }
    // A menu has opened: a box that is being dragged is forgotten, a formation's order goes without a direction.
    void drop_gestures();
    Weak<HoverCue> cue;  // none outside a tree

    std::function<double()> clock;  // seconds, for keys that are pressed twice; the machine's own unless a test sets one

protected:
    void entered() override;
    void frame(double) override { picking.next_frame(); }

private:
    using Kind = PickResult::Kind;
    static constexpr float DRAG_PIXELS = 4.0f, FACING_PIXELS = 24.0f;
    static constexpr double DOUBLE_PRESS = 0.4;  // seconds

    void set_selection(Selection next);

    // Looking things up.
    std::optional<Vec2> destination(Point screen);
    Selection cleaned(const Selection &selection) const;
    bool lives(Ref building) const;
    bool owns(Ref unit) const { return snapshot->owner[size_t(unit.slot)] == player; }
    bool owned_subject() const;
    Command query(Command command);
    std::string_view role(int32_t slot) const;
    const Value &unit_row(int32_t slot) const;
    std::string_view building_id(int32_t slot) const;
    bool all_have_role(std::string_view role) const;

    // Ordering.
    Result send(const Command &command);
    Result give(Command command);
    Result tell(Result result);
    void complete(Command &command, const PickResult &picked, Vec2 ground) const;
    Ref granary_of(const PickResult &picked) const;
    Command rally_intent(Command command, const PickResult &picked) const;
    struct Ranks {
        int8_t choosing;
        int8_t working;   // citizens, and buildings that send theirs
        int8_t walking;   // all others who are sent somewhere
        int8_t entering;  // an armed order that only a building can take
    };
    Ranks ranks(const ScreenPicking::Thing &thing) const;
    ScreenPicking::Thing meant(Point screen, int8_t Ranks::*asker);
    ScreenPicking::Thing meant_by_order(Point screen);
    void unit_intent(Command &command, const PickResult &picked) const;
    void keep_workers(Command &command) const;
    std::vector<Ref> first_to_go(const Command &command) const;
    void keep_as_many_as_fit(Command &command);
    std::string room_line(const PickResult &under, const Command &order) const;
    std::optional<Command> work_on_arrival(const Command &walk, Point screen);
    void target_click(Point at, bool queue);
    Result fulfil(Command command, const PickResult &picked, Vec2 place, bool queue);
    bool ends_match(const Command &command) const;
    bool forms_up(const Command &command) const;
    bool has_room(int32_t ship) const;
    void finish_facing(Point at);

    // Gestures.
    void motion(const InputEvent &event);
    bool button(const InputEvent &event);
    bool right_press(const InputEvent &event);
    bool key(const InputEvent &event);
    void choose(Point at, bool shift, bool twice);
    void choose_building(Ref building, bool shift, bool twice);
    void select_units(const std::vector<Ref> &units, bool shift, bool toggle = true);
    void select_buildings(const std::vector<Ref> &buildings);
    std::vector<Ref> buildings_on_screen(Ref first);
    std::vector<Ref> own_units(const std::function<bool(int32_t)> &wanted) const;
    void focus(const Selection &selection);

    InputWorld *world = nullptr;
    CameraProjection *camera = nullptr;
    const MapData *map = nullptr;
    std::shared_ptr<const Content> content;
    int32_t player = 0;
    SnapshotPtr snapshot;
    ScreenPicking picking;

    Selection chosen;
    int32_t last_group = -1;
    double last_group_at = -1e9;
    int32_t idle_cursor[2] = {-1, -1};  // soldier, citizen
    std::optional<Command> armed_;
    std::optional<double> warned_at;    // when the player was asked whether to delete what is chosen; the next press does it

    bool pressed = false;               // the left button, since it went down on the map
    bool shift_at_press = false;
    Point start, pointer_;
    std::optional<Command> facing;      // an order that waits for the direction of its formation
    Point facing_start;
    Weak<RectangleOverlay> overlay;
};
