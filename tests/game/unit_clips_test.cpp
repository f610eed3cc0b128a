#include "drawn_units.h"

#include "view/units/hint_models.h"
#include "view/units/unit_clips.h"

struct UnitClipsTest : DrawnUnits {
    const UnitMotion &motion = UnitMotion::shipped();
    UnitBlows blows;
    FightMoves fights;
    UnitClips clips{motion, blows, fights};
    std::vector<std::vector<int32_t>> slots{size_t(Hints::ROLE_COUNT)};
    SnapshotPtr shown;

    int32_t person(const char *role, Vec2 at) {
        const int32_t slot = add(std::string_view(role) == "citizen" ? "forager" : role, at);
        slots[size_t(Hints::role_index(role))].push_back(slot);
        return slot;
    }
    void advance(int count = 1) {
        for (int i = 0; i < count; ++i) {
            shown = step();
            blows.observe(*shown);
            fights.observe(*shown);
            clips.advance(*shown, &map, slots);
        }
    }
    void walk(int32_t slot, float metres, int count = 1) {
        for (int i = 0; i < count; ++i) next.z[size_t(slot)] += metres, advance();
    }
    const UnitClips::State &state(int32_t slot) { return *clips.live(slot); }
    std::string clip(int32_t slot) { return clips.spec(state(slot)).clip_name(state(slot).clip); }
};

TEST_F(UnitClipsTest, hands_do_what_the_task_asks) {
    const int32_t worker = person("citizen", {40, 20});
    next.match.site_kind = {MapData::FORAGE, MapData::HERD, MapData::FISH, MapData::GOLD};
    next.match.site_position = {{50, 20}, {50, 20}, {50, 20}, {50, 20}};
    struct Case { Task task; TargetKind kind; int32_t target; const char *clip; };
    does(worker, Anim::GATHER);
    for (const Case &c : {Case{Task::GATHER, TargetKind::FOREST, 3, "chop"}, Case{Task::GATHER, TargetKind::SITE, 0, "pick"},
                          Case{Task::GATHER, TargetKind::SITE, 1, "hunt"}, Case{Task::GATHER, TargetKind::SITE, 2, "work"},
                          Case{Task::GATHER, TargetKind::SITE, 3, "mine"}, Case{Task::BUILD, TargetKind::BUILDING, 0, "build"},
                          Case{Task::FARM, TargetKind::BUILDING, 0, "harvest"}}) {
        next.match.task = {c.task}, next.match.task_target_kind = {c.kind}, next.match.task_target = {c.target};
        advance();
        EXPECT_EQ(clip(worker), c.clip);
    }
    next.match.task = {Task::GATHER}, next.match.task_target_kind = {TargetKind::SITE}, next.match.task_target = {3};
    advance(2);
    EXPECT_NEAR(state(worker).facing, 1.5708, 1e-4);  // looks at the gold, east of him
}

TEST_F(UnitClipsTest, who_changes_his_mind_at_once_goes_on_from_what_he_still_shows) {
    const int32_t worker = person("citizen", {40, 20});
    does(worker, Anim::GATHER);
    next.match.task_target_kind = {TargetKind::BUILDING}, next.match.task_target = {0};
    const auto works = [&](Task task) { next.match.task = {task}, advance(); };
    works(Task::BUILD), advance(5);
    works(Task::FARM);
    const int building = state(worker).previous;
    const double left = state(worker).previous_into;
    works(Task::BUILD);
    EXPECT_EQ(state(worker).previous, building);
    EXPECT_NEAR(state(worker).previous_into, left + DT, 1e-9);
}

TEST_F(UnitClipsTest, a_blow_lands_when_it_is_announced) {
    const int32_t fighter = person("hoplite", {40, 20}), enemy = person("axeman", {40, 22});
    advance();
    does(fighter, Anim::ATTACK);
    happens(EventKind::SWING, fighter, enemy, next.step + 5);
    advance();
    const int64_t lands = next.step + 4;
    const double contact = clips.spec(state(fighter)).contact, at = double(lands - 1) * DT;
    EXPECT_NEAR(clips.into(state(fighter), at), contact, 1e-9);
    const double start = state(fighter).start;
    advance(3);
    happens(EventKind::ATTACKED, fighter, enemy);
    advance();
    EXPECT_EQ(next.step, lands);
    EXPECT_EQ(state(fighter).start, start);  // the same stroke, not a new one
    EXPECT_NEAR(state(fighter).into, contact, 1e-9);
    EXPECT_NEAR(state(fighter).facing, 0.0, 1e-9);
}

