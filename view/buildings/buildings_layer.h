#pragma once
#include <functional>

#include "sim/sight/fog_state.h"
#include "view/buildings/building_choice.h"
#include "view/buildings/building_life.h"
#include "view/match_layer.h"
#include "view/shader_warmup.h"

// All buildings that the player sees or remembers.
class BuildingsLayer : public MatchLayer, public ShaderWarmup::Declared {
public:
    BuildingsLayer() { name = "MatchBuildings"; }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &, double share) override { fraction = share; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;
    const BuildingBoxes *building_boxes() override { return &boxes; }
    std::vector<ShaderWarmup::Entry> warmup_entries() override;  // fire, dust and ruins: none of them is there at first

    // Who paints worn earth around buildings is told where they stand, whenever that changes.
    std::function<void(const std::vector<Rect> &yards, const std::vector<Rect> &fields)> pads_to;

private:
    // A building as the player knows it, now or from memory.
    struct Known {
        int32_t slot, generation, owner, type, look;
        double progress, health, full_health;
        Vec2 position;
        bool remembered;
    };
    void mark_walls(const Snapshot &s, const std::vector<Known> &all);
    void draw(const Snapshot &s, const Known &b);
    void draw_what_fell(const Snapshot &s);
    void look_ahead(const Snapshot &s);
    void make_ready();
    int neighbours_of(const Snapshot &s, const Known &b) const;
    Vec2 size_of(const Snapshot &s, const Known &b, std::string_view id) const;
    Vec3 on_ground(Vec2 at) const;
    Colour colour_of(const Snapshot &s, int32_t owner) const;
    ChunkedBatches::Kind batch_kind(int what) const;
    std::optional<double> hit(size_t box, const Ray &ray) const;

    const MapData *map = nullptr;
    int32_t player = 0;
    Palette::Colours palette = Palette::NORMAL;
    std::vector<int> kinds;            // row of BuildingTable for each type of the content
    std::shared_ptr<BuildingModels> models;
    std::unique_ptr<BuildingLife> life;
    DisplayMemory memory;
    ChunkedBatches batches;

    Weak<Camera> camera;               // that drew the last picture
    int64_t step = -1, tidies = 0;     // the latter: when models that nobody needs any more are forgotten
    double fraction = 1.0;
    std::vector<BuildingModels::Key> coming;  // shapes that will be needed soon
    int64_t first_step = -1;           // that was drawn
    int64_t made_ready = -1;           // the step in which the last of them was made
    int64_t consumed_in = -1;          // the frame of the newest step
    std::vector<Known> known;          // of this step
    std::vector<int8_t> wall_owner;    // per cell, 1 more than the seat; 0 where no wall stands
    std::vector<int32_t> wall_cells;   // which of them are set
    BuildingBoxes boxes, next_boxes;
    struct Stands {
        int shape;
        Transform place;
    };
    std::vector<Stands> standing;      // in each box
    std::vector<Rect> pads, next_pads, fields, next_fields;
    int drawn = 0, skipped = 0, unfinished = 0;
    int stages[4] = {}, damages[3] = {};
};
