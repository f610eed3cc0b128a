#include "audio/announcer.h"

#include "audio/loudness.h"
#include "audio/sound_table.h"
#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "engine/sound/sound_player.h"

Announcer::Announcer() : clock(seconds_now), voice(&make<SoundPlayer>()) { name = "announcer"; }

std::string Announcer::path_for(std::string_view key) { return std::string(NARRATOR_ROOT) + "/" + std::string(key) + ".ogg"; }

double Announcer::cooldown(std::string_view key) {
    constexpr std::pair<std::string_view, double> COOLDOWN[] = {
        {"attack_", 25.0}, {"research_done", 6.0}, {"site_empty", 30.0}, {"citizens_idle", 90.0}, {"need_", 10.0}, {"population_limit", 10.0}};
    for (const auto &row : COOLDOWN)
        if (key.starts_with(row.first)) return row.second;
    return DEFAULT_COOLDOWN;
}

std::string_view Announcer::refusal_key(std::string_view reason) {
    constexpr std::string_view REFUSALS[][2] = {
        {"not_enough_food", "need_food"},   {"not_enough_wood", "need_wood"},         {"not_enough_stone", "need_stone"},
        {"not_enough_gold", "need_gold"},   {"not_enough_iron", "need_iron"},         {"population_limit", "population_limit"},
        {"population", "population_limit"}, {"queue_population", "population_limit"}, {"population_hardcap", "population_limit"}};
    for (const auto &row : REFUSALS)
        if (row[0] == reason) return row[1];
    return "";
}

static std::string_view attack_key(const StepEvent &event, const Snapshot &now, const Content &content) {
    if (SoundTable::building_target(event)) return "attack_town";
    const Value &victim = SoundTable::row_of(content, now, event.raw.target);
    if (victim["role"].text() == "citizen") return "attack_citizens";
    return victim["rig_kind"].text() == "ship" ? "attack_ships" : "attack_army";
}

Announcer::Line Announcer::line_for(const StepEvent &event, const Snapshot &now, int32_t local, const Content &content) {
    const bool own = event.player == local;
    switch (event.kind) {
    case EventKind::ATTACKED:
        if (own) return {std::string(attack_key(event, now, content)), 5};
        break;
    case EventKind::AGE_REACHED: {
        const std::vector<std::string> &ages = content.ages().ids;
        if (own) {
            const int32_t age = size_t(local) < now.match.age.size() ? now.match.age[size_t(local)] : -1;
            if (age > 0 && age < int32_t(ages.size())) return {"age_" + ages[size_t(age)], 8};
        } else if (const std::string &id = event.raw.id;
                   event.player >= 0 && is_hostile(now.match, local, event.player) && !id.empty() && (ages.empty() || id != ages.front())) {
            return {"rival_age_" + id, 3};
        }
        break;
    }
    case EventKind::SETTLEMENT_GREW:
        if (own) return {"settlement_grew", 4};
        break;
    case EventKind::RESEARCH_DONE:
        if (own) return {"research_done", 3};
        break;
    case EventKind::SITE_EMPTY:
        if (own) return {"site_empty", 2};
        break;
    case EventKind::BELL_RUNG:
        if (own) return {"bell", 6};
        break;
    case EventKind::ALL_CLEAR:
        if (own) return {"all_clear", 6};
        break;
    case EventKind::PLAYER_OUT:
        if (!own && event.player >= 0) return {is_hostile(now.match, local, event.player) ? "enemy_defeated" : "ally_fallen", 7};
        break;
    default: break;
    }
    return {};
}

std::string Announcer::consume(const Snapshot &now, int32_t local, const Content &content) {
    if (now.step == last_step) return "";
    last_step = now.step;
    Line best;
    for (const StepEvent &event : now.events)
        if (Line line = line_for(event, now, local, content); line.priority > best.priority) best = std::move(line);
    const int32_t before = idle;
    idle = size_t(local) < now.match.idle_citizens.size() ? now.match.idle_citizens[size_t(local)] : 0;
    if (!best.key.empty()) return say(best.key);
    return before == 0 && idle > 0 ? say("citizens_idle") : "";
}

std::string Announcer::say(const std::string &key) {
    if (level <= 0.0 || key.empty()) return "";
    const bool is_end = key == "victory" || key == "defeat";  // must be heard, whatever was said a moment ago
    const double now = clock();
    const auto allowed = next_allowed.find(key);
    if ((!is_end && now < quiet_until) || (allowed != next_allowed.end() && now < allowed->second)) return "";
    std::string path = path_for(key);
    if (!has_resource(path)) return "";
    quiet_until = now + GAP_SECONDS;
    next_allowed[key] = now + cooldown(key);
    spoken.push_back(key);
    if (!is_heard(*this)) return path;
    voice->stop();
    voice->sound = Sound::load(path);
    voice->set_volume_db(loudness_db(VOICE_DB, level));
    voice->play();
    return path;
}
