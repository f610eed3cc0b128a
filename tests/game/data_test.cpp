#include <gtest/gtest.h>

#include "ui/data/mock_provider.h"

TEST(Data, sample_data_take_only_what_they_offer) {
    MockProvider demo;
    const auto press = [&](int32_t slot) {
        return demo.dispatch({.action = HudIntent::COMMAND, .request = demo.snapshot()->commands[size_t(slot)].request});
    };
    EXPECT_FALSE(press(3));  // disabled
    EXPECT_FALSE(press(5));  // too dear
    EXPECT_FALSE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = 5}));
    EXPECT_FALSE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = -1}));
    EXPECT_TRUE(demo.actions.empty());

    EXPECT_TRUE(press(0));
    EXPECT_TRUE(demo.dispatch({.action = HudIntent::CANCEL_QUEUE, .index = 0}));
    EXPECT_EQ(demo.snapshot()->selection.queue.size(), 4u);
    EXPECT_EQ(demo.snapshot()->selection.queue[0].progress, 0.0);
    EXPECT_TRUE(demo.dispatch({.action = HudIntent::MINIMAP, .point = {1, 1}}));
    EXPECT_FLOAT_EQ(demo.camera.position.x, 0.7f);
    EXPECT_FLOAT_EQ(demo.camera.position.y, 0.78f);
    EXPECT_EQ(demo.actions.size(), 3u);
}
