#pragma once
#include <deque>
#include <memory>
#include <optional>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "data/content.h"
#include "engine/core/value.h"
#include "engine/scene/node.h"
#include "sim/snapshot.h"

class Sound;
class SoundPlayer;

// Chooses the music: the title's in the menus, a fanfare and then an age's pieces in a match, a battle's over them while
// there is fighting near the camera, and a last one for the end. It fades by a clock of its own, also in a pause.
//
// The title screen needs only this:
//     Music &music = make<Music>(content);
//     music.set_levels(Prefs::options()["music"].number());
class Music : public Node {
public:
    static constexpr double FADE_SECONDS = 1.2, FANFARE_SECONDS = 12.0, VICTORY_SECONDS = 20.0, DEFEAT_SECONDS = 20.0;
    static constexpr double BATTLE_FADE_SECONDS = 2.0, BATTLE_QUIET_SECONDS = 12.0, BATTLE_WINDOW_SECONDS = 3.0;
    static constexpr int BATTLE_START_EVENTS = 12, BATTLE_KEEP_EVENTS = 4;
    static constexpr int64_t START_FANFARE_STEPS = 50;  // a match loaded later has had its fanfare
    static constexpr double ROTATE_MIN_SECONDS = 20.0;  // a shorter piece is repeated, not followed by another

    explicit Music(std::shared_ptr<const Content> content);  // begins with the title's piece

    void opening();                     // a menu has opened; the age's piece goes on from there afterwards
    void consume(const Snapshot &now, int32_t local_player);
    void hear_fighting(int count);      // in the step that was just consumed
    int heard_recently();
    void set_levels(double music);      // 0 to 1
    void advance(double seconds);       // the node does it every frame

    const std::string &state() const { return history.back(); }  // "title", "fanfare", "age:bronze", "victory", "defeat"
    std::vector<std::string> history;
    const std::string &active_base() const { return active; }     // the piece that plays, "" for silence
    const std::string &battle_base() const { return battle_piece; }
    double battle_mix() const { return mix; }                     // 0: the age's piece alone, 1: the battle's
    SoundPlayer &main_player() const { return *player; }
    std::vector<std::string> missing;
    Value::Dict metrics() const;

protected:
    void entered() override;
    void frame(double seconds) override { advance(seconds); }

private:
    struct Entry {
        std::string base, state;
        bool loops = false;
        std::optional<double> seconds = {};  // after which it is stopped
        std::string age = {};
        double from = 0.0;                   // seconds into the piece
    };
    using Plan = std::deque<Entry>;

    static Entry title() { return {"title", "title", true}; }
    static Entry one_shot(std::string base, double seconds, std::string state) { return {std::move(base), std::move(state), false, seconds}; }
    Entry age_entry(const std::string &age, bool rotating);
    std::string next_of_rotation(const std::string &age);
    void shuffle(std::vector<std::string> &pieces);

    void request(const std::string &state, Plan next);
    void set_state(const std::string &state);
    void pump();
    void start_entry(const Entry &entry);
    void stop_active();
    void finish_active();
    bool spend(double &left);
    void rotate();
    void apply_volumes();
    double volume(const std::string &base, double share) const;
    std::shared_ptr<Sound> load(const std::string &base);
    void end_match(bool won);

    void start_battle();
    void end_battle(double fade_seconds);
    void advance_battle(double seconds);

    std::shared_ptr<const Content> content;
    std::mt19937 random;  // no business of the match's
    SoundPlayer *player = nullptr, *battle_sound = nullptr;
    double level = 1.0, clock = 0.0;

    Plan planned;
    std::string pending;                       // the plan's piece that stays
    bool live = false;
    std::string active;
    std::optional<double> fade, piece_left, stop_in;  // seconds left
    std::optional<Entry> interrupted;          // by a menu
    std::optional<Entry> late;                 // what plays, when its file is still to come

    bool terminal = false, opened = false;
    int64_t last_step = -1;
    std::vector<std::string> bag;              // what is still to be played of an age
    std::string last_piece;

    bool battle = false, battle_live = false;
    std::string battle_piece;
    double mix = 0.0, mix_rate = 0.0;          // a second
    std::deque<std::pair<double, int>> heard;  // fights by the clock
    double last_fight = -1000.0;
};
