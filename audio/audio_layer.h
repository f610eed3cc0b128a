#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "data/content.h"
#include "engine/scene/node.h"
#include "sim/snapshot.h"
#include "view/units/unit_strokes.h"

class SoundPlayer;

// The sounds of fighting and building near the camera, once a step: the nearest come first, and what flies is heard again
// where it lands. Nothing is placed to the left or right; distance makes a sound softer.
class AudioLayer : public Node, public HearsStrokes {
public:
    static constexpr size_t POOL_SIZE = 12, STROKE_POOL = 4, PENDING_LIMIT = 256;
    static constexpr int PER_STEP_CAP = 3, FIGHT_COUNT_CAP = 16;
    static constexpr double MAX_AUDIBLE_DISTANCE = 60.0;  // metres; farther away nothing gets softer any more
    static constexpr double EDGE_DB = -24.0, SILENT_DB = -80.0, STROKE_DB = -9.0;
    static constexpr int64_t STALE_STEPS = 10;

    explicit AudioLayer(std::shared_ptr<const Content> content);

    void consume(const Snapshot &now, Vec2 camera_focus, double view_radius);
    void set_levels(double music, double effects);  // 0 to 1
    void stroke(std::string_view sound, double distance_m) override;
    // Unpacks a little of the sounds that nobody has heard yet: for frames with time to spare. False when there are none.
    bool prepare_next();

    int fights_heard = 0;  // blows, shots and deaths in view during the last step
    size_t pending() const { return landings.size(); }
    const std::array<SoundPlayer *, POOL_SIZE> &players() const { return pool; }

    struct Counts {
        std::map<std::string, int64_t, std::less<>> played;
        int64_t plays_total = 0, strokes_total = 0, dropped_out_of_range = 0, capped = 0, consumed_steps = 0, impacts_delayed = 0,
                shots_from_attacks = 0;
        std::vector<std::string> missing;  // in the order in which they were missed
    };
    Counts counts;

private:
    struct Offer {
        std::string_view sound;      // "": what the event makes, found out when its turn comes
        double distance;
        const StepEvent *event = nullptr;
    };
    struct Landing {
        int64_t due;
        std::string_view sound;
        double distance;
    };

    void hear(const Snapshot &now, const StepEvent &event);
    bool make_up_shot(const Snapshot &now, const StepEvent &event, double distance);
    bool is_fight(const Snapshot &now, const StepEvent &event) const;
    void offer(std::string_view sound, double distance, const StepEvent *event = nullptr);
    void land_later(int64_t due, std::string_view sound, double distance);
    void play_nearest(const Snapshot &now);
    void play(std::string_view sound, double distance);
    void miss(std::string_view sound);
    void start(SoundPlayer &player, std::string_view sound);
    double volume(double base_db) const;

    std::shared_ptr<const Content> content;
    std::array<SoundPlayer *, POOL_SIZE> pool{};
    std::array<double, POOL_SIZE> base_db{};  // of what each player was given last
    std::array<SoundPlayer *, STROKE_POOL> stroke_pool{};
    size_t next = 0, next_stroke = 0;
    uint32_t stroke_seed = 1;
    double level = 1.0;

    int64_t last_step = -1;
    Vec2 focus;
    double radius = 0.0;
    std::vector<Offer> offers;
    std::vector<Landing> landings;
    std::vector<int32_t> shooters;  // of this step, in order
    std::map<std::string_view, int64_t> asked;
    std::vector<std::string> unprepared;  // files
};