TEST_F(UnitClipsTest, a_clip_that_is_looked_at_plays_whatever_the_unit_does) {
    const int32_t fighter = person("hoplite", {40, 20});
    const MotionSpec &spec = *motion.of(Hints::role_index("hoplite"));
    for (const char *name : {"stagger", "strike", "look", "walk"}) {
        UnitClips looked_at(motion, blows, fights, {{fighter, spec.slot(name)}});
        double seconds = 0.0;
        for (const Anim doing : {Anim::IDLE, Anim::WALK, Anim::GATHER}) {
            does(fighter, doing);
            looked_at.advance(*step(), &map, slots);
            EXPECT_EQ(looked_at.live(fighter)->clip, spec.slot(name)) << name;
            if (doing == Anim::IDLE) seconds = looked_at.live(fighter)->into;
        }
        EXPECT_NE(looked_at.live(fighter)->into, seconds) << name;
    }
}

TEST_F(UnitClipsTest, nobody_shoots_before_a_shot_is_announced) {
    const int32_t archer = person("archer", {40, 20});
    advance();
    does(archer, Anim::ATTACK);
    for (int i = 0; i < 12; ++i) {
        advance();
        ASSERT_EQ(clip(archer), "strike");
        ASSERT_GT(state(archer).into, clips.spec(state(archer)).contact);
    }
}

TEST_F(UnitClipsTest, feet_fit_the_ground_covered) {
    const int32_t slot = person("hoplite", {40, 10});
    const MotionSpec &spec = *motion.of(Hints::role_index("hoplite"));
    const float pace = spec.speeds[size_t(spec.by_animation[1])] * 0.1f;  // metres a step
    advance();
    does(slot, Anim::WALK);
    walk(slot, pace, 3);
    EXPECT_EQ(clip(slot), "move");
    EXPECT_NEAR(state(slot).advance, 0.1, 1e-5);
    walk(slot, pace * 0.6f);
    EXPECT_EQ(clip(slot), "walk");
    walk(slot, pace * 0.75f);
    EXPECT_EQ(clip(slot), "walk");      // not back before 82 %
    walk(slot, pace * 0.9f);
    EXPECT_EQ(clip(slot), "move");
    walk(slot, 0);
    EXPECT_EQ(clip(slot), "move");
    walk(slot, 0);
    EXPECT_EQ(clip(slot), "idle");      // the match says he walks, but he stands
    next.unit_order[size_t(slot)] = ATTACK;
    walk(slot, pace);
    EXPECT_EQ(clip(slot), "ready");     // weapon up
    next.unit_order[size_t(slot)] = MOVE;
    walk(slot, pace, 9);
    EXPECT_EQ(clip(slot), "ready");
    walk(slot, pace);
    EXPECT_EQ(clip(slot), "move");
}

TEST_F(UnitClipsTest, those_who_march_bend_gently) {
    const int32_t slot = person("hoplite", {40, 10});
    advance();
    does(slot, Anim::WALK);
    walk(slot, 0.3f, 3);
    const auto heads = [&](float way, int count) {
        next.facing[size_t(slot)] = way;
        walk(slot, 0.3f, count);
        return state(slot).facing;
    };
    EXPECT_NEAR(heads(0.5f, 1), 0.2, 1e-6);  // past a corner, for one step
    EXPECT_LT(heads(0.0f, 1), 0.16);
    EXPECT_NEAR(heads(0.9f, 1), 0.6, 1e-6);  // he doesn't walk sideways
    EXPECT_NEAR(heads(0.5f, 8), 0.5, 0.06);
    EXPECT_NEAR(heads(1.6f, 1), 1.6, 1e-6);  // a turn that is meant
}

