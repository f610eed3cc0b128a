#include "boot/launch.h"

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
    for (const Case &c : {Case{"a value may hold more of them", {"--a=b=c", "--headless", "x=1"}, "", {{"a", "b=c"}}},
                          Case{"what comes later wins", {"--stress", "--scene=title"}, "", {{"scene", "title"}}},
                          Case{"a flag too", {"--scene=title", "--stress"}, "", {{"scene", "stress"}}},
                          Case{"the page wins", {"--scene=title"}, "?scene=match&seed=7&seed=8", {{"scene", "match"}, {"seed", "8"}}},
                          Case{"with its own spelling", {}, "?map=gold%5Frush&name=A+b%2&menu&&", {{"map", "gold_rush"}, {"name", "A b%2"}, {"menu", ""}}}}) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Launch::parameters(c.arguments, c.query), c.expected);
    }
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
    EXPECT_TRUE(Boot::open_from(*boot.children()[0], "match", {{"map", "plains"}, {"seed", "4"}}));
    for (int i = 0; i < 3; ++i) stage.frame(0.01);
    EXPECT_EQ(scenes(), "4 ");
    for (const char *seed : {"5", "6"}) boot.open("match", {{"map", "plains"}, {"seed", seed}});  // two keys in one frame
    for (int i = 0; i < 3; ++i) stage.frame(0.01);
    EXPECT_EQ(scenes(), "6 ");

    EXPECT_TRUE(Boot::create("battle", {}, "sim"));
    for (const char *name : {"battle", "../match", "match.cpp"}) EXPECT_FALSE(Boot::create(name, {})) << name;
    Launch::set_arguments(0, given);
}
