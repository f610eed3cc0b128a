#include "view/units/unit_strokes.h"

#include <algorithm>

void UnitStrokes::choose(const UnitClips &clips) {
    chosen.clear();
    std::sort(candidates.begin(), candidates.end(),
              [](const Worker &a, const Worker &b) { return std::tie(a.distance, a.slot) < std::tie(b.distance, b.slot); });
    if (candidates.size() > UNITS) candidates.resize(UNITS);
    for (Worker &worker : candidates) {
        const UnitClips::State &state = *clips.live(worker.slot);
        const MotionSpec &spec = clips.spec(state);
        const std::string name = spec.clip_name(state.clip);
        worker.generation = state.generation;
        worker.clip = state.clip;
        worker.sound = name == "chop" ? "work-chop-stroke" : name == "mine" ? "work-mine-stroke"
                       : name == "harvest" ? "work-farm-stroke" : "work-build-stroke";
        worker.times = &spec.strokes[size_t(state.clip)];
        chosen.push_back(worker);
    }
}

void UnitStrokes::sound(const UnitClips &clips, double clock, Tree *tree) {
    const double since = clock - last_clock;
    const bool regular = last_clock >= 0.0 && since > 0.0 && since <= 0.25;  // no pause, no jump
    last_clock = clock;
    if (!regular || chosen.empty() || !tree) return;
    if (!ear) {
        const std::vector<Node *> audio = tree->group("tolvar_audio");
        ear = Weak<Node>(audio.empty() ? nullptr : audio.front());
    }
    HearsStrokes *listener = dynamic_cast<HearsStrokes *>(ear.get());
    if (!listener) return;
    for (const Worker &worker : chosen) {
        const UnitClips::State *state = clips.live(worker.slot);
        if (!state || state->generation != worker.generation || state->clip != worker.clip) continue;
        const double length = clips.spec(*state).length(state->clip), now = clips.into(*state, clock), before = now - since;
        // The clip may have begun anew in this frame.
        const bool struck = std::any_of(worker.times->begin(), worker.times->end(),
                                        [&](double t) { return (before < t && t <= now) || (before < 0.0 && t > before + length); });
        if (struck) listener->stroke(worker.sound, worker.distance);
    }
}
