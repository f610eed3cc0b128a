#include <gtest/gtest.h>

#include "audio/ambience.h"
#include "audio/audio_layer.h"
#include "audio/sound_table.h"
#include "engine/sound/sound_player.h"
#include "heard.h"

TEST(SoundTable, an_event_has_its_sound) {
    Heard heard;
    const int32_t axeman = heard.unit("axeman"), rifles = heard.unit("assault_rifleman"), dragoon = heard.unit("dragoon"),
                  tank = heard.unit("medium_tank"), ram = heard.unit("battering_ram"), knight = heard.unit("knight");
    struct Case {
        const char *name;
        EventKind kind;
        int32_t subject;
        TargetCode target;
        const char *weapon, *sound;
    };
    for (const Case &c : {Case{"a tower", EventKind::SHOT, -1, 3, "", "shot-bow"},
                          Case{"a tower with a gun", EventKind::SHOT, -1, 3, "machine_gun", "shot-machine-gun"},
                          Case{"a modern rifle", EventKind::SHOT, rifles, 3, "", "shot-assault"},
                          Case{"an old one", EventKind::SHOT, dragoon, 3, "", "shot-rifle"},
                          Case{"a blow", EventKind::ATTACKED, axeman, 3, "", "hit-axe"},
                          Case{"on a wall", EventKind::ATTACKED, axeman, building_target(0), "", "building-impact"},
                          Case{"from a tower", EventKind::ATTACKED, -1, 3, "bow", "hit-arrow"},
                          Case{"from a tower of the last age", EventKind::ATTACKED, -1, 3, "laser", "hit-energy"},
                          Case{"steel burns", EventKind::UNIT_DIED, tank, -1, "", "death-vehicle"},
                          Case{"wood breaks", EventKind::UNIT_DIED, ram, -1, "", "death-machine"},
                          Case{"a rider", EventKind::UNIT_DIED, knight, -1, "", "death-horse"},
                          Case{"nobody known", EventKind::UNIT_DIED, 99, -1, "", "death-man"},
                          Case{"a match that ends", EventKind::MATCH_OVER, -1, -1, "", ""}}) {
        SCOPED_TRACE(c.name);
        StepEvent event = heard.event(c.kind, c.subject, c.target);
        event.raw.id = c.weapon;
        EXPECT_EQ(SoundTable::sound_for(rules(), heard.now, event), c.sound);
    }
}

struct Battlefield : testing::Test, Heard {
    AudioLayer layer{Content::shipped()};
    int64_t played(const char *sound) { return layer.counts.played.count(sound) ? layer.counts.played[sound] : 0; }
    void consume(double radius = 96.0) { layer.consume(now, {}, radius); }
};

TEST_F(Battlefield, an_arrow_is_heard_twice) {
    const int32_t archer = unit("archer"), victim = unit("axeman");
    step(5);
    event(EventKind::ATTACKED, archer, victim);
    StepEvent &shot = event(EventKind::SHOT, archer, victim);
    shot.raw.due_step = 9;
    consume();
    EXPECT_EQ(layer.fights_heard, 2);
    EXPECT_EQ(played("shot-bow"), 1);
    EXPECT_EQ(played("hit-arrow"), 0);
    consume();  // the same step again
    EXPECT_EQ(played("shot-bow"), 1);
    step(8), consume();
    EXPECT_EQ(layer.pending(), 1u);
    step(9), consume();
    EXPECT_EQ(played("hit-arrow"), 1);
}

TEST_F(Battlefield, a_bullet_arrives_after_the_shot) {
    const int32_t soldier = unit("musketeer"), victim = unit("axeman", {50, 0});
    step(1);
    event(EventKind::ATTACKED, soldier, victim, {50, 0});
    consume();
    EXPECT_EQ(played("shot-musket"), 1);
    for (int64_t at = 2; at <= 4; ++at) step(at), consume();
    EXPECT_EQ(played("hit-bullet"), 0);
    step(5), consume();
    EXPECT_EQ(played("hit-bullet"), 1);

    step(6);
    event(EventKind::ATTACKED, soldier, victim, {50, 0});
    consume();
    step(21), consume();  // the match has jumped ahead
    EXPECT_EQ(played("hit-bullet"), 1);
    EXPECT_EQ(layer.pending(), 0u);
}

TEST_F(Battlefield, the_nearest_are_heard) {
    constexpr EventKind KINDS[] = {EventKind::BUILDING_PLACED, EventKind::BUILDING_FINISHED, EventKind::UNIT_TRAINED, EventKind::UNIT_LANDED,
                                   EventKind::BUILDING_DESTROYED};
    step(1);
    for (int i = 14; i > 0; --i) event(KINDS[i % 5], -1, -1, {float(i), 0});  // 13 and 14 are left out
    event(EventKind::BELL_RUNG, -1, -1, {97, 0});
    consume();
    EXPECT_EQ(layer.counts.plays_total, 12);
    EXPECT_EQ(layer.counts.dropped_out_of_range, 1);
    step(2);
    for (int i = 0; i < 5; ++i) event(EventKind::BUILDING_PLACED);
    consume();
    EXPECT_EQ(layer.counts.plays_total, 15);
    EXPECT_EQ(layer.counts.capped, 2);
    layer.stroke("work-chop-stroke", 61.0);
    EXPECT_EQ(layer.counts.strokes_total, 0);
}

TEST_F(Battlefield, the_setting_changes_what_already_plays) {
    step(1);
    event(EventKind::BUILDING_DESTROYED, -1, -1, {30, 0});
    consume();
    EXPECT_NEAR(layer.players()[0]->volume_db(), -12.0 + 2.0, 1e-9);
    layer.set_levels(1.0, 0.0);
    EXPECT_EQ(layer.players()[0]->volume_db(), AudioLayer::SILENT_DB);
    layer.set_levels(1.0, 0.5);
    EXPECT_NEAR(layer.players()[0]->volume_db(), -10.0 - 6.0206, 1e-3);
}

TEST(Ambience, follows_the_land) {
    struct Case {
        const char *name;
        MapData::Terrain ground;
        Ambience::Shares shares;
    };
    for (const Case &c : {Case{"open land", MapData::GRASS, {1.0, 0.0, 0.0}}, Case{"deep in a wood", MapData::FOREST, {0.3, 1.0, 0.0}},
                          Case{"at sea", MapData::DEEP, {0.3, 0.0, 1.0}}}) {
        SCOPED_TRACE(c.name);
        MapData map;
        map.width = 64;
        map.size_m = 128;
        map.terrain.assign(64 * 64, c.ground);
        for (const Vec2 focus : {Vec2{64, 64}, Vec2{0, 0}}) {
            const Ambience::Shares mix = Ambience::mix_at(map, focus);
            for (size_t bed = 0; bed < Ambience::BEDS; ++bed) EXPECT_NEAR(mix[bed], c.shares[bed], 1e-9);
        }
    }
    EXPECT_EQ(Ambience::mix_at({}, {}), (Ambience::Shares{1.0, 0.0, 0.0}));
}
