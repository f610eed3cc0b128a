#include "audio/audio_layer.h"

#include <algorithm>
#include <cmath>

#include "audio/loudness.h"
#include "audio/sound_table.h"
#include "engine/core/contains.h"
#include "engine/core/files.h"
#include "engine/core/portions.h"
#include "engine/sound/sound_player.h"

static std::string numbered(const char *name, size_t number, size_t digits) {
    const std::string text = std::to_string(number);
    return name + std::string(digits - std::min(digits, text.size()), '0') + text;
}

AudioLayer::AudioLayer(std::shared_ptr<const Content> content) : content(std::move(content)) {
    name = "audio";
    groups.push_back("tolvar_audio");
    for (size_t i = 0; i < POOL_SIZE; ++i) pool[i] = &make<SoundPlayer>(), pool[i]->name = numbered("Fx", i, 2);
    for (const SoundTable::Row &row : SoundTable::rows())
        for (std::string &file : SoundTable::files_for(row.id)) unprepared.push_back(std::move(file));
    for (size_t i = 0; i < STROKE_POOL; ++i) stroke_pool[i] = &make<SoundPlayer>(), stroke_pool[i]->name = numbered("Stroke", i, 1);
}

void AudioLayer::set_levels(double, double effects) {
    level = std::clamp(effects, 0.0, 1.0);
    for (size_t i = 0; i < POOL_SIZE; ++i) pool[i]->set_volume_db(volume(base_db[i]));
}

double AudioLayer::volume(double base) const { return level <= 0.0 ? SILENT_DB : base + 20.0 * std::log10(level); }

static double fall_off(double distance) { return AudioLayer::EDGE_DB * std::clamp(distance / AudioLayer::MAX_AUDIBLE_DISTANCE, 0.0, 1.0); }

void AudioLayer::consume(const Snapshot &now, Vec2 camera_focus, double view_radius) {
    if (now.step == last_step) return;
    last_step = now.step;
    focus = camera_focus;
    radius = view_radius;
    ++counts.consumed_steps;
    offers.clear();
    fights_heard = 0;

    // What was on its way comes first. After a jump in time most of it is forgotten.
    size_t kept = 0;
    for (const Landing &landing : landings) {
        if (landing.due > now.step) landings[kept++] = landing;
        else if (landing.due >= now.step - STALE_STEPS) offers.push_back({landing.sound, landing.distance});
    }
    landings.resize(kept);

    shooters.clear();
    for (const StepEvent &event : now.events)
        if (event.kind == EventKind::SHOT && event.subject.slot >= 0) shooters.push_back(event.subject.slot);
    std::sort(shooters.begin(), shooters.end());

    for (const StepEvent &event : now.events) hear(now, event);
    play_nearest(now);
}

bool AudioLayer::is_fight(const Snapshot &now, const StepEvent &event) const {
    const auto is_wild = [&](int32_t slot) { return SoundTable::row_of(*content, now, slot)["role"].text() == "wild"; };
    switch (event.kind) {
    case EventKind::SHOT:
    case EventKind::HIT:
    case EventKind::ATTACKED:
    case EventKind::UNIT_DIED: return !is_wild(event.subject.slot) && (SoundTable::building_target(event) || !is_wild(event.target.slot));
    default: return false;
    }
}

void AudioLayer::hear(const Snapshot &now, const StepEvent &event) {
    const int32_t slot = event.subject.slot;
    const double distance = focus.distance_to(event.position);
    if (distance <= radius && fights_heard < FIGHT_COUNT_CAP && is_fight(now, event)) ++fights_heard;

    if (event.kind == EventKind::SHOT) {
        offer("", distance, &event);
        if (event.raw.from_building || slot < 0) return;  // these tell when they strike
        const std::string_view told = event.raw.id, weapon = told.empty() ? SoundTable::weapon_of(*content, now, slot) : told;
        land_later(event.raw.due_step >= 0 ? event.raw.due_step : now.step + 1,
                   SoundTable::building_target(event) ? "building-impact" : SoundTable::hit_sound(weapon), focus.distance_to(event.raw.to));
        return;
    }
    if ((event.kind == EventKind::ATTACKED || event.kind == EventKind::HIT) && slot >= 0) {
        if (std::binary_search(shooters.begin(), shooters.end(), slot)) return;  // its shot is still flying
        if (make_up_shot(now, event, distance)) return;
    }
    offer("", distance, &event);
}

