#include <gtest/gtest.h>

#include "engine/core/files.h"
#include "engine/platform/window.h"
#include "engine/scene/tree.h"
#include "engine/sound/decoder.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound_player.h"

// MP3 in its shortest form: each part is a head, and silence.
static std::string silence(int parts) {
    std::string part = "\xFF\xFB\x90\x64";  // 44,100 Hz, two channels, 128 kbit/s: 417 bytes for 1152 samples
    part.resize(417);
    std::string file;
    for (int i = 0; i < parts; ++i) file += part;
    return file;
}

TEST(Decoder, reads_mp3_piece_by_piece) {
    const std::string file = silence(40);
    const auto decoder = Decoder::open(file);
    ASSERT_TRUE(decoder);
    EXPECT_EQ(decoder->rate, 44100);
    EXPECT_EQ(decoder->channels, 2);
    EXPECT_NEAR(double(decoder->frames), 40 * 1152.0, 1152.0);
    std::vector<int16_t> samples(2 * 20000);
    EXPECT_EQ(decoder->read(samples.data(), 20000), 20000);
    decoder->seek(decoder->frames - 100);
    EXPECT_EQ(decoder->read(samples.data(), 20000), 100);
    EXPECT_EQ(decoder->read(samples.data(), 20000), 0);
    EXPECT_FALSE(Decoder::open("no sound at all"));
    EXPECT_FALSE(Decoder::open(""));
}

TEST(Sound, a_damaged_file_is_no_sound) {
    const std::string path = testing::TempDir() + "damaged.wav";
    ASSERT_TRUE(write_file(path, std::string("RIFF\0\0\0\0WAVEjunk\xF8\xFF\xFF\xFF", 20)));  // a part that leads back to itself
    EXPECT_FALSE(Sound::load(path));
}

TEST(Sound, read_ahead_bit_by_bit_it_is_the_same) {
    std::vector<std::shared_ptr<Sound>> sounds;
    for (const bool bit_by_bit : {true, false}) {
        const std::string path = testing::TempDir() + (bit_by_bit ? "ahead.mp3" : "whole.mp3");
        ASSERT_TRUE(write_file(path, silence(40)));
        while (bit_by_bit && !Sound::read_ahead(path)) {}
        sounds.push_back(Sound::load(path));
        ASSERT_TRUE(sounds.back());
    }
    EXPECT_EQ(sounds[0]->frames, sounds[1]->frames);
    EXPECT_EQ(sounds[0]->samples, sounds[1]->samples);
    EXPECT_EQ(sounds[0]->rate, 44100);

    // Somebody wants to hear it before it is done.
    const std::string path = testing::TempDir() + "hurried.mp3";
    ASSERT_TRUE(write_file(path, silence(40)));
    EXPECT_FALSE(Sound::read_ahead(path));
    ASSERT_TRUE(Sound::load(path));
    EXPECT_EQ(Sound::load(path)->samples, sounds[1]->samples);
}

// Without a device players keep their own time: music changes and voices end all the same.
TEST(SoundPlayer, plays_to_its_end_in_silence) {
    Window window{{"", 800, 600, true}};
    Tree tree(window);
    Mixer::set_headless();
    SoundPlayer &player = tree.root().make<SoundPlayer>();
    player.sound = std::make_shared<Sound>();
    player.sound->channels = 1, player.sound->rate = 1000, player.sound->frames = 3000;
    player.sound->samples.resize(3000);
    int ends = 0;
    player.finished.connect([&] { ++ends; });
    player.set_pitch(2.0);
    player.play(0.5);
    tree.frame(9.0);  // a slow frame, in which it began
    tree.frame(1.0);
    EXPECT_DOUBLE_EQ(player.position(), 2.5);
    player.set_paused(true);
    tree.frame(9.0);
    player.set_paused(false);
    tree.frame(0.5);
    EXPECT_FALSE(player.is_playing());
    EXPECT_EQ(ends, 1);
    player.loops = true;
    player.play(2.0);
    tree.frame(9.0);
    tree.frame(1.0);
    EXPECT_DOUBLE_EQ(player.position(), 1.0);
    player.sound = nullptr;
    tree.frame(1.0);
    EXPECT_FALSE(player.is_playing());
    EXPECT_EQ(ends, 1);
}
