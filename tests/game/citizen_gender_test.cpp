/*
 * Pins down which slots are women, as voices and portraits rely on the same answer.
 */
#include <gtest/gtest.h>

#include "view/units/citizen_gender.h"

static std::string people(int32_t generation) {
    std::string line;
    for (int32_t slot = 0; slot < 12; ++slot) line += Gender::is_woman(slot, generation) ? 'W' : 'M';
    return line;
}

TEST(CitizenGender, agrees_with_voices_and_portraits_for_ever) {
    EXPECT_EQ(people(0), "WMWMMWMWMWMW");
    EXPECT_EQ(people(1), "MWMWMWWMWMWM");
    EXPECT_FALSE(Gender::is_woman(-1, 0));
    EXPECT_TRUE(Gender::shows_woman("forager", 0, 0));
    EXPECT_FALSE(Gender::shows_woman("hoplite", 0, 0));
    // Slots 2n and 2n + 1 are one woman and one man whatever the generation, so a town stays
    // evenly mixed.
    for (int32_t generation = 0; generation < 100; ++generation)
        for (int32_t slot = 0; slot < 200; slot += 2)
            ASSERT_NE(Gender::is_woman(slot, generation), Gender::is_woman(slot + 1, generation));
}
