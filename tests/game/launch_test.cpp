#include "player/launch.h"

#include <gtest/gtest.h>

#include "boot/boot.h"
#include "engine/ui/stage.h"

TEST(Launch, reads_the_command_line_and_the_page) {
    struct Case {
        const char *name;
        std::vector<std::string> arguments;
        const char *query;
        Value::Dict expected;
    };
    for (const Case &c :
         {Case{"a value may hold more of them", {"--a=b=c", "--headless", "x=1"}, "", {{"a", "b=c"}}},
          Case{"what comes later wins", {"--stress", "--scene=title"}, "", {{"scene", "title"}}},
          Case{"a flag too", {"--scene=title", "--stress"}, "", {{"scene", "stress"}}},
          Case{"the page wins", {"--scene=title"}, "?scene=match&seed=7&seed=8", {{"scene", "match"}, {"seed", "8"}}},
          Case{"with its own spelling", {}, "?map=gold%5Frush&name=A+b%2&menu&&", {{"map", "gold_rush"}, {"name", "A b%2"}, {"menu", ""}}}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Launch::parameters(c.arguments, c.query), c.expected);
    }
}

TEST(Launch, says_what_it_does_not_know) {
    struct Case {
        std::vector<std::string> arguments;
        const char *answer;
    };
    for (const Case &c : {Case{{"--scene=match", "--seed=7", "--rival=hard", "--victory=score_30", "--headless", "--load_from=a b.dat"}, ""},
                          Case{{"--sede=7"}, "Unknown parameter --sede: did you mean --seed?"},
                          Case{{"--nonsense=7"}, "Unknown parameter --nonsense: --help lists all"},
                          Case{{"--rival=best"}, "Unknown value in --rival=best: it can be none|easy|standard|hard"},
                          Case{{"--sides=9"}, "Unknown value in --sides=9: it can be 2-8"},
                          Case{{"--seed=x"}, "Unknown value in --seed=x: it can be 0-2147483647"},
                          Case{{"--sides=3", "--teams=1,2,1", "--levels=easy,hard,none", "--colours=4,0,7"}, ""},
                          Case{{"--sides=3", "--teams=1,2"}, "--teams=1,2 is for 2 sides, and 3 play"},
                          Case{{"--levels=easy,best"}, "Unknown value in --levels=easy,best: it can be none|easy|standard|hard,..."},
                          Case{{"--colours=3,3"}, "--colours=3,3 gives two sides the same colour"},
                          Case{{"seed=7"}, "Unknown argument seed=7: parameters look like --seed=7, and --help lists them"}})
        EXPECT_EQ(Launch::fault(c.arguments, Launch::parameters(c.arguments, "")), c.answer);
    EXPECT_NE(Launch::help().find("--resource_level=low|standard|high"), std::string::npos);
}

TEST(Boot, shows_one_scene_at_a_time) {
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    std::string arguments[] = {"velkorin", "--scene=match", "--map=plains", "--seed=3"};
    char *given[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data()};
    Launch::set_arguments(4, given);
    Boot &boot = stage.root().make<Boot>();
    const auto scenes = [&] {
        std::string seeds;
        for (const auto &child : boot.children())
            if (const auto *scene = dynamic_cast<const Scene *>(child.get())) seeds += Value(scene->parameters)["seed"].text() + " ";
        return seeds;
    };
    EXPECT_EQ(scenes(), "3 ");
    EXPECT_TRUE(Boot::open_from(*boot.children()[0], "match", {{"map", "plains"}, {"seed", "4"}}, "loading_match"));
    for (int i = 0; i < 3; ++i) stage.frame(0.01);
    EXPECT_EQ(scenes(), "4 ");
    for (const char *seed : {"5", "6"}) boot.open("match", {{"map", "plains"}, {"seed", seed}});  // two keys in one frame
    for (int i = 0; i < 3; ++i) stage.frame(0.01);
    EXPECT_EQ(scenes(), "6 ");

    EXPECT_TRUE(Boot::create("battle", {}, "sim"));
    for (const char *name : {"battle", "../match", "match.cpp"}) EXPECT_FALSE(Boot::create(name, {})) << name;
    Launch::set_arguments(0, given);
}
