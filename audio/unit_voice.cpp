#include "audio/unit_voice.h"

#include <algorithm>

#include "audio/loudness.h"
#include "audio/sound_table.h"
#include "engine/core/files.h"
#include "engine/platform/clock.h"
#include "engine/sound/sound_player.h"
#include "view/units/citizen_gender.h"
#include "view/units/unit_table.h"

namespace {

using Text = std::string_view;

constexpr std::pair<Text, int> EVENTS[] = {{"select", 4}, {"move", 4}, {"attack", 4}, {"ready", 2}};
constexpr Text WORK_SOUNDS[][2] = {{"wood", "work-chop"}, {"food", "work-farm"},   {"stone", "work-mine"},  {"gold", "work-mine"},
                                   {"iron", "work-mine"}, {"build", "work-build"}, {"repair", "work-build"}};
constexpr Text ENGINES[][2] = {
    {"medium_tank", "engine-tank"},       {"heavy_tank", "engine-tank"},        {"flak_halftrack", "engine-tank"},
    {"heavy_artillery", "engine-tank"},   {"walker", "engine-tank"},            {"main_battle_tank", "engine-tank"},
    {"heavy_battle_tank", "engine-tank"}, {"armoured_car", "engine-motor"},     {"missile_launcher", "engine-motor"},
    {"recon_vehicle", "engine-motor"},    {"railgun_artillery", "engine-motor"}, {"hover_scout", "engine-hover"},
    {"hover_tank", "engine-hover"},       {"skyguard", "engine-hover"},         {"laser_air_defence", "engine-hover"},
    {"fighter", "engine-plane"},          {"bomber", "engine-plane"},           {"jet_fighter", "engine-jet"},
    {"stealth_bomber", "engine-jet"},     {"drone_fighter", "engine-jet"},      {"orbital_bomber", "engine-jet"}};

// How an age sounds: its soldiers, its ships on the move, and the tick under an order.
struct AgeSound {
    Text age, voice, ship, tick;
};
constexpr AgeSound AGES[] = {{"prehistoric", "warrior", "move-oars", "order-ancient"}, {"stone", "warrior", "move-oars", "order-ancient"},
                             {"bronze", "warrior", "move-oars", "order-ancient"},      {"iron", "warrior", "move-oars", "order-ancient"},
                             {"middle", "warrior", "move-sail", "order-medieval"},     {"gunpowder", "soldier", "move-sail", "order-powder"},
                             {"industrial", "soldier", "move-steam", "order-powder"},  {"worldwar", "soldier", "move-steam", "order-radio"},
                             {"modern", "trooper", "move-steam", "order-radio"},       {"future", "trooper", "move-steam", "order-scifi"}};
constexpr AgeSound UNKNOWN_AGE = {"", "warrior", "move-steam", ""};

const AgeSound &age_sound(const Value &unit) {
    const Text age = unit["age"].text();
    for (const AgeSound &row : AGES)
        if (row.age == age) return row;
    return UNKNOWN_AGE;
}

template <size_t N> Text partner(const Text (&rows)[N][2], Text key) {
    for (const auto &row : rows)
        if (row[0] == key) return row[1];
    return "";
}

std::string joined(std::initializer_list<Text> pieces) {
    std::string text;
    for (const Text piece : pieces) text += piece;
    return text;
}

std::string effect_path(Text effect) { return joined({SoundTable::EFFECT_ROOT, "/", effect, "-1.ogg"}); }
std::string line_path(Text voice, Text line) { return joined({UnitVoice::ROOT, "/", voice, "/", line, ".ogg"}); }
bool voice_exists(Text voice) { return has_resource(line_path(voice, "select_1")); }

std::string take_of(Text sound, int64_t counter) {
    const std::vector<std::string> files = SoundTable::files_for(sound);
    return files.empty() ? "" : files[size_t(counter) % files.size()];
}

}  // namespace

UnitVoice::UnitVoice(std::shared_ptr<const Content> content)
    : clock(seconds_now), random(std::mt19937(uint32_t(microseconds()))), content(std::move(content)), voice(&make<SoundPlayer>()),
      machine(&make<SoundPlayer>()), tick(&make<SoundPlayer>()) {
    name = "unit_voice";
}

std::string_view UnitVoice::voice_for(Speaker unit) const {
    if (unit.kind < 0 || unit.kind >= content->units().count()) return "";
    const Value &kind = row(unit.kind);
    const Text rig = kind["rig_kind"].text();
    if (rig == "ship" || rig == "plane") return "captain";
    if (kind["role"].text() == "citizen") {
        const bool woman = Gender::shows_woman(art_of(kind), unit.slot, unit.generation);
        return woman && voice_exists("citizen_woman") ? "citizen_woman" : "citizen";
    }
    if (rig == "mounted" && voice_exists("rider")) return "rider";
    return age_sound(kind).voice;
}

