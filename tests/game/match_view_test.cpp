#include <gtest/gtest.h>

#include "engine/ui/stage.h"
#include "play/match.h"
#include "player/prefs.h"
#include "sim/setup/scenario.h"
#include "view/landscape/match_lighting.h"
#include "view/match_view.h"
#include "view/units/hint_models.h"
#include "view/units/units_layer.h"

// Boards and measurements show a part of a match; a match shows all of it.
TEST(MatchView, shows_what_its_creator_asks_for) {
    struct Case {
        const char *name;
        PreviewFlags flags;
        size_t layers;  // sites, battle and marks are always there
        const char *stage;
    };
    const MapData map = flat_map(Value::Dict{{"flat", 16}});
    for (const Case &c : {Case{"a match", PreviewFlags::whole_match(), 8, "forest"}, Case{"nothing asked for", {}, 3, ""},
                          Case{"land without woods", {.terrain_preview = true, .terrain_stage = "water"}, 5, "water"},
                          Case{"an unknown stage", {.terrain_preview = true, .terrain_stage = "trees"}, 5, "ground"},
                          Case{"fog over units", {.unit_preview = true, .fog_preview = true}, 5, ""},
                          Case{"light alone", {.terrain_preview = true, .lighting_only = true}, 0, ""}}) {
        SCOPED_TRACE(c.name);
        Window window{{"", 640, 360, true}};
        Stage stage{window};
        MatchView &view = stage.root().make<MatchView>();
        view.preview = c.flags;
        view.setup(map, 0);
        const Value::List layers = view.component_metrics();
        EXPECT_EQ(layers.size(), c.layers);
        EXPECT_TRUE(view.find<MatchLighting>());
        std::string stage_drawn;
        for (const Value &layer : layers)
            if (layer["component"].text() == "terrain") stage_drawn = layer["terrain_stage"].text();
        EXPECT_EQ(stage_drawn, c.stage);
    }
}

// What it keeps of the snapshots, seen by where a walker is drawn.
TEST(MatchView, draws_between_the_newest_two_steps) {
    const MapData map = flat_map(Value::Dict{{"flat", 16}});
    const auto step = [](int64_t number, float x, int32_t generation = 1) {
        Snapshot s;
        s.step = number;
        s.alive = {1}, s.generation = {generation}, s.owner = {0}, s.type = {0}, s.x = {x}, s.z = {8};
        s.match.players.resize(1);
        s.match.visible_to = {1};
        return std::make_shared<const Snapshot>(std::move(s));
    };
    MatchView view;
    view.preview.lighting_only = true;
    const auto x = [&] { return view.unit_position(0)->x; };
    view.setup(map, 0);
    view.render(0.5, 0.0);
    EXPECT_FALSE(view.unit_position(0));  // no step yet
    view.present(step(1, 4), 0.5);
    EXPECT_EQ(x(), 4);                    // the first is both
    view.present(step(2, 6), 0.5);
    EXPECT_EQ(x(), 5);
    view.present(step(2, 8), 0.5);        // the same step again takes only the newest one's place
    EXPECT_EQ(x(), 6);
    view.present(step(1, 20), 0.25);      // an older one doesn't count
    EXPECT_EQ(x(), 5);
    view.present(step(3, 12, 2), 0.25);   // another unit in the same slot
    EXPECT_EQ(x(), 12);
    view.render(NAN, 0.3);
    EXPECT_EQ(view.alpha, 1.0);

    view.configure(map, {});
    EXPECT_FALSE(view.unit_position(0));
    view.set_snapshots(nullptr, step(1, 4));
    EXPECT_EQ(x(), 4);
    view.set_snapshots(step(1, 4), step(2, 6));
    view.render(0.25, 0.2);
    EXPECT_EQ(x(), 4.5);
    EXPECT_FALSE(std::isfinite(view.screen_of({1, 0, 1}).x));  // without a camera
    EXPECT_FALSE(view.ground_at({10, 10}));
}

// A match in the full view, drawn in frames of uneven length.
struct MatchViewTest : testing::Test {
    struct Ear : Node, HearsStrokes {
        int heard = 0;
        Ear() { groups.push_back("tolvar_audio"); }
        void stroke(std::string_view, double) override { ++heard; }
    };
    // No work takes time here: on a busy machine a frame would run out of it, and the match would lag behind.
    struct Unhurried : Match {
        int64_t now() const override { return 0; }
    };
    Window window{{"", 1280, 720, true}};
    Stage stage{window};
    Ear &ear = stage.root().make<Ear>();
    MapData map = flat_map(Value::Dict{{"flat", 64}});
    std::unique_ptr<World> world;
    Match *match = nullptr;
    UnitsLayer *units = nullptr;
    int frames = 0;

