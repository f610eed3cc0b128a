/*
 * Sets up a tower or a town centre of side 0 against victims of side 1 and reads from the events
 * whom it shoots at, when and with what. giant() places victims that neither die nor fight back,
 * and Shots then runs the match and gathers the shots. Any change to the match has to be made
 * before Shots is built, because its constructor does the stepping.
 */
#include "small_match.h"

namespace {

// The shots of a number of steps: who was shot at, with what, when.
struct Shots {
    // The three lists run in parallel: the same index means the same shot.
    std::vector<int32_t> steps, targets;
    std::vector<std::string> weapons;

    Shots(SmallMatch &match, int count) {
        for (int i = 0; i < count; ++i) {
            match.w.step();
            // Read after each step, as the events are those of the step just done. Shots by units
            // are passed over.
            for (const Event &event : match.w.events) {
                if (event.kind != EventKind::SHOT_FIRED || !event.from_building) continue;
                steps.push_back(int32_t(match.w.step_index));
                targets.push_back(event.target);
                weapons.push_back(event.id);
            }
        }
    }
};

int32_t giant(SmallMatch &match, const char *id, Vec2 at) {
    const int32_t unit = match.unit(1, id, at);
    match.w.health[unit] = 1000000;
    match.w.match_state.stance[unit] = Stance::NO_ATTACK;
    // The victim was put in by hand, so sight has to be worked out anew, or the first step would
    // still go by the old fog.
    match.w.fog.refresh(match.w);
    return unit;
}

}  // namespace

TEST(Defence, a_tower_shoots_at_the_nearest_every_two_seconds) {
    SmallMatch match;
    match.building(0, "tower", 30, 30);
    const int32_t near = giant(match, "swordsman", {68, 62});
    giant(match, "swordsman", {56, 62});  // as far, but born later
    giant(match, "swordsman", {71, 62});
    // Three shots 20 steps apart span 41 steps, so the first must fall in the very first step.
    const Shots shots(match, 41);
    EXPECT_EQ(shots.targets, std::vector<int32_t>(3, near));
    ASSERT_EQ(shots.steps.size(), 3u);
    EXPECT_EQ(shots.steps[1] - shots.steps[0], 20);
    EXPECT_EQ(shots.steps[2] - shots.steps[1], 20);
}

TEST(Defence, arms_change_with_the_age) {
    struct Case { const char *age, *victim, *weapon; };
    for (const Case &c :
         {Case{"stone", "swordsman", "bow"}, Case{"iron", "swordsman", "bow"}, Case{"middle", "swordsman", "crossbow"},
          Case{"worldwar", "swordsman", "machine_gun"}, Case{"worldwar", "heavy_tank", "tank_gun"}}) {
        SCOPED_TRACE(std::string(c.age) + ", " + c.victim);
        SmallMatch match;
        match.building(0, "tower", 30, 30);
        match.w.match_state.age[0] = match.w.content().ages().index_of(c.age);
        giant(match, c.victim, {68, 62});
        const Shots shots(match, 1);
        EXPECT_EQ(shots.weapons, std::vector<std::string>{c.weapon});
        const auto hit = [&] {
            for (const Event &event : match.w.events)
                if (event.kind == EventKind::ATTACKED) return event.id;
            return std::string();
        };
        // The shot needs time to fly, so up to 20 steps are allowed for it to strike.
        for (int i = 0; i < 20 && hit().empty(); ++i) {
            ASSERT_EQ(match.w.restore(match.w.save()), "");  // a loaded match has to tell the same
            match.w.step();
        }
        EXPECT_EQ(hit(), c.weapon) << "heard when it strikes";
    }
}

TEST(Defence, who_shelters_inside_shoots_too) {
    struct Case { int32_t sheltering; size_t shots; };
    // An empty town centre doesn't shoot at all. Four victims stand ready, enough for the four
    // shots of the last case.
    for (const Case &c : {Case{0, 0}, Case{1, 1}, Case{3, 1}, Case{6, 2}, Case{15, 4}}) {
        SCOPED_TRACE(c.sheltering);
        SmallMatch match;
        const int32_t town = match.building(0, "town_centre", 30, 30);
        match.w.building_state.sheltering[town] = c.sheltering;
        for (int i = 0; i < 4; ++i) giant(match, "swordsman", {float(72 + i), 64});
        EXPECT_EQ(Shots(match, 1).targets.size(), c.shots);
    }
}

TEST(Defence, holds_fire) {
    struct Case { const char *name; void (*change)(SmallMatch &, int32_t tower, int32_t victim); size_t shots; };
    // The first case changes nothing and proves that the tower would shoot, so a 0 in the others
    // comes from their one change. Out of range means 13 m from the tower's middle at 62, instead
    // of 6.
    for (const Case &c :
         {Case{"at an enemy in sight it doesn't", [](SmallMatch &, int32_t, int32_t) {}, 1},
          Case{"until it is finished",
               [](SmallMatch &match, int32_t tower, int32_t) { match.w.building_state.progress[tower] = 0.5f; }, 0},
          Case{"at an ally", [](SmallMatch &match, int32_t, int32_t) { match.w.ally_bits = {0b11, 0b11}; }, 0},
          Case{"out of range", [](SmallMatch &match, int32_t, int32_t victim) { match.w.x[victim] = 75.0f; }, 0},
          Case{"in the fog", [](SmallMatch &match, int32_t, int32_t) { match.w.fog.sight[0].edit().assign(1024, 1); },
               0}}) {
        SCOPED_TRACE(c.name);
        SmallMatch match;
        const int32_t tower = match.building(0, "tower", 30, 30), victim = giant(match, "swordsman", {68, 62});
        c.change(match, tower, victim);
        EXPECT_EQ(Shots(match, 1).targets.size(), c.shots);
    }
}
