#include "player/saves.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/files.h"
#include "engine/core/state.h"
#include "sim/setup/match_factory.h"
#include "sim/setup/match_settings.h"
#include "sim/world.h"

namespace fs = std::filesystem;

// As a save was written before it said itself what is in it.
struct OldGame {
    int32_t version = 2;
    Value settings;
    std::string world;
    MEMBERS(version, settings, world)
};

// Saves of small matches that are told apart by a letter.
struct SavesTest : testing::Test {
    const std::string folder = fs::path(Saves::auto_path()).parent_path();
    const Value::Dict settings{{"map", "plains"}, {"size", 256}, {"sides", 2}};
    std::unique_ptr<World> world = create_match(MatchSettings::normalised(settings), Content::shipped()).world;

    SavesTest() { fs::remove_all(folder); }
    ~SavesTest() override { fs::remove_all(folder); }

    static Saves::Own of(const std::string &match) {
        return [match](const Saves::Info &info) { return info.match == match; };
    }
    std::string world_at(int64_t seconds) {
        world->step_index = 10 * seconds;
        return world->save();
    }
    Saves::Info save(const std::string &match, int64_t seconds, int64_t begun_at = 0) {
        SavedGame game;
        game.settings = settings;
        game.world = world_at(seconds);
        Saves::Info info;
        info.saved_at = 1000 + seconds, info.begun_at = begun_at, info.map = "plains", info.seconds = seconds, info.match = match;
        EXPECT_NE(Saves::write(Saves::auto_path(), game, info, of(match)), Saves::FAILED);
        return info;
    }
    // A file and what is told beside it, as an older version wrote them.
    void old_save(const char *name, int64_t seconds) {
        OldGame game;
        game.settings = settings;
        game.world = world_at(seconds);
        ASSERT_TRUE(write_file(user_path(name), save_state(game)));
    }
    void old_document(const char *name, const std::string &match, int64_t seconds, bool ended) {
        ASSERT_TRUE(write_file(user_path(name), R"({"saved_at": 1000, "map": "plains", "size": 256, "sides": 2, "age": 3, "ages": 10, "seconds": )" +
                                                    std::to_string(seconds) + R"(, "match": ")" + match + R"(", "ended": )" + (ended ? "true}" : "false}")));
    }
    // All that the game has saved by itself, and which one it continues.
    static std::string found() {
        std::string all;
        for (const Saves::Entry &save : Saves::entries(true))
            if (save.exists())
                all += (save.loads() ? save.info->match : save.fault) + std::to_string(save.info->seconds) + (save.info->ended ? " ended, " : ", ");
        const std::string latest = Saves::latest();
        return all + (latest.empty() ? "nothing goes on" : "on with " + std::to_string(Saves::read_info(latest)->seconds));
    }
};

TEST_F(SavesTest, a_short_match_in_another_window_is_no_less_needed) {
    save("A", 900), save("B", 800), save("C", 100);  // saved at 1100
    save("D", 50, 1099);                             // begun before
    EXPECT_EQ(found(), "D50, C100, B800, on with 50");
    save("E", 40, 1099);
    EXPECT_EQ(found(), "E40, C100, B800, on with 40") << "D was left at 1050";
}

TEST_F(SavesTest, an_end_counts_for_its_own_save_alone) {
    save("A", 300);
    Saves::end_match(of("A"));
    EXPECT_EQ(found(), "A300 ended, nothing goes on");
    const std::string told = read_file(Saves::info_path(Saves::auto_path())).value();
    save("B", 300);
    EXPECT_EQ(found(), "B300, on with 300");
    write_file(Saves::info_path(Saves::auto_path()), told);  // as if the program had been ended between the two files
    EXPECT_EQ(found(), "B300, on with 300");
    fs::remove(Saves::info_path(Saves::auto_path()));
    EXPECT_EQ(found(), "B300, on with 300");
}

TEST_F(SavesTest, a_save_that_is_wanted_back_isnt_written_over) {
    SavedGame game;
    game.settings = settings;
    Saves::Info info = save("A", 300);
    game.world = world_at(info.seconds = 400);
    ASSERT_NE(Saves::write(Saves::auto_path(), game, info, of("A"), Saves::auto_path()), Saves::FAILED);
    EXPECT_EQ(found(), "A400, A300, on with 400");
}

TEST_F(SavesTest, an_older_version_may_have_been_ended_at_any_moment) {
    constexpr const char *PLACE = "tolvar_autosave.dat", *BESIDE = "tolvar_autosave.json";
    old_save(PLACE, 600);
    EXPECT_EQ(found(), "600, on with 600") << "its document wasn't written yet";
    old_document(BESIDE, "A", 600, false);
    EXPECT_EQ(found(), "A600, on with 600");
    EXPECT_EQ(Saves::read_info(Saves::auto_path())->age, 3);
    old_document(BESIDE, "A", 600, true);
    EXPECT_EQ(found(), "A600 ended, nothing goes on");
    old_save(PLACE, 300);
    EXPECT_EQ(found(), "300, on with 300") << "the document tells of the match before";
    old_save("tolvar_autosave.dat.new", 310);  // complete, but not yet in its place
    fs::last_write_time(user_path("tolvar_autosave.dat.new"), fs::file_time_type::clock::now() + std::chrono::seconds(2));
    EXPECT_EQ(found(), "310, 300, on with 310");
}