    MatchViewTest() {
        Prefs::use_document("");
        map.terrain[size_t(map.cell_at({68, 64}))] = MapData::FOREST;
        WorldSettings settings;
        settings.players.resize(2);
        for (int32_t seat = 0; seat < 2; ++seat) settings.players[size_t(seat)].kind = "human", settings.players[size_t(seat)].team = seat;
        settings.bare = true;
        world = std::make_unique<World>(World::create(map, settings));
        world->progression.conquest_enabled = false;
    }
    Ref spawn(const char *id, Vec2 at) {
        const int32_t slot = world->spawn(0, id, at);
        return {slot, world->generation[size_t(slot)]};
    }
    void play() {
        world->fog.refresh(*world);
        auto made = std::make_unique<Unhurried>();
        made->start(map, std::move(*world));
        match = &stage.root().add(std::move(made));
        match->camera->edge_pan = false;
        match->camera->focus_position({64, 0, 64});
        stage.camera = Weak<Camera>(match->camera);
        units = match->view->find<UnitsLayer>();
        frame();
    }
    double frame() {  // how long it took
        constexpr double SECONDS[] = {0.016, 0.009, 0.031, 0.017, 0.023, 0.012, 0.038};
        const double seconds = SECONDS[++frames % 7];
        match->advance_frame(seconds);
        return seconds;
    }
    void order(Command command) {
        const Verdict verdict = match->world->order(0, command);
        ASSERT_TRUE(verdict.ok()) << verdict.reason;
        match->presentation.record_order(0, command, verdict);
    }
    int64_t number(const char *key) { return units->metrics().find(key)->integer(); }
};

TEST_F(MatchViewTest, soldiers_start_at_once_and_march_evenly) {
    Command march;
    march.type = Action::MOVE;
    march.position = Vec2{64, 110};
    march.units = std::vector<Ref>();
    for (int i = 0; i < 12; ++i) march.units.value.push_back(spawn("hoplite", {float(42 + i * 4), 20}));
    play();
    const int64_t step = match->current->step;
    order(march);
    frame();
    ASSERT_EQ(match->current->step, step);
    const auto clip = [&] { return int(units->find<Batch>("body_hoplite_far")->stream->floats()[UnitRecord::CLIP]) & 15; };
    EXPECT_EQ(clip(), UnitMotion::shipped().of(Hints::role_index("hoplite"))->by_animation[1]);

    while (match->current->step < 20) frame();
    const int64_t builds = number("builds"), from = match->current->step;
    const int32_t slot = march.units->front().slot;
    Vec3 before = *units->drawn_position(slot);
    for (int i = 0; i < 100; ++i) {
        const double seconds = frame();
        const Vec3 now = *units->drawn_position(slot);
        EXPECT_NEAR(now.distance_to(before) / seconds, 3.1, 0.2) << "frame " << i;
        before = now;
    }
    EXPECT_EQ(number("builds") - builds, match->current->step - from);  // once a step

    march.queue = true, march.position = Vec2{20, 20};                  // later
    const std::vector<float> drawn = units->find<Batch>("body_hoplite_far")->stream->floats();
    order(march);
    match->advance_frame(0.0);
    EXPECT_EQ(units->find<Batch>("body_hoplite_far")->stream->floats(), drawn);
}

TEST_F(MatchViewTest, an_axe_is_heard_when_it_strikes) {
    Command chop;
    chop.type = Action::GATHER;
    chop.units = std::vector<Ref>{spawn("forager", {64, 64})};
    chop.forest_cell = int64_t(map.cell_at({68, 64}));
    world->add_content_building(0, "town_centre", map.cell_at({44, 64}));
    play();
    order(chop);
    const MotionSpec &spec = *UnitMotion::shipped().of(Hints::role_index("citizen"));
    double seconds = 0.0, last = 0.0;
    for (int strokes = 0; strokes < 8 && seconds < 20.0; seconds += frame()) {
        if (ear.heard == strokes) continue;
        ASSERT_EQ(ear.heard, ++strokes);
        if (strokes == 1) last = seconds - spec.length(spec.slot("chop"));
        EXPECT_NEAR(seconds - last, spec.length(spec.slot("chop")), 0.05);
        last = seconds;
    }
    EXPECT_EQ(ear.heard, 8);
}

TEST_F(MatchViewTest, nobody_is_left_at_the_door_of_a_full_settlement) {
    Command enter;
    enter.type = Action::MOVE_IN;
    enter.units = std::vector<Ref>();
    for (int i = 0; i < 5; ++i) enter.units.value.push_back(spawn("forager", {float(56 + i * 2), 70}));
    const int32_t settlement = world->add_content_building(0, "settlement", map.cell_at({60, 60}));
    enter.building = Ref{settlement, world->building_state.generation[size_t(settlement)]};
    play();
    order(enter);
    for (int i = 0; i < 900 && number("uploaded_live") > 0; ++i) {
        frame();
        ASSERT_EQ(number("retained_deaths"), 0);
    }
    EXPECT_EQ(number("uploaded_live"), 0);
}

// It lies metres above the ground there: ships would go past the place that was clicked.
TEST_F(MatchViewTest, who_points_at_the_sea_means_its_surface) {
    map.water_surface = map.height;
    for (float &height : map.height) height -= 4;
    play();
    MatchView &view = dynamic_cast<MatchView &>(*match->view);
    const std::optional<Vec3> at = view.ground_at({300, 200});
    ASSERT_TRUE(at);
    EXPECT_NEAR(at->y, map.water_surface[0], 1e-3);
    EXPECT_NEAR(view.screen_of(*at).x, 300, 0.5);
    EXPECT_NEAR(view.screen_of(*at).y, 200, 0.5);
}
