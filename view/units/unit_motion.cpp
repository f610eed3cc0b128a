#include "view/units/unit_motion.h"

#include <algorithm>
#include <cmath>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/gfx/stored.h"
#include "view/runtime_asset_errors.h"
#include "view/units/hint_models.h"

static constexpr std::string_view WORK[] = {"work", "chop", "mine", "pick", "harvest", "build", "hunt"};
static constexpr std::string_view SOUNDING[] = {"chop", "mine", "harvest", "build"};
static constexpr double STROKE_PEAK = 0.7, STROKE_GAP_S = 0.3;

int MotionSpec::slot(std::string_view name) const {
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : int(found - names.begin());
}

// In whole steps. The length is a 32-bit real on purpose: 1.2 s are 13 steps.
static int steps_of(float seconds) { return int(std::ceil(double(seconds) / 0.1)); }

std::unique_ptr<MotionSpec> UnitMotion::spec(const Value &block, const Poses &poses) {
    auto spec = std::make_unique<MotionSpec>();
    const size_t count = std::min(block["slots"].list().size(), size_t(MotionSpec::SLOTS));
    spec->first = int(block["first"].integer(-1));
    if (count == 0 || spec->first < 0 || spec->first + int(count) * Poses::FRAMES > poses.rows() || block["seconds"].list().size() < count ||
        block["loops"].list().size() < count)
        return nullptr;
    spec->seconds.fill(1.0f);
    for (size_t i = 0; i < count; ++i) {
        spec->names.push_back(block["slots"].at(i).text());
        spec->seconds[i] = float(block["seconds"].at(i).number());
        spec->speeds[i] = float(block["speeds"].at(i).number());
        if (!block["loops"].at(i).boolean()) spec->once |= 1u << i;
    }
    const auto slot_or = [&](std::string_view name, int fallback) {
        const int slot = spec->slot(name);
        return slot < 0 ? fallback : slot;
    };
    const int idle = slot_or("idle", 0), move = slot_or("move", 0);
    spec->walk = spec->slot("walk");
    spec->strike = spec->slot("strike");
    spec->contact = block["contact"].number(-1.0);
    spec->die = slot_or("die", 3);
    spec->die2 = slot_or("die2", spec->die);
    spec->by_animation = {idle, move, slot_or("strike", idle), spec->die, -1, slot_or("carry", move)};
    for (const std::string_view name : WORK)
        if (const int slot = spec->slot(name); slot >= 0) spec->work |= 1u << slot;
    for (const std::string_view name : SOUNDING)
        if (const int slot = spec->slot(name); slot >= 0)
            spec->strokes[size_t(slot)] = stroke_times(poses, spec->first, slot, spec->seconds[size_t(slot)]);
    for (const std::string_view name : {"look", "shift"})
        if (const int slot = spec->slot(name); slot >= 0) spec->fidgets.push_back({slot, steps_of(spec->seconds[size_t(slot)])});
    spec->ready.add(spec->slot("move"), spec->slot("ready"));
    spec->ready.add(spec->walk, spec->slot("ready_walk"));

    FightMoves::Moves &fight = spec->fight;
    for (const std::string_view name : {"strike", "strike_b", "strike_c"})
        if (const int slot = spec->slot(name); slot >= 0)
            fight.blows.push_back({slot, block["contacts"][name].number(name == "strike" ? spec->contact : -1.0)});
    fight.stagger = spec->slot("stagger"), fight.knock = spec->slot("knock");
    if (fight.stagger >= 0) fight.stagger_steps = steps_of(spec->seconds[size_t(fight.stagger)]);
    if (fight.knock >= 0) fight.knock_steps = steps_of(spec->seconds[size_t(fight.knock)]);
    return spec;
}

// A tool strikes where the whole body moves fastest.
std::vector<double> UnitMotion::stroke_times(const Poses &poses, int first_row, int slot, double seconds) {
    const int first = first_row + slot * Poses::FRAMES;
    if (first < 0 || first + Poses::FRAMES > poses.rows()) return {};
    std::array<double, Poses::FRAMES> speed{};
    for (int f = 0; f < Poses::FRAMES; ++f)
        for (int bone = 0; bone < poses.bones(); ++bone) {
            const float *a = poses.turn(first + f, bone), *b = poses.turn(first + (f + 1) % Poses::FRAMES, bone);
            const double dot = double(a[0]) * b[0] + double(a[1]) * b[1] + double(a[2]) * b[2] + double(a[3]) * b[3];
            speed[size_t(f)] += 2.0 * std::acos(std::min(1.0, std::abs(dot)));
        }
    const double top = *std::max_element(speed.begin(), speed.end());
    std::vector<double> times;
    double last = -STROKE_GAP_S;
    for (size_t f = 0; top > 0.0 && f < speed.size(); ++f) {
        if (speed[f] < STROKE_PEAK * top || speed[f] < speed[(f + 31) % 32] || speed[f] < speed[(f + 1) % 32]) continue;
        const double time = double(f + 1) * seconds / Poses::FRAMES;
        if (time - last < STROKE_GAP_S) continue;
        last = time;
        times.push_back(std::fmod(time, seconds));
    }
    return times;
}

UnitMotion UnitMotion::load(const std::string &root) {
    UnitMotion motion;
    const std::string image_path = root + "motion_image.res";
    const auto text = read_resource(root + "motion.json"), file = read_resource(image_path);
    const std::optional<Value> manifest = text ? parse_json(*text) : std::nullopt;
    const std::shared_ptr<Texture> texture = file ? Stored::texture(*file) : nullptr;
    if (!manifest || !texture || (*manifest)["version"].integer() != 3) return motion;
    const int bones = int((*manifest)["bones"].integer(Hints::HINT));
    if (texture->width() != 2 * bones) {
        RuntimeAssetErrors::report(image_path,
                                   "motion image is " + std::to_string(texture->width()) + " wide for " + std::to_string(bones) + " bones");
        return motion;
    }
    motion.bones = bones;
    motion.image = std::make_shared<Image>(texture->image());
    motion.specs.resize(Hints::ROLE_COUNT);
    const Poses poses(*motion.image);
    for (const Value::Entry &entry : (*manifest)["roles"].dict())
        if (const int role = Hints::role_index(entry.key); role >= 0)
            if (motion.specs[size_t(role)] = spec(entry.value, poses); motion.specs[size_t(role)]) motion.specs[size_t(role)]->role = role;
    return motion;
}

const UnitMotion &UnitMotion::shipped() {
    static const UnitMotion MOTION = load();
    return MOTION;
}
