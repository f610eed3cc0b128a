#pragma once
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <string_view>

#include "data/content.h"
#include "engine/scene/node.h"

class SoundPlayer;

// Units answer the player: a line in the voice of who was chosen or ordered, the sound of his tool, horse or engine, and a
// short tick in the manner of his age.
class UnitVoice : public Node {
public:
    static constexpr const char *ROOT = "assets/tolvar/audio/voices";
    static constexpr std::string_view VOICES[] = {"citizen", "citizen_woman", "warrior", "soldier", "trooper", "captain", "rider"};
    static constexpr std::string_view WORK[] = {"wood", "food", "stone", "gold", "iron", "build", "repair"};
    static constexpr double GAP_SECONDS = 1.2, ENGINE_GAP_SECONDS = 3.0, TICK_GAP_SECONDS = 0.4;
    static constexpr double VOICE_DB = -4.0, ENGINE_DB = -9.0, TICK_DB = -14.0;
    static constexpr int HORSE_EVERY = 3;

    // A unit of the content's table; slot and generation tell men from women.
    struct Speaker {
        int32_t kind = -1, slot = -1, generation = 0;
    };

    explicit UnitVoice(std::shared_ptr<const Content> content);

    // "select", "move", "attack" or "ready". Both answer with the path of the line that is spoken, "" when none is.
    std::string say(Speaker unit, std::string_view event);
    std::string say_work(Speaker unit, std::string_view job);  // one of WORK

    std::string_view voice_for(Speaker unit) const;
    std::string engine_for(int32_t kind) const;         // a file, "" for a unit without an engine
    std::string_view move_sound_for(int32_t kind) const;
    std::string move_path_for(int32_t kind);            // another take each time
    std::string tick_path_for(int32_t kind);

    double level = 1.0;                  // 0 to 1
    std::function<double()> clock;       // seconds; the machine's by custom
    std::function<uint32_t()> random;    // no business of the match's

private:
    const Value &row(int32_t kind) const { return content->units().row(kind); }
    std::string_view art_of(const Value &unit) const;  // the unit whose engine and people it has
    std::string play_line(const std::string &path);
    void play_effect(const std::string &path);
    void sound_tick(int32_t kind);
    void sound_move(int32_t kind);
    void sound_hooves(int32_t kind);
    void start(SoundPlayer &player, const std::string &path, double db);

    std::shared_ptr<const Content> content;
    SoundPlayer *voice, *machine, *tick;
    std::map<std::string, int> last_take;  // by voice and event
    double voice_until = -1e9, engine_until = -1e9, tick_until = -1e9;
    int64_t moves = 0, ticks = 0, mounts = 0;
};
