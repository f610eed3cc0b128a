#pragma once
#include "view/match_layer.h"
#include "view/sites/site_models.h"

// Berries, animals, fish and mines, as the player sees or remembers them.
class SitesLayer : public MatchLayer {
public:
    SitesLayer() { name = "MatchSites"; }

    void setup(const MapData &map, std::shared_ptr<const Content> content, int32_t player) override;
    void consume_snapshot(const SnapshotPtr &snapshot) override;
    void set_interpolation(const SnapshotPtr &, double share) override { fraction = share; }
    void render(double seconds, Camera *camera) override;
    Value::Dict metrics() const override;

    // How far an animal must go from here to leave a tank's way, when it leans to one side; none without units.
    std::function<Vec2(Vec2 at, Vec2 leaning)> way_out;

    // 0 to 2, as a site is used up.
    static int depletion_stage(double ratio) { return ratio > 0.66 ? 0 : ratio > 0.2 ? 1 : 2; }

    // How an animal is drawn: it walks from where it was, turns with its way and falls over when it is hunted down.
    struct Animal {
        int64_t seen = -1;  // step
        Vec2 at, aside;     // where it is, and how much of that is to make room
        double heading = 0.0, fall = 0.0;
        struct Move {
            Vec2 back;
            double turn = 0.0;
        };
        Move go(int64_t step, int64_t last_step, Vec2 to, bool is_down, int32_t number);
    };

private:
    void add(int shape, Vec2 at, double height, double turn, double own, double second = 0.0);
    void add_animal(int32_t number, Vec2 at, bool is_down);
    void add_bushes(const Snapshot &s, int32_t site, Vec2 at, double ratio);
    void add_herd(const Snapshot &s, int32_t site, Vec2 at, double ratio);
    bool is_hunted(const Snapshot &s, int32_t site, Vec2 at);

    const MapData *map = nullptr;
    int32_t player = 0;
    std::unique_ptr<SiteModels> models;
    ChunkedBatches batches;
    int64_t step = -1, last_step = -1;
    double fraction = 1.0;
    int drawn = 0;
    int64_t consume_usec = 0, render_usec = 0;  // the last time

    static constexpr int HERD = 5;        // animals of a full herd
    std::vector<Animal> animals;          // HERD + 1 for each site: one that walks alone, then those of a herd
    std::vector<float> gathered;          // 1: a hunted herd stands close together
    std::vector<int32_t> hunters;         // of each site, counted when the first herd asks
    bool counted = false;
};
