#pragma once
#include <functional>
#include <optional>
#include <set>

#include "engine/gfx/batch.h"
#include "engine/scene/signal.h"
#include "play/hand/input_world.h"
#include "play/hand/orders.h"
#include "player/placement_preview.h"

// Puts down buildings and draws walls. While something is chosen it follows the pointer, slides the building against
// the player's own ones, and shows what the match says to the place; a click orders it.
class Placement : public Node {
public:
    static constexpr std::string_view WALL = "wall";

    Placement() { name = "placement"; }
    void configure(InputWorld &world, Orders &orders, int32_t player, const MapData &map, std::shared_ptr<const Content> content);
    void set_snapshot(SnapshotPtr snapshot);

    void choose(std::string_view id);   // a building or "wall"
    void cancel() { choose(""); }
    void end_series() { if (goes_on) cancel(); }  // no further one, after those that were ordered with Shift
    bool active() const { return !current.is_idle(); }
    const PlacementPreview &preview() const { return current; }
    Signal<const PlacementPreview &> preview_changed;

    bool handle_input(const InputEvent &event);  // true when it was used

    // The squares of the ground that it talks about, with its verdict. The full view has marks for them; over a plain one
    // they are drawn here.
    struct Square {
        int32_t cell = 0;
        bool ok = false;
    };
    std::vector<Square> squares() const;
    std::vector<Point> ghost_screen(Camera &eye) const;  // the middle of each
    bool draws_squares = false;

protected:
    void frame(double seconds) override;

private:
    void point_at(Point screen);
    bool rests(int32_t next);
    int32_t anchor_at(Point screen);
    int32_t fitted(Vec2 at, int32_t under);
    GridPoint shape_at(int32_t cell) const;
    int32_t in_wall(int32_t under);
    int32_t against_own(GridPoint corner, GridPoint shape);
    int32_t nearest_place(GridPoint corner, GridPoint shape);
    bool holds(int32_t cell) const;  // the ground there, whatever it costs
    void find_own_cells();
    void send(Command command, const InputEvent &event);
    void refresh(std::string_view order_reason = "");
    void ask_plots(PlacementPreview &next) const;
    Vec3 place_of(const Square &square) const;
    void draw();

    InputWorld *world = nullptr;
    Orders *orders = nullptr;
    const MapData *map = nullptr;
    std::shared_ptr<const Content> content;
    int32_t player = 0;
    SnapshotPtr snapshot;

    PlacementPreview current;
    std::optional<Point> pointer;       // none until it was seen
    bool centred = false;               // Alt is held: no sliding
    // The last answer, for as long as the question stays the same: the pointer's half cell, the step, and who asks how.
    struct Asked {
        int32_t x = 0, z = 0;
        int64_t step = 0;
        bool centred = false, by_finger = false;
        std::string id;
        bool operator==(const Asked &) const = default;
    };
    std::optional<Asked> asked;
    int32_t answer = -1;
    std::vector<int32_t> begun;         // the cells of the last order, as long as the ghost rests on them
    bool goes_on = false;               // one was ordered with Shift, and the next may follow
    std::set<int32_t> own_cells;        // under the player's buildings, of this step
    int64_t own_cells_of = -2;
    Weak<Batch> drawn;
};
