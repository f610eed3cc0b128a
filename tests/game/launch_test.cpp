#include "boot/launch.h"

#include <gtest/gtest.h>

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
