#include "play/cues.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/sound/sound_player.h"

static constexpr const char *FILES[][2] = {{"select", "audio/ui/ui-select.ogg"},
                                           {"order", "audio/ui/ui-order.ogg"},
                                           {"build", "audio/ui/ui-build.ogg"},
                                           {"alert", "audio/effects/alarm-attack-1.ogg"},
                                           {"research", "audio/ui/ui-research.ogg"},
                                           {"refused", "audio/ui/ui-refused.ogg"},
                                           {"rebuild", "audio/effects/age-rebuild-1.ogg"}};
static_assert(std::size(FILES) == Cues::COUNT);

void Cues::entered() {
    const std::string folder = "assets/tolvar/";
    for (size_t cue = 0; cue < COUNT; ++cue) {
        std::shared_ptr<Sound> sound = Sound::load(folder + FILES[cue][1]);
        if (!sound) sound = Sound::load(folder + "ui/audio/ui_" + FILES[cue][0] + ".wav");
        if (!sound) continue;
        players[cue] = &make<SoundPlayer>();
        players[cue]->sound = std::move(sound);
    }
    set_level(level);
}

void Cues::set_level(double effects) {
    level = effects;
    for (SoundPlayer *player : players)
        if (player) player->set_volume_db(BASE_DB + 20.0 * std::log10(std::max(level, 0.001)));
}

void Cues::play(Cue cue) {
    if (players[cue] && level > 0.0) players[cue]->play();
}

std::optional<Cues::Cue> Cues::of(EventKind kind) {
    switch (kind) {
    case EventKind::ATTACKED: return ALERT;
    case EventKind::RESEARCH_DONE: return RESEARCH;
    case EventKind::AGE_REACHED: return REBUILD;
    case EventKind::BUILDING_PLACED:
    case EventKind::BUILDING_FINISHED: return BUILD;
    default: return std::nullopt;
    }
}

void Cues::consume(const Snapshot &now, int32_t player, double seconds) {
    for (const StepEvent &event : now.events) {
        if (event.player != player) continue;
        const std::optional<Cue> cue = of(event.kind);
        if (!cue || (*cue == ALERT && !alarm.sounds(seconds))) continue;
        play(*cue == REBUILD && !players[REBUILD] ? RESEARCH : *cue);
    }
}

bool Cues::Alarm::sounds(double seconds) {
    if (seconds < quiet_until) return false;
    quiet_until = seconds + GAP_SECONDS;
    return true;
}
