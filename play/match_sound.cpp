#include "play/match_sound.h"

#include <algorithm>

#include "audio/ambience.h"
#include "audio/announcer.h"
#include "audio/audio_layer.h"
#include "audio/loudness.h"
#include "audio/music.h"
#include "audio/unit_voice.h"
#include "player/prefs.h"
#include "view/rts_camera.h"

MatchSound::MatchSound(std::shared_ptr<const Content> rules, const MapData &map, const RtsCamera &camera, int32_t local_player)
    : content(std::move(rules)), map(map), camera(camera), local_player(local_player) {
    name = "sound";
    effects = &make<AudioLayer>(content);
    music = &make<Music>(content);
    narrator = &make<Announcer>();
    voices = &make<UnitVoice>(content);
    Prefs::follow(*this, {"music", "effects", "voices"}, [this](const Value &options) {
        effects->set_levels(options["music"].number(), options["effects"].number());
        music->set_levels(options["music"].number());
        narrator->level = voices->level = options["voices"].number();
    });
}

MatchSound *MatchSound::of(const Node &match) {
    for (const auto &child : match.children())
        if (auto *sound = dynamic_cast<MatchSound *>(child.get())) return sound;
    return nullptr;
}

void MatchSound::entered() {
    if (!is_heard(*this) || ambience) return;
    ambience = &make<Ambience>();
    Prefs::follow(*ambience, {"effects"}, [this](const Value &options) { ambience->level = options["effects"].number(); });
}

double MatchSound::view_radius(double camera_distance) { return std::clamp(camera_distance * 1.6, 24.0, 96.0); }
Vec2 MatchSound::focus() const { return {float(camera.target.x), float(camera.target.z)}; }

void MatchSound::frame(double seconds) {
    if (ambience) ambience->advance(seconds, map, focus());
}

void MatchSound::consume(const SnapshotPtr &now) {
    current = now;
    effects->consume(*now, focus(), view_radius(camera.distance));
    music->consume(*now, local_player);
    music->hear_fighting(effects->fights_heard);
    narrator->consume(*now, local_player, *content);
}

static UnitVoice::Speaker speaker(const Snapshot &now, int32_t slot) {
    if (slot < 0 || slot >= now.unit_count()) return {};
    return {now.type[size_t(slot)], slot, now.generation[size_t(slot)]};
}

void MatchSound::hear_trained() {
    for (const StepEvent &event : current->events)
        if (event.kind == EventKind::UNIT_TRAINED && event.player == local_player) voices->say(speaker(*current, event.subject.slot), "ready");
}

void MatchSound::end(bool won) {
    if (ended) return;
    ended = true;
    narrator->say(won ? "victory" : "defeat");
}

void MatchSound::menu_opened() {
    if (music->state() != "title") music->opening();
}
void MatchSound::saved() { narrator->say("game_saved"); }

void MatchSound::called(const std::vector<Ref> &own) {
    if (current && !own.empty()) voices->say(speaker(*current, own.front().slot), "select");
}

// What a citizen is sent to do, as his voice calls it.
static std::string_view job_of(const Orders::Result &order, const MatchState &match) {
    switch (order.type) {
    case Action::FARM: return "food";
    case Action::HELP:
    case Action::BUILD: return "build";
    case Action::GATHER: break;
    default: return "";
    }
    if (order.site < 0 || size_t(order.site) >= match.site_kind.size()) return "wood";
    switch (match.site_kind[size_t(order.site)]) {
    case MapData::STONE: return "stone";
    case MapData::GOLD: return "gold";
    case MapData::IRON: return "iron";
    default: return "food";
    }
}

void MatchSound::ordered(const Orders::Result &result, const std::vector<Ref> &own) {
    if (!result.ok) {
        narrator->say(std::string(Announcer::refusal_key(result.reason)));
        return;
    }
    if (!current || own.empty()) return;
    const UnitVoice::Speaker unit = speaker(*current, own.front().slot);
    if (const std::string_view job = job_of(result, current->match); !job.empty()) voices->say_work(unit, job);
    else if (result.type == Action::MOVE || result.type == Action::PATROL) voices->say(unit, "move");
    else if (is_fight(kind_of(result.type).unit_order)) voices->say(unit, "attack");
}
