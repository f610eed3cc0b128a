#pragma once
#include <optional>
#include <vector>

#include "play/hand/input_world.h"
#include "player/selection.h"
#include "view/camera_projection.h"

class DrawnMatch;
class Match;
class MatchView;

// Stands between a match and everything that shows it or takes the player's input. Views get snapshots, never the
// world; the player's hand gets two doors: one to the match, one to the picture.
class ViewBridge {
public:
    static constexpr int64_t MARK_STEPS = 20;

    explicit ViewBridge(Match &match) : match(match), world_door(match), camera_door(*this) {}

    InputWorld &input_world() { return world_door; }
    CameraProjection &projection() { return camera_door; }

    static MatchView *canonical(DrawnMatch *view);  // the full view; null for the flat one, which is driven otherwise

    void install();                       // the match has another view
    void completed();                     // a step has ended
    void present(double fraction);        // every frame
    void selection_changed(const Selection &selection);
    void record_order(int32_t player, const Command &command, Verdict verdict);
    const std::vector<OrderMark> &order_marks() const { return marks; }

    // The last 64 orders and their answers, kept while a test watches the pointer.
    static constexpr size_t RECEIPTS = 64;
    Value::List input_receipts;

private:
    class Eye final : public CameraProjection {
    public:
        explicit Eye(ViewBridge &bridge) : bridge(bridge) {}
        std::optional<Vec3> ground_point(Point screen) override;
        Point screen_of(Vec3 place) override;
        std::optional<Vec3> unit_position(int32_t slot) override;
        std::optional<double> unit_facing(int32_t slot) override;
        const BuildingBoxes *building_boxes() override;
        Camera *camera() override;
        void focus_position(Vec3 place) override;

    private:
        ViewBridge &bridge;
    };

    void keep_receipt(int32_t player, const Command &command, Verdict verdict);
    void refresh_marks();
    void refresh_rally(const Selection &selection);
    // While the local player may see it.
    std::optional<Vec2> target_position(const TargetRef &target) const;

    Match &match;
    InputWorld world_door;
    Eye camera_door;
    std::vector<OrderMark> marks;  // the oldest first
};
