#pragma once
#include "mapgen/map_data.h"
#include "view/battle/battle_batches.h"
#include "view/battle/battle_timeline.h"

// What moving units leave: dust behind riders and wheels, ruts of tracks, foam at bows, trails of jets; and the shimmer
// of propellers.
class MoveTraces {
public:
    static constexpr size_t LIMIT = 1600;
    enum class Kind : uint8_t { DUST, RUT, CONTRAIL };
    struct Mark {
        Kind kind;
        Vec2 at, heading;
        int64_t step;
        double seed, size;
    };
    struct Mover {               // of the last step
        Vec2 from, to, heading;
        double speed;            // metres a second
        int32_t type;
    };

    void setup(const MapData &land, std::shared_ptr<const Content> content);
    void consume(const SnapshotPtr &latest, const Timeline &timeline);
    void render(BattleBatches &batches, double seconds, double alpha) const;

    std::vector<Mark> marks;
    std::vector<Mover> ships, propeller_planes;

private:
    enum Engine : uint8_t { NONE, TRACKS, JET, PROPELLERS };
    struct Look {
        std::string_view hull;   // whose propellers it has
        Engine engine = NONE;
        double ahead = 0.0;      // metres from the middle to a ship's bow, or to a plane's propellers
        double disc = 0.0;       // diameter of these
    };
    static Look look_of(std::string_view id, std::string_view role);
    void leave(const Mover &mover, Timeline::Rig rig, int32_t slot);
    void draw(BattleBatches &batches, const Mark &mark, double age) const;
    void draw_bow(BattleBatches &batches, const Mover &ship, double seconds, double alpha) const;
    void draw_propellers(BattleBatches &batches, const Mover &plane, double seconds, double alpha) const;

    const MapData *map = nullptr;
    std::vector<Look> looks;     // a row of the units table each
    std::shared_ptr<const Content> content;
    SnapshotPtr last;
};