std::string_view UnitVoice::art_of(const Value &unit) const { return UnitTable::art_of(*content, unit["id"].text()); }

std::string UnitVoice::engine_for(int32_t kind) const {
    const Text engine = partner(ENGINES, art_of(row(kind)));
    return engine.empty() ? "" : effect_path(engine);
}

std::string_view UnitVoice::move_sound_for(int32_t kind) const {
    const Value &unit = row(kind);
    if (const Text engine = partner(ENGINES, art_of(unit)); !engine.empty()) return engine;
    const Text rig = unit["rig_kind"].text();
    if (rig == "mounted") return "move-hooves";
    if (rig == "ship") return age_sound(unit).ship;
    if (rig == "vehicle") return "move-siege";
    return rig == "human" && unit["role"].text() != "citizen" ? "move-march" : "";
}

std::string UnitVoice::move_path_for(int32_t kind) {
    if (std::string engine = engine_for(kind); !engine.empty()) return engine;
    const Text sound = move_sound_for(kind);
    return sound.empty() ? "" : take_of(sound, ++moves);
}

std::string UnitVoice::tick_path_for(int32_t kind) {
    const Value &unit = row(kind);
    const Text role = unit["role"].text(), sound = role == "citizen" || role == "wild" ? "" : age_sound(unit).tick;
    return sound.empty() ? "" : take_of(sound, ++ticks);
}

void UnitVoice::start(SoundPlayer &player, const std::string &path, double db) {
    if (!is_heard(*this)) return;
    player.stop();
    player.sound = Sound::load(path);
    player.set_volume_db(loudness_db(db, level));
    player.play();
}

std::string UnitVoice::play_line(const std::string &path) {
    if (!has_resource(path)) return "";
    voice_until = clock() + GAP_SECONDS;
    start(*voice, path, VOICE_DB);
    return path;
}

void UnitVoice::play_effect(const std::string &path) {
    if (has_resource(path)) start(*machine, path, ENGINE_DB);
}

void UnitVoice::sound_tick(int32_t kind) {
    const double now = clock();
    if (level <= 0.0 || now < tick_until) return;
    const std::string path = tick_path_for(kind);
    if (!has_resource(path)) return;
    tick_until = now + TICK_GAP_SECONDS;
    start(*tick, path, VOICE_DB + TICK_DB);
}

void UnitVoice::sound_move(int32_t kind) {
    const std::string path = move_path_for(kind);
    const double now = clock();
    if (path.empty() || level <= 0.0 || now < engine_until) return;
    engine_until = now + ENGINE_GAP_SECONDS;
    play_effect(path);
}

void UnitVoice::sound_hooves(int32_t kind) {
    if (row(kind)["rig_kind"].text() == "mounted" && level > 0.0 && ++mounts % HORSE_EVERY == 1) play_effect(effect_path("unit-horse"));
}

std::string UnitVoice::say(Speaker unit, std::string_view event) {
    const bool ordered = event == "move" || event == "attack";
    if (ordered || event == "select") sound_tick(unit.kind);
    if (ordered) sound_move(unit.kind);
    if (event == "select") sound_hooves(unit.kind);

    const auto known = std::find_if(std::begin(EVENTS), std::end(EVENTS), [&](const auto &row) { return row.first == event; });
    if (level <= 0.0 || known == std::end(EVENTS) || clock() < voice_until) return "";
    const Text speaker = voice_for(unit);
    if (speaker.empty()) return "";
    int &last = last_take[joined({speaker, "/", event})];
    int take = 1 + int(random() % uint32_t(known->second));
    if (take == last) take = take % known->second + 1;  // nobody likes to hear the same twice
    last = take;
    return play_line(line_path(speaker, joined({event, "_", std::to_string(take)})));
}

std::string UnitVoice::say_work(Speaker unit, std::string_view job) {
    const Text tool = partner(WORK_SOUNDS, job);
    if (level <= 0.0 || tool.empty()) return say(unit, "move");
    if (clock() < voice_until) return "";
    const Text speaker = voice_for(unit);
    if (!speaker.starts_with("citizen")) return say(unit, "move");
    play_effect(effect_path(tool));
    const std::string line = line_path(speaker, joined({"work_", job}));
    return has_resource(line) ? play_line(line) : say(unit, "move");
}