// Guns strike in the step in which they are fired. The ear wants the shot first and then the bullet.
bool AudioLayer::make_up_shot(const Snapshot &now, const StepEvent &event, double distance) {
    const int32_t slot = event.subject.slot;
    const std::string_view weapon = SoundTable::weapon_of(*content, now, slot);
    const double speed = SoundTable::instant_speed(weapon);
    if (speed <= 0.0 || size_t(slot) >= now.x.size()) return false;
    const Vec2 shooter = now.position(slot);
    offer(SoundTable::shot_sound(weapon, weapon == "rifle" && SoundTable::burst_slot(*content, now, slot)), focus.distance_to(shooter));
    ++counts.shots_from_attacks;
    const double flight = std::ceil(double(shooter.distance_to(event.position)) / speed / DT);
    land_later(now.step + std::max(int64_t(1), int64_t(flight)), SoundTable::sound_for(*content, now, event), distance);
    return true;
}

void AudioLayer::offer(std::string_view sound, double distance, const StepEvent *event) {
    if (distance > radius) ++counts.dropped_out_of_range;
    else offers.push_back({sound, distance, event});
}

void AudioLayer::land_later(int64_t due, std::string_view sound, double distance) {
    if (sound.empty()) return;
    if (distance > radius) {
        ++counts.dropped_out_of_range;
        return;
    }
    if (landings.size() >= PENDING_LIMIT) return;
    landings.push_back({due, sound, distance});
    ++counts.impacts_delayed;
}

void AudioLayer::play_nearest(const Snapshot &now) {
    const size_t count = std::min(offers.size(), POOL_SIZE);
    std::vector<const Offer *> nearest(offers.size());
    for (size_t i = 0; i < offers.size(); ++i) nearest[i] = &offers[i];
    std::partial_sort(nearest.begin(), nearest.begin() + long(count), nearest.end(),
                      [](const Offer *a, const Offer *b) { return a->distance != b->distance ? a->distance < b->distance : a < b; });
    std::vector<std::string_view> sounds;  // of this step
    for (size_t i = 0; i < count; ++i) {
        const Offer &chosen = *nearest[i];
        const std::string_view sound = chosen.event ? SoundTable::sound_for(*content, now, *chosen.event) : chosen.sound;
        if (sound.empty()) continue;
        if (std::count(sounds.begin(), sounds.end(), sound) >= PER_STEP_CAP) {
            ++counts.capped;
            continue;
        }
        sounds.push_back(sound);
        play(sound, chosen.distance);
    }
}

void AudioLayer::miss(std::string_view sound) {
    if (!contains(counts.missing, sound)) counts.missing.emplace_back(sound);
}

void AudioLayer::start(SoundPlayer &player, std::string_view sound) {
    if (is_heard(*this)) player.play();
    const auto known = counts.played.find(sound);
    if (known == counts.played.end()) counts.played.emplace(sound, 1);
    else ++known->second;
}

void AudioLayer::play(std::string_view sound, double distance) {
    const int64_t before = asked[sound]++;
    std::vector<std::string> files = SoundTable::files_for(sound);
    std::string file = files[size_t(SoundTable::variant_index(sound, before))];
    if (!has_resource(file)) {
        files = SoundTable::resolve(sound);
        file = files.empty() ? "" : files.front();
    }
    std::shared_ptr<Sound> loaded = file.empty() ? nullptr : Sound::load(file);
    if (!loaded) return miss(sound);
    const size_t i = next;
    next = (next + 1) % POOL_SIZE;
    base_db[i] = fall_off(distance) + SoundTable::gain_db(sound);
    pool[i]->stop();
    pool[i]->sound = std::move(loaded);
    pool[i]->set_pitch(SoundTable::pitch_for(sound, before));
    pool[i]->set_volume_db(volume(base_db[i]));
    start(*pool[i], sound);
    ++counts.plays_total;
}

bool AudioLayer::prepare_next() {
    if (unprepared.empty() || !is_heard(*this) || Portions::is_coming(unprepared.back())) return false;
    if (Sound::read_ahead(unprepared.back())) unprepared.pop_back();
    return true;
}

void AudioLayer::stroke(std::string_view sound, double distance) {
    if (distance > MAX_AUDIBLE_DISTANCE) return;
    const std::vector<std::string> files = SoundTable::resolve(sound);
    if (files.empty()) return miss(sound);
    // Never quite the same blow twice: take, pitch and strength differ.
    stroke_seed = (stroke_seed * 1103515245u + 12345u) & 2147483647u;
    std::shared_ptr<Sound> loaded = Sound::load(files[(stroke_seed >> 8) % files.size()]);
    if (!loaded) return miss(sound);
    SoundPlayer &player = *stroke_pool[next_stroke];
    next_stroke = (next_stroke + 1) % STROKE_POOL;
    const double j = double(stroke_seed >> 12 & 255u) / 255.0, strength = 7.0 * j - std::floor(7.0 * j);
    player.stop();
    player.sound = std::move(loaded);
    player.set_pitch(0.9 + 0.2 * j);
    player.set_volume_db(volume(STROKE_DB + fall_off(distance) - 2.0 + 3.5 * strength + SoundTable::gain_db(sound)));
    start(player, sound);
    ++counts.strokes_total;
}