TEST_F(UnitClipsTest, strides_go_on_from_gait_to_gait) {
    const int32_t slot = person("hoplite", {40, 10});
    advance();
    does(slot, Anim::WALK);
    walk(slot, 0.3f, 5);
    const MotionSpec &spec = clips.spec(state(slot));
    const double share = std::fmod(state(slot).into + state(slot).advance, spec.length(state(slot).clip)) / spec.length(state(slot).clip);
    walk(slot, 0.15f);
    EXPECT_EQ(clip(slot), "walk");
    EXPECT_NEAR(state(slot).into / spec.length(state(slot).clip), share, 1e-9);
    EXPECT_EQ(state(slot).code >> 4 & 3, 1);
    walk(slot, 0.15f, 2);
    EXPECT_EQ(state(slot).code >> 4 & 3, 3);
    walk(slot, 0.15f);
    EXPECT_EQ(state(slot).code >> 4 & 3, 0);
}

TEST_F(UnitClipsTest, an_order_is_answered_before_the_next_step) {
    const int32_t slot = person("hoplite", {40, 20}), near = person("hoplite", {40, 23});
    advance();
    EXPECT_TRUE(clips.answer(*shown, {slot, 1}, {60, 20}, 0.0, false, 0.5));
    EXPECT_EQ(clip(slot), "move");
    EXPECT_TRUE(state(slot).code & ClipCode::ON_TIME);
    EXPECT_NEAR(state(slot).facing, 0.575, 1e-6);                                               // half a step's turn
    EXPECT_NEAR((state(slot).facing + state(slot).facing_before) / 2, 0.0, 1e-6);               // and no jump now
    EXPECT_TRUE(clips.answer(*shown, {near, 1}, {40, 29}, 7.0, true, 0.5));
    EXPECT_EQ(clip(near), "idle");                                                              // already within reach
    EXPECT_FALSE(clips.answer(*shown, {slot, 2}, {60, 20}, 0.0, false, 0.5));                   // of a unit that is gone
    advance(3);
    EXPECT_EQ(clip(slot), "move");
    advance();
    EXPECT_NE(clip(slot), "move");                                                              // it wasn't carried out
}

TEST_F(UnitClipsTest, an_order_that_travels_is_answered_until_it_is_carried_out) {
    const int32_t slot = person("hoplite", {40, 20});
    advance();
    EXPECT_TRUE(clips.answer(*shown, {slot, 1}, {60, 20}, 0.0, false, 0.5, 6));
    advance(7);
    EXPECT_EQ(clip(slot), "move");
    does(slot, Anim::WALK);
    walk(slot, 0.3f, 3);
    const double facing = state(slot).facing;
    EXPECT_FALSE(clips.answer(*shown, {slot, 1}, {20, 20}, 0.0, false, 0.5, 6));  // he walks on until it has come
    EXPECT_EQ(state(slot).facing, facing);
}

// The match turns people by 45 degrees a step, less than they answer with.
TEST_F(UnitClipsTest, who_has_turned_to_his_goal_does_not_turn_back) {
    const int32_t slot = person("hoplite", {40, 20});
    advance();
    EXPECT_TRUE(clips.answer(*shown, {slot, 1}, {60, 20}, 0.0, false, 0.1));
    does(slot, Anim::WALK);
    for (const float match : {0.785f, 1.571f, 1.571f}) {
        const double before = state(slot).facing;
        next.facing[size_t(slot)] = match;
        next.x[size_t(slot)] += 0.1f;
        advance();
        EXPECT_GE(state(slot).facing, before - 1e-6);
    }
    EXPECT_NEAR(state(slot).facing, 1.571, 0.3);

    // Online he has turned right round before the match begins to.
    const int32_t other = person("hoplite", {40, 30});
    advance();
    EXPECT_TRUE(clips.answer(*shown, {other, 1}, {40, 10}, 0.0, false, 0.1, 5));
    advance(4);
    does(other, Anim::WALK);
    for (int i = 1; i <= 4; ++i) {
        next.facing[size_t(other)] = 0.785f * float(i);
        advance();
        EXPECT_NEAR(std::abs(state(other).facing), M_PI, 0.05) << i;
    }
}

