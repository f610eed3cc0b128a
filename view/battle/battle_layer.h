#pragma once
#include "view/battle/battle_effects.h"
#include "view/battle/ground_marks.h"
#include "view/battle/move_traces.h"
#include "view/battle/siege_machines.h"
#include "view/match_layer.h"

class UnitsLayer;

// Draws fighting: shots, blows, blasts, siege machines, and what moving units leave behind. The timeline remembers what
// happened; every frame everything is drawn anew from that and from the time, so a pause freezes the picture.
class BattleLayer : public MatchLayer {
public:
    BattleLayer() { name = "MatchBattle"; }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &previous, double fraction) override;
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

    Timeline timeline;
    GroundMarks *marks = nullptr;
    MoveTraces traces;

private:
    void find_spread(const Snapshot &latest);
    void draw_machines(double seconds);

    const MapData *map = nullptr;
    const UnitsLayer *units = nullptr;         // who draws them; null without a view around
    BattleBatches batches;
    BattleEffects effects{batches};
    SiegeMachines machines;
    std::vector<uint8_t> has_art;              // whether the units' layer draws this kind of unit
    std::vector<int32_t> shot_order, blast_order;  // from north to south: the camera looks north, so near smoke lies over far smoke
    Value::Dict guns;                          // that have fired, by weapon
    double alpha = 1.0;
};
