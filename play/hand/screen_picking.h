#pragma once
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "data/content.h"
#include "play/hand/input_world.h"
#include "sim/snapshot.h"
#include "view/camera_projection.h"

// What lies under the pointer. Units are drawn as tall figures on uneven ground under a tilted camera and are usually
// clicked well above their feet, where the ray meets the ground metres behind them. So they are found on the screen:
// people by upright rectangles that face the camera, riders, machines, vehicles, ships and planes by the outline of the
// box that holds them. The match's own pick answers for the rest.
class ScreenPicking {
public:
    static constexpr double BODY_WIDTH = 1.45 / 1.7, BODY_HEIGHT = 1.8 * 1.45;

    void configure(int32_t player, CameraProjection &camera, const MapData &map, std::shared_ptr<const Content> content);
    void set_snapshot(SnapshotPtr snapshot);
    void next_frame() { picked_at.reset(); }  // everybody is drawn a little farther on

    PickResult pick(const InputWorld &world, Point at);
    PickResult source(const InputWorld &world, Point at);  // the resource site or wood there, whoever or whatever stands before it
    PickResult drawn_building(const InputWorld &world, Point at);  // whoever stands before it or behind it
    PickResult seen_tree(const InputWorld &world, Point at);       // before any building; whoever stands before it
    PickResult remembered(Point at);                     // the site or wood that was last seen there, out of sight now
    // Own units whose bodies touch the rectangle, by rising slot; of one type, or of any with -1.
    std::vector<Ref> units_in(Rect area, int32_t type = -1);

    struct Body {
        std::array<Point, 8> points;   // all round it; a person's are feet left and right, head right and left
        size_t count = 0;
        double depth = 0.0;            // of its middle, along the camera's look
        std::span<const Point> corners() const { return {points.data(), count}; }
        bool contains(Point at) const;
        bool touches(Rect area) const;
    };
    std::optional<Body> body(int32_t slot);  // nothing for a unit that the player doesn't see

private:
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
    PickResult below(const InputWorld &world, Point at);
    PickResult drawn_tree(const InputWorld &world, Vec2 ground, const Ray &ray);
    PickResult clearing(const InputWorld &world, Vec2 ground);
    PickResult drawn_site(const InputWorld &world, Vec2 ground, const Ray &ray, double height, bool before);
    bool hidden_by_tree(const InputWorld &world, Vec2 ground, const Ray &ray, Vec2 site) const;
    int32_t shown_site(Vec2 ground, const Ray &ray, double height, bool before) const;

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
    std::vector<Vec2> hits;         // the ground under the last searched points

    std::optional<Point> picked_at; // the last answer holds for this point until something moves
    std::array<Vec3, 2> picked_eye;
    PickResult picked;
};

// How near the pointer has to be to a drawn resource site, in metres on the ground.
double site_pick_radius(int32_t kind, double full_amount);