TEST_F(UnitClipsTest, a_shot_that_begins_within_a_step_is_not_begun_twice) {
    const int32_t archer = person("archer", {40, 20}), enemy = person("axeman", {40, 27});
    advance();
    does(archer, Anim::ATTACK);
    happens(EventKind::SWING, archer, enemy, next.step + 6);
    advance();
    for (int i = 0; i < 4; ++i) {
        const double into = state(archer).into;
        advance();
        EXPECT_NEAR(state(archer).into, into + DT, 1e-9) << i;
    }
}

TEST_F(UnitClipsTest, who_turns_on_the_spot_moves_his_feet) {
    const int32_t slot = person("hoplite", {40, 20});
    advance();
    next.facing[size_t(slot)] = 0.6f;
    advance();
    EXPECT_EQ(clip(slot), "walk");
    advance();
    EXPECT_EQ(clip(slot), "idle");
}

TEST_F(UnitClipsTest, idle_people_fidget_by_their_hash) {
    EXPECT_EQ(UnitClips::fidget_roll(1, 0, 0), 2109524205);
    EXPECT_EQ(UnitClips::fidget_wait(1, 0, 0, 20, 160), 101);
    const int32_t slot = person("hoplite", {40, 20});
    advance();
    const int64_t due = state(slot).fidget_next;
    EXPECT_GE(due, 21);
    advance(int(due - next.step) - 1);
    EXPECT_EQ(clip(slot), "idle");
    advance();
    EXPECT_TRUE(clip(slot) == "look" || clip(slot) == "shift");
    does(slot, Anim::WALK);
    walk(slot, 0.3f);
    EXPECT_EQ(clip(slot), "move");
}

TEST_F(UnitClipsTest, heavy_hits_stagger_and_charges_throw_down) {
    const int32_t slot = person("hoplite", {40, 20});
    advance();
    const auto hit = [&](float by) {
        const SnapshotPtr old = shown;
        next.health_fraction[size_t(slot)] -= by;
        shown = step();
        fights.hurt_from(*old, *shown, slot);
        fights.observe(*shown);
        clips.advance(*shown, &map, slots);
    };
    hit(0.1f);
    EXPECT_EQ(clip(slot), "idle");
    hit(0.3f);
    EXPECT_EQ(clip(slot), "stagger");
    advance(5);
    EXPECT_EQ(clip(slot), "stagger");
    advance();
    hit(0.3f);
    EXPECT_EQ(clip(slot), "idle");      // not again so soon
    happens(EventKind::KNOCKED_DOWN, slot, 0);
    advance();
    EXPECT_EQ(clip(slot), "knock");
    advance(12);
    EXPECT_EQ(clip(slot), "knock");
    advance();
    EXPECT_EQ(clip(slot), "idle");
}

TEST_F(UnitClipsTest, the_same_landing_gives_the_same_blow) {
    for (int64_t landing = 0; landing < 200; ++landing) {
        const int blow = FightMoves::pick(int32_t(landing % 7), 3, landing, 3);
        EXPECT_TRUE(blow >= 0 && blow < 3);
    }
    const FightMoves::Moves moves{{{7, 0.5}, {8, -1}}, -1, 0, -1, 0};
    EXPECT_EQ(FightMoves::blow(moves, 0.4, 7, 8, 1, 1, -1).clip, 8);  // between blows the last one goes on
    EXPECT_EQ(FightMoves::blow(moves, 0.4, 7, 8, 1, 1, -1).contact, 0.4);
    EXPECT_EQ(FightMoves::blow(moves, 0.4, 2, 8, 1, 1, 5).clip, 2);
}

TEST_F(UnitClipsTest, strikes_of_riders_and_machines_are_clocked_below_zero) {
    const int32_t rider = add("knight", {40, 20}), foe = add("hoplite", {41, 20}, 1);
    step();
    happens(EventKind::SWING, rider, foe, next.step + 4);
    blows.observe(*step());
    // Announced at step 2, lands at 5: contact 0.3 s after the base, so it began 0.15 s before.
    EXPECT_NEAR(blows.start(rider, 1, 9.0, 0.2, UnitBlows::RIDER_CONTACT_S), -1.15, 1e-9);
    EXPECT_EQ(blows.start(rider, 2, 9.0, 0.2, 0.0), 9.0);
}
