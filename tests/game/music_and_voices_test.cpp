#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "audio/ambience.h"
#include "audio/announcer.h"
#include "audio/music.h"
#include "audio/music_table.h"
#include "audio/sound_table.h"
#include "audio/unit_voice.h"
#include "engine/core/files.h"
#include "engine/sound/sound_player.h"
#include "heard.h"

TEST(Sounds, none_is_missing) {
    EXPECT_TRUE(SoundTable::missing_primary().empty()) << SoundTable::missing_primary().front();
    std::vector<std::string> files;
    for (const SoundTable::Row &row : SoundTable::rows())
        if (!row.stand_in.empty()) files.emplace_back(row.stand_in);
    for (const char *effect : {"work-chop", "work-farm", "work-mine", "work-build", "engine-tank", "engine-motor", "engine-hover", "engine-plane",
                               "engine-jet", "unit-horse", "alarm-attack", "age-rebuild"})
        files.push_back(std::string(SoundTable::EFFECT_ROOT) + "/" + effect + "-1.ogg");
    for (const MusicTable::Piece &piece : MusicTable::pieces()) files.push_back(MusicTable::path(piece.base));
    for (const char *bed : Ambience::LOOPS) files.push_back(std::string("assets/tolvar/audio/ambience/") + bed + ".ogg");
    for (const char *sound : {"select", "order", "build", "research", "refused"})
        files.push_back(std::string("assets/tolvar/audio/ui/ui-") + sound + ".ogg");
    for (const std::string_view voice : UnitVoice::VOICES) {
        const std::string folder = std::string(UnitVoice::ROOT) + "/" + std::string(voice) + "/";
        for (const char *event : {"select", "move", "attack", "ready"})
            for (int take = 1; take <= (event[0] == 'r' ? 2 : 4); ++take) files.push_back(folder + event + "_" + std::to_string(take) + ".ogg");
        for (const std::string_view job : UnitVoice::WORK)
            if (voice.starts_with("citizen")) files.push_back(folder + "work_" + std::string(job) + ".ogg");
    }
    for (const char *key : {"attack_town", "attack_citizens", "attack_ships",   "attack_army",      "research_done", "settlement_grew", "site_empty",
                            "bell",        "all_clear",       "enemy_defeated", "ally_fallen",      "citizens_idle", "need_food",       "need_wood",
                            "need_stone",  "need_gold",       "need_iron",      "population_limit", "victory",       "defeat",          "game_saved"})
        files.push_back(Announcer::path_for(key));
    for (size_t age = 1; age < rules().ages().ids.size(); ++age)
        for (const char *who : {"age_", "rival_age_"}) files.push_back(Announcer::path_for(who + rules().ages().ids[age]));
    for (const std::string &file : files) EXPECT_TRUE(has_resource(file)) << file;
}

// A player takes off what the encoder put before and behind a piece: it lasts whole grid steps, as it was written.
TEST(Sounds, music_that_repeats_has_no_gap) {
    for (const char *base : {"title", "battle-stone", "battle-future"}) {
        const std::shared_ptr<Sound> piece = Sound::load(MusicTable::path(base));
        ASSERT_TRUE(piece) << base;
        EXPECT_TRUE(piece->is_streamed());
        EXPECT_EQ(std::fmod(double(piece->frames), 0.64 * piece->rate), 0.0) << base;
    }
}

struct MusicTest : testing::Test, Heard {
    Music music{Content::shipped()};
    void play(double seconds) {
        for (double left = seconds; left > 1e-9; left -= 0.05) music.advance(std::min(left, 0.05));
    }
    void consume(int64_t at) { music.consume(step(at), 0); }
    void reach_the_age() { consume(1), play(14.0); }
};

TEST_F(MusicTest, a_match_begins_with_a_fanfare) {
    EXPECT_EQ(music.active_base(), "title");
    consume(1);
    EXPECT_EQ(music.state(), "fanfare");
    play(1.0);
    EXPECT_EQ(music.active_base(), "title");  // fading
    play(1.0);
    EXPECT_EQ(music.active_base(), "fanfare-bronze");
    play(12.0);
    EXPECT_EQ(music.active_base(), "age-bronze");
    EXPECT_EQ(music.state(), "age:bronze");

    const double before = music.main_player().position();
    music.opening();  // the pause menu, and back
    play(2.0);
    EXPECT_EQ(music.active_base(), "title");
    consume(2), play(2.0);
    EXPECT_EQ(music.active_base(), "age-bronze");
    EXPECT_GE(music.main_player().position(), before);
}

TEST_F(MusicTest, pieces_take_turns) {
    reach_the_age();
    std::vector<std::string> heard;
    for (int second = 0; second < 700; ++second) {
        if (heard.empty() || heard.back() != music.active_base()) heard.push_back(music.active_base());
        play(1.0);
    }
    ASSERT_GE(heard.size(), 9u);
    for (size_t round = 0; round < 9; round += 3) {
        std::vector<std::string> pieces(heard.begin() + long(round), heard.begin() + long(round) + 3);
        std::sort(pieces.begin(), pieces.end());
        EXPECT_EQ(pieces, (std::vector<std::string>{"age-bronze", "age-bronze-2", "age-bronze-3"}));
    }
}

