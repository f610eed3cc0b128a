#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "view/units/fight_moves.h"
#include "view/units/pose_fold.h"
#include "view/units/weapon_ready.h"

// The moves of one role: up to sixteen clips, and which of them serves for what.
struct MotionSpec {
    static constexpr int SLOTS = 16;
    int role = -1;
    int first = 0;                      // row of the poses
    std::vector<std::string> names;     // of the clips
    std::array<float, SLOTS> seconds{}, speeds{};  // speeds: metres a second on the ground; 0 for what plays by time
    uint32_t once = 0;                  // a bit for each clip that stays at its end
    uint32_t work = 0;                  // and for each that is work
    int walk = -1, strike = -1, die = 3, die2 = 3;
    double contact = -1.0;              // seconds into the strike
    std::array<int, 6> by_animation{};  // the clip for what the match says a unit does; -1: see its task
    struct Fidget {
        int slot, steps;
    };
    std::vector<Fidget> fidgets;
    std::array<std::vector<double>, SLOTS> strokes;  // when the tool strikes
    WeaponReady::Twins ready;
    FightMoves::Moves fight;

    int slot(std::string_view name) const;  // -1 for none
    std::string clip_name(int slot) const { return size_t(slot) < names.size() ? names[size_t(slot)] : std::to_string(slot); }
    double length(int slot) const { return std::max(0.05, double(seconds[size_t(slot)])); }
    bool is_gait(int slot) const { return speeds[size_t(slot)] > 0.0f; }
};

// A clip as the shaders are told: which, how long since it changed, and what it was before.
namespace ClipCode {
inline constexpr int ON_TIME = 1024;    // a gait that goes on although the unit stands
inline constexpr int BLEND_STEPS = 3;
constexpr int pack(int clip, int blend, int previous, bool on_time) { return clip + blend * 16 + previous * 64 + (on_time ? ON_TIME : 0); }
}  // namespace ClipCode

struct UnitMotion {
    static constexpr const char *ROOT = "view/units/baked/motion/";
    int bones = 0;
    std::shared_ptr<const Image> image;             // null: nobody has moves of his own
    std::vector<std::unique_ptr<MotionSpec>> specs; // by role; null for a role without

    const MotionSpec *of(int role) const { return size_t(role) < specs.size() ? specs[size_t(role)].get() : nullptr; }
    static UnitMotion load(const std::string &root = ROOT);
    static const UnitMotion &shipped();             // read once a run

    // From a document and its poses. Null for a block that doesn't hold together.
    static std::unique_ptr<MotionSpec> spec(const Value &block, const Poses &poses);
    static std::vector<double> stroke_times(const Poses &poses, int first_row, int slot, double seconds);
};
