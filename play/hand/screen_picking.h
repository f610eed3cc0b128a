#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "data/content.h"
#include "sim/sight/match_picking.h"
#include "sim/snapshot.h"
#include "view/camera_projection.h"

// What lies under a point of the screen. Units are drawn as tall figures on uneven ground under a tilted camera and are
// usually clicked well above their feet, where the ray meets the ground metres behind them. So they are found on the
// screen: people by upright rectangles that face the camera, riders, machines, vehicles, ships and planes by the outline
// of the box that holds them. Buildings and trees are met where the ray meets their shapes, mines and bushes low above the
// ground round their middle. Which of all these a click means is for the hand to say.
class ScreenPicking {
public:
    static constexpr double BODY_WIDTH = 1.45 / 1.7, BODY_HEIGHT = 1.8 * 1.45;

    void configure(int32_t player, CameraProjection &camera, const MapData &map, std::shared_ptr<const Content> content);
    void set_snapshot(SnapshotPtr snapshot);
    void next_frame() { asked_at.reset(); }  // everybody is drawn a little farther on

    struct Thing {
        PickResult what;
        double depth = 0.0;   // how far away it is met along the pointer's ray
        bool in_sight = true; // else it is a source as the player remembers it
    };
    // The nearest first, without what is hidden behind others.
    const std::vector<Thing> &under(Point at);
    // Own units whose bodies touch the rectangle, by rising slot; of one type, or of any with -1.
    std::vector<Ref> units_in(Rect area, int32_t type = -1);
    // The middle of the nearest body that is at most so many pixels away, of one's own people or of all others.
    std::optional<Point> beside(Point at, float reach, bool own);

    struct Body {
        std::array<Point, 8> points;   // all round it; a person's are feet left and right, head right and left
        size_t count = 0;
        double depth = 0.0;            // of its middle, along the camera's look
        std::span<const Point> corners() const { return {points.data(), count}; }
        float distance_to(Point at) const;  // 0 inside
        bool contains(Point at) const { return distance_to(at) <= 0.001f; }
        bool touches(Rect area) const;
    };
    std::optional<Body> body(int32_t slot);  // nothing for a unit that the player doesn't see

private:
    using Kind = PickResult::Kind;
    struct Size {
        double width = BODY_WIDTH, height = BODY_HEIGHT;
        double length = 0.0; // of a box, along its way; people have none
        double reach = 0.0;  // how far from its place a long one can be touched
        double above = 0.0;  // how high it flies
    };
    struct Segment {
        Vec2 from, to;
    };
    bool sees(int32_t slot) const { return snapshot->alive[size_t(slot)] && (snapshot->match.visible_to[size_t(slot)] >> player & 1); }
    const Size &size_of(int32_t slot);
    void fill_buckets();
    std::vector<int32_t> candidates(const std::vector<Point> &corners, bool owned, bool narrow);
    bool is_in_sight(Vec2 place) const;
    bool hides(const Thing &before, const Thing &behind) const;
    struct Look {
        Ray ray;
        Vec3 ground;  // that it meets at `end`
        double end;
    };
    std::optional<Thing> find_site(const Look &look) const;
    void find_buildings(const Look &look, std::vector<Thing> &met) const;
    std::optional<Thing> find_tree(const Look &look, bool over_site, bool in_sight) const;

    int32_t player = 0;
    CameraProjection *camera = nullptr;
    const MapData *map = nullptr;
    std::shared_ptr<const Content> content;
    SnapshotPtr snapshot;
    std::map<int32_t, Size> sizes;  // by type

    bool filled = false;            // since the last snapshot
    double tallest = BODY_HEIGHT;
    std::vector<int32_t> long_ones;
    std::map<int64_t, std::vector<int32_t>> buckets;  // of 4 m

    std::optional<Point> asked_at;  // the last answer holds for this point until something moves
    std::array<Vec3, 2> asked_eye;
    std::vector<Thing> found;
};

// How near the pointer has to be to a drawn resource site, in metres on the ground.
double site_pick_radius(int32_t kind, double full_amount);