TEST_F(MusicTest, a_large_fight_brings_the_battle_and_silence_ends_it) {
    reach_the_age();
    for (int i = 0; i < 5; ++i) music.hear_fighting(2), play(0.1);
    EXPECT_EQ(music.battle_base(), "");
    music.hear_fighting(2), play(2.1);
    EXPECT_EQ(music.battle_base(), "battle-bronze");
    EXPECT_EQ(music.battle_mix(), 1.0);
    EXPECT_EQ(music.main_player().volume_db(), -80.0);
    play(9.0);
    EXPECT_EQ(music.battle_mix(), 1.0);
    play(4.0);
    EXPECT_EQ(music.battle_base(), "");
    EXPECT_EQ(music.active_base(), "age-bronze");
}

TEST_F(MusicTest, allies_win_together) {
    struct Case {
        const char *name;
        int32_t winner;
        uint8_t out;
        const char *state;
    };
    for (const Case &c : {Case{"the player", 0, 0, "victory"}, Case{"his ally", 2, 0, "victory"}, Case{"his enemy", 1, 0, "defeat"},
                          Case{"his ally without him", 2, 1, "defeat"}}) {
        SCOPED_TRACE(c.name);
        Music end(Content::shipped());
        Snapshot last = step(900);
        last.match.winner = c.winner;
        last.match.out[0] = c.out;
        end.consume(last, 0);
        EXPECT_EQ(end.state(), c.state);
    }
}

struct Narration : testing::Test, Heard {
    Announcer narrator;
    double seconds = 100.0;
    Narration() {
        narrator.clock = [this] { return seconds; };
    }
    std::string spoken() {
        std::string all;
        for (const std::string &key : narrator.spoken) all += key + " ";
        narrator.spoken.clear();
        return all;
    }
    void consume() { narrator.consume(now, 0, rules()); }
};

TEST_F(Narration, says_the_most_important) {
    step(1);
    event(EventKind::ATTACKED, -1, building_target(0)).player = 0;
    event(EventKind::ATTACKED, -1, unit("gatherer")).player = 0;
    event(EventKind::BELL_RUNG).player = 0;
    consume(), consume();
    EXPECT_EQ(spoken(), "bell ");
    step(2);
    event(EventKind::ATTACKED, -1, building_target(0)).player = 0;
    consume();
    EXPECT_EQ(spoken(), "");  // no two lines in a breath
    seconds += 2.5;
    for (int64_t at = 3; at < 5; ++at) step(at), event(EventKind::ATTACKED, -1, building_target(0)).player = 0, consume(), seconds += 3.0;
    EXPECT_EQ(spoken(), "attack_town ");
    step(5);
    event(EventKind::AGE_REACHED).player = 2;  // an ally
    now.events.back().raw.id = "bronze";
    now.match.idle_citizens[0] = 3;
    consume(), seconds += 3.0;
    EXPECT_EQ(spoken(), "citizens_idle ");
    step(6);
    event(EventKind::AGE_REACHED).player = 1;
    now.events.back().raw.id = "bronze";
    consume();
    EXPECT_EQ(spoken(), "rival_age_bronze ");
    narrator.say("victory");
    EXPECT_EQ(spoken(), "victory ");  // whatever was said before
}

struct VoiceTest : testing::Test {
    UnitVoice voices{Content::shipped()};
    double seconds = 100.0;
    VoiceTest() {
        voices.clock = [this] { return seconds; };
        voices.random = [] { return 1u; };
    }
    UnitVoice::Speaker unit(const char *id, int32_t slot = 0) { return {rules().units().index_of(id), slot, 0}; }
    static std::string line(const std::string &path) { return path.empty() ? "" : path.substr(std::string_view(UnitVoice::ROOT).size() + 1); }
};

TEST_F(VoiceTest, units_speak_as_who_they_are) {
    struct Case {
        const char *unit, *voice, *moves;
    };
    for (const Case &c :
         {Case{"archer", "warrior", "move-march"}, Case{"musketeer", "soldier", "move-march"}, Case{"assault_rifleman", "trooper", "move-march"},
          Case{"knight", "rider", "move-hooves"}, Case{"medium_tank", "soldier", "engine-tank"}, Case{"transport_carrack", "captain", "move-sail"},
          Case{"steam_transport", "captain", "move-steam"}, Case{"battering_ram", "warrior", "move-siege"}}) {
        EXPECT_EQ(voices.voice_for(unit(c.unit)), c.voice) << c.unit;
        EXPECT_EQ(voices.move_sound_for(unit(c.unit).kind), c.moves) << c.unit;
    }
    EXPECT_NE(voices.voice_for(unit("gatherer", 0)), voices.voice_for(unit("gatherer", 1)));  // a man and a woman
    EXPECT_EQ(voices.voice_for({}), "");
}

TEST_F(VoiceTest, nobody_says_the_same_twice_or_two_things_at_once) {
    EXPECT_EQ(line(voices.say(unit("archer"), "select")), "warrior/select_2.ogg");
    EXPECT_EQ(voices.say(unit("archer"), "select"), "");
    seconds += 1.3;
    EXPECT_EQ(line(voices.say(unit("archer"), "select")), "warrior/select_3.ogg");
    seconds += 1.3;
    EXPECT_EQ(line(voices.say_work(unit("archer"), "wood")), "warrior/move_2.ogg");  // no work of his
    seconds += 1.3;
    EXPECT_NE(line(voices.say_work(unit("gatherer"), "wood")).find("/work_wood.ogg"), std::string::npos);
    seconds += 1.3;
    voices.level = 0.0;
    EXPECT_EQ(voices.say(unit("archer"), "select"), "");
}
